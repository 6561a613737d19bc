#pragma once
#include "engine/core/MathTypes.h"

namespace Kelmar::Utils::DebugDrawing {

// Draws lines in one colour for whoever looks for a fault.
class DebugDrawer {
public:
    virtual ~DebugDrawer() = default;
    virtual Engine::Color Color() const = 0;
    virtual void SetColor(Engine::Color color) = 0;
    virtual void DrawLine(Engine::Vec3 from, Engine::Vec3 to) = 0;

    static DebugDrawer& Runtime();  // into the running game, for one frame
};

}  // namespace Kelmar::Utils::DebugDrawing
