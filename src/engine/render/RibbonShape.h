#pragma once
#include <span>

#include "engine/render/DrawSource.h"

namespace Engine {

struct RibbonLook {
    float StartWidth, EndWidth;
    Color StartColor, EndColor;
    bool IsClosed = false;  // the last point is the first one again
};

// One quad for each leg between two points, its broad side to the camera; coordinates run along the way and across, 0..1. No two
// neighbouring points may be equal.
void FillRibbon(FlatVertex* quads, std::span<const Vec3> way, const RibbonLook& look, const ViewPoint& view);

}  // namespace Engine
