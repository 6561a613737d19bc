#pragma once
#include <optional>

#include "engine/core/Ref.h"

namespace Kelmar::Level {
class Waypoint;

struct LevelSegmentPhase {
    float Distance = 0, Duration = 0;
};
struct LevelSegmentPhaseDurations {  // one after the other; while he holds, the hero stands
    LevelSegmentPhase HoldPhase, AccelerationPhase, LinearPhase, DecelerationPhase;
    float MovementDuration() const { return AccelerationPhase.Duration + LinearPhase.Duration + DecelerationPhase.Duration; }
    float TotalDuration() const { return HoldPhase.Duration + MovementDuration(); }
    float TotalDistance() const { return AccelerationPhase.Distance + LinearPhase.Distance + DecelerationPhase.Distance; }
};

// The way from one waypoint to the next on the clock of the playback. Local time begins with the segment. A small value: whoever needs it
// for longer keeps a copy.
class LevelSegment {
public:
    LevelSegment() = default;
    LevelSegment(Engine::Ref<Waypoint> startWaypoint, Engine::Ref<Waypoint> endWaypoint, float startTime,
                 const LevelSegmentPhaseDurations& phaseDurations);

    // Told on the event bus, then to the waypoint at its end.
    void OnEnter();
    void OnExit();
    void OnAllEnemiesKilled();

    Engine::Ref<Waypoint> StartWaypoint, EndWaypoint;
    float StartTime = 0, EndTime = 0, Duration = 0;
    std::optional<float> AllEnemiesKilledAtLocalTime;
    LevelSegmentPhaseDurations PhaseDurations;
};

}  // namespace Kelmar::Level
