#pragma once
#include <array>
#include "engine/core/Callback.h"
#include "engine/core/EnumName.h"
#include "engine/motion/AnimationCurve.h"

// Converts frame time to a value that drives an animation. A timing has an initial delay, then loops with delays between them, and can
// repeat this whole block of loops. The progress of a loop passes through an ease function and is then mapped to an output range.
namespace Brindle::Framework {

// Where a timing starts when its component is enabled. The "Once" modes do this only the first time, and again after a Reset(). With
// "OnPlay" a TransformAnimatorUltimate waits for Play().
enum class PlayMode { FromBegin, FromBeginOnce, RandomInTime, RandomInTimeOnce, OnPlay };
inline std::array<Engine::EnumName, 5> EnumNames(PlayMode) {
    return {{{"FromBegin", 0}, {"FromBeginOnce", 1}, {"RandomInTime", 2}, {"RandomInTimeOnce", 3}, {"OnPlay", 4}}};
}

enum class EaseFunctions { Linear, QuaterSin, HalfSin, Sin, OutQuint, OutElastic, InOutCubic, InCubic, Digital };
inline std::array<Engine::EnumName, 9> EnumNames(EaseFunctions) {
    return {{{"Linear", 0},
             {"QuaterSin", 1},
             {"HalfSin", 2},
             {"Sin", 3},
             {"OutQuint", 4},
             {"OutElastic", 5},
             {"InOutCubic", 6},
             {"InCubic", 7},
             {"Digital", 8}}};
}

// Maps the progress of a loop to the output value.
struct TimeDimension {
    enum class TimeEndValue { Start, End, Custom };
    friend std::array<Engine::EnumName, 3> EnumNames(TimeEndValue) { return {{{"Start", 0}, {"End", 1}, {"Custom", 2}}}; }
    static void Describe(Engine::TypeBuilder<TimeDimension>& type);

    int TSplit = 1;                // number of steps, each with the whole ease function; below 2: not split
    float TSplitPercentDelay = 0;  // fraction of each step that is a pause at its end
    Engine::AnimationCurve TSplitEaseCurve = Engine::AnimationCurve::Straight();
    bool YoyoEmulation = false;  // forwards and back again within one loop
    Engine::Vec2 TRange{0, 1};
    float TShift = 0;  // offset in multiples of the range; values past its end wrap around
    TimeEndValue TEndValue = TimeEndValue::End;
    float TEndValueCustom = 0;
};

// Runs the loops of one block.
class BasicT {
public:
    enum class ActionTypes { FirstTimeDelayStart, ProgressStart, ProcessEnd, ProgressCompleted };

    void SetSettings(int loops, float firstTimeDelay, float delayTime, bool randomFirstTimeDelay, bool randomDelay);
    void Reset(bool resetFirstDelay);
    float Update(float increment, float deltaTime);
    float GetT() const;
    bool IsProgressing() const { return DispatchLoopStart && m_t != m_DefaultT; }
    bool IsCompleted() const { return m_ProgressCompleted; }

    Engine::CallbackList<ActionTypes> Action;

private:
    bool UpdateFirstDelay(float deltaTime);  // returns true until the delay is over
    void EndLoop();
    void Rewind();

    float m_t = 0;  // progress of the loop; grows past 1 until the next loop begins
    bool m_ProgressCompleted = false;
    int m_Loops = -1;
    float m_DelayTime = 0, m_FirstTimeDelay = 0;
    int m_cTimes = -1;  // remaining loops; negative: endless
    float m_cDelayTime = 0, m_cFirstTimeDelay = 0;
    float m_DefaultT = 0;  // m_t at the start of the current loop
    bool DispatchLoopCompleted = false, DispatchLoopStart = false;
};

// Repeats the whole block of loops.
class SequenceT {
public:
    void SetSettings(int timesAnimate, float delayOnAnimation, float firstTimeDelay, int repeatAnimationSequence,
                     float delayOnAnimationSequence, bool randomFirstTimeDelay, bool randomDelay);
    void Reset(bool resetFirstDelay);
    float Update(float increment, float deltaTime);
    float GetT() const { return m_BasicT.GetT(); }
    bool IsCompleted() const;
    bool IsProgressing() const { return m_BasicT.IsProgressing(); }
    bool WaitingForSequenceDalay() const { return m_cDelayOnAnimationSequence > 0; }
    BasicT& GetBasicT() { return m_BasicT; }

private:
    bool HasRepeats() const { return m_cRepeatAnimationSequence > 0 || m_repeatAnimationSequence == -1; }

    int m_repeatAnimationSequence = 0;
    float m_delayOnAnimationSequence = 0;
    int m_cRepeatAnimationSequence = 0;
    float m_cDelayOnAnimationSequence = 0;
    BasicT m_BasicT;
};

// A timing that belongs to a component. The component calls ProcessPlay when it is enabled, and Update once per frame.
class TimeControler {
public:
    using ActionTypes = BasicT::ActionTypes;
    static constexpr float MINIMAL_DURATION = 0.0001f;
    static void Describe(Engine::TypeBuilder<TimeControler>& type);

    float Update(float deltaTime);  // advances the timing and returns the output value
    float GetT(float t) const;      // maps the progress of a loop to the output value
    static float GetTByFunction(float t, EaseFunctions f);

    void Play() { ProcessPlay(); }
    void ProcessPlay();
    // Ends the loops. The timing completes in the next Update(), or after the remaining SequenceLoops, and then returns its end value.
    void Stop();
    void Reset(bool randomFirstDelay, bool randomDelay);
    void Set(const TimeControler& other);  // copies everything but FirstDelay, OverrideDuration, the callbacks and the running loops

    bool IsCompleted() const { return m_Completed; }
    bool IsLoopingCompleted() const { return m_SequenceT.IsCompleted(); }
    bool IsLoopingProgressing() const { return m_SequenceT.IsProgressing(); }
    float GetTFromFunction() const { return m_OverridedTByFunction; }
    float GetTOriginal() const { return m_OriginalT; }
    Engine::CallbackList<ActionTypes>& Action() { return m_SequenceT.GetBasicT().Action; }

    Engine::CallbackList<> TIMING_COMPETED, RESET_FROM_ENABLE;
    float Duration = 1;  // seconds of one loop
    float FirstDelay = 0, Delay = 0;
    int Loops = -1;  // -1: endless; 0: complete at once
    float SequenceLoopDelay = 0;
    int SequenceLoops = 0;  // how often the whole block of loops is repeated; -1: for ever
    PlayMode _PlayMode = PlayMode::FromBegin;
    bool CustomEase = false;        // uses EaseCurve instead of EaseFunction
    bool OverrideDuration = false;  // when loaded, sets Duration to the time of the last key of EaseCurve
    Engine::AnimationCurve EaseCurve = Engine::AnimationCurve::Smooth();
    EaseFunctions EaseFunction = EaseFunctions::QuaterSin;
    TimeDimension TDimension;

private:
    void ResetSequence(int loops, bool randomFirstDelay, bool randomDelay);
    void SetDurationFromCurve();

    float m_OverridedTByFunction = 0;
    SequenceT m_SequenceT;
    bool m_Completed = false;
    float m_OriginalT = 0;
    bool m_StartTimeSet = false;
};

}  // namespace Brindle::Framework
