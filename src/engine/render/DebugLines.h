#pragma once
#include "engine/core/MathTypes.h"

namespace Engine {

// Thin lines in the world, for debugging.
struct DebugLines {
    struct Line {
        Vec3 From, To;
        Engine::Color Color;
        float Seconds;   // remaining scaled time; 0 shows the line for one frame
        bool DepthTest;  // false: the line is drawn over everything except objects within 1 unit of the camera
        bool WasDrawn = false;
    };
    static void Add(const Line& line);
    static void AdvanceTime(float seconds);  // called in each frame by Graphics::DrawFrame()
    static void RemoveExpired();             // called at the start of each frame
};

}  // namespace Engine
