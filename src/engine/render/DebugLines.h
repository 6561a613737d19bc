#pragma once
#include "engine/core/MathTypes.h"

namespace Engine {

// Thin lines in the world for whoever looks for a fault: each for a time, or for one frame.
struct DebugLines {
    struct Line {
        Vec3 From, To;
        Engine::Color Color;
        float Seconds;
        bool DepthTest;  // false: in front of everything
        bool WasDrawn = false;
    };
    static void Add(const Line& line);
    static void Age(float seconds);  // a frame has been drawn
    static void DropOld();           // the next one begins; until then the last can still be read
};

}  // namespace Engine
