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
    const float speedChangeCount = static_cast<float>(accelerates + decelerates);

    // The hero runs at full speed wherever he need not accelerate or decelerate.
    const float distance = glm::distance(StartWaypoint->GetTransform().Position(), EndWaypoint->GetTransform().Position());
    const float linearDistance = std::max(distance - DesiredAccelDist * speedChangeCount, 0.f);
    if (linearDistance > 0) phases.LinearPhase = {linearDistance, linearDistance / HeroMoveSpeed};

    if (speedChangeCount > 0) {
        const float speedChangeDistance = (distance - linearDistance) / speedChangeCount;
        const LevelSegmentPhase speedChange{speedChangeDistance, std::sqrt(2 * speedChangeDistance / HeroAcceleration)};
        if (accelerates) phases.AccelerationPhase = speedChange;
        if (decelerates) phases.DecelerationPhase = speedChange;
    }
    if (isBallistic) phases.LinearPhase.Duration = std::max(phases.LinearPhase.Duration, GetJumpDuration());
    return phases;
}

// Time to rise from the start to the apex of the arc, plus the time to fall from there to the end.
float LevelSegmentBuilder::GetJumpDuration() const {
    const Vec3 from = StartWaypoint->GetTransform().Position(), to = EndWaypoint->GetTransform().Position();
    const float jumpHeight = EndWaypoint->JumpHeight();
    const float width = std::max(1.f, glm::distance(Vec2(from.x, from.z), Vec2(to.x, to.z)));  // not 0 for a jump on the spot

    // The apex lies at half of the path, or later if the end is higher than the start. The offset is NaN without any height.
    const float apexOffset = (to.y - from.y) / (8 * width * jumpHeight);
    const float apexProgress = std::isnan(apexOffset) ? 0.5f : Math::Clamp01(0.5f + apexOffset);
    const float apexY = Math::Lerp(from.y, to.y, apexProgress) + Curves::JumpParabola::Evaluate(jumpHeight, apexProgress);

    const float riseTime = std::sqrt(2 * std::abs(apexY - from.y) / JUMP_GRAVITY);
    const float fallTime = std::sqrt(2 * std::abs(apexY - to.y) / JUMP_GRAVITY);
    return riseTime + fallTime;
}

}  // namespace Kelmar::Level
