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
    if (kind == TweenValue::Kind::Rotation) {
        const DQuat nearerEnd(Math::NearerQuaternion(from.As<Quat>(), to.As<Quat>()));  // so that the rotation takes the shorter way
        return ValueOfRotation(glm::mix(RotationOf(from), nearerEnd, progress));
    }
    TweenValue value;
    for (int i = 0; i < 4; ++i) value.Numbers[i] = from.Numbers[i] + (to.Numbers[i] - from.Numbers[i]) * progress;
    return value;
}

// Returns the offset of a punch as a multiple of its strength: a sine wave with decreasing amplitude.
double PunchFactor(const TweenPlan& plan, double progress) {
    if (progress >= 1) return 0;
    const int halfSwings = std::max(plan.Vibrato, 1);
    const double swing = std::sin(M_PI * halfSwings * progress) * (1 - progress);
    return swing < 0 ? swing * plan.Elasticity : swing;
}

// Returns a pseudo-random number from 0 to 1. The same arguments always give the same number, so a rewound shake repeats its motion.
double PseudoRandomFraction(std::uint32_t id, int index, int axis) {
    constexpr double hashRange = 4294967296.0;  // 2^32
    std::uint32_t hash =
        id * 0x9E3779B9u ^ static_cast<std::uint32_t>(index) * 0x85EBCA6Bu ^ static_cast<std::uint32_t>(axis) * 0xC2B2AE35u;
    hash = (hash ^ hash >> 16) * 0x7FEB352Du;
    hash = (hash ^ hash >> 15) * 0x846CA68Bu;
    return (hash ^ hash >> 16) / hashRange;
}

// A shake is a series of random offsets. Returns the offset with this index on one axis, as a multiple of the strength of the shake.
double ShakeFactor(const TweenRecord& tween, int index, int offsetCount, int axis) {
    if (index <= 0 || index >= offsetCount) return 0;  // a shake starts and ends without an offset

    // Choose a random size, which decreases towards the end if the shake fades out.
    const TweenPlan& plan = tween.Plan;
    constexpr double maxRandomness = 180;
    const double randomFactor = 1 - PseudoRandomFraction(tween.Id, index, axis) * plan.Randomness / maxRandomness;
    const double fadeFactor = plan.FadeOut ? 1 - double(index) / offsetCount : 1;
    const double factor = randomFactor * fadeFactor;

    // Consecutive offsets have opposite directions. The direction of the first one is random.
    const bool areEvenNegative = PseudoRandomFraction(tween.Id, 0, axis) >= 0.5;
    const bool isEven = index % 2 == 0;
    const bool isNegative = isEven == areEvenNegative;
    return isNegative ? -factor : factor;
}

TweenValue ShakenValue(const TweenRecord& tween, double progress) {
    // A shake moves through a series of random offsets. Find the last offset that it has reached, and the progress to the next one.
    const int offsetCount = std::max(tween.Plan.Vibrato, 2);
    const double elapsedOffsets = progress * offsetCount;
    const int index = static_cast<int>(elapsedOffsets);
    const double t = elapsedOffsets - index;
    const double smoothT = t * t * (3 - 2 * t);

    // Interpolate between both offsets, and add the result to the start value.
    const TweenValue& strength = tween.Plan.To;
    TweenValue value = tween.Plan.From;
    for (int axis = 0; axis < 3; ++axis) {
        const double previousFactor = ShakeFactor(tween, index, offsetCount, axis);
        const double nextFactor = ShakeFactor(tween, index + 1, offsetCount, axis);
        value.Numbers[axis] += strength.Numbers[axis] * (previousFactor + (nextFactor - previousFactor) * smoothT);
    }
    return value;
}

// For Kind::Integers: rounds the value while the tween runs. A rewound or finished tween gets its exact start or end value.
TweenValue RoundIfInteger(const TweenRecord& tween, TweenValue value) {
    const bool isAtStartOrEnd = tween.Position < 0 || tween.Position >= tween.TotalDuration();
    if (tween.Plan.Kind != TweenValue::Kind::Integers || isAtStartOrEnd) return value;
    for (double& number : value.Numbers) number = std::round(number);
    return value;
}

// For Motion::By: writes the change since the previous update.
void WriteChange(TweenRecord& tween, double progress) {
    const TweenValue value = RoundIfInteger(tween, Blend(tween.Plan.Kind, tween.Plan.From, tween.Plan.To, progress));
    TweenValue change;
    if (tween.Plan.Kind == TweenValue::Kind::Rotation)
        change = ValueOfRotation(RotationOf(value) * glm::inverse(RotationOf(tween.LastValue)));
    else
        change = AddScaled(value, tween.LastValue, -1);
    tween.LastValue = value;
    tween.Accessor->Write(change);
}

