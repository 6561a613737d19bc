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

void BasicT::SetSettings(int loops, float firstTimeDelay, float delayTime, bool randomFirstTimeDelay, bool randomDelay) {
    m_Loops = loops;
    m_DelayTime = delayTime;
    m_FirstTimeDelay = firstTimeDelay;
    Reset(true);
    if (randomFirstTimeDelay) m_cFirstTimeDelay = (1 - GlobalRandom().Range(0.f, 1.f)) * firstTimeDelay;
    if (randomDelay) m_t = m_DefaultT = GlobalRandom().Range(0.f, 1.f);
}

void BasicT::Reset(bool resetFirstDelay) {
    m_cTimes = m_Loops;
    m_cDelayTime = m_DelayTime;
    if (resetFirstDelay) m_cFirstTimeDelay = m_FirstTimeDelay;
    Rewind();
    m_ProgressCompleted = DispatchLoopStart = false;
}

void BasicT::Rewind() {
    m_t = m_DefaultT = 0;
    DispatchLoopCompleted = false;
}

float BasicT::GetT() const { return std::min(m_t, 1.f); }

float BasicT::Update(float increment, float deltaTime) {
    if (m_ProgressCompleted || m_Loops == 0) {
        m_ProgressCompleted = true;
        return GetT();
    }
    if (UpdateFirstDelay(deltaTime)) return GetT();
    if (m_t > 1) {
        m_cDelayTime -= deltaTime;
        if (!DispatchLoopCompleted) {
            EndLoop();
            if (!DispatchLoopCompleted) return GetT();  // a listener has restarted the timing
        }
        // Negative counts mean endless loops. As unsigned numbers they are large.
        if (m_cDelayTime <= 0 && static_cast<unsigned>(m_cTimes) >= 2) {
            Rewind();
            m_cTimes = static_cast<int>(static_cast<unsigned>(m_cTimes) - 1);
            m_cDelayTime = m_DelayTime;
        }
    }
    if (!DispatchLoopStart && m_t == m_DefaultT) {
        DispatchLoopStart = true;
        Action(ActionTypes::ProgressStart);
    }
    m_t += increment;
    return GetT();
}

bool BasicT::UpdateFirstDelay(float deltaTime) {
    // A delta of 0 does not change the delay. Without the check, each frame of a paused game would report the start of the delay again.
    if (deltaTime > 0 && m_cFirstTimeDelay != 0 && m_cFirstTimeDelay == m_FirstTimeDelay) Action(ActionTypes::FirstTimeDelayStart);
    m_cFirstTimeDelay -= deltaTime;
    return m_cFirstTimeDelay > 0;
}

void BasicT::EndLoop() {
    m_t = 1;
    DispatchLoopCompleted = true;
    DispatchLoopStart = false;
    Action(ActionTypes::ProcessEnd);
    if (m_cTimes != 1 || !DispatchLoopCompleted) return;
    m_ProgressCompleted = true;
    Action(ActionTypes::ProgressCompleted);
}

// ---- SequenceT

void SequenceT::SetSettings(int timesAnimate, float delayOnAnimation, float firstTimeDelay, int repeatAnimationSequence,
                            float delayOnAnimationSequence, bool randomFirstTimeDelay, bool randomDelay) {
    m_repeatAnimationSequence = repeatAnimationSequence;
    m_delayOnAnimationSequence = delayOnAnimationSequence;
    Reset(true);
    m_BasicT.SetSettings(timesAnimate, firstTimeDelay, delayOnAnimation, randomFirstTimeDelay, randomDelay);
}

void SequenceT::Reset(bool resetFirstDelay) {
    m_BasicT.Reset(resetFirstDelay);
    m_cRepeatAnimationSequence = m_repeatAnimationSequence;
    m_cDelayOnAnimationSequence = m_delayOnAnimationSequence;
}

float SequenceT::Update(float increment, float deltaTime) {
    if (!m_BasicT.IsCompleted()) return m_BasicT.Update(increment, deltaTime);
    m_cDelayOnAnimationSequence -= deltaTime;  // also without repeats, because IsCompleted() waits for the delay
    if (HasRepeats() && m_cDelayOnAnimationSequence <= 0) {
        if (m_cRepeatAnimationSequence > 0) --m_cRepeatAnimationSequence;
        m_cDelayOnAnimationSequence = HasRepeats() ? m_delayOnAnimationSequence : 0;
        m_BasicT.Reset(false);
    }
    return GetT();
}

bool SequenceT::IsCompleted() const { return m_BasicT.IsCompleted() && !HasRepeats() && m_cDelayOnAnimationSequence <= 0; }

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
        .AfterFill<&TimeControler::SetDurationFromCurve>();
}

void TimeControler::SetDurationFromCurve() {
    if (OverrideDuration && !EaseCurve.Keys().empty()) Duration = EaseCurve.Keys().back().Time;
}

