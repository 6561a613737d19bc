#include "visuals/animation/TimeControler.h"

#include <cmath>
#include <optional>

#include "engine/core/Math.h"
#include "engine/core/Random.h"
#include "engine/core/TypeBuilder.h"
#include "visuals/core/MathHelper.h"

using namespace Engine;
using Brindle::Framework::Core::Helpers::MathHelper;

namespace Brindle::Framework {

// ---- BasicT

// In BasicT and SequenceT, members with the prefix m_c count down the remaining seconds, loops or repetitions.

void BasicT::SetSettings(int loops, float firstDelay, float delay, bool randomFirstDelay, bool randomStart) {
    m_Loops = loops;
    m_DelayTime = delay;
    m_FirstTimeDelay = firstDelay;
    constexpr bool resetFirstDelay = true;
    Reset(resetFirstDelay);

    // Begin at a random point of the initial delay.
    if (randomFirstDelay) {
        const float remainingRatio = 1 - GlobalRandom().Range(0.f, 1.f);
        m_cFirstTimeDelay = remainingRatio * firstDelay;
    }

    // Begin at a random progress of the first loop.
    if (randomStart) {
        m_DefaultT = GlobalRandom().Range(0.f, 1.f);
        m_t = m_DefaultT;
    }
}

void BasicT::Reset(bool resetFirstDelay) {
    m_cTimes = m_Loops;
    m_cDelayTime = m_DelayTime;
    if (resetFirstDelay) m_cFirstTimeDelay = m_FirstTimeDelay;
    Rewind();
    m_ProgressCompleted = false;
    DispatchLoopStart = false;
}

void BasicT::Rewind() {
    m_t = 0;
    m_DefaultT = 0;
    DispatchLoopCompleted = false;
}

float BasicT::GetT() const { return std::min(m_t, 1.f); }

float BasicT::Update(float progressIncrement, float deltaTime) {
    const bool hasNoLoopsLeft = m_ProgressCompleted || m_Loops == 0;
    if (hasNoLoopsLeft) {
        m_ProgressCompleted = true;
        return GetT();
    }
    const bool isInFirstDelay = AdvanceFirstDelay(deltaTime);
    if (isInFirstDelay) return GetT();

    float& loopProgress = m_t;
    const bool hasLoopEnded = loopProgress > 1;
    if (hasLoopEnded) {
        const bool wasRestarted = !AdvanceLoopDelay(deltaTime);
        if (wasRestarted) return GetT();
    }
    ReportLoopStartOnce();
    loopProgress += progressIncrement;
    return GetT();
}

bool BasicT::AdvanceLoopDelay(float deltaTime) {
    float& remainingDelay = m_cDelayTime;
    remainingDelay -= deltaTime;

    // Tell the listeners once that the loop has ended.
    const bool wasEndReported = DispatchLoopCompleted;
    if (!wasEndReported) {
        EndLoop();
        const bool wasRestarted = !DispatchLoopCompleted;  // A listener may call Reset(), which clears the flag.
        if (wasRestarted) return false;
    }
    if (remainingDelay <= 0) BeginNextLoop();
    return true;
}

void BasicT::ReportLoopStartOnce() {
    const bool isAtStart = m_t == m_DefaultT;
    const bool wasStartReported = DispatchLoopStart;
    if (!isAtStart || wasStartReported) return;
    DispatchLoopStart = true;
    Action(ActionTypes::ProgressStart);
}

void BasicT::BeginNextLoop() {
    const int remainingLoops = m_cTimes;  // including the current one
    const bool isEndless = remainingLoops < 0;
    const bool hasNextLoop = isEndless || remainingLoops >= 2;
    if (!hasNextLoop) return;
    Rewind();
    if (!isEndless) --m_cTimes;
    m_cDelayTime = m_DelayTime;
}

bool BasicT::AdvanceFirstDelay(float deltaTime) {
    // Report the start of the delay in its first frame, unless the delay begins at a random point. If the game is paused, deltaTime is 0,
    // and the report waits until the game continues.
    const bool isStartOfDelay = m_cFirstTimeDelay != 0 && m_cFirstTimeDelay == m_FirstTimeDelay;
    if (isStartOfDelay && deltaTime > 0) Action(ActionTypes::FirstTimeDelayStart);
    m_cFirstTimeDelay -= deltaTime;
    return m_cFirstTimeDelay > 0;
}

void BasicT::EndLoop() {
    m_t = 1;  // the progress may have grown beyond 1

    // Tell the listeners that this loop has ended.
    DispatchLoopCompleted = true;
    DispatchLoopStart = false;
    Action(ActionTypes::ProcessEnd);
    const bool wasRestarted = !DispatchLoopCompleted;  // A listener may call Reset(), which clears the flag.
    if (wasRestarted) return;

    // After the last loop, also tell the listeners that all loops have ended.
    const int remainingLoops = m_cTimes;  // including the current one
    if (remainingLoops != 1) return;
    m_ProgressCompleted = true;
    Action(ActionTypes::ProgressCompleted);
}

// ---- SequenceT

void SequenceT::SetSettings(int loops, float loopDelay, float firstDelay, int repetitions, float repetitionDelay, bool randomFirstDelay,
                            bool randomStart) {
    m_repeatAnimationSequence = repetitions;
    m_delayOnAnimationSequence = repetitionDelay;
    constexpr bool resetFirstDelay = true;
    Reset(resetFirstDelay);
    m_BasicT.SetSettings(loops, firstDelay, loopDelay, randomFirstDelay, randomStart);
}

void SequenceT::Reset(bool resetFirstDelay) {
    m_BasicT.Reset(resetFirstDelay);
    m_cRepeatAnimationSequence = m_repeatAnimationSequence;
    m_cDelayOnAnimationSequence = m_delayOnAnimationSequence;
}

float SequenceT::Update(float progressIncrement, float deltaTime) {
    if (!m_BasicT.IsCompleted()) return m_BasicT.Update(progressIncrement, deltaTime);

    // All loops have ended. Wait for the delay before they are repeated.
    float& remainingDelay = m_cDelayOnAnimationSequence;
    remainingDelay -= deltaTime;
    const bool beginsRepetition = HasRemainingRepetitions() && remainingDelay <= 0;
    if (beginsRepetition) BeginRepetition();
    return GetT();
}
void SequenceT::BeginRepetition() {
    // Count this repetition, and prepare the delay before the next one, if there is one.
    float& remainingDelay = m_cDelayOnAnimationSequence;
    int& remainingRepetitions = m_cRepeatAnimationSequence;
    const bool isEndless = remainingRepetitions <= 0;
    if (!isEndless) --remainingRepetitions;
    remainingDelay = HasRemainingRepetitions() ? m_delayOnAnimationSequence : 0;

    // Start the loops again, without their initial delay.
    constexpr bool resetFirstDelay = false;
    m_BasicT.Reset(resetFirstDelay);
}

bool SequenceT::IsCompleted() const { return m_BasicT.IsCompleted() && !HasRemainingRepetitions() && m_cDelayOnAnimationSequence <= 0; }

// ---- TimeDimension, TimeControler

void TimeDimension::Describe(TypeBuilder<TimeDimension>& type) {
    type.Field<&TimeDimension::TSplit>("TSplit")
        .Field<&TimeDimension::TSplitPercentDelay>("TSplitPercentDelay")
        .Field<&TimeDimension::TSplitEaseCurve>("TSplitEaseCurve")
        .Field<&TimeDimension::YoyoEmulation>("YoyoEmulation")
        .Field<&TimeDimension::TRange>("TRange")
        .Field<&TimeDimension::TShift>("TShift")
        .Field<&TimeDimension::TEndValue>("TEndValue")
        .Field<&TimeDimension::TEndValueCustom>("TEndValueCustom");
}

void TimeControler::Describe(TypeBuilder<TimeControler>& type) {
    type.Field<&TimeControler::Duration>("Duration")
        .Field<&TimeControler::FirstDelay>("FirstDelay")
        .Field<&TimeControler::Delay>("Delay")
        .Field<&TimeControler::Loops>("Loops")
        .Field<&TimeControler::SequenceLoopDelay>("SequenceLoopDelay")
        .Field<&TimeControler::SequenceLoops>("SequenceLoops")
        .Field<&TimeControler::_PlayMode>("_PlayMode")
        .Field<&TimeControler::CustomEase>("CustomEase")
        .Field<&TimeControler::OverrideDuration>("OverrideDuration")
        .Field<&TimeControler::EaseCurve>("EaseCurve")
        .Field<&TimeControler::EaseFunction>("EaseFunction")
        .Field<&TimeControler::TDimension>("TDimension")
        .AfterFieldsLoaded<&TimeControler::SetDurationFromCurve>();
}

void TimeControler::SetDurationFromCurve() {
    if (OverrideDuration && !EaseCurve.Keys().empty()) Duration = EaseCurve.Keys().back().Time;
}

float TimeControler::Update(float deltaTime) {
    Duration = std::max(Duration, MINIMAL_DURATION);  // avoids a division by 0
    const float progressIncrement = deltaTime / Duration;
    m_OriginalT = m_SequenceT.Update(progressIncrement, deltaTime);

    // Convert the progress of the loop to the output value. A completed animation stays at its end.
    const bool wasCompleted = m_Completed;
    const float progress = wasCompleted ? 1 : m_OriginalT;
    const float output = GetT(progress);
    m_OverridedTByFunction = output;

    // Call the listeners of TIMING_COMPETED last, because they may restart the timing.
    const bool isCompleted = m_SequenceT.IsCompleted();
    m_Completed = isCompleted;
    if (isCompleted && !wasCompleted) TIMING_COMPETED();
    return output;
}

// Returns the progress of the current step. The progress reaches 1 when the pause at the end of the step begins.
static float ProgressInStep(float loopProgress, float stepLength, float pauseRatio) {
    const float elapsed = MathHelper::Modulo(loopProgress, stepLength);
    const float movingLength = (1 - pauseRatio) * stepLength;
    if (movingLength <= 0) return elapsed > 0 ? 1.f : 0.f;
    return std::min(1.f, elapsed / movingLength);
}

static float MapToRange(const TimeDimension& dimension, float easedProgress) {
    const Vec2 range = dimension.TRange;
    if (dimension.TShift == 0) return Math::LerpUnclamped(range.x, range.y, easedProgress);

    const float lowerEnd = std::min(range.x, range.y);
    const float length = std::abs(range.x - range.y);
    const float shiftedValue = lowerEnd + MathHelper::Modulo(length * dimension.TShift + easedProgress * length, length);
    const bool isDescending = range.x > range.y;
    return isDescending ? range.x + range.y - shiftedValue : shiftedValue;
}

float TimeControler::ApplyEase(float progress) const {
    return CustomEase ? EaseCurve.Evaluate(progress) : GetTByFunction(progress, EaseFunction);
}

float TimeControler::ApplyEaseInSteps(float progress) const {
    const float stepLength = 1 / static_cast<float>(TDimension.TSplit);
    const float stepIndex = std::trunc((progress - MathHelper::EPSILON) / stepLength);
    const float stepProgress = ProgressInStep(progress, stepLength, TDimension.TSplitPercentDelay);
    return stepLength * (ApplyEase(stepProgress) + stepIndex);
}

// Returns the value that the settings select for the end of a loop, or nullopt if they select none.
static std::optional<float> FixedEndValue(const TimeDimension& settings) {
    using EndValue = TimeDimension::TimeEndValue;
    if (settings.TEndValue == EndValue::Custom) return settings.TEndValueCustom;
    const bool returnsToStart = settings.TEndValue == EndValue::Start && settings.TShift == 0;
    if (returnsToStart) return settings.TRange.x;
    return std::nullopt;
}

float TimeControler::GetT(float loopProgress) const {
    const TimeDimension& settings = TDimension;
    const bool isSplit = settings.TSplit >= 2;  // into several steps
    const float progress = isSplit ? settings.TSplitEaseCurve.Evaluate(loopProgress) : loopProgress;

    const bool isAtEnd = std::abs(progress - 1) <= MathHelper::EPSILON;
    const std::optional<float> endValue = isAtEnd ? FixedEndValue(settings) : std::nullopt;
    if (endValue) return *endValue;

    // With YoyoEmulation, the value moves to the end of its range in the first half of the loop and back in the second half.
    const bool isMovingBack = settings.YoyoEmulation && 2 * progress > 1;
    float moveProgress = settings.YoyoEmulation ? 2 * progress : progress;
    if (isMovingBack) moveProgress = MathHelper::Modulo(moveProgress, 1);

    float easedProgress = isSplit ? ApplyEaseInSteps(moveProgress) : ApplyEase(moveProgress);
    if (isMovingBack) easedProgress = 1 - easedProgress;
    return MapToRange(settings, easedProgress);
}

float TimeControler::GetTByFunction(float t, EaseFunctions function) {
    constexpr float elasticPeriod = 0.35f;
    const float x = Math::Clamp01(t);

    // Some constants are only approximate multiples of pi. Exact values would change how existing animations look.
    switch (function) {
        case EaseFunctions::Linear:
            return x;
        case EaseFunctions::QuaterSin:
            return std::sin(1.57079f * x);
        case EaseFunctions::HalfSin:
            return std::sin(3.1415f * x);
        case EaseFunctions::Sin:
            return (std::cos(6.283f * std::fmod(x + 0.5f, 1.f)) + 1) * 0.5f;
        case EaseFunctions::OutQuint:
            return 1 + std::pow(x - 1, 5.f);
        case EaseFunctions::OutElastic:
            return 1 + std::pow(2.f, -10 * x) * std::sin((x - elasticPeriod / 4) * 6.2831855f / elasticPeriod);
        case EaseFunctions::InOutCubic:  // uses the fourth power, despite the name
            return x < 0.5f ? 8 * std::pow(x, 4.f) : 1 - 8 * std::pow(x - 1, 4.f);
        case EaseFunctions::InCubic:
            return x * x * x;
        default:  // EaseFunctions::Digital switches from 1 to 0 in the middle
            return x < 0.5f ? 1.f : 0.f;
    }
}

void TimeControler::ProcessPlay() {
    // In the "Once" modes, a timing that has already been started continues.
    const bool isOnce = _PlayMode == PlayMode::FromBeginOnce || _PlayMode == PlayMode::RandomInTimeOnce;
    if (isOnce && m_StartTimeSet) return;

    // The random modes begin at a random point of the initial delay or, if there is no such delay, of the first loop.
    const bool isRandom = _PlayMode == PlayMode::RandomInTime || _PlayMode == PlayMode::RandomInTimeOnce;
    const bool randomFirstDelay = isRandom && FirstDelay != 0;
    const bool randomStart = isRandom && FirstDelay == 0;
    Reset(randomFirstDelay, randomStart);
    m_StartTimeSet = true;
    RESET_FROM_ENABLE();
}

void TimeControler::Stop() {
    constexpr int loops = 0;
    ResetSequence(loops);
}

void TimeControler::Reset(bool randomFirstDelay, bool randomStart) { ResetSequence(Loops, randomFirstDelay, randomStart); }

void TimeControler::ResetSequence(int loops, bool randomFirstDelay, bool randomStart) {
    m_Completed = false;
    m_StartTimeSet = false;
    m_SequenceT.SetSettings(loops, Delay, FirstDelay, SequenceLoops, SequenceLoopDelay, randomFirstDelay, randomStart);
}

void TimeControler::Set(const TimeControler& other) {
    // Copy the settings, except FirstDelay and OverrideDuration.
    Delay = other.Delay;
    Duration = other.Duration;
    Loops = other.Loops;
    SequenceLoops = other.SequenceLoops;
    SequenceLoopDelay = other.SequenceLoopDelay;
    _PlayMode = other._PlayMode;
    CustomEase = other.CustomEase;
    EaseFunction = other.EaseFunction;
    EaseCurve = other.EaseCurve;
    TDimension = other.TDimension;

    // Copy the current output. The loops of this timing keep their own progress.
    m_Completed = other.m_Completed;
    m_StartTimeSet = other.m_StartTimeSet;
    m_OriginalT = other.m_OriginalT;
    m_OverridedTByFunction = other.m_OverridedTByFunction;
}

}  // namespace Brindle::Framework
