#pragma once
#include "game/playback/waypoints/LevelSegment.h"

namespace Kelmar::Level {

// Calculates how long the hero takes from one waypoint to the next. He accelerates and decelerates where he stands or turns round. A jump
// takes at least as long as its arc under JUMP_GRAVITY. If one of the two waypoints is null, the other one is used for both.
class LevelSegmentBuilder {
public:
    static constexpr float JUMP_GRAVITY = 20;

    void Initialize(float heroMoveSpeed, float heroAcceleration);
    LevelSegment Build(Engine::Ref<Waypoint> start, Engine::Ref<Waypoint> end, float startTime);
    LevelSegmentPhaseDurations GetWaypointPhaseDurations(Engine::Ref<Waypoint> start, Engine::Ref<Waypoint> end);  // all 0 if start is null
    float CalcWaypointSegmentDuration(Engine::Ref<Waypoint> start, Engine::Ref<Waypoint> end) {
        return GetWaypointPhaseDurations(start, end).TotalDuration();
    }

private:
    void SetWaypoints(Waypoint* start, Waypoint* end);
    LevelSegmentPhaseDurations CalculatePhaseDurations() const;
    float GetJumpDuration() const;

    Waypoint *StartWaypoint = nullptr, *EndWaypoint = nullptr, *NextWaypoint = nullptr;  // of the current call
    float DefaultHeroMoveSpeed = 0, HeroAcceleration = 0, HeroMoveSpeed = 0;
    float DesiredAccelDist = 0;  // distance that the hero needs to reach HeroMoveSpeed from a standstill
};

}  // namespace Kelmar::Level
