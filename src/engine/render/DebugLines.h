#pragma once
#include "engine/core/MathTypes.h"

namespace Engine {

// Thin lines in the world, for debugging. Each is shown for a time or for one frame.
struct DebugLines {
    struct Line {
        Vec3 From, To;
        Engine::Color Color;
        float Seconds;
        bool DepthTest;  // false: in front of everything
        bool WasDrawn = false;
    };
    static void Add(const Line& line);
    static void AdvanceTime(float seconds);  // called after each frame
    static void RemoveExpired();             // called when a frame begins, because the last one can still be drawn on demand until then
};

}  // namespace Engine
