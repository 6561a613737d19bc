#include "framework/view/window/WindowAnimation.h"

#include <algorithm>

#include "engine/motion/Animator.h"

using namespace Engine;

namespace Orvik::View::Window::Animation {

using State = Animation::WindowAnimationState;

void AWindowAnimationController::Describe(TypeBuilder<AWindowAnimationController>& type) { type.Base<Component>(); }
void AWindowAnimationSegment::Describe(TypeBuilder<AWindowAnimationSegment>& type) { type.Base<Component>(); }

void AWindowAnimationSegment::OnOpenAnimationFinished() {
    _windowAnimationState = State::Opened;
    _onOpenAnimationFinishedSignal.Dispatch();
}
void AWindowAnimationSegment::OnCloseAnimationFinished() {
    _windowAnimationState = State::Closed;
    _onCloseAnimationFinishedSignal.Dispatch();
}

// ---- The controller

void WindowAnimationController::Describe(TypeBuilder<WindowAnimationController>& type) {
    type.Base<AWindowAnimationController>()
        .Field<&WindowAnimationController::OpenAnimationFramesDelay>("OpenAnimationFramesDelay")
        .Field<&WindowAnimationController::AnimationSegments>("AnimationSegments");
}

void WindowAnimationController::OnWake() {
    for (const Ref<AWindowAnimationSegment>& segment : AnimationSegments)
        if (segment) {
            segment->OnOpenAnimationFinishedSignal().AddListener({this, &WindowAnimationController::OnSegmentFinished});
            segment->OnCloseAnimationFinishedSignal().AddListener({this, &WindowAnimationController::OnSegmentFinished});
        }
}
void WindowAnimationController::OnStart() {
    if (_isUntouched) _state = State::Opened;
}
void WindowAnimationController::OnDestroy() {
    for (const Ref<AWindowAnimationSegment>& segment : AnimationSegments)
        if (segment) {
            segment->OnOpenAnimationFinishedSignal().RemoveListener({this, &WindowAnimationController::OnSegmentFinished});
            segment->OnCloseAnimationFinishedSignal().RemoveListener({this, &WindowAnimationController::OnSegmentFinished});
        }
}

void WindowAnimationController::SetToOpenedState() {
    for (const Ref<AWindowAnimationSegment>& segment : AnimationSegments)
        if (segment) segment->SetToOpenedState();
    _state = State::Opened;
    _isUntouched = false;
}
void WindowAnimationController::SetToClosedState() {
    for (const Ref<AWindowAnimationSegment>& segment : AnimationSegments)
        if (segment) segment->SetToClosedState();
    _state = State::Closed;
    _isUntouched = false;
}

// The counter begins with one for the call itself, so that parts which finish at once cannot end it before all have started.
bool WindowAnimationController::StartOpenAnimation(Callback<void()> openFinishedCallback) {
    _delayedOpening.Stop();
    _finishedCallback = std::move(openFinishedCallback);
    SetToClosedState();
    _state = State::Opening;
    _animationsFinishedCounter = 1;
    if (AnimationSegments.empty() || OpenAnimationFramesDelay < 1) {
        StartSegments();
        OnSegmentFinished();
    } else {
        _delayedOpening = StartRoutine(DelayedOpenAnimation(OpenAnimationFramesDelay));
    }
    return true;
}

Routine WindowAnimationController::DelayedOpenAnimation(int frames) {
    for (; frames > 0; --frames) co_await NextFrame();
    StartSegments();
    OnSegmentFinished();
}

bool WindowAnimationController::StartCloseAnimation(Callback<void()> closeFinishedCallback) {
    _delayedOpening.Stop();
    _finishedCallback = std::move(closeFinishedCallback);
    _isUntouched = false;
    _state = State::Closing;
    _animationsFinishedCounter = 1;
    StartSegments();
    OnSegmentFinished();
    return true;
}

// One that refuses to start will not report, so it is not waited for.
void WindowAnimationController::StartSegments() {
    for (const Ref<AWindowAnimationSegment>& segment : AnimationSegments) {
        if (!segment) continue;
        ++_animationsFinishedCounter;
        if (!(_state == State::Opening ? segment->StartOpenAnimation() : segment->StartCloseAnimation())) --_animationsFinishedCounter;
    }
}

void WindowAnimationController::OnSegmentFinished() {
    if (IsAnimating() && --_animationsFinishedCounter <= 0) Complete();
}

void WindowAnimationController::Complete() {
    const Callback<void()> callback = std::exchange(_finishedCallback, {});
    if (_state == State::Opening) {
        _state = State::Opened;
        callback();
        OnOpenAnimationFinishedSignal().Dispatch();
    } else {
        _state = State::Closed;
        OnCloseAnimationFinishedSignal().Dispatch();
        callback();
    }
}

void WindowAnimationController::FinishAnimation() {
    if (!IsAnimating()) return;
    _delayedOpening.Stop();
    const State moving = _state;
    for (const Ref<AWindowAnimationSegment>& segment : AnimationSegments) {
        if (!segment) continue;
        segment->FinishAnimation();
        if (moving == State::Opening)
            segment->SetToOpenedState();
        else
            segment->SetToClosedState();
    }
    if (_state == moving) Complete();
}

// ---- The animator's segment

void WindowAnimationBridge::Describe(TypeBuilder<WindowAnimationBridge>& type) {
    type.Base<AWindowAnimationSegment>()
        .Field<&WindowAnimationBridge::Animator>("Animator")
        .Field<&WindowAnimationBridge::SkipAnimation>("SkipAnimation")
        .Field<&WindowAnimationBridge::AnimatorOpenParam>("AnimatorOpenParam")
        .Field<&WindowAnimationBridge::AnimatorSkipParameter>("AnimatorSkipParameter")
        .Call<&WindowAnimationBridge::OnOpenAnimationFinished>("OpenFinished")
        .Call<&WindowAnimationBridge::OnCloseAnimationFinished>("CloseFinished");
}

bool WindowAnimationBridge::CanPlay() const {
    if (!Animator || !Animator->IsEnabled()) return false;
    const std::vector<std::string> parameters = Animator->ParameterNames();
    return std::find(parameters.begin(), parameters.end(), AnimatorOpenParam) != parameters.end();
}

void WindowAnimationBridge::SetToOpenedState() {
    if (!Animator) return;
    Animator->SetBool(AnimatorOpenParam, true);
    Animator->Play("OpenIdle");
    _windowAnimationState = State::Opened;
}
void WindowAnimationBridge::SetToClosedState() {
    if (!Animator) return;
    Animator->SetBool(AnimatorOpenParam, false);
    Animator->Play("ClosedIdle");
    _windowAnimationState = State::Closed;
}

void WindowAnimationBridge::Play(bool open) {
    _windowAnimationState = open ? State::Opening : State::Closing;
    Animator->SetBool(AnimatorSkipParameter, SkipAnimation);
    Animator->SetBool(AnimatorOpenParam, open);
}
bool WindowAnimationBridge::StartOpenAnimation() {
    if (_windowAnimationState != State::Closed) return false;
    if (CanPlay())
        Play(true);
    else
        OnOpenAnimationFinished();
    return true;
}
bool WindowAnimationBridge::StartCloseAnimation() {
    if (_windowAnimationState != State::Opened) return false;
    if (CanPlay())
        Play(false);
    else
        OnCloseAnimationFinished();
    return true;
}
void WindowAnimationBridge::FinishAnimation() {
    if (_windowAnimationState == State::Closing)
        SetToClosedState();
    else if (_windowAnimationState == State::Opening)
        SetToOpenedState();
}

}  // namespace Orvik::View::Window::Animation
