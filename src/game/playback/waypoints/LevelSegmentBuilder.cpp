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
    phases.HoldPhase.Duration = std::max(StartWaypoint->HoldDurationSeconds(), 0.f);

    const bool isJumpOrFall = StartWaypoint->VerticalMovement() || EndWaypoint->JumpHeight() > 0;
    if (isJumpOrFall)
        AddJumpPhase(phases);
    else
        AddRunPhases(phases);
    return phases;
}
void LevelSegmentBuilder::AddJumpPhase(LevelSegmentPhaseDurations& phases) const {
    // In the air, the hero keeps his speed. He needs at least as long as gravity requires.
    constexpr bool Accelerates = false, Decelerates = false;
    AddMovementPhases(phases, Accelerates, Decelerates);
    phases.LinearPhase.Duration = std::max(phases.LinearPhase.Duration, GetJumpDuration());
}
void LevelSegmentBuilder::AddRunPhases(LevelSegmentPhaseDurations& phases) const {
    const int direction = EndWaypoint->GetDirection();

    // The hero accelerates after a stop or turn.
    const bool stopsAtStart = StartWaypoint->HoldDurationSeconds() > 0;
    const bool turnsAtStart = StartWaypoint->GetDirection() != direction;
    const bool accelerates = stopsAtStart || turnsAtStart;

    // He decelerates before a stop or turn.
    const bool stopsAtEnd = EndWaypoint->HoldDurationSeconds() > 0;
    const bool turnsAtEnd = NextWaypoint->GetDirection() != direction;
    const bool decelerates = stopsAtEnd || turnsAtEnd;

    AddMovementPhases(phases, accelerates, decelerates);
}
void LevelSegmentBuilder::AddMovementPhases(LevelSegmentPhaseDurations& phases, bool accelerates, bool decelerates) const {
    // The hero runs at full speed where he neither accelerates nor decelerates.
    const float accelerationCount = (accelerates ? 1.f : 0.f) + (decelerates ? 1.f : 0.f);
    const float distance = glm::distance(StartWaypoint->GetTransform().Position(), EndWaypoint->GetTransform().Position());
    const float fullSpeedDistance = std::max(distance - DesiredAccelDist * accelerationCount, 0.f);
    if (fullSpeedDistance > 0) phases.LinearPhase = {.Distance = fullSpeedDistance, .Duration = fullSpeedDistance / HeroMoveSpeed};
    if (accelerationCount == 0) return;

    // Acceleration and deceleration share the remaining distance.
    const float accelerationDistance = (distance - fullSpeedDistance) / accelerationCount;
    const float accelerationDuration = std::sqrt(2 * accelerationDistance / HeroAcceleration);
    const LevelSegmentPhase accelerationPhase{.Distance = accelerationDistance, .Duration = accelerationDuration};
    if (accelerates) phases.AccelerationPhase = accelerationPhase;
    if (decelerates) phases.DecelerationPhase = accelerationPhase;
}

// Estimates at which part of a jump the hero is highest: 0 is the start of the jump and 1 its end.
static float EstimateApexProgress(float heightDifference, float horizontalDistance, float jumpHeight) {
    constexpr float Middle = 0.5f;
    if (heightDifference == 0) return Middle;  // avoids 0 / 0 if the jump has no height

    // The apex is nearer to the higher end. Its exact offset from the middle is heightDifference / (8 * jumpHeight). The estimate also
    // divides by the distance, so it is too small for long jumps. If jumpHeight is 0, the apex is at the higher end.
    const float offset = heightDifference / (8 * horizontalDistance * jumpHeight);
    return Math::Clamp01(Middle + offset);
}
// Returns the time to fall by a height. Rising to this height takes the same time.
static float GetFallDuration(float height) { return std::sqrt(2 * std::abs(height) / LevelSegmentBuilder::JUMP_GRAVITY); }

// Returns the time to rise from the start to the apex of the arc, plus the time to fall from the apex to the end.
float LevelSegmentBuilder::GetJumpDuration() const {
    const Vec3 from = StartWaypoint->GetTransform().Position(), to = EndWaypoint->GetTransform().Position();
    const float jumpHeight = EndWaypoint->JumpHeight();
    constexpr float MinHorizontalDistance = 1;  // prevents a division by 0 if the hero jumps on the spot
    const float horizontalDistance = std::max(MinHorizontalDistance, glm::distance(Vec2(from.x, from.z), Vec2(to.x, to.z)));

    const float apexProgress = EstimateApexProgress(to.y - from.y, horizontalDistance, jumpHeight);
    const float apexY = Math::Lerp(from.y, to.y, apexProgress) + Curves::JumpParabola::Evaluate(jumpHeight, apexProgress);

    const float riseDuration = GetFallDuration(apexY - from.y);
    const float fallDuration = GetFallDuration(apexY - to.y);
    return riseDuration + fallDuration;
}

}  // namespace Kelmar::Level
