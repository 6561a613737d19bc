#pragma once
#include <array>
#include "engine/core/Callback.h"
#include "engine/core/EnumName.h"
#include "engine/motion/AnimationCurve.h"

// A TimeControler computes a value that drives an animation. The value changes in loops: an ease function shapes the progress of each loop,
// and the result is mapped to an output range.
namespace Brindle::Framework {

// Where ProcessPlay() starts a timing: the random modes start at a random point, the other modes at the beginning. In the "Once" modes, a
// timing that has already started continues. With OnPlay, a TransformAnimatorUltimate waits for Play().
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

// Settings that map the progress of a loop to the output value.
struct TimeDimension {
    enum class TimeEndValue { Start, End, Custom };
    friend std::array<Engine::EnumName, 3> EnumNames(TimeEndValue) { return {{{"Start", 0}, {"End", 1}, {"Custom", 2}}}; }
    static void Describe(Engine::TypeBuilder<TimeDimension>& type);

    // A loop can be split into steps. Each step plays the whole ease function, then pauses. TSplitEaseCurve eases the loop as a whole.
    int TSplit = 1;                // number of steps; with YoyoEmulation, in each half of the loop
    float TSplitPercentDelay = 0;  // duration of the pause, as a fraction of the step
    Engine::AnimationCurve TSplitEaseCurve = Engine::AnimationCurve::Straight();

    bool YoyoEmulation = false;  // whether the value returns to its start in the second half of each loop
    Engine::Vec2 TRange{0, 1};   // output values for the eased progress 0 and 1
    float TShift = 0;            // offset of the value, as a fraction of the range; the value wraps around at the end of the range
    TimeEndValue TEndValue = TimeEndValue::End;  // the value at the end of a loop; Start has an effect only if TShift is 0
    float TEndValueCustom = 0;
};

// Runs a number of loops. In each loop, the progress rises from 0 to 1. There can be delays before the first loop and between the loops.
class BasicT {
public:
    enum class ActionTypes { FirstTimeDelayStart, ProgressStart, ProcessEnd, ProgressCompleted };

    void SetSettings(int loops, float firstDelay, float delay, bool randomFirstDelay, bool randomStart);
    void Reset(bool resetFirstDelay);
    float Update(float progressIncrement, float deltaTime);  // returns GetT()
    float GetT() const;                                      // progress of the current loop, from 0 to 1
    bool IsProgressing() const { return DispatchLoopStart && m_t != m_DefaultT; }
    bool IsCompleted() const { return m_ProgressCompleted; }

    Engine::CallbackList<ActionTypes> Action;

private:
    void SkipRandomPartOfFirstDelay();
    void StartAtRandomProgress();
    void Advance(float progressIncrement, float deltaTime);
    bool AdvanceFirstDelay(float deltaTime);  // returns true while the delay lasts
    void AdvanceLoopDelay(float deltaTime);   // begins the next loop at the end of the delay
    void ReportLoopStartOnce();
    void ReportLoopEndOnce();
    void ReportCompletion();
    bool WasLoopEndReported() const { return DispatchLoopCompleted; }
    void MarkLoopEndAsReported();
    bool IsLastLoop() const { return m_cTimes == 1; }
    // Call this only after ReportLoopEndOnce(), which sets DispatchLoopCompleted. A listener may call Reset(), which clears the flag.
    bool WasResetByListener() const { return !DispatchLoopCompleted; }
    void BeginNextLoop();  // does nothing after the last loop
    void Rewind();

    float m_t = 0;  // progress of the current loop; grows beyond 1 until the next loop begins
    bool m_ProgressCompleted = false;
    int m_Loops = -1;  // number of loops; -1 repeats them forever
    float m_DelayTime = 0, m_FirstTimeDelay = 0;
    int m_cTimes = -1;                              // remaining loops, including the current one; negative if they repeat forever
    float m_cDelayTime = 0, m_cFirstTimeDelay = 0;  // remaining seconds of the delays
    float m_DefaultT = 0;                           // value of m_t at the start of the current loop
    bool DispatchLoopStart = false;                 // whether the start of the current loop was reported, but not its end
    bool DispatchLoopCompleted = false;             // whether the end of the current loop was reported
};

// Runs several loops and can repeat all of them, with a delay before each repetition.
class SequenceT {
public:
    void SetSettings(int loops, float loopDelay, float firstDelay, int repetitions, float repetitionDelay, bool randomFirstDelay,
                     bool randomStart);
    void Reset(bool resetFirstDelay);
    float Update(float progressIncrement, float deltaTime);
    float GetT() const { return m_BasicT.GetT(); }
    bool IsCompleted() const;
    bool IsProgressing() const { return m_BasicT.IsProgressing(); }
    bool WaitingForSequenceDalay() const { return m_cDelayOnAnimationSequence > 0; }
    BasicT& GetBasicT() { return m_BasicT; }

private:
    void BeginRepetition();
    void CountRepetition();             // decreases the number of remaining repetitions, unless they are endless
    void PrepareNextRepetitionDelay();  // sets the delay to 0 after the last repetition
    bool HasRemainingRepetitions() const { return m_cRepeatAnimationSequence > 0 || m_repeatAnimationSequence == -1; }

