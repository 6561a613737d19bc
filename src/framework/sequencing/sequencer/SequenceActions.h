#pragma once
#include "engine/core/MathTypes.h"
#include "engine/core/Routine.h"
#include "engine/motion/Tween.h"
#include "framework/sequencing/sequencer/SequenceAction.h"

namespace Engine {
class Graphic;
}

//     class                         is completed
//     CallbackSequenceAction        after calling its callback
//     ARoutineSequenceAction        when its coroutine ends
//     WaitingSequenceAction         once IsFinished is set
//     WaitWhileSequenceAction       once its predicate returns false
//     TweenSequenceAction           when its tween ends or is killed
//     CustomTweenSequenceAction     when the tween that it creates at its start ends or is killed
//     GraphicColorSequenceAction    when the graphic has its new colour
//
// When a sequence starts, it calls Play() of its first action. If this action is a tween or a coroutine, it starts without its delay.
namespace Orvik::SequenceActions::Actions {

class ADelayedSequenceAction : public ASequenceAction {  // calls InvokeAction() after its delay, or in Complete()
public:
    ADelayedSequenceAction() = default;
    // A delay of the type std::uint16_t is a number of updates. A delay of any other type is a time in seconds.
    explicit ADelayedSequenceAction(float delay) { SetDelay(delay); }
    explicit ADelayedSequenceAction(std::same_as<std::uint16_t> auto frameDelay) { SetFrameDelay(frameDelay); }
    void Update(float parentDeltaTime) override;
    void Complete(bool withCallbacks = true) override;

protected:
    virtual void InvokeAction(bool withCallbacks) = 0;

private:
    void InvokeAndComplete(bool withCallbacks);
    bool _isInvoking = false;
};

class CallbackSequenceAction : public ADelayedSequenceAction {
public:
    explicit CallbackSequenceAction(Engine::Callback<void()> callback, float delay = 0)
        : ADelayedSequenceAction(delay), Callback(std::move(callback)) {}
    CallbackSequenceAction(Engine::Callback<void()> callback, std::same_as<std::uint16_t> auto frameDelay)
        : ADelayedSequenceAction(frameDelay), Callback(std::move(callback)) {}
    Engine::Callback<void()> Callback;
    void Dispose() override;

protected:
    void InvokeAction(bool withCallbacks) override;
};

// Runs a coroutine and resumes it in each update. So `co_await Seconds(1)` waits for one update, not for one second.
class ARoutineSequenceAction : public ASequenceAction {
public:
    void Update(float parentDeltaTime) override;
    void Play() override;
    void Complete(bool withCallbacks = true) override;  // does not run the rest of the coroutine
    void Kill(bool complete = false) override;
    bool Reset(float delay = 0, bool completeActiveTween = false, bool withCallbacks = false) override;

protected:
    virtual Engine::Routine RoutineMethod() = 0;
    virtual void HandleRoutineStarted() {}
    virtual void HandleRoutineCompleted() {}
    float DeltaTime = 0;  // scaled time since the previous update

private:
    void ResumeRoutine();
    void DiscardRoutine();
    Engine::Routine _activeRoutine;
    bool _isRoutineActive = false;
};

class WaitingSequenceAction : public ARoutineSequenceAction {
public:
    bool IsFinished = false;

protected:
    Engine::Routine RoutineMethod() override;
};

class WaitWhileSequenceAction : public ARoutineSequenceAction {
public:
    explicit WaitWhileSequenceAction(Engine::Callback<bool()> keepWaitingPredicate)
        : _keepWaitingPredicate(std::move(keepWaitingPredicate)) {}

protected:
    Engine::Routine RoutineMethod() override;

private:
    Engine::Callback<bool()> _keepWaitingPredicate;
};

class TweenSequenceAction : public ASequenceAction {  // the tween is paused until the action plays
public:
    TweenSequenceAction() = default;  // an action without a tween is completed as soon as it plays
    explicit TweenSequenceAction(Engine::Tween tween, float delay = 0);
    using ASequenceAction::Reset;
    bool Reset(Engine::Tween tween, float delay = 0, bool completeActiveTween = false, bool withCallbacks = false);
    Engine::Tween Tween() const { return _tween; }

    void Update(float parentDeltaTime) override;
    void Play() override;
    void Pause() override;
    void Complete(bool withCallbacks = true) override;
    void Kill(bool complete = false) override;

protected:
    virtual void HandleTweenCompleted() {}
    void DisposeActionOnReset() override { KillTween(); }
    void OnTimeScaleChanged() override { _tween.SetTimeScale(TimeScale()); }

private:
    void InitTween(Engine::Tween tween);
    void KillTween();
    void OnTweenEnded();

    Engine::Tween _tween;
    bool _hasTween = false;
};

class CustomTweenSequenceAction : public ASequenceAction {
public:
    void Update(float parentDeltaTime) override;
    void Play() override;
    void Pause() override;
    void Complete(bool withCallbacks = true) override;
    void Kill(bool complete = false) override;

protected:
    virtual bool TryGetAnimation(Engine::Tween& tween) = 0;  // returns false if there is nothing to play
    virtual void HandleActionCompleted() = 0;
    void OnTimeScaleChanged() override { _tween.SetTimeScale(TimeScale()); }
    float DeltaTime = 0;

private:
    void Start();
    void OnTweenEnded();

    Engine::Tween _tween;
    bool _isRunning = false;  // true from Start() until the tween has ended, also while the action is paused
};

class GraphicColorSequenceAction : public ASequenceAction {
public:
    GraphicColorSequenceAction(Engine::Ref<Engine::Graphic> graphic, Engine::Color targetColor, float duration, bool disableOnComplete)
        : _graphic(graphic), _targetColor(targetColor), _duration(duration), _disableOnComplete(disableOnComplete) {}
    void Update(float parentDeltaTime) override;
    void Play() override;

protected:
    void SetAsComplete() override;

private:
    Engine::Ref<Engine::Graphic> _graphic;
    Engine::Color _targetColor, _startingColor;
    float _duration, _progress = 0;
    bool _disableOnComplete;
};

}  // namespace Orvik::SequenceActions::Actions
