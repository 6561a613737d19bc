#include "framework/view/window/TweenWindowAnimation.h"

#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Orvik::View::Window::Animation::Tweening {

using State = Animation::WindowAnimationState;

// Empties the list first, because the callbacks of the tweens may change it.
static void CompleteAll(std::vector<Tween>& tweens) {
    std::vector<Tween> tweensToComplete = std::exchange(tweens, {});
    for (Tween& tween : tweensToComplete) tween.Kill(/*complete=*/true);
}

// ---- Presets

void WindowAnimationPresetsController::Describe(TypeBuilder<WindowAnimationPresetsController>& type) {
    type.Base<ATogetherAnimationController>()
        .Field<&WindowAnimationPresetsController::Content>("Content")
        .Field<&WindowAnimationPresetsController::Background>("Background")
        .Field<&WindowAnimationPresetsController::Foreground>("Foreground")
        .Field<&WindowAnimationPresetsController::OpenAnimationPreset>("OpenAnimationPreset")
        .Field<&WindowAnimationPresetsController::FlipOpenAnimation>("FlipOpenAnimation")
        .Field<&WindowAnimationPresetsController::CloseAnimationPreset>("CloseAnimationPreset")
        .Field<&WindowAnimationPresetsController::FlipCloseAnimation>("FlipCloseAnimation")
        .Field<&WindowAnimationPresetsController::TimeScale>("TimeScale");
}

// Calls visit(part, animation) for each animation of the preset. `part` is the target of the animation.
template <class Visit> void WindowAnimationPresetsController::ForEachAnimation(const Preset& preset, Visit visit) const {
    if (!preset) return;
    const auto visitPart = [&](const Ref<SceneObject>& part, const std::vector<Ref<Base::ATweenAnimation>>& animations) {
        for (const Ref<Base::ATweenAnimation>& animation : animations)
            if (part && animation) visit(*part, *animation);
    };
    visitPart(Content, preset->Content);
    visitPart(Background, preset->Background);
    visitPart(Foreground, preset->Foreground);
}

int WindowAnimationPresetsController::SubAnimationCount() const {
    int count = 0;
    ForEachAnimation(OpenAnimationPreset, [&](SceneObject&, const Base::ATweenAnimation&) { ++count; });
    return count;
}

void WindowAnimationPresetsController::ApplyPresetState(const Preset& preset, bool isEndState) const {
    ForEachAnimation(preset, [&](SceneObject& part, const Base::ATweenAnimation& animation) {
        if (isEndState)
            animation.SetToEndState(part);
        else
            animation.SetToStartState(part);
    });
}

// A closed window must be in the start state of its opening animation. So first undo the changes of the closing animation.
void WindowAnimationPresetsController::SetToFinalState(State targetState) {
    const bool isOpened = targetState == State::Opened;
    if (!isOpened) ApplyPresetState(CloseAnimationPreset, /*isEndState=*/FlipCloseAnimation);
    ApplyPresetState(OpenAnimationPreset, /*isEndState=*/isOpened != FlipOpenAnimation);
}

bool WindowAnimationPresetsController::StartOpenAnimation(Callback<void()> openFinishedCallback) {
    _currentTweeners.clear();  // FinishAllSubAnimations() must not find the tweens of an earlier animation
    if (OpenAnimationPreset) return ATogetherAnimationController::StartOpenAnimation(std::move(openFinishedCallback));

    // There is no opening animation. Undo the changes of the last closing animation.
    ApplyPresetState(CloseAnimationPreset, /*isEndState=*/FlipCloseAnimation);
    openFinishedCallback();
    return false;
}
bool WindowAnimationPresetsController::StartCloseAnimation(Callback<void()> closeFinishedCallback) {
    if (OpenAnimationPreset || CloseAnimationPreset)
        return ATogetherAnimationController::StartCloseAnimation(std::move(closeFinishedCallback));
    closeFinishedCallback();
    return false;
}

