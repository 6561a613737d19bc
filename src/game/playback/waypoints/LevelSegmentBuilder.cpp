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
    DefaultHeroMoveSpeed = heroMoveSpeed;
    HeroMoveSpeed = heroMoveSpeed;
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
    const float holdDuration = StartWaypoint->HoldDurationSeconds();
    phases.HoldPhase.Duration = std::max(holdDuration, 0.f);

    // On the ground, the hero accelerates after a stop or turn, and decelerates before a stop or turn.
    const bool isBallistic = StartWaypoint->VerticalMovement() || EndWaypoint->JumpHeight() > 0;
    const int direction = EndWaypoint->GetDirection();
    const bool accelerates = !isBallistic && (direction != StartWaypoint->GetDirection() || holdDuration > 0);
    const bool decelerates = !isBallistic && (EndWaypoint->HoldDurationSeconds() > 0 || NextWaypoint->GetDirection() != direction);
    AddMovementPhases(phases, accelerates, decelerates);

    // A jump or fall takes at least as long as gravity requires.
    if (isBallistic) phases.LinearPhase.Duration = std::max(phases.LinearPhase.Duration, GetJumpDuration());
    return phases;
}
void LevelSegmentBuilder::AddMovementPhases(LevelSegmentPhaseDurations& phases, bool accelerates, bool decelerates) const {
    // The hero runs at full speed where he neither accelerates nor decelerates.
    const float accelerationCount = (accelerates ? 1.f : 0.f) + (decelerates ? 1.f : 0.f);
    const float distance = glm::distance(StartWaypoint->GetTransform().Position(), EndWaypoint->GetTransform().Position());
    const float linearDistance = std::max(distance - DesiredAccelDist * accelerationCount, 0.f);
    if (linearDistance > 0) phases.LinearPhase = {.Distance = linearDistance, .Duration = linearDistance / HeroMoveSpeed};
    if (accelerationCount == 0) return;

    // Acceleration and deceleration share the remaining distance.
    const float accelerationDistance = (distance - linearDistance) / accelerationCount;
    const float accelerationDuration = std::sqrt(2 * accelerationDistance / HeroAcceleration);
    const LevelSegmentPhase accelerationPhase{.Distance = accelerationDistance, .Duration = accelerationDuration};
    if (accelerates) phases.AccelerationPhase = accelerationPhase;
    if (decelerates) phases.DecelerationPhase = accelerationPhase;
}

// Returns the time to rise from the start to the apex of the arc, plus the time to fall from the apex to the end.
float LevelSegmentBuilder::GetJumpDuration() const {
    const Vec3 from = StartWaypoint->GetTransform().Position(), to = EndWaypoint->GetTransform().Position();
    const float jumpHeight = EndWaypoint->JumpHeight();
    constexpr float MinHorizontalDistance = 1;  // prevents a division by 0 if the hero jumps on the spot
    const float horizontalDistance = std::max(MinHorizontalDistance, glm::distance(Vec2(from.x, from.z), Vec2(to.x, to.z)));

    // Estimate where the apex of the arc is: in the middle of the path, or nearer to the higher end. The offset is NaN (0 / 0) if the path
    // is level and the jump has no height.
    const float apexOffset = (to.y - from.y) / (8 * horizontalDistance * jumpHeight);
    const float apexProgress = std::isnan(apexOffset) ? 0.5f : Math::Clamp01(0.5f + apexOffset);
    const float apexY = Math::Lerp(from.y, to.y, apexProgress) + Curves::JumpParabola::Evaluate(jumpHeight, apexProgress);

    const float riseTime = std::sqrt(2 * std::abs(apexY - from.y) / JUMP_GRAVITY);
    const float fallTime = std::sqrt(2 * std::abs(apexY - to.y) / JUMP_GRAVITY);
    return riseTime + fallTime;
}

}  // namespace Kelmar::Level
