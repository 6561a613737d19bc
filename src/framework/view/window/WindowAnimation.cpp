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

// ---- Several sub-animations at the same time

void ATogetherAnimationController::Describe(TypeBuilder<ATogetherAnimationController>& type) {
    type.Base<AWindowAnimationController>().Field<&ATogetherAnimationController::OpenAnimationFramesDelay>("OpenAnimationFramesDelay");
}
void ATogetherAnimationController::OnStart() {
    if (_isStateUnset) _state = State::Opened;
}

void ATogetherAnimationController::SetToOpenedState() {
    SetToFinalState(State::Opened);
    _state = State::Opened;
    _isStateUnset = false;
}
void ATogetherAnimationController::SetToClosedState() {
    SetToFinalState(State::Closed);
    _state = State::Closed;
    _isStateUnset = false;
}

void ATogetherAnimationController::EnterAnimatingState(State animatingState) {
    _state = animatingState;
    _isStateUnset = false;
    _animationsFinishedCounter = 1;  // starts at 1, so that it cannot reach 0 before all sub-animations have started
}

void ATogetherAnimationController::PlayAllSubAnimations(State targetState) {
    StartAllSubAnimations(targetState);
    OnSubAnimationFinished();  // subtracts the initial 1 from _animationsFinishedCounter
}

bool ATogetherAnimationController::StartOpenAnimation(Callback<void()> openFinishedCallback) {
    _delayedOpening.Stop();  // an earlier opening may still be waiting for its delay
    _finishedCallback = std::move(openFinishedCallback);

    // The animation always starts with a closed window.
    SetToClosedState();
    EnterAnimatingState(State::Opening);

    const int delayFrames = OpenAnimationFramesDelay;
    const bool hasStartDelay = delayFrames > 0 && SubAnimationCount() > 0;
    if (hasStartDelay)
        _delayedOpening = StartRoutine(DelayedOpenAnimation(delayFrames));
    else
        PlayAllSubAnimations(State::Opened);
    return true;  // the animation has started
}
Routine ATogetherAnimationController::DelayedOpenAnimation(int frames) {
    for (; frames > 0; --frames) co_await NextFrame();
    PlayAllSubAnimations(State::Opened);
}

bool ATogetherAnimationController::StartCloseAnimation(Callback<void()> closeFinishedCallback) {
    _delayedOpening.Stop();
    _finishedCallback = std::move(closeFinishedCallback);
    EnterAnimatingState(State::Closing);
    PlayAllSubAnimations(State::Closed);
    return true;  // the animation has started
}

void ATogetherAnimationController::OnSubAnimationFinished() {
    if (!IsAnimating()) return;
    --_animationsFinishedCounter;
    if (_animationsFinishedCounter <= 0) EnterFinalStateAndNotify();
}

void ATogetherAnimationController::EnterFinalStateAndNotify() {
    // Clear the member before the call: the callback may start another animation and set a new callback.
    const Callback<void()> callback = std::exchange(_finishedCallback, {});

    const bool hasOpened = _state == State::Opening;
    if (hasOpened) {
        _state = State::Opened;
        callback();
        OnOpenAnimationFinishedSignal().Dispatch();
    } else {
        _state = State::Closed;
        OnCloseAnimationFinishedSignal().Dispatch();  // before the callback, which may destroy the window
        callback();
    }
}

void ATogetherAnimationController::FinishAnimation() {
    if (!IsAnimating()) return;
    _delayedOpening.Stop();

    // Keep the counter above 0 in FinishAllSubAnimations(). Otherwise, EnterFinalStateAndNotify() would be called twice.
    _animationsFinishedCounter = std::numeric_limits<int>::max();
    const State targetState = _state == State::Opening ? State::Opened : State::Closed;
    FinishAllSubAnimations(targetState);
    EnterFinalStateAndNotify();
}

// ---- Segments

void WindowAnimationController::Describe(TypeBuilder<WindowAnimationController>& type) {
    type.Base<ATogetherAnimationController>().Field<&WindowAnimationController::AnimationSegments>("AnimationSegments");
}
void WindowAnimationController::OnWake() {
    for (const Ref<AWindowAnimationSegment>& segment : AnimationSegments) {
        if (!segment) continue;
        segment->OnOpenAnimationFinishedSignal().AddListener({this, &WindowAnimationController::OnSubAnimationFinished});
        segment->OnCloseAnimationFinishedSignal().AddListener({this, &WindowAnimationController::OnSubAnimationFinished});
    }
}
int WindowAnimationController::SubAnimationCount() const {
    const auto exists = [](const Ref<AWindowAnimationSegment>& segment) { return bool(segment); };
    return static_cast<int>(std::ranges::count_if(AnimationSegments, exists));
}
void WindowAnimationController::SetToFinalState(State targetState) {
    for (const Ref<AWindowAnimationSegment>& segment : AnimationSegments) {
        if (!segment) continue;
        if (targetState == State::Opened)
            segment->SetToOpenedState();
        else
            segment->SetToClosedState();
    }
}
void WindowAnimationController::StartAllSubAnimations(State targetState) {
    const bool isOpening = targetState == State::Opened;
    for (const Ref<AWindowAnimationSegment>& segment : AnimationSegments)
        if (segment) StartSubAnimation([&] { return isOpening ? segment->StartOpenAnimation() : segment->StartCloseAnimation(); });
}
void WindowAnimationController::FinishAllSubAnimations(State targetState) {
    for (const Ref<AWindowAnimationSegment>& segment : AnimationSegments)
        if (segment) segment->FinishAnimation();
    SetToFinalState(targetState);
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

void WindowAnimationBridge::Play(State animatingState) {
    _windowAnimationState = animatingState;
    Animator->SetBool(AnimatorSkipParameter, SkipAnimation);
    Animator->SetBool(AnimatorOpenParam, animatingState == State::Opening);
}
bool WindowAnimationBridge::StartOpenAnimation() {
    if (_windowAnimationState != State::Closed) return false;
    if (CanPlay())
        Play(State::Opening);
    else
        OnOpenAnimationFinished();
    return true;
}
bool WindowAnimationBridge::StartCloseAnimation() {
    if (_windowAnimationState != State::Opened) return false;
    if (CanPlay())
        Play(State::Closing);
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
