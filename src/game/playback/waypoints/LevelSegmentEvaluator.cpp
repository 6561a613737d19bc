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
Quat Turn(float degrees, Vec3 axis) { return glm::angleAxis(glm::radians(degrees), axis); }

float Part(float value, float whole) { return whole > 0 ? value / whole : 0; }

// Nobody who has to be stopped is left. Hostages stay to be thought of.
bool IsEverybodyDealtWith(const AimingSequence& aiming) {
    return std::ranges::all_of(aiming.LinkedEnemies(), [](const Ref<BaseNonPlayerCharacterController>& character) {
        if (!character) return true;
        const auto* enemy = Cast<EnemyCharacterController>(character.Get());
        return enemy && enemy->IsMarkedForDeath() && (!enemy->IsBoss() || !enemy->IsAlive());
    });
}

void Aim(LevelSegment& segment, float localTime, float fadeDuration, EvaluatedFrame& frame) {
    const Waypoint* start = segment.StartWaypoint.Get();
    const Waypoint& end = *segment.EndWaypoint;
    const AimingSequence& aiming = end.AimingSequence();
    if (!segment.AllEnemiesKilledAtLocalTime && IsEverybodyDealtWith(aiming)) {
        segment.AllEnemiesKilledAtLocalTime = localTime;
        segment.OnAllEnemiesKilled();
    }
    frame.AimIntensity = LevelSegmentEvaluator::EvaluateLaserIntensity(start, end, localTime, segment.AllEnemiesKilledAtLocalTime,
                                                                       segment.Duration, fadeDuration);
    if (frame.AimIntensity <= 0) return;
    // The sweep keeps its pace also when it fades out early.
    const auto [from, to] = LevelSegmentEvaluator::ComputeFullAimingStartAndEnd(start, end, segment.Duration, fadeDuration);
    const float swept = to > from ? (localTime - from) / (to - from) : localTime < from ? 0 : 1;
    frame.AimRotation = Turn(-Math::LerpUnclamped(aiming.StartAngle(), aiming.EndAngle(), swept), Right);
    frame.AimFullRotationsRemaining = (1 - swept) * std::abs((aiming.StartAngle() - aiming.EndAngle()) / 360);
}

}  // namespace

EvaluatedFrame LevelSegmentEvaluator::EvaluateByLocalTime(LevelSegment& segment, float localTime,
                                                          const Characters::Hero::HeroCharacterController& hero) {
    const Waypoint* start = segment.StartWaypoint.Get();
    Waypoint& end = *segment.EndWaypoint;
    const float time = ToNormalizedTimeModulatedByHoldPhaseOnly(localTime, segment);
    const float distance = ToNormalizedDistanceModulatedByPhaseDurations(localTime, segment);
    const float smoothTime = Math::SmoothStep(0, 1, time);

    EvaluatedFrame frame;
    frame.WorldPosition = end.GetTransform().Position();
    frame.YawRotation = end.GetTransform().Rotation();
    frame.DirectionSign = GetDirectionSign(start, &end);
    if (end.IsAimingSequenceEnabled()) Aim(segment, localTime, hero.AimSequenceFadeSeconds(), frame);
    if (distance >= 1 || !start) return frame;

    frame.Speed = EvaluateNormalizedSpeed(localTime, hero.MoveSpeed(), segment);
    frame.Pace = std::min(frame.Speed, end.SpeedMult());
    frame.WorldPosition = EvaluateHeroPosition(start, end, distance, time);
    const Vec2 turning = end.RotationSlerpBounds();
    frame.YawRotation =
        Math::Slerp(start->GetTransform().Rotation(), frame.YawRotation, Math::InverseLerp(turning.x, turning.y, smoothTime));
    if (end.JumpHeight() > 0) {
        const Ref<Characters::Hero::AHeroFlipCurve> curve = end.FlipCurveOverride();
        const float all = static_cast<float>(end.NumFrontFlips()), flips = (curve ? curve->Evaluate(time) : smoothTime) * all;
        frame.Tuck = Math::Clamp01(4 * std::min(std::abs(flips), std::abs(all - flips)));  // within a quarter of a turn
        frame.PitchRollRotation = Turn(std::fmod(flips, 1.f) * 360, Right);
    }
    frame.PitchRollRotation =
        frame.PitchRollRotation *
        EvaluateYawByFlipControlPoints(end.RotationFlipControlPoints(), time, frame.DirectionSign, FLIP_DURATION / segment.Duration);
    return frame;
}

float LevelSegmentEvaluator::ToNormalizedTimeModulatedByHoldPhaseOnly(float localTime, const LevelSegment& segment) {
    const float moving = localTime - segment.PhaseDurations.HoldPhase.Duration;
    return moving <= 0 ? 0 : Part(moving, segment.PhaseDurations.MovementDuration());
}

float LevelSegmentEvaluator::ToNormalizedDistanceModulatedByPhaseDurations(float localTime, const LevelSegment& segment) {
    const auto& [hold, acceleration, linear, deceleration] = segment.PhaseDurations;
    const float total = segment.PhaseDurations.TotalDistance();
    float time = localTime - hold.Duration;
    if (time <= 0 || total <= 0) return 0;
    if (time < acceleration.Duration) return EvaluateAccelerationPhase(acceleration, time, total);
    time -= acceleration.Duration;
    if (time < linear.Duration) return Math::Lerp(acceleration.Distance / total, 1 - deceleration.Distance / total, time / linear.Duration);
    const float left = deceleration.Duration - (time - linear.Duration);
    return left <= 0 ? 1 : 1 - EvaluateAccelerationPhase(deceleration, left, total);
}

