#pragma once
#include "game/playback/waypoints/LevelSegment.h"

namespace Kelmar::Level {

// Finds out how long the hero takes from one waypoint to the next. He speeds up and slows down where he stands or turns round; a jump
// lasts at least as long as its arc under gravity. One waypoint that is none counts as the other.
class LevelSegmentBuilder {
public:
    static constexpr float JUMP_GRAVITY = 20;

    void Initialize(float heroMoveSpeed, float heroAcceleration);
    LevelSegment Build(Engine::Ref<Waypoint> start, Engine::Ref<Waypoint> end, float startTime);
    LevelSegmentPhaseDurations GetWaypointPhaseDurations(Engine::Ref<Waypoint> start, Engine::Ref<Waypoint> end);  // no start: all 0
    float CalcWaypointSegmentDuration(Engine::Ref<Waypoint> start, Engine::Ref<Waypoint> end) {
        return GetWaypointPhaseDurations(start, end).TotalDuration();
    }

private:
    void SetWaypoints(Waypoint* start, Waypoint* end);
    LevelSegmentPhaseDurations CalculatePhaseDurations() const;
    float GetJumpDuration() const;

    Waypoint *StartWaypoint = nullptr, *EndWaypoint = nullptr, *NextWaypoint = nullptr;  // of the running call
    float DefaultHeroMoveSpeed = 0, HeroAcceleration = 0, HeroMoveSpeed = 0;
    float DesiredAccelDist = 0;  // from standing to full speed
};

}  // namespace Kelmar::Level
