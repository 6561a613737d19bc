#include "engine/motion/TweenShape.h"

#include <cmath>

#include "engine/core/Math.h"
#include "engine/motion/TweenPool.h"

namespace Engine {
namespace {

using Motion = TweenSettings::MotionType;
using DQuat = glm::dquat;
DQuat RotationOf(const TweenValue& value) { return {value.Numbers[3], value.Numbers[0], value.Numbers[1], value.Numbers[2]}; }
TweenValue ValueOfRotation(const DQuat& rotation) { return TweenValue(rotation); }

TweenValue Blend(TweenValue::Kind kind, const TweenValue& from, const TweenValue& to, double progress) {
    if (progress == 1) return to;
    if (kind == TweenValue::Kind::Rotation) {
        const DQuat nearerEnd(Math::NearerQuaternion(from.As<Quat>(), to.As<Quat>()));  // so that the rotation takes the shorter way
        return ValueOfRotation(glm::mix(RotationOf(from), nearerEnd, progress));
    }
    return from + (to - from) * progress;
}

// Returns the offset of a punch as a multiple of its strength: a sine wave with decreasing amplitude.
double PunchFactor(const TweenSettings& settings, double progress) {
    if (progress >= 1) return 0;
    const int halfSwings = std::max(settings.Vibrato, 1);
    const double swing = std::sin(M_PI * halfSwings * progress) * (1 - progress);
    return swing < 0 ? swing * settings.Elasticity : swing;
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

// Consecutive offsets of a shake have opposite directions. The direction of the first offset, which has the index 1, is random. Returns 1
// or -1.
double ShakeDirection(const TweenRecord& tween, int offsetIndex, int axis) {
    const double firstDirection = PseudoRandomFraction(tween.Id, 0, axis) < 0.5 ? -1 : 1;
    const bool isSameAsFirst = offsetIndex % 2 == 1;
    return isSameAsFirst ? firstDirection : -firstDirection;
}

// A shake is a series of random offsets. Returns the offset with this index on one axis, as a multiple of the strength of the shake.
double ShakeFactor(const TweenRecord& tween, int offsetIndex, int offsetCount, int axis) {
    const bool isAtStartOrEnd = offsetIndex <= 0 || offsetIndex >= offsetCount;
    if (isAtStartOrEnd) return 0;

    constexpr double maxRandomness = 180;
    const double randomFactor = 1 - PseudoRandomFraction(tween.Id, offsetIndex, axis) * tween.Settings.Randomness / maxRandomness;
    const double fadeFactor = tween.Settings.FadeOut ? 1 - double(offsetIndex) / offsetCount : 1;
    return randomFactor * fadeFactor * ShakeDirection(tween, offsetIndex, axis);
}

TweenValue ShakenValue(const TweenRecord& tween, double progress) {
    // A shake moves through a series of random offsets. Find the last offset that it has reached, and the progress to the next one.
    const int offsetCount = std::max(tween.Settings.Vibrato, 2);
    const double elapsedOffsets = progress * offsetCount;
    const int previousIndex = static_cast<int>(elapsedOffsets);
    const double t = elapsedOffsets - previousIndex;
    const double smoothT = t * t * (3 - 2 * t);

    // Interpolate between both offsets, and add the result to the start value.
    const TweenValue& strength = tween.Settings.To;
    TweenValue value = tween.Settings.From;
    for (int axis = 0; axis < 3; ++axis) {
        const double previousFactor = ShakeFactor(tween, previousIndex, offsetCount, axis);
        const double nextFactor = ShakeFactor(tween, previousIndex + 1, offsetCount, axis);
        value.Numbers[axis] += strength.Numbers[axis] * (previousFactor + (nextFactor - previousFactor) * smoothT);
    }
    return value;
}

// For Kind::Integers: rounds the value while the tween runs. A rewound or finished tween gets its exact start or end value.
TweenValue RoundIfInteger(const TweenRecord& tween, TweenValue value) {
    const bool isAtStartOrEnd = tween.Position < 0 || tween.Position >= tween.TotalDuration();
    if (tween.Settings.Kind != TweenValue::Kind::Integers || isAtStartOrEnd) return value;
    for (double& number : value.Numbers) number = std::round(number);
    return value;
}

// For Motion::By: writes the change since the previous update.
void WriteChange(TweenRecord& tween, const TweenValue& value) {
    const bool isRotation = tween.Settings.Kind == TweenValue::Kind::Rotation;
    const TweenValue change =
        isRotation ? ValueOfRotation(RotationOf(value) * glm::inverse(RotationOf(tween.LastValue))) : value - tween.LastValue;
    tween.LastValue = value;
    tween.Accessor->Write(change);
}

double ApplyEase(const TweenRecord& tween, double progress) {
    const auto t = static_cast<float>(progress);
    if (tween.EaseCurve) return tween.EaseCurve->Evaluate(t);
    if (tween.CustomEase) {
        constexpr float overshoot = 1.70158f, period = 0;
        return tween.CustomEase(t * tween.Settings.Duration, tween.Settings.Duration, overshoot, period);
    }
    return Evaluate(tween.Ease, t);
}

// Returns true if LoopType::Accumulate has an effect on this motion. A punch, for example, repeats its first loop instead.
bool CanAccumulate(const TweenSettings& settings) {
    return settings.Motion == Motion::To || settings.Motion == Motion::By || settings.Accumulates;
}

struct CurrentLoop {
    double Index, Progress;
};

CurrentLoop FindCurrentLoop(const TweenRecord& tween) {
    const bool isAtEnd = tween.Position >= tween.TotalDuration();
    if (isAtEnd) return {.Index = tween.LoopCount - 1.0, .Progress = 1};
    const bool hasDuration = tween.Duration > 0;
    if (!hasDuration) return {.Index = 0, .Progress = 1};  // an endless tween whose loops have no duration

    const double elapsedLoops = tween.Position / tween.Duration;
    const double index = tween.LoopCount == 1 ? 0 : std::floor(elapsedLoops);
    return {.Index = index, .Progress = elapsedLoops - index};
}

// Returns the eased progress at the current position: 0 at the start value and 1 at the end value. With LoopType::Accumulate, the second
// loop goes from 1 to 2, and so on, if the motion can accumulate.
double EasedProgress(const TweenRecord& tween) {
    if (tween.Position < 0) return 0;  // the tween has not started or has been rewound

    const CurrentLoop loop = FindCurrentLoop(tween);
    const bool isReversed = tween.LoopMode == LoopType::BackAndForth && std::fmod(loop.Index, 2) != 0;
    const double directedProgress = isReversed ? 1 - loop.Progress : loop.Progress;
    const double easedProgress = ApplyEase(tween, directedProgress);

    // With LoopType::Accumulate, each loop continues where the previous one has ended.
    const bool accumulates = tween.LoopMode == LoopType::Accumulate && CanAccumulate(tween.Settings);
    return accumulates ? easedProgress + loop.Index : easedProgress;
}

// Moves the end value by the same amount as the start value.
void MoveEndWithStart(TweenSettings& settings, const TweenValue& newStart) {
    if (settings.Kind == TweenValue::Kind::Rotation) {
        settings.To = ValueOfRotation(RotationOf(settings.To) * glm::inverse(RotationOf(settings.From)) * RotationOf(newStart));
    } else {
        const TweenValue change = settings.To - settings.From;
        settings.To = change + newStart;
    }
}

bool StartsAtCurrentValue(Motion motion) { return motion == Motion::To || motion == Motion::Punch || motion == Motion::Shake; }

void DetermineFirstStart(TweenRecord& tween) {
    // A custom motion also needs Read(), which calls the `readStart` function of the motion.
    const Motion motion = tween.Settings.Motion;
    const bool needsRead = StartsAtCurrentValue(motion) || motion == Motion::Custom;
    if (needsRead) tween.Settings.From = tween.Accessor->Read();
}

// Returns the start value for the next loop of a sequence with LoopType::Accumulate.
TweenValue FindNextStart(const TweenRecord& tween) {
    const TweenSettings& settings = tween.Settings;
    if (StartsAtCurrentValue(settings.Motion)) return tween.Accessor->Read();
    return CanAccumulate(settings) ? settings.To : settings.From;
}

// For the later loops of a sequence with LoopType::Accumulate. If the motion can accumulate, the tween continues where the previous loop
// has ended, so the start value and the end value both move.
void DetermineNextStartAndEnd(TweenRecord& tween) {
    const TweenValue newStart = FindNextStart(tween);
    if (CanAccumulate(tween.Settings)) MoveEndWithStart(tween.Settings, newStart);
    tween.Settings.From = newStart;
}

// Returns the value for this progress. For Motion::By, this is the total change since the start.
TweenValue ValueAt(const TweenRecord& tween, double progress) {
    const TweenSettings& settings = tween.Settings;
    switch (settings.Motion) {
        case Motion::Punch: {
            const TweenValue& strength = settings.To;
            return settings.From + strength * PunchFactor(settings, progress);
        }
        case Motion::Shake:
            return ShakenValue(tween, progress);
        default:
            return Blend(settings.Kind, settings.From, settings.To, progress);
    }
}

}  // namespace

void DetermineStartAndEnd(TweenRecord& tween) {
    const bool isFirstLoop = !tween.FirstLoopSettings;
    if (isFirstLoop)
        DetermineFirstStart(tween);
    else
        DetermineNextStartAndEnd(tween);
}

void WriteValue(TweenRecord& tween) {
    const TweenValue value = RoundIfInteger(tween, ValueAt(tween, EasedProgress(tween)));
    if (tween.Settings.Motion == Motion::By)
        WriteChange(tween, value);
    else
        tween.Accessor->Write(value);
}

}  // namespace Engine