float LevelSegmentEvaluator::EvaluateNormalizedSpeed(float localTime, float heroMoveSpeed, const LevelSegment& segment) {
    const auto& [hold, acceleration, linear, deceleration] = segment.PhaseDurations;
    const float time = localTime - hold.Duration;
    if (time <= 0 || segment.PhaseDurations.TotalDistance() <= 0) return 0;
    if (time < acceleration.Duration) return EvaluateAccelerationPhaseSpeed(acceleration, time) / heroMoveSpeed;
    const float left = deceleration.Duration - (time - acceleration.Duration - linear.Duration);
    if (time - acceleration.Duration < linear.Duration || deceleration.Duration <= 0) return 1;
    return EvaluateAccelerationPhaseSpeed(deceleration, left) / heroMoveSpeed;
}

float LevelSegmentEvaluator::EvaluateAccelerationPhase(const LevelSegmentPhase& phase, float localTime, float totalDistance) {
    const float part = localTime / phase.Duration;
    return phase.Distance * part * part / totalDistance;
}
float LevelSegmentEvaluator::EvaluateAccelerationPhaseSpeed(const LevelSegmentPhase& phase, float localTime) {
    return 2 * phase.Distance / (phase.Duration * phase.Duration) * localTime;
}

std::string LevelSegmentEvaluator::GetWaypointName(const Waypoint* waypoint) {
    return waypoint ? waypoint->GetSceneObject().Name() : "None";
}
float LevelSegmentEvaluator::GetDirectionSign(const Waypoint* start, const Waypoint* end) {
    if (!start || !end) return start || end ? 1 : 0;
    return Math::Sign(end->GetTransform().Position().x - start->GetTransform().Position().x);
}

Vec3 LevelSegmentEvaluator::EvaluateHeroPosition(const Waypoint* start, const Waypoint& end, float tHorizontal, float tVertical) {
    const Vec3 to = end.GetTransform().Position();
    if (!start) return to;
    const Vec3 from = start->GetTransform().Position();
    return end.JumpHeight() > 0 ? Curves::JumpParabola::Evaluate(from, to, end.JumpHeight(), tVertical) : Math::Lerp(from, to, tHorizontal);
}

// Points come in pairs: he turns round after the first and is back at the second; an odd last one lets him run backwards to the end.
Quat LevelSegmentEvaluator::EvaluateYawByFlipControlPoints(const std::vector<float>& points, float t, float directionSign,
                                                           float flipDuration) {
    const auto next = std::ranges::upper_bound(points, t);
    if ((next - points.begin()) % 2 == 0) return {1, 0, 0, 0};
    const float from = *std::prev(next), to = next == points.end() ? 1 : *next;
    const float turned = std::min(Math::SmoothStep(0, 1, (t - from) / flipDuration), Math::SmoothStep(0, 1, (to - t) / flipDuration));
    return Turn(turned * directionSign * 180, Up);
}

LevelSegmentEvaluator::FullAiming LevelSegmentEvaluator::ComputeFullAimingStartAndEnd(const Waypoint* start, const Waypoint& end,
                                                                                      float segmentDuration, float fadeDuration,
                                                                                      std::optional<float> allEnemiesKilledAtLocalTime) {
    const auto continues = [](const Waypoint* from, const Waypoint* to) {
        return from && to && from->IsAimingSequenceEnabled() && to->IsAimingSequenceEnabled() &&
               from->AimingSequence().AimTemporalBounds().y >= 1 && to->AimingSequence().AimTemporalBounds().x <= 0;
    };
    const auto at = [&](float bound) { return Math::Lerp(fadeDuration, segmentDuration - fadeDuration, bound); };
    const Vec2 bounds = end.AimingSequence().AimTemporalBounds();
    const float from = continues(start, &end) ? 0 : at(bounds.x);
    const float to = continues(&end, end.NextWaypoint()) ? segmentDuration : allEnemiesKilledAtLocalTime.value_or(at(bounds.y));
    return {from, std::max(from, to)};
}

float LevelSegmentEvaluator::EvaluateLaserIntensity(const Waypoint* start, const Waypoint& end, float localTime,
                                                    std::optional<float> allEnemiesKilledAtLocalTime, float segmentDuration,
                                                    float fadeDuration) {
    if (!end.IsAimingSequenceEnabled()) return 0;
    const auto [from, to] = ComputeFullAimingStartAndEnd(start, end, segmentDuration, fadeDuration, allEnemiesKilledAtLocalTime);
    if (localTime < from - fadeDuration || localTime > to + fadeDuration) return 0;
    if (localTime < from) return Math::SmoothStep(0, 1, (localTime - (from - fadeDuration)) / fadeDuration);
    if (localTime > to) return Math::SmoothStep(1, 0, (localTime - to) / fadeDuration);
    return 1;
}

}  // namespace Kelmar::Level
