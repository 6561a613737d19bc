#pragma once
#include <optional>

#include "engine/core/Ref.h"

namespace Kelmar::Level {
class Waypoint;

struct LevelSegmentPhase {
    float Distance = 0, Duration = 0;
};
// The phases of a segment, in chronological order. The hero stands still during HoldPhase.
struct LevelSegmentPhaseDurations {
    LevelSegmentPhase HoldPhase, AccelerationPhase, LinearPhase, DecelerationPhase;
    float MovementDuration() const { return AccelerationPhase.Duration + LinearPhase.Duration + DecelerationPhase.Duration; }
    float TotalDuration() const { return HoldPhase.Duration + MovementDuration(); }
    float TotalDistance() const { return AccelerationPhase.Distance + LinearPhase.Distance + DecelerationPhase.Distance; }
};

// The hero's path from one waypoint to the next. Local times are relative to StartTime. LevelSequencePlayback reuses the object for the
// next segment. Event listeners must copy a segment to keep it.
class LevelSegment {
public:
    LevelSegment() = default;
    LevelSegment(Engine::Ref<Waypoint> startWaypoint, Engine::Ref<Waypoint> endWaypoint, float startTime,
                 const LevelSegmentPhaseDurations& phaseDurations);

    // Each of these functions triggers an event on the event bus and then notifies EndWaypoint.
    void OnEnter();
    void OnExit();
    void OnAllEnemiesKilled();

    Engine::Ref<Waypoint> StartWaypoint, EndWaypoint;
    float StartTime = 0, EndTime = 0, Duration = 0;    // StartTime and EndTime count from the start of the playback
    std::optional<float> AllEnemiesKilledAtLocalTime;  // nullopt until AreAllEnemiesKilled() returns true
    LevelSegmentPhaseDurations PhaseDurations;
};

}  // namespace Kelmar::Level
