#pragma once
#include "engine/core/MathTypes.h"

namespace Kelmar::Utils::DebugDrawing {

// Draws debug lines in the current colour.
class DebugDrawer {
public:
    virtual ~DebugDrawer() = default;
    virtual Engine::Color Color() const = 0;
    virtual void SetColor(Engine::Color color) = 0;
    virtual void DrawLine(Engine::Vec3 from, Engine::Vec3 to) = 0;

    static DebugDrawer& Runtime();  // draws lines that are visible for one frame
};

}  // namespace Kelmar::Utils::DebugDrawing
