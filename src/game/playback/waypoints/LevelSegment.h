#pragma once
#include <optional>

#include "engine/core/Ref.h"

namespace Kelmar::Level {
class Waypoint;

struct LevelSegmentPhase {
    float Distance = 0, Duration = 0;
};
struct LevelSegmentPhaseDurations {  // in this order; during HoldPhase, the hero stands at the start
    LevelSegmentPhase HoldPhase, AccelerationPhase, LinearPhase, DecelerationPhase;
    float MovementDuration() const { return AccelerationPhase.Duration + LinearPhase.Duration + DecelerationPhase.Duration; }
    float TotalDuration() const { return HoldPhase.Duration + MovementDuration(); }
    float TotalDistance() const { return AccelerationPhase.Distance + LinearPhase.Distance + DecelerationPhase.Distance; }
};

// The hero's path from one waypoint to the next. StartTime and EndTime are times of LevelSequencePlayback; a local time is relative to
// StartTime. To keep a segment from an event, copy it: the playback reuses the object for the next segment.
class LevelSegment {
public:
    LevelSegment() = default;
    LevelSegment(Engine::Ref<Waypoint> startWaypoint, Engine::Ref<Waypoint> endWaypoint, float startTime,
                 const LevelSegmentPhaseDurations& phaseDurations);

    // Each triggers an event on the event bus, and then notifies EndWaypoint.
    void OnEnter();
    void OnExit();
    void OnAllEnemiesKilled();

    Engine::Ref<Waypoint> StartWaypoint, EndWaypoint;
    float StartTime = 0, EndTime = 0, Duration = 0;
    std::optional<float> AllEnemiesKilledAtLocalTime;
    LevelSegmentPhaseDurations PhaseDurations;
};

}  // namespace Kelmar::Level