float TimeControler::Update(float deltaTime) {
    Duration = std::max(Duration, MINIMAL_DURATION);
    m_OriginalT = m_SequenceT.Update(deltaTime / Duration, deltaTime);
    const bool isCompleted = m_SequenceT.IsCompleted();
    const float output = GetT(m_Completed ? 1 : m_OriginalT);
    m_OverridedTByFunction = output;
    const bool hasJustCompleted = isCompleted && !m_Completed;
    m_Completed = isCompleted;
    if (hasJustCompleted) TIMING_COMPETED();  // called last, because a listener may restart the timing
    return output;
}

// Returns the progress within the current step of a split loop. It reaches 1 where the pause at the end of the step begins.
static float ProgressInStep(float t, float stepLength, float pauseFraction) {
    const float movingLength = (1 - pauseFraction) * stepLength, elapsed = MathHelper::Modulo(t, stepLength);
    if (movingLength <= 0) return elapsed > 0 ? 1.f : 0.f;
    return std::min(1.f, elapsed / movingLength);
}

static float MapToRange(const TimeDimension& dimension, float eased) {
    const Vec2 range = dimension.TRange;
    if (dimension.TShift == 0) return Math::LerpUnclamped(range.x, range.y, eased);
    const float span = std::abs(range.x - range.y);
    const float shifted = std::min(range.x, range.y) + MathHelper::Modulo(span * dimension.TShift + eased * span, span);
    return range.x > range.y ? range.x + range.y - shifted : shifted;
}

float TimeControler::GetT(float t) const {
    const bool isSplit = TDimension.TSplit >= 2;
    if (isSplit) t = TDimension.TSplitEaseCurve.Evaluate(t);
    const bool isReturning = TDimension.YoyoEmulation && 2 * t > 1;
    float progress = TDimension.YoyoEmulation ? 2 * t : t;
    if (isReturning) progress = MathHelper::Modulo(progress, 1);

    const float step = isSplit ? 1 / static_cast<float>(TDimension.TSplit) : 1;
    const float index = isSplit ? std::trunc((progress - MathHelper::EPSILON) / step) : 0;
    if (isSplit) progress = ProgressInStep(progress, step, TDimension.TSplitPercentDelay);

    float eased = CustomEase ? EaseCurve.Evaluate(progress) : GetTByFunction(progress, EaseFunction);
    if (isSplit) eased = step * (eased + index);
    if (isReturning) eased = 1 - eased;

    if (std::abs(t - 1) <= MathHelper::EPSILON) {
        if (TDimension.TEndValue == TimeDimension::TimeEndValue::Custom) return TDimension.TEndValueCustom;
        if (TDimension.TEndValue == TimeDimension::TimeEndValue::Start && TDimension.TShift == 0) return TDimension.TRange.x;
    }
    return MapToRange(TDimension, eased);
}

float TimeControler::GetTByFunction(float t, EaseFunctions f) {
    const float x = Math::Clamp01(t);
    // Some constants only approximate multiples of pi. Exact ones would change how the animations look.
    switch (f) {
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
            return 1 + std::pow(2.f, -10 * x) * std::sin((x - 0.0875f) * 6.2831855f / 0.35f);
        case EaseFunctions::InOutCubic:
            return x < 0.5f ? 8 * std::pow(x, 4.f) : 1 - 8 * std::pow(x - 1, 4.f);
        case EaseFunctions::InCubic:
            return x * x * x;
        default:
            return x < 0.5f ? 1.f : 0.f;
    }
}

void TimeControler::ProcessPlay() {
    const bool isOnce = _PlayMode == PlayMode::FromBeginOnce || _PlayMode == PlayMode::RandomInTimeOnce;
    if (isOnce && m_StartTimeSet) return;
    const bool isRandom = _PlayMode == PlayMode::RandomInTime || _PlayMode == PlayMode::RandomInTimeOnce;
    Reset(isRandom && FirstDelay != 0, isRandom && FirstDelay == 0);
    m_StartTimeSet = true;
    RESET_FROM_ENABLE();
}

void TimeControler::Stop() { ResetSequence(0, false, false); }

void TimeControler::Reset(bool randomFirstDelay, bool randomDelay) { ResetSequence(Loops, randomFirstDelay, randomDelay); }

void TimeControler::ResetSequence(int loops, bool randomFirstDelay, bool randomDelay) {
    m_Completed = m_StartTimeSet = false;
    m_SequenceT.SetSettings(loops, Delay, FirstDelay, SequenceLoops, SequenceLoopDelay, randomFirstDelay, randomDelay);
}

void TimeControler::Set(const TimeControler& other) {
    Delay = other.Delay;
    Duration = other.Duration;
    Loops = other.Loops;
    SequenceLoops = other.SequenceLoops;
    SequenceLoopDelay = other.SequenceLoopDelay;
    m_Completed = other.m_Completed;
    _PlayMode = other._PlayMode;
    m_StartTimeSet = other.m_StartTimeSet;
    CustomEase = other.CustomEase;
    m_OriginalT = other.m_OriginalT;
    m_OverridedTByFunction = other.m_OverridedTByFunction;
    EaseFunction = other.EaseFunction;
    EaseCurve = other.EaseCurve;
    TDimension = other.TDimension;
}

}  // namespace Brindle::Framework
