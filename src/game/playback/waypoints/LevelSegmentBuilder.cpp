#include "game/playback/waypoints/LevelSegmentBuilder.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Math.h"
#include "engine/scene/Transform.h"
#include "game/playback/waypoints/JumpParabola.h"
#include "game/playback/waypoints/Waypoint.h"

using namespace Engine;

namespace Kelmar::Level {

void LevelSegmentBuilder::Initialize(float heroMoveSpeed, float heroAcceleration) {
    DefaultHeroMoveSpeed = HeroMoveSpeed = heroMoveSpeed;
    HeroAcceleration = heroAcceleration;
}

LevelSegment LevelSegmentBuilder::Build(Ref<Waypoint> start, Ref<Waypoint> end, float startTime) {
    SetWaypoints(start.Get(), end.Get());
    return {StartWaypoint, EndWaypoint, startTime, CalculatePhaseDurations()};
}
LevelSegmentPhaseDurations LevelSegmentBuilder::GetWaypointPhaseDurations(Ref<Waypoint> start, Ref<Waypoint> end) {
    if (!start) return {};
    SetWaypoints(start.Get(), end.Get());
    return CalculatePhaseDurations();
}

void LevelSegmentBuilder::SetWaypoints(Waypoint* start, Waypoint* end) {
    StartWaypoint = start ? start : end;
    EndWaypoint = end ? end : start;
    NextWaypoint = EndWaypoint->NextWaypoint() ? EndWaypoint->NextWaypoint() : EndWaypoint;
    HeroMoveSpeed = EndWaypoint->SpeedMult() * DefaultHeroMoveSpeed;
    DesiredAccelDist = HeroMoveSpeed * HeroMoveSpeed / HeroAcceleration * 0.5f;
}

LevelSegmentPhaseDurations LevelSegmentBuilder::CalculatePhaseDurations() const {
    LevelSegmentPhaseDurations phases;
    const float hold = StartWaypoint->HoldDurationSeconds();
    phases.HoldPhase.Duration = std::max(hold, 0.f);

    const bool isBallistic = StartWaypoint->VerticalMovement() || EndWaypoint->JumpHeight() > 0;
    const int direction = EndWaypoint->GetDirection();
    const bool accelerates = !isBallistic && (direction != StartWaypoint->GetDirection() || hold > 0);
    const bool decelerates = !isBallistic && (EndWaypoint->HoldDurationSeconds() > 0 || NextWaypoint->GetDirection() != direction);
    const int changes = accelerates + decelerates;

    float distance = glm::distance(StartWaypoint->GetTransform().Position(), EndWaypoint->GetTransform().Position());
    if (const float linear = distance - DesiredAccelDist * static_cast<float>(changes); linear > 0) {
        phases.LinearPhase = {linear, linear / HeroMoveSpeed};
        distance -= linear;
    }
    if (changes > 0) {
        const float share = distance / static_cast<float>(changes);
        const LevelSegmentPhase change{share, std::sqrt(2 * share / HeroAcceleration)};
        if (accelerates) phases.AccelerationPhase = change;
        if (decelerates) phases.DecelerationPhase = change;
    }
    if (isBallistic) phases.LinearPhase.Duration = std::max(phases.LinearPhase.Duration, GetJumpDuration());
    return phases;
}

// The time to rise from the start to the top of the arc and to fall from there to the end.
float LevelSegmentBuilder::GetJumpDuration() const {
    const Vec3 from = StartWaypoint->GetTransform().Position(), to = EndWaypoint->GetTransform().Position();
    const float height = EndWaypoint->JumpHeight();
    const float width = std::max(1.f, glm::distance(Vec2(from.x, from.z), Vec2(to.x, to.z)));  // also of a jump on the spot
    const float slope = (to.y - from.y) / (8 * width * height);
    const float peak = std::isnan(slope) ? 0.5f : Math::Clamp01(slope + 0.5f);
    const float apex = Math::Lerp(from.y, to.y, peak) + Curves::JumpParabola::Evaluate(height, peak);
    return std::sqrt(2 * std::abs(apex - from.y) / JUMP_GRAVITY) + std::sqrt(2 * std::abs(apex - to.y) / JUMP_GRAVITY);
}

}  // namespace Kelmar::Level
