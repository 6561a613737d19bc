#pragma once
#include "game/playback/waypoints/LevelSegment.h"

namespace Kelmar::Level {

// Calculates how long the hero takes from one waypoint to the next.
//
// If the start or the end is null, Build() uses the other waypoint for both.
class LevelSegmentBuilder {
public:
    static constexpr float JUMP_GRAVITY = 20;

    void Initialize(float heroMoveSpeed, float heroAcceleration);
    LevelSegment Build(Engine::Ref<Waypoint> start, Engine::Ref<Waypoint> end, float startTime);
    // If start is null, all durations are 0.
    LevelSegmentPhaseDurations GetWaypointPhaseDurations(Engine::Ref<Waypoint> start, Engine::Ref<Waypoint> end);
    float CalcWaypointSegmentDuration(Engine::Ref<Waypoint> start, Engine::Ref<Waypoint> end) {
        return GetWaypointPhaseDurations(start, end).TotalDuration();
    }

private:
    void SetWaypoints(Waypoint* start, Waypoint* end);
    LevelSegmentPhaseDurations CalculatePhaseDurations() const;
    void AddJumpPhase(LevelSegmentPhaseDurations& phases) const;  // for a jump or fall
    void AddRunPhases(LevelSegmentPhaseDurations& phases) const;  // for a path on the ground
    void AddMovementPhases(LevelSegmentPhaseDurations& phases, bool accelerates, bool decelerates) const;
    float GetJumpDuration() const;

    Waypoint *StartWaypoint = nullptr, *EndWaypoint = nullptr, *NextWaypoint = nullptr;  // set by SetWaypoints()
    float DefaultHeroMoveSpeed = 0, HeroAcceleration = 0, HeroMoveSpeed = 0;
    float DesiredAccelDist = 0;  // distance that the hero needs to reach HeroMoveSpeed from a standstill
};

}  // namespace Kelmar::Level
