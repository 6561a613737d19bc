#pragma once
#include <span>

#include "engine/render/DrawSource.h"

namespace Engine {

struct RibbonLook {
    float StartWidth, EndWidth;
    Color StartColor, EndColor;
    bool IsClosed = false;  // the last point is the first one again
};

// A quad for each leg between two points, its broad side to the camera, and a few for each round end. The coordinates are half the
// width and the distance from the middle, with its sign: their ratio stays right where a leg narrows. No two neighbouring points may
// be equal.
int CountRibbonQuads(std::span<const Vec3> way, bool isClosed);
void FillRibbon(FlatVertex* quads, std::span<const Vec3> way, const RibbonLook& look, const ViewPoint& view);

}  // namespace Engine
