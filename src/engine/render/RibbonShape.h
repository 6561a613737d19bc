#pragma once
#include <span>

#include "engine/render/DrawSource.h"

namespace Engine {

struct RibbonStyle {
    float StartWidth, EndWidth;
    Color StartColor, EndColor;
    bool IsClosed = false;  // whether the ribbon is a loop; then the last point must be equal to the first
};

// CountRibbonQuads() and FillRibbon() build a ribbon that faces the camera: a quad for each segment between two points, and a few quads for
// each round cap. Neighbouring points must not be equal.
//
// Each vertex has the texture coordinates (half the width of the ribbon, distance from the center line). The distance is negative on one
// side. A shader divides the distance by half the width to get a value from -1 to 1, even where the width of the ribbon changes.
int CountRibbonQuads(std::span<const Vec3> points, bool isClosed);
void FillRibbon(QuadVertex* quads, std::span<const Vec3> points, const RibbonStyle& style, const ViewPoint& view);

}  // namespace Engine
