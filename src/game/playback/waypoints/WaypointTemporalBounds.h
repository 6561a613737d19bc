#pragma once

namespace Engine {
template <class T> class TypeBuilder;
}

namespace Kelmar::Level {

// The times at which an effect fades in and out during a segment, as fractions of the segment's duration.
struct WaypointTemporalBounds {
    static void Describe(Engine::TypeBuilder<WaypointTemporalBounds>& type);
    float FadeStartTime = 0, PeakStartTime = 0.5f, PeakEndTime = 0.75f, FadeEndTime = 1;
};

}  // namespace Kelmar::Level
