#include "engine/motion/TweenShape.h"

#include <cmath>

#include "engine/core/Math.h"
#include "engine/motion/TweenPool.h"

namespace Engine {
namespace {

using DQuat = glm::dquat;
DQuat RotationOf(const TweenValue& value) { return {value.Numbers[3], value.Numbers[0], value.Numbers[1], value.Numbers[2]}; }
TweenValue ValueOfRotation(const DQuat& rotation) { return TweenValue(rotation); }

TweenValue AddScaled(TweenValue value, const TweenValue& amount, double factor) {
    for (int i = 0; i < 4; ++i) value.Numbers[i] += amount.Numbers[i] * factor;
    return value;
}

TweenValue Blend(TweenValue::Kind kind, const TweenValue& from, const TweenValue& to, double progress) {
    if (progress == 1) return to;
    if (kind == TweenValue::Kind::Rotation)
        return ValueOfRotation(glm::mix(RotationOf(from), DQuat(Math::NearerQuaternion(from.As<Quat>(), to.As<Quat>())), progress));
    TweenValue value;
    for (int i = 0; i < 4; ++i) value.Numbers[i] = from.Numbers[i] + (to.Numbers[i] - from.Numbers[i]) * progress;
    return value;
}

// A sine wave with decreasing amplitude: the offset of a punch, as a factor.
double PunchFactor(const TweenPlan& plan, double progress) {
    if (progress >= 1) return 0;
    const double swing = std::sin(M_PI * std::max(plan.Vibrato, 1) * progress) * (1 - progress);
    return swing < 0 ? swing * plan.Elasticity : swing;
}

// A pseudo-random number from 0 to 1 that is always the same for the same arguments.
double HashToUnit(std::uint32_t id, int offset, int axis) {
    std::uint32_t hash =
        id * 0x9E3779B9u ^ static_cast<std::uint32_t>(offset) * 0x85EBCA6Bu ^ static_cast<std::uint32_t>(axis) * 0xC2B2AE35u;
    hash = (hash ^ hash >> 16) * 0x7FEB352Du;
    hash = (hash ^ hash >> 15) * 0x846CA68Bu;
    return (hash ^ hash >> 16) / 4294967296.0;
}

// A shake passes through random offsets, alternately in both directions. Returns one of them for one axis, as a factor; the first and the
// last are 0.
double ShakeFactor(const TweenRecord& tween, int offset, int offsetCount, int axis) {
    if (offset <= 0 || offset >= offsetCount) return 0;
    const TweenPlan& plan = tween.Plan;
    const bool isNegative = (HashToUnit(tween.Id, 0, axis) < 0.5) != (offset % 2 == 0);
    const double strength =
        (1 - HashToUnit(tween.Id, offset, axis) * plan.Randomness / 180) * (plan.FadeOut ? 1 - double(offset) / offsetCount : 1);
    return isNegative ? -strength : strength;
}

TweenValue ShakenValue(const TweenRecord& tween, double progress) {
    const int offsetCount = std::max(tween.Plan.Vibrato, 2);
    const double position = progress * offsetCount;
    const int offset = static_cast<int>(position);
    const double t = position - offset, smooth = t * t * (3 - 2 * t);
    TweenValue value = tween.Plan.From;
    for (int axis = 0; axis < 3; ++axis) {
        const double a = ShakeFactor(tween, offset, offsetCount, axis), b = ShakeFactor(tween, offset + 1, offsetCount, axis);
        value.Numbers[axis] += tween.Plan.To.Numbers[axis] * (a + (b - a) * smooth);
    }
    return value;
}

// Rounds numbers of Kind::Whole while the tween is running. The exact start and end values stay as they are.
TweenValue RoundIfWhole(const TweenRecord& tween, TweenValue value) {
    if (tween.Plan.Kind != TweenValue::Kind::Integers || tween.Position < 0 || tween.Position >= tween.TotalDuration()) return value;
    for (double& number : value.Numbers) number = std::round(number);
    return value;
}

// For Motion::By: writes the change since the last update.
void WriteChange(TweenRecord& tween, double progress) {
    const TweenValue value = RoundIfWhole(tween, Blend(tween.Plan.Kind, tween.Plan.From, tween.Plan.To, progress));
    TweenValue change;
    if (tween.Plan.Kind == TweenValue::Kind::Rotation)
        change = ValueOfRotation(RotationOf(value) * glm::inverse(RotationOf(tween.LastValue)));
    else
        change = AddScaled(value, tween.LastValue, -1);
    tween.LastValue = value;
    tween.Access->Write(change);
}

double Eased(const TweenRecord& tween, double progress) {
    const auto t = static_cast<float>(progress);
    if (tween.EaseCurve) return tween.EaseCurve->Evaluate(t);
    if (tween.CustomEase) return tween.CustomEase(t * tween.Plan.Duration, tween.Plan.Duration, 1.70158f, 0);
    return Evaluate(tween.Ease, t);
}

// Tells whether LoopType::AddUp has an effect. Other motions repeat the first loop.
bool CanAddUp(const TweenPlan& plan) { return plan.Type == TweenPlan::Motion::To || plan.Type == TweenPlan::Motion::By || plan.AddsUp; }

// The eased progress at the current position: 0 at the start value, 1 at the end value, above 1 in later loops of LoopType::AddUp.
double Progress(const TweenRecord& tween) {
    if (tween.Position < 0) return 0;
    double loop = 0, t = 1;
    if (tween.Position >= tween.TotalDuration()) {
        loop = tween.LoopCount - 1;
    } else if (tween.Duration > 0) {
        t = tween.Position / tween.Duration;
        if (tween.LoopCount != 1) loop = std::floor(t);
        t -= loop;
    }
    const bool isReversed = tween.LoopMode == LoopType::BackAndForth && std::fmod(loop, 2) != 0;
    const double progress = Eased(tween, isReversed ? 1 - t : t);
    const bool addsUp = tween.LoopMode == LoopType::AddUp && CanAddUp(tween.Plan);
    return addsUp ? progress + loop : progress;
}

}  // namespace

void DetermineStartAndEnd(TweenRecord& tween) {
    using Motion = TweenPlan::Motion;
    TweenPlan& plan = tween.Plan;
    const bool startsAtCurrentValue = plan.Type == Motion::To || plan.Type == Motion::Punch || plan.Type == Motion::Shake;
    if (!tween.FirstLoopPlan) {
        if (startsAtCurrentValue || plan.Type == Motion::Custom) plan.From = tween.Access->Read();
        return;
    }

    const bool addsUp = CanAddUp(plan);
    TweenValue start = addsUp ? plan.To : plan.From;
    if (startsAtCurrentValue) start = tween.Access->Read();
    // The end value moves as far as the start value.
    if (addsUp && plan.Kind == TweenValue::Kind::Rotation)
        plan.To = ValueOfRotation(RotationOf(plan.To) * glm::inverse(RotationOf(plan.From)) * RotationOf(start));
    else if (addsUp)
        plan.To = AddScaled(AddScaled(plan.To, plan.From, -1), start, 1);
    plan.From = start;
}

void WriteValue(TweenRecord& tween) {
    const double progress = Progress(tween);
    const TweenPlan& plan = tween.Plan;
    switch (plan.Type) {
        case TweenPlan::Motion::To:
        case TweenPlan::Motion::Run:
        case TweenPlan::Motion::Custom:
            tween.Access->Write(RoundIfWhole(tween, Blend(plan.Kind, plan.From, plan.To, progress)));
            break;
        case TweenPlan::Motion::By:
            WriteChange(tween, progress);
            break;
        case TweenPlan::Motion::Punch:
            tween.Access->Write(RoundIfWhole(tween, AddScaled(plan.From, plan.To, PunchFactor(plan, progress))));
            break;
        case TweenPlan::Motion::Shake:
            tween.Access->Write(RoundIfWhole(tween, ShakenValue(tween, progress)));
            break;
    }
}

}  // namespace Engine