double ApplyEase(const TweenRecord& tween, double progress) {
    const auto t = static_cast<float>(progress);
    if (tween.EaseCurve) return tween.EaseCurve->Evaluate(t);
    if (tween.CustomEase) {
        constexpr float overshoot = 1.70158f, period = 0;
        return tween.CustomEase(t * tween.Plan.Duration, tween.Plan.Duration, overshoot, period);
    }
    return Evaluate(tween.Ease, t);
}

// Returns true if LoopType::Accumulate has an effect on this motion. A punch, for example, repeats its first loop instead.
bool CanAccumulate(const TweenPlan& plan) {
    return plan.Motion == TweenPlan::MotionType::To || plan.Motion == TweenPlan::MotionType::By || plan.Accumulates;
}

struct CurrentLoop {
    double Index = 0, Progress = 1;
};

// Finds the loop at the current position. At the end of the tween, this is the end of the last loop.
CurrentLoop FindCurrentLoop(const TweenRecord& tween) {
    CurrentLoop loop;
    if (tween.Position >= tween.TotalDuration()) {
        loop.Index = tween.LoopCount - 1;
    } else if (tween.Duration > 0) {
        const double elapsedLoops = tween.Position / tween.Duration;
        if (tween.LoopCount != 1) loop.Index = std::floor(elapsedLoops);
        loop.Progress = elapsedLoops - loop.Index;
    }
    return loop;
}

// Returns the eased progress at the current position: 0 at the start value and 1 at the end value. With LoopType::Accumulate, the second
// loop goes from 1 to 2, and so on.
double EasedProgress(const TweenRecord& tween) {
    if (tween.Position < 0) return 0;  // the tween has not started or has been rewound

    auto [loop, loopProgress] = FindCurrentLoop(tween);
    const bool isReversed = tween.LoopMode == LoopType::BackAndForth && std::fmod(loop, 2) != 0;
    if (isReversed) loopProgress = 1 - loopProgress;
    const double progress = ApplyEase(tween, loopProgress);

    // With LoopType::Accumulate, each loop continues where the previous one has ended.
    const bool accumulates = tween.LoopMode == LoopType::Accumulate && CanAccumulate(tween.Plan);
    return accumulates ? progress + loop : progress;
}

// Moves the end value by the same amount as the start value.
void MoveEndWithStart(TweenPlan& plan, const TweenValue& newStart) {
    if (plan.Kind == TweenValue::Kind::Rotation) {
        plan.To = ValueOfRotation(RotationOf(plan.To) * glm::inverse(RotationOf(plan.From)) * RotationOf(newStart));
    } else {
        const TweenValue change = AddScaled(plan.To, plan.From, -1);
        plan.To = AddScaled(change, newStart, 1);
    }
}

}  // namespace

void DetermineStartAndEnd(TweenRecord& tween) {
    using Motion = TweenPlan::MotionType;
    TweenPlan& plan = tween.Plan;
    const bool startsAtCurrentValue = plan.Motion == Motion::To || plan.Motion == Motion::Punch || plan.Motion == Motion::Shake;
    const bool isFirstLoop = !tween.FirstLoopPlan;
    if (isFirstLoop) {
        // A custom motion also needs Read(), which calls the `readStart` function of the motion.
        const bool needsRead = startsAtCurrentValue || plan.Motion == Motion::Custom;
        if (needsRead) plan.From = tween.Accessor->Read();
        return;
    }

    // The tween is in a later loop of a sequence with LoopType::Accumulate. If its motion can accumulate, it continues where the previous
    // loop has ended, so the start value and the end value both move.
    const bool accumulates = CanAccumulate(plan);
    TweenValue start = accumulates ? plan.To : plan.From;
    if (startsAtCurrentValue) start = tween.Accessor->Read();
    if (accumulates) MoveEndWithStart(plan, start);
    plan.From = start;
}

void WriteValue(TweenRecord& tween) {
    const double progress = EasedProgress(tween);
    const TweenPlan& plan = tween.Plan;
    TweenValue value;
    switch (plan.Motion) {
        case TweenPlan::MotionType::By:
            WriteChange(tween, progress);  // writes only the change since the previous update
            return;
        case TweenPlan::MotionType::To:
        case TweenPlan::MotionType::Run:
        case TweenPlan::MotionType::Custom:
            value = Blend(plan.Kind, plan.From, plan.To, progress);
            break;
        case TweenPlan::MotionType::Punch: {
            const TweenValue& strength = plan.To;
            value = AddScaled(plan.From, strength, PunchFactor(plan, progress));
            break;
        }
        case TweenPlan::MotionType::Shake:
            value = ShakenValue(tween, progress);
            break;
    }
    tween.Accessor->Write(RoundIfInteger(tween, value));
}

}  // namespace Engine
