#pragma once
#include <span>

#include "engine/render/DrawSource.h"

namespace Engine {

struct RibbonStyle {
    float StartWidth, EndWidth;
    Color StartColor, EndColor;
    bool IsClosed = false;  // the last point repeats the first
};

// These two build a ribbon that faces the camera: a quad for each segment between two points, and a few quads for each round cap.
// The texture coordinates are half the ribbon's width and the signed distance from its centre line. Shaders divide the second by the first,
// which also works where a segment gets narrower. Neighbouring points must not be equal.
int CountRibbonQuads(std::span<const Vec3> points, bool isClosed);
void FillRibbon(QuadVertex* quads, std::span<const Vec3> points, const RibbonStyle& look, const ViewPoint& view);

}  // namespace Engine