    int m_repeatAnimationSequence = 0;      // number of repetitions after the first run; -1 repeats the loops forever
    float m_delayOnAnimationSequence = 0;   // seconds between repetitions
    int m_cRepeatAnimationSequence = 0;     // remaining repetitions
    float m_cDelayOnAnimationSequence = 0;  // remaining seconds until the next repetition
    BasicT m_BasicT;
};

// The timing of an animated component. ProcessPlay() starts the timing, and each Update() advances it.
class TimeControler {
public:
    using ActionTypes = BasicT::ActionTypes;
    static constexpr float MINIMAL_DURATION = 0.0001f;
    static void Describe(Engine::TypeBuilder<TimeControler>& type);

    float Update(float deltaTime);         // advances the timing and returns the output value
    float GetT(float loopProgress) const;  // maps the progress of a loop to the output value
    static float GetTByFunction(float t, EaseFunctions function);

    void Play() { ProcessPlay(); }
    void ProcessPlay();
    // Ends the loops. Without SequenceLoops and SequenceLoopDelay, the next Update() completes the timing. Otherwise, the timing is
    // completed later or, with endless repetitions, never.
    void Stop();
    // Restarts the timing with its initial delay. randomFirstDelay begins at a random point of this delay, randomStart at a random progress
    // of the first loop.
    void Reset(bool randomFirstDelay = false, bool randomStart = false);
    // Copies the settings and the current output. This timing keeps its own FirstDelay, OverrideDuration, callbacks and progress of the
    // loops.
    void Set(const TimeControler& other);

    bool IsCompleted() const { return m_Completed; }
    bool IsLoopingCompleted() const { return m_SequenceT.IsCompleted(); }
    bool IsLoopingProgressing() const { return m_SequenceT.IsProgressing(); }
    float GetTFromFunction() const { return m_OverridedTByFunction; }
    float GetTOriginal() const { return m_OriginalT; }
    Engine::CallbackList<ActionTypes>& Action() { return m_SequenceT.GetBasicT().Action; }

    Engine::CallbackList<> TIMING_COMPETED, RESET_FROM_ENABLE;
    float Duration = 1;           // seconds of one loop
    float FirstDelay = 0;         // seconds before the first loop
    float Delay = 0;              // seconds between loops
    int Loops = -1;               // number of loops; -1 repeats them forever
    float SequenceLoopDelay = 0;  // seconds between the repetitions of all loops
    int SequenceLoops = 0;        // how often all loops are repeated after the first run; -1 repeats them forever
    PlayMode _PlayMode = PlayMode::FromBegin;
    bool CustomEase = false;        // whether EaseCurve is used instead of EaseFunction
    bool OverrideDuration = false;  // true: Duration becomes the length of EaseCurve when the JSON is loaded
    Engine::AnimationCurve EaseCurve = Engine::AnimationCurve::Smooth();
    EaseFunctions EaseFunction = EaseFunctions::QuaterSin;
    TimeDimension TDimension;

private:
    float AdvanceLoops(float deltaTime);  // returns the progress of the current loop
    void ResetToRandomPoint();
    void ResetSequence(int loops, bool randomFirstDelay = false, bool randomStart = false);
    void SetDurationFromCurve();
    float ApplyEase(float progress) const;
    float ApplyEaseInSteps(float progress) const;  // applies the ease function to each of the TSplit steps
    float ApplyYoyo(float progress) const;         // eases from 0 to 1 in the first half, and back to 0 in the second half

    float m_OverridedTByFunction = 0;  // output value of the last Update()
    SequenceT m_SequenceT;
    bool m_Completed = false;
    float m_OriginalT = 0;        // progress of the loop at the last Update(), before easing and mapping to TRange
    bool m_StartTimeSet = false;  // whether ProcessPlay() has started the timing since the last Reset() or Stop()
};

}  // namespace Brindle::Framework
