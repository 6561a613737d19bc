#include "game/playback/waypoints/LevelSegmentEvaluator.h"

#include <algorithm>

#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "game/playback/characters/EnemyCharacterController.h"
#include "game/playback/hero/HeroCharacterController.h"
#include "game/playback/hero/HeroFlipCurves.h"
#include "game/playback/waypoints/JumpParabola.h"
#include "game/playback/waypoints/LevelSegment.h"
#include "game/playback/waypoints/Waypoint.h"

using namespace Engine;

namespace Kelmar::Level {
namespace {

constexpr Vec3 Right{1, 0, 0}, Up{0, 1, 0};
Quat RotationAbout(Vec3 axis, float degrees) { return glm::angleAxis(glm::radians(degrees), axis); }

// An enemy counts as killed as soon as he is marked for death. A boss must also be dead. Hostages and bonus drones never count as
// killed, so the result is always false for an aiming sequence that contains one.
bool AreAllEnemiesKilled(const AimingSequence& aimingSequence) {
    const auto countsAsKilled = [](const Ref<BaseNonPlayerCharacterController>& character) {
        if (!character) return true;
        const auto* enemy = Cast<EnemyCharacterController>(character.Get());
        if (!enemy || !enemy->IsMarkedForDeath()) return false;
        return !enemy->IsBoss() || !enemy->IsAlive();
    };
    return std::ranges::all_of(aimingSequence.LinkedEnemies(), countsAsKilled);
}

// The parameters are the end waypoints of two successive segments. Returns true if the aim does not fade between these segments.
bool IsAimContinuous(const Waypoint* segmentEnd, const Waypoint* nextSegmentEnd) {
    if (!segmentEnd || !segmentEnd->IsAimingSequenceEnabled()) return false;
    if (!nextSegmentEnd || !nextSegmentEnd->IsAimingSequenceEnabled()) return false;
    const bool lastsUntilEnd = segmentEnd->AimingSequence().AimTemporalBounds().y >= 1;
    const bool beginsAtStart = nextSegmentEnd->AimingSequence().AimTemporalBounds().x <= 0;
    return lastsUntilEnd && beginsAtStart;
}

float GetLaserIntensity(const LevelSegment& segment, float localTime, float fadeDuration) {
    return LevelSegmentEvaluator::EvaluateLaserIntensity(segment.StartWaypoint.Get(), *segment.EndWaypoint, localTime,
                                                         segment.AllEnemiesKilledAtLocalTime, segment.Duration, fadeDuration);
}
// Returns how far the aim has turned: 0 at its start angle, 1 at its end angle. The aim also turns while the laser fades in (below 0) and
// out (above 1). It turns at the same speed, even if the laser fades out early because all enemies have been killed.
float GetAimProgress(const LevelSegment& segment, float localTime, float fadeDuration) {
    const auto [aimStart, aimEnd] = LevelSegmentEvaluator::ComputeFullAimingStartAndEnd(segment.StartWaypoint.Get(), *segment.EndWaypoint,
                                                                                        segment.Duration, fadeDuration);
    if (aimEnd > aimStart) return (localTime - aimStart) / (aimEnd - aimStart);
    return localTime < aimStart ? 0.f : 1.f;
}

// Turns the aim from its start angle to its end angle.
void TurnAim(const AimingSequence& aimingSequence, float progress, EvaluatedFrame& frame) {
    const float angle = Math::LerpUnclamped(aimingSequence.StartAngle(), aimingSequence.EndAngle(), progress);
    frame.AimRotation = RotationAbout(Right, -angle);
    frame.AimFullRotationsRemaining = (1 - progress) * std::abs((aimingSequence.StartAngle() - aimingSequence.EndAngle()) / 360);
}
// Notifies the segment as soon as all of its enemies have been killed.
void DetectLastKill(LevelSegment& segment, float localTime) {
    const bool isAlreadyDetected = segment.AllEnemiesKilledAtLocalTime.has_value();
    if (isAlreadyDetected || !AreAllEnemiesKilled(segment.EndWaypoint->AimingSequence())) return;
    segment.AllEnemiesKilledAtLocalTime = localTime;
    segment.OnAllEnemiesKilled();
}
void UpdateAim(const LevelSegment& segment, float localTime, float fadeDuration, EvaluatedFrame& frame) {
    frame.AimIntensity = GetLaserIntensity(segment, localTime, fadeDuration);
    if (frame.AimIntensity <= 0) return;

    const float aimProgress = GetAimProgress(segment, localTime, fadeDuration);
    TurnAim(segment.EndWaypoint->AimingSequence(), aimProgress, frame);
}

void EvaluateSomersaults(const Waypoint& end, float normalizedTime, EvaluatedFrame& frame) {
    const Ref<Characters::Hero::AHeroFlipCurve> curve = end.FlipCurveOverride();
    const float flipProgress = curve ? curve->Evaluate(normalizedTime) : Math::SmoothStep(0, 1, normalizedTime);
    const float flipCount = static_cast<float>(end.NumFrontFlips());
    const float completedFlips = flipProgress * flipCount;
    const float remainingFlips = flipCount - completedFlips;
    // The hero rolls up during the first quarter of the first flip, and stretches during the last quarter of the last flip.
    frame.Tuck = Math::Clamp01(4 * std::min(std::abs(completedFlips), std::abs(remainingFlips)));
    frame.PitchRollRotation = RotationAbout(Right, std::fmod(completedFlips, 1.f) * 360);
}

// Turns the hero from the rotation of the start waypoint to the rotation of the end waypoint.
void EvaluateYaw(const LevelSegment& segment, float normalizedTime, EvaluatedFrame& frame) {
    const Quat startRotation = segment.StartWaypoint->GetTransform().Rotation();
    const Quat endRotation = frame.YawRotation;  // set by EvaluateByLocalTime()
    const Vec2 turnPeriod = segment.EndWaypoint->RotationSlerpBounds();
    const float turnProgress = Math::InverseLerp(turnPeriod.x, turnPeriod.y, Math::SmoothStep(0, 1, normalizedTime));
    frame.YawRotation = Math::Slerp(startRotation, endRotation, turnProgress);
}

// Turns the hero's body round while he runs backwards.
void AddBackwardsRotation(const LevelSegment& segment, float normalizedTime, EvaluatedFrame& frame) {
    const std::vector<float>& turnTimes = segment.EndWaypoint->RotationFlipControlPoints();
    const float turnDuration = LevelSegmentEvaluator::FLIP_DURATION / segment.Duration;
    const Quat backwardsRotation =
        LevelSegmentEvaluator::EvaluateYawByFlipControlPoints(turnTimes, normalizedTime, frame.DirectionSign, turnDuration);
    frame.PitchRollRotation = frame.PitchRollRotation * backwardsRotation;
}

}  // namespace

EvaluatedFrame LevelSegmentEvaluator::EvaluateByLocalTime(LevelSegment& segment, float localTime,
                                                          const Characters::Hero::HeroCharacterController& hero) {
    const Waypoint* start = segment.StartWaypoint.Get();
    Waypoint& end = *segment.EndWaypoint;
    const float normalizedTime = ToNormalizedTimeModulatedByHoldPhaseOnly(localTime, segment);
    const float normalizedDistance = ToNormalizedDistanceModulatedByPhaseDurations(localTime, segment);

    EvaluatedFrame frame;
    frame.WorldPosition = end.GetTransform().Position();
    frame.YawRotation = end.GetTransform().Rotation();
    frame.DirectionSign = GetDirectionSign(start, &end);
    if (end.IsAimingSequenceEnabled()) {
        const float fadeDuration = hero.AimSequenceFadeSeconds();
        DetectLastKill(segment, localTime);
        UpdateAim(segment, localTime, fadeDuration, frame);
    }
    const bool hasArrived = normalizedDistance >= 1;
    if (hasArrived || !start) return frame;

    frame.Speed = EvaluateNormalizedSpeed(localTime, hero.MoveSpeed(), segment);
    frame.RunAnimationSpeed = std::min(frame.Speed, end.SpeedMult());
    frame.WorldPosition = EvaluateHeroPosition(start, end, normalizedDistance, normalizedTime);
    EvaluateYaw(segment, normalizedTime, frame);
    if (end.JumpHeight() > 0) EvaluateSomersaults(end, normalizedTime, frame);
    AddBackwardsRotation(segment, normalizedTime, frame);
    return frame;
}

float LevelSegmentEvaluator::ToNormalizedTimeModulatedByHoldPhaseOnly(float localTime, const LevelSegment& segment) {
    const float movementTime = localTime - segment.PhaseDurations.HoldPhase.Duration;
    const float movementDuration = segment.PhaseDurations.MovementDuration();
    if (movementTime <= 0 || movementDuration <= 0) return 0;
    return movementTime / movementDuration;
}

float LevelSegmentEvaluator::ToNormalizedDistanceModulatedByPhaseDurations(float localTime, const LevelSegment& segment) {
    const auto& [wait, acceleration, constantSpeed, deceleration] = segment.PhaseDurations;
    const float totalDistance = segment.PhaseDurations.TotalDistance();

    const float timeSinceWait = localTime - wait.Duration;
    if (timeSinceWait <= 0 || totalDistance <= 0) return 0;  // the hero has not moved yet
    if (timeSinceWait < acceleration.Duration) return EvaluateAccelerationPhase(acceleration, timeSinceWait, totalDistance);

    const float timeSinceAcceleration = timeSinceWait - acceleration.Duration;
    if (timeSinceAcceleration < constantSpeed.Duration) {
        const float startProgress = acceleration.Distance / totalDistance;
        const float endProgress = 1 - deceleration.Distance / totalDistance;
        return Math::Lerp(startProgress, endProgress, timeSinceAcceleration / constantSpeed.Duration);
    }

    const float timeSinceConstantSpeed = timeSinceAcceleration - constantSpeed.Duration;
    const float remainingTime = deceleration.Duration - timeSinceConstantSpeed;
    if (remainingTime <= 0) return 1;  // the hero has arrived

    // Deceleration is acceleration in reverse, so the remaining time gives the remaining distance.
    return 1 - EvaluateAccelerationPhase(deceleration, remainingTime, totalDistance);
}

float LevelSegmentEvaluator::EvaluateNormalizedSpeed(float localTime, float heroMoveSpeed, const LevelSegment& segment) {
    const auto& [wait, acceleration, constantSpeed, deceleration] = segment.PhaseDurations;

    const float timeSinceWait = localTime - wait.Duration;
    if (timeSinceWait <= 0 || segment.PhaseDurations.TotalDistance() <= 0) return 0;  // the hero stands still
    if (timeSinceWait < acceleration.Duration) return EvaluateAccelerationPhaseSpeed(acceleration, timeSinceWait) / heroMoveSpeed;

    const float timeSinceAcceleration = timeSinceWait - acceleration.Duration;
    if (timeSinceAcceleration < constantSpeed.Duration || deceleration.Duration <= 0) return 1;

    // Deceleration is acceleration in reverse, so the remaining time gives the speed.
    const float timeSinceConstantSpeed = timeSinceAcceleration - constantSpeed.Duration;
    const float remainingTime = deceleration.Duration - timeSinceConstantSpeed;
    return EvaluateAccelerationPhaseSpeed(deceleration, remainingTime) / heroMoveSpeed;
}

float LevelSegmentEvaluator::EvaluateAccelerationPhase(const LevelSegmentPhase& phase, float localTime, float totalDistance) {
    const float progress = localTime / phase.Duration;
    return phase.Distance * progress * progress / totalDistance;
}
float LevelSegmentEvaluator::EvaluateAccelerationPhaseSpeed(const LevelSegmentPhase& phase, float localTime) {
    return 2 * phase.Distance / (phase.Duration * phase.Duration) * localTime;
}

std::string LevelSegmentEvaluator::GetWaypointName(const Waypoint* waypoint) {
    return waypoint ? waypoint->GetSceneObject().Name() : "None";
}
float LevelSegmentEvaluator::GetDirectionSign(const Waypoint* start, const Waypoint* end) {
    if (!start && !end) return 0;
    if (!start || !end) return 1;
    return Math::Sign(end->GetTransform().Position().x - start->GetTransform().Position().x);
}

Vec3 LevelSegmentEvaluator::EvaluateHeroPosition(const Waypoint* start, const Waypoint& end, float tHorizontal, float tVertical) {
    const Vec3 to = end.GetTransform().Position();
    if (!start) return to;
    const Vec3 from = start->GetTransform().Position();
    const bool isJump = end.JumpHeight() > 0;
    return isJump ? Curves::JumpParabola::Evaluate(from, to, end.JumpHeight(), tVertical) : Math::Lerp(from, to, tHorizontal);
}

// The hero runs backwards from the first point to the second, from the third to the fourth, and so on. If the number of points is odd, he
// runs backwards from the last point to the end of the segment.
Quat LevelSegmentEvaluator::EvaluateYawByFlipControlPoints(const std::vector<float>& points, float t, float directionSign,
                                                           float flipDuration) {
    const auto nextPoint = std::ranges::upper_bound(points, t);
    const auto passedPointCount = nextPoint - points.begin();
    const bool isBackwards = passedPointCount % 2 == 1;
    if (!isBackwards) return {1, 0, 0, 0};

    const float start = *std::prev(nextPoint), end = nextPoint == points.end() ? 1 : *nextPoint;
    // The hero turns round after the start point, and turns back before the end point.
    const float turnAtStart = Math::SmoothStep(0, 1, (t - start) / flipDuration);
    const float turnAtEnd = Math::SmoothStep(0, 1, (end - t) / flipDuration);
    return RotationAbout(Up, std::min(turnAtStart, turnAtEnd) * directionSign * 180);
}

LevelSegmentEvaluator::FullAimingInterval LevelSegmentEvaluator::ComputeFullAimingStartAndEnd(
    const Waypoint* start, const Waypoint& end, float segmentDuration, float fadeDuration,
    std::optional<float> allEnemiesKilledAtLocalTime) {
    const Vec2 bounds = end.AimingSequence().AimTemporalBounds();
    float aimStart = Math::Lerp(fadeDuration, segmentDuration - fadeDuration, bounds.x);
    float aimEnd = Math::Lerp(fadeDuration, segmentDuration - fadeDuration, bounds.y);
    if (allEnemiesKilledAtLocalTime) aimEnd = *allEnemiesKilledAtLocalTime;
    if (IsAimContinuous(start, &end)) aimStart = 0;
    if (IsAimContinuous(&end, end.NextWaypoint())) aimEnd = segmentDuration;
    return {aimStart, std::max(aimStart, aimEnd)};
}

float LevelSegmentEvaluator::EvaluateLaserIntensity(const Waypoint* start, const Waypoint& end, float localTime,
                                                    std::optional<float> allEnemiesKilledAtLocalTime, float segmentDuration,
                                                    float fadeDuration) {
    if (!end.IsAimingSequenceEnabled()) return 0;
    const auto [aimStart, aimEnd] = ComputeFullAimingStartAndEnd(start, end, segmentDuration, fadeDuration, allEnemiesKilledAtLocalTime);
    const float fadeInStart = aimStart - fadeDuration, fadeOutEnd = aimEnd + fadeDuration;
    if (localTime < fadeInStart || localTime > fadeOutEnd) return 0;
    if (localTime < aimStart) return Math::SmoothStep(0, 1, (localTime - fadeInStart) / fadeDuration);
    if (localTime > aimEnd) return Math::SmoothStep(1, 0, (localTime - aimEnd) / fadeDuration);
    return 1;
}

}  // namespace Kelmar::Level
