#pragma once

namespace Engine {
template <class T> class TypeBuilder;
}

namespace Kelmar::Level {

struct WaypointTemporalBounds {  // fades in, stays and fades out; the times are fractions of a segment's duration
    static void Describe(Engine::TypeBuilder<WaypointTemporalBounds>& type);
    float FadeStartTime = 0, PeakStartTime = 0.5f, PeakEndTime = 0.75f, FadeEndTime = 1;
};

}  // namespace Kelmar::Level