void WindowAnimationPresetsController::StartAllSubAnimations(State targetState) {
    if (targetState == State::Opened)
        PlayPreset(OpenAnimationPreset, /*isBackwards=*/FlipOpenAnimation);
    else if (CloseAnimationPreset)
        PlayPreset(CloseAnimationPreset, /*isBackwards=*/FlipCloseAnimation);
    else  // the window closes with the reversed opening animation
        PlayPreset(OpenAnimationPreset, /*isBackwards=*/!FlipOpenAnimation);
}

void WindowAnimationPresetsController::PlayPreset(Preset preset, bool isBackwards) {
    _currentTweeners.clear();
    const Callback<void()> onFinished(this, &WindowAnimationPresetsController::OnSubAnimationFinished);
    ForEachAnimation(preset, [&](SceneObject& part, const Base::ATweenAnimation& animation) {
        const auto startTween = [&] {
            const Tween tween =
                isBackwards ? animation.AnimateBack(part, onFinished, TimeScale) : animation.Animate(part, onFinished, TimeScale);
            _currentTweeners.push_back(tween);
            return true;  // the tween has started
        };
        StartSubAnimation(startTween);
    });
}

void WindowAnimationPresetsController::FinishAllSubAnimations(State targetState) {
    if (_currentTweeners.empty()) SetToFinalState(targetState);  // the tweens are still waiting for the delay of the opening animation
    CompleteAll(_currentTweeners);
}

// ---- Segments

void ATweenSegment::Describe(TypeBuilder<ATweenSegment>& type) {
    type.Base<AWindowAnimationSegment>().Field<&ATweenSegment::AnimationTarget>("AnimationTarget");
}
void WindowTweenSegment::Describe(TypeBuilder<WindowTweenSegment>& type) {
    type.Base<ATweenSegment>().Field<&WindowTweenSegment::TweenAnimation>("TweenAnimation");
}
void WindowTweenSegments::Describe(TypeBuilder<WindowTweenSegments>& type) {
    type.Base<ATweenSegment>().Field<&WindowTweenSegments::TweenAnimations>("TweenAnimations");
}

void ATweenSegment::SetState(State finalState) {
    const bool canAnimate = AnimationTarget && !AnimationAssets().empty();
    if (!canAnimate) return;
    _windowAnimationState = finalState;

    // Show an open window in the end state of its animations, and a closed window in their start state.
    const bool isOpened = finalState == State::Opened;
    for (const Ref<Base::ATweenAnimation>& animation : AnimationAssets()) {
        if (!animation) continue;
        if (isOpened)
            animation->SetToEndState(*AnimationTarget);
        else
            animation->SetToStartState(*AnimationTarget);
    }
}

bool ATweenSegment::Start(State animatingState, State finalState) {
    const bool isInFinalState = _windowAnimationState == finalState;
    if (IsAnimating() || isInFinalState) return false;
    _windowAnimationState = animatingState;
    StartTweens(/*isOpening=*/animatingState == State::Opening);
    return true;
}

void ATweenSegment::StartTweens(bool isOpening) {
    _currentTweeners.clear();
    _remainingCallbacks = 1;  // starts at 1, so that it cannot reach 0 before all tweens have started
    for (const Ref<Base::ATweenAnimation>& animation : AnimationAssets()) {
        if (!animation || !AnimationTarget) continue;
        const Callback<void()> onFinished(this, &ATweenSegment::OnTweenFinished);
        const Tween tween =
            isOpening ? animation->Animate(*AnimationTarget, onFinished) : animation->AnimateBack(*AnimationTarget, onFinished);
        _currentTweeners.push_back(tween);
        ++_remainingCallbacks;
    }
    OnTweenFinished();  // subtracts the initial 1 from _remainingCallbacks
}

void ATweenSegment::OnTweenFinished() {
    --_remainingCallbacks;
    if (_remainingCallbacks != 0) return;
    _currentTweeners.clear();
    if (_windowAnimationState == State::Opening)
        OnOpenAnimationFinished();
    else
        OnCloseAnimationFinished();
}

void ATweenSegment::FinishAnimation() { CompleteAll(_currentTweeners); }

}  // namespace Orvik::View::Window::Animation::Tweening
