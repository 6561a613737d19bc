#include "framework/sequencing/sequencer/SequenceActions.h"

#include <algorithm>

#include "engine/core/Error.h"
#include "engine/core/Math.h"
#include "engine/core/ScopeExit.h"
#include "engine/core/TryOrLog.h"
#include "engine/ui/Graphic.h"

using namespace Engine;

namespace Orvik::SequenceActions::Actions {

// ---- Callbacks

void ADelayedSequenceAction::Update(float parentDeltaTime) {
    const bool isDelayed = ConsumeDelay(GetLocalDeltaTime(parentDeltaTime));
    if (isDelayed) return;
    if (IsWaitingToPlay()) Play();
    InvokeAndComplete(/*withCallbacks=*/true);
}
void ADelayedSequenceAction::Complete(bool withCallbacks) {
    if (!IsCompleted()) InvokeAndComplete(withCallbacks);
}
void ADelayedSequenceAction::InvokeAndComplete(bool withCallbacks) {
    // InvokeAction() may complete the parent sequence, which then calls this function again. Do not invoke the action twice.
    if (!_isInvoking) {
        _isInvoking = true;
        const ScopeExit resetFlag([this] { _isInvoking = false; });  // also if InvokeAction() throws
        InvokeAction(withCallbacks);
    }
    if (!IsCompleted()) SetAsComplete();
}

void CallbackSequenceAction::InvokeAction(bool withCallbacks) {
    const Engine::Callback<void()> callback = Callback;  // a copy, because the callback may dispose this action
    if (withCallbacks) callback();
}
void CallbackSequenceAction::Dispose() {
    Callback = {};
    ADelayedSequenceAction::Dispose();
}

// ---- Routines

void ARoutineSequenceAction::DiscardRoutine() {
    _activeRoutine = {};
    _isRoutineActive = false;
}

void ARoutineSequenceAction::Play() {
    if (!_isRoutineActive && !IsCompleted()) {
        _activeRoutine = RoutineMethod();
        _isRoutineActive = true;
        HandleRoutineStarted();
    }
    ASequenceAction::Play();
}

void ARoutineSequenceAction::Update(float parentDeltaTime) {
    DeltaTime = GetLocalDeltaTime(parentDeltaTime);
    if (IsWaitingToPlay()) {
        const bool isDelayed = ConsumeDelay(DeltaTime);
        if (!isDelayed) Play();
    }
    if (IsPlaying()) ResumeRoutine();
}
void ARoutineSequenceAction::ResumeRoutine() {
    const bool isRunning = _activeRoutine.Step();  // runs the coroutine until its next co_await
    if (isRunning) return;
    if (!_isRoutineActive) return;  // the coroutine has completed, killed or reset this action

    DiscardRoutine();
    HandleRoutineCompleted();
    SetAsComplete();
}

void ARoutineSequenceAction::Complete(bool) {
    if (IsCompleted()) return;
    DiscardRoutine();
    SetAsComplete();
}
void ARoutineSequenceAction::Kill(bool complete) {
    if (IsCompleted()) return;
    DiscardRoutine();
    ASequenceAction::Kill(complete);
}
bool ARoutineSequenceAction::Reset(float delay, bool completeActiveTween, bool withCallbacks) {
    const bool wasDisposed = ASequenceAction::Reset(delay, completeActiveTween, withCallbacks);
    DiscardRoutine();
    return wasDisposed;
}

Routine WaitingSequenceAction::RoutineMethod() {
    while (!IsFinished) co_await NextFrame();
}
Routine WaitWhileSequenceAction::RoutineMethod() {
    while (_keepWaitingPredicate()) co_await NextFrame();
}

// ---- Tweens

TweenSequenceAction::TweenSequenceAction(Engine::Tween tween, float delay) {
    InitTween(tween);
    SetDelay(delay);
}
bool TweenSequenceAction::Reset(Engine::Tween tween, float delay, bool completeActiveTween, bool withCallbacks) {
    const bool wasDisposed = Reset(delay, completeActiveTween, withCallbacks);
    InitTween(tween);
    return wasDisposed;
}

void TweenSequenceAction::InitTween(Engine::Tween tween) {
    if (!tween.Exists()) throw ArgumentNullError("tween", "a tween's action needs a tween");
    KillTween();
    _tween = tween;
    _hasTween = true;
    _tween.OnComplete({this, &TweenSequenceAction::OnTweenEnded});
    _tween.OnKilled({this, &TweenSequenceAction::OnTweenEnded});  // otherwise, the next actions would wait forever for a killed tween
    _tween.Pause();
}
void TweenSequenceAction::KillTween() {
    _hasTween = false;  // so that OnTweenEnded() ignores the killed tween
    Engine::Tween tween = _tween;
    _tween = {};
    tween.Kill();
}
void TweenSequenceAction::OnTweenEnded() {
    if (!std::exchange(_hasTween, false)) return;
    TryOrLog([this] { HandleTweenCompleted(); });
    SetAsComplete();
}

void TweenSequenceAction::Update(float parentDeltaTime) {
    if (!IsWaitingToPlay()) return;
    const bool isDelayed = ConsumeDelay(GetLocalDeltaTime(parentDeltaTime));
    if (!isDelayed) Play();
}
void TweenSequenceAction::Play() {
    if (_hasTween) {
        _tween.SetTimeScale(TimeScale());
        _tween.Play();
    } else if (!IsCompleted()) {
        SetInactive();
        SetAsComplete();
    }
    ASequenceAction::Play();
}
void TweenSequenceAction::Pause() {
    _tween.Pause();
    ASequenceAction::Pause();
}
void TweenSequenceAction::Complete(bool withCallbacks) {
    if (IsCompleted()) return;
    _tween.Complete(withCallbacks);
    KillTween();
    if (!IsCompleted()) SetAsComplete();
}
void TweenSequenceAction::Kill(bool complete) {
    if (complete) _tween.Complete(true);
    KillTween();
    ASequenceAction::Kill(complete);
}

void CustomTweenSequenceAction::Start() {
    _isRunning = true;  // without this flag, OnTweenEnded() does nothing

    // Create the tween. If there is nothing to animate, the action ends immediately.
    const bool hasAnimation = TryGetAnimation(_tween) && _tween.Exists();
    if (!hasAnimation) {
        OnTweenEnded();
        return;
    }

    // The action ends with its tween, even if the tween is killed.
    _tween.SetTimeScale(TimeScale());
    _tween.OnComplete({this, &CustomTweenSequenceAction::OnTweenEnded});
    _tween.OnKilled({this, &CustomTweenSequenceAction::OnTweenEnded});
    _tween.Play();
}
void CustomTweenSequenceAction::OnTweenEnded() {
    if (!std::exchange(_isRunning, false)) return;
    TryOrLog([this] { HandleActionCompleted(); });
    if (!IsCompleted()) SetAsComplete();
}

void CustomTweenSequenceAction::Update(float parentDeltaTime) {
    DeltaTime = GetLocalDeltaTime(parentDeltaTime);
    const bool isDelayed = ConsumeDelay(DeltaTime);
    if (!isDelayed && IsWaitingToPlay()) Play();
}
void CustomTweenSequenceAction::Play() {
    if (_isRunning)
        _tween.Play();
    else if (!IsCompleted())
        Start();
    ASequenceAction::Play();
}
void CustomTweenSequenceAction::Pause() {
    _tween.Pause();
    ASequenceAction::Pause();
}
void CustomTweenSequenceAction::Complete(bool) {
    if (IsCompleted()) return;
    if (!_isRunning) Start();
    _tween.Complete(false);
    OnTweenEnded();
}
void CustomTweenSequenceAction::Kill(bool complete) {
    if (IsCompleted()) return;
    if (!complete) _isRunning = false;  // so that OnTweenEnded() ignores the killed tween
    _tween.Kill(complete);
    ASequenceAction::Kill(complete);
}

// ---- A graphic's colour

void GraphicColorSequenceAction::Play() {
    ASequenceAction::Play();
    if (_graphic) _startingColor = _graphic->Color();
}
void GraphicColorSequenceAction::Update(float parentDeltaTime) {
    const float deltaTime = GetLocalDeltaTime(parentDeltaTime);
    const bool isDelayed = ConsumeDelay(deltaTime);
    if (isDelayed) return;
    if (IsWaitingToPlay()) Play();

    // Without a graphic or a duration, the action ends in its first update after the delay.
    const bool canAnimate = _graphic && _duration > 0;
    _progress = canAnimate ? std::min(_progress + deltaTime / _duration, 1.f) : 1;

    if (_graphic) _graphic->SetColor(Math::Lerp(Vec4(_startingColor), Vec4(_targetColor), _progress));
    if (_progress >= 1) SetAsComplete();
}
void GraphicColorSequenceAction::SetAsComplete() {
    if (_graphic) {
        _graphic->SetColor(_targetColor);
        if (_disableOnComplete) _graphic->SetEnabled(false);
    }
    ASequenceAction::SetAsComplete();
}

}  // namespace Orvik::SequenceActions::Actions
