#include "framework/view/window/WindowAnimation.h"

#include <algorithm>
#include <limits>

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

// ---- Several parts at the same time

void ATogetherAnimationController::Describe(TypeBuilder<ATogetherAnimationController>& type) {
    type.Base<AWindowAnimationController>().Field<&ATogetherAnimationController::OpenAnimationFramesDelay>("OpenAnimationFramesDelay");
}
void ATogetherAnimationController::OnStart() {
    if (_isStateUnset) _state = State::Opened;
}

void ATogetherAnimationController::SetToOpenedState() {
    SetToFinalState(true);
    _state = State::Opened;
    _isStateUnset = false;
}
void ATogetherAnimationController::SetToClosedState() {
    SetToFinalState(false);
    _state = State::Closed;
    _isStateUnset = false;
}

// The counter starts at 1 and the caller ends with OnSubAnimationFinished, so that parts which finish immediately cannot complete the
// animation before all parts have started.
void ATogetherAnimationController::EnterAnimatingState(State state) {
    _state = state;
    _isStateUnset = false;
    _animationsFinishedCounter = 1;
}

bool ATogetherAnimationController::StartOpenAnimation(Callback<void()> openFinishedCallback) {
    _delayedOpening.Stop();
    _finishedCallback = std::move(openFinishedCallback);
    SetToClosedState();
    EnterAnimatingState(State::Opening);
    if (OpenAnimationFramesDelay > 0 && SubAnimationCount() > 0) {
        _delayedOpening = StartRoutine(DelayedOpenAnimation(OpenAnimationFramesDelay));
    } else {
        StartAllSubAnimations(true);
        OnSubAnimationFinished();
    }
    return true;
}
Routine ATogetherAnimationController::DelayedOpenAnimation(int frames) {
    for (; frames > 0; --frames) co_await NextFrame();
    StartAllSubAnimations(true);
    OnSubAnimationFinished();
}

bool ATogetherAnimationController::StartCloseAnimation(Callback<void()> closeFinishedCallback) {
    _delayedOpening.Stop();
    _finishedCallback = std::move(closeFinishedCallback);
    EnterAnimatingState(State::Closing);
    StartAllSubAnimations(false);
    OnSubAnimationFinished();
    return true;
}

void ATogetherAnimationController::OnSubAnimationFinished() {
    if (IsAnimating() && --_animationsFinishedCounter <= 0) EnterFinalStateAndNotify();
}

void ATogetherAnimationController::EnterFinalStateAndNotify() {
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

void ATogetherAnimationController::FinishAnimation() {
    if (!IsAnimating()) return;
    _delayedOpening.Stop();
    _animationsFinishedCounter =
        std::numeric_limits<int>::max();  // keeps OnSubAnimationFinished from calling Complete, which is called below
    FinishAllSubAnimations(_state == State::Opening);
    EnterFinalStateAndNotify();
}

// ---- Segments

void WindowAnimationController::Describe(TypeBuilder<WindowAnimationController>& type) {
    type.Base<ATogetherAnimationController>().Field<&WindowAnimationController::AnimationSegments>("AnimationSegments");
}
void WindowAnimationController::OnWake() {
    for (const Ref<AWindowAnimationSegment>& segment : AnimationSegments)
        if (segment) {
            segment->OnOpenAnimationFinishedSignal().AddListener({this, &WindowAnimationController::OnSubAnimationFinished});
            segment->OnCloseAnimationFinishedSignal().AddListener({this, &WindowAnimationController::OnSubAnimationFinished});
        }
}
int WindowAnimationController::SubAnimationCount() const {
    return static_cast<int>(
        std::count_if(AnimationSegments.begin(), AnimationSegments.end(), [](const auto& segment) { return bool(segment); }));
}
void WindowAnimationController::SetToFinalState(bool open) {
    for (const Ref<AWindowAnimationSegment>& segment : AnimationSegments) {
        if (!segment) continue;
        if (open)
            segment->SetToOpenedState();
        else
            segment->SetToClosedState();
    }
}
void WindowAnimationController::StartAllSubAnimations(bool opening) {
    for (const Ref<AWindowAnimationSegment>& segment : AnimationSegments)
        if (segment) StartSubAnimation([&] { return opening ? segment->StartOpenAnimation() : segment->StartCloseAnimation(); });
}
void WindowAnimationController::FinishAllSubAnimations(bool opening) {
    for (const Ref<AWindowAnimationSegment>& segment : AnimationSegments)
        if (segment) segment->FinishAnimation();
    SetToFinalState(opening);
}

// ---- Segments played by an Animator

void WindowAnimationBridge::Describe(TypeBuilder<WindowAnimationBridge>& type) {
    type.Base<AWindowAnimationSegment>()
        .Field<&WindowAnimationBridge::Animator>("Animator")
        .Field<&WindowAnimationBridge::SkipAnimation>("SkipAnimation")
        .Field<&WindowAnimationBridge::AnimatorOpenParam>("AnimatorOpenParam")
        .Field<&WindowAnimationBridge::AnimatorSkipParameter>("AnimatorSkipParameter")
        .Callable<&WindowAnimationBridge::OnOpenAnimationFinished>("OnOpenAnimationFinished")
        .Callable<&WindowAnimationBridge::OnCloseAnimationFinished>("OnCloseAnimationFinished");
}

bool WindowAnimationBridge::CanPlay() const {
    if (!Animator || !Animator->IsActiveAndEnabled()) return false;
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
