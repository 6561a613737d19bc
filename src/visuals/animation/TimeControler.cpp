#include "visuals/animation/TimeControler.h"

#include <cmath>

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
    if (randomFirstDelay) SkipRandomPartOfFirstDelay();
    if (randomStart) StartAtRandomProgress();
}
void BasicT::SkipRandomPartOfFirstDelay() {
    const float remainingRatio = 1 - GlobalRandom().Range(0.f, 1.f);
    m_cFirstTimeDelay = remainingRatio * m_FirstTimeDelay;
}
void BasicT::StartAtRandomProgress() {
    m_DefaultT = GlobalRandom().Range(0.f, 1.f);
    m_t = m_DefaultT;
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
    if (m_Loops == 0) m_ProgressCompleted = true;
    if (!m_ProgressCompleted) Advance(progressIncrement, deltaTime);
    return GetT();  // the progress of the current loop
}
void BasicT::Advance(float progressIncrement, float deltaTime) {
    const bool isInFirstDelay = AdvanceFirstDelay(deltaTime);
    if (isInFirstDelay) return;

    const bool hasLoopEnded = m_t > 1;  // m_t is the progress of the current loop
    if (hasLoopEnded) {
        ReportLoopEndOnce();
        if (WasResetByListener()) return;
        AdvanceLoopDelay(deltaTime);  // sets m_t to 0 if the next loop begins
    }
    ReportLoopStartOnce();
    m_t += progressIncrement;
}

void BasicT::AdvanceLoopDelay(float deltaTime) {
    float& remainingDelay = m_cDelayTime;
    remainingDelay -= deltaTime;
    if (remainingDelay <= 0) BeginNextLoop();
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

void BasicT::ReportLoopEndOnce() {
    if (WasLoopEndReported()) return;
    m_t = 1;  // the progress of the loop, which may have grown beyond 1
    MarkLoopEndAsReported();
    Action(ActionTypes::ProcessEnd);  // calls the listeners

    if (WasResetByListener()) return;
    if (IsLastLoop()) ReportCompletion();
}
void BasicT::MarkLoopEndAsReported() {
    DispatchLoopCompleted = true;
    DispatchLoopStart = false;  // the start of the next loop has not been reported yet
}
void BasicT::ReportCompletion() {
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
    m_cDelayOnAnimationSequence -= deltaTime;
    const bool hasDelayEnded = m_cDelayOnAnimationSequence <= 0;
    if (hasDelayEnded && HasRemainingRepetitions()) BeginRepetition();
    return GetT();
}
void SequenceT::BeginRepetition() {
    CountRepetition();
    PrepareNextRepetitionDelay();

    // Start the loops again, without their initial delay.
    constexpr bool resetFirstDelay = false;
    m_BasicT.Reset(resetFirstDelay);
}
void SequenceT::CountRepetition() {
    // The number of remaining repetitions stays -1 if they are endless.
    if (m_cRepeatAnimationSequence > 0) --m_cRepeatAnimationSequence;
}
void SequenceT::PrepareNextRepetitionDelay() { m_cDelayOnAnimationSequence = HasRemainingRepetitions() ? m_delayOnAnimationSequence : 0; }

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
    const float loopProgress = AdvanceLoops(deltaTime);

    // Convert the progress of the loop to the output value. A completed animation stays at its end.
    const bool wasCompleted = m_Completed;
    const float shownProgress = wasCompleted ? 1 : loopProgress;
    const float output = GetT(shownProgress);

    // Store the results for GetTOriginal(), GetTFromFunction() and IsCompleted().
    m_OriginalT = loopProgress;
    m_OverridedTByFunction = output;
    m_Completed = m_SequenceT.IsCompleted();

    // Call the listeners last, because they may restart the timing.
    const bool hasJustCompleted = m_Completed && !wasCompleted;
    if (hasJustCompleted) TIMING_COMPETED();
    return output;
}
float TimeControler::AdvanceLoops(float deltaTime) {
    Duration = std::max(Duration, MINIMAL_DURATION);  // avoids a division by 0
    const float progressIncrement = deltaTime / Duration;
    return m_SequenceT.Update(progressIncrement, deltaTime);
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
    const bool hasSingleStep = TDimension.TSplit < 2;
    if (hasSingleStep) return ApplyEase(progress);

    const float stepLength = 1 / static_cast<float>(TDimension.TSplit);
    const float stepIndex = std::trunc((progress - MathHelper::EPSILON) / stepLength);
    const float stepProgress = ProgressInStep(progress, stepLength, TDimension.TSplitPercentDelay);
    return stepLength * (ApplyEase(stepProgress) + stepIndex);
}

float TimeControler::ApplyYoyo(float progress) const {
    const float moveProgress = 2 * progress;
    const bool isMovingBack = moveProgress > 1;
    if (!isMovingBack) return ApplyEaseInSteps(moveProgress);
    return 1 - ApplyEaseInSteps(MathHelper::Modulo(moveProgress, 1));
}

float TimeControler::GetT(float loopProgress) const {
    // A loop can be split into steps. TSplitEaseCurve then eases the loop as a whole, and the ease function below shapes each step.
    const TimeDimension& settings = TDimension;
    const bool hasSteps = settings.TSplit >= 2;
    const float progress = hasSteps ? settings.TSplitEaseCurve.Evaluate(loopProgress) : loopProgress;

    // The settings may replace the value at the end of the loop.
    const bool isAtEnd = std::abs(progress - 1) <= MathHelper::EPSILON;
    if (isAtEnd) {
        using EndValue = TimeDimension::TimeEndValue;
        if (settings.TEndValue == EndValue::Custom) return settings.TEndValueCustom;
        if (settings.TEndValue == EndValue::Start && settings.TShift == 0) return settings.TRange.x;
    }

    const float easedProgress = settings.YoyoEmulation ? ApplyYoyo(progress) : ApplyEaseInSteps(progress);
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
        case EaseFunctions::Digital:
        default:
            return x < 0.5f ? 1.f : 0.f;
    }
}

static bool IsOnceMode(PlayMode mode) { return mode == PlayMode::FromBeginOnce || mode == PlayMode::RandomInTimeOnce; }
static bool IsRandomMode(PlayMode mode) { return mode == PlayMode::RandomInTime || mode == PlayMode::RandomInTimeOnce; }

void TimeControler::ProcessPlay() {
    // In the "Once" modes, a timing that has already been started continues.
    const bool wasStarted = m_StartTimeSet;
    if (wasStarted && IsOnceMode(_PlayMode)) return;

    if (IsRandomMode(_PlayMode))
        ResetToRandomPoint();
    else
        Reset();
    m_StartTimeSet = true;
    RESET_FROM_ENABLE();  // calls the listeners
}
void TimeControler::ResetToRandomPoint() {
    // Begin at a random point of the initial delay or, if there is no such delay, of the first loop.
    const bool randomFirstDelay = FirstDelay != 0;
    const bool randomStart = !randomFirstDelay;
    Reset(randomFirstDelay, randomStart);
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
