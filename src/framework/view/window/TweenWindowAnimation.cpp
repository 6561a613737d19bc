#include "framework/view/window/TweenWindowAnimation.h"

#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Orvik::View::Window::Animation::Tweening {

using State = Animation::WindowAnimationState;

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

// A closed window looks as at the start of its next opening. So the opening preset is applied last, and wins if both presets change the
// same property.
void WindowAnimationPresetsController::SetToFinalState(bool open) {
    if (!open) ApplyPresetState(CloseAnimationPreset, FlipCloseAnimation);
    ApplyPresetState(OpenAnimationPreset, open != FlipOpenAnimation);
}

bool WindowAnimationPresetsController::StartOpenAnimation(Callback<void()> openFinishedCallback) {
    _currentTweeners.clear();  // old tweens, which FinishAllSubAnimations would take for those of this animation
    if (OpenAnimationPreset) return ATogetherAnimationController::StartOpenAnimation(std::move(openFinishedCallback));
    ApplyPresetState(CloseAnimationPreset, FlipCloseAnimation);  // undoes the last closing animation
    openFinishedCallback();
    return false;
}
bool WindowAnimationPresetsController::StartCloseAnimation(Callback<void()> closeFinishedCallback) {
    if (OpenAnimationPreset || CloseAnimationPreset)
        return ATogetherAnimationController::StartCloseAnimation(std::move(closeFinishedCallback));
    closeFinishedCallback();
    return false;
}

void WindowAnimationPresetsController::StartAllSubAnimations(bool opening) {
    const bool usesOpenPreset = opening || !CloseAnimationPreset;
    const Preset& preset = usesOpenPreset ? OpenAnimationPreset : CloseAnimationPreset;
    bool isBackwards = FlipCloseAnimation;
    if (usesOpenPreset) isBackwards = opening ? FlipOpenAnimation : !FlipOpenAnimation;

    _currentTweeners.clear();
    const Callback<void()> onFinished(this, &WindowAnimationPresetsController::OnSubAnimationFinished);
    ForEachAnimation(preset, [&](SceneObject& part, const Base::ATweenAnimation& animation) {
        StartSubAnimation([&] {
            _currentTweeners.push_back(isBackwards ? animation.AnimateBack(part, onFinished, TimeScale)
                                                   : animation.Animate(part, onFinished, TimeScale));
            return true;
        });
    });
}

void WindowAnimationPresetsController::FinishAllSubAnimations(bool opening) {
    if (_currentTweeners.empty()) SetToFinalState(opening);  // the delayed opening has not started its tweens yet
    for (Tween& tween : std::exchange(_currentTweeners, {})) tween.Kill(true);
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

void ATweenSegment::SetState(State state) {
    if (!AnimationTarget || AnimationAssets().empty()) return;
    _windowAnimationState = state;
    for (const Ref<Base::ATweenAnimation>& animation : AnimationAssets()) {
        if (!animation) continue;
        if (state == State::Opened)
            animation->SetToEndState(*AnimationTarget);
        else
            animation->SetToStartState(*AnimationTarget);
    }
}

bool ATweenSegment::Start(State animatingState, State finalState) {
    if (IsAnimating() || _windowAnimationState == finalState) return false;
    _windowAnimationState = animatingState;
    _remainingCallbacks = 1;  // for OnTweenFinished below: the segment cannot finish before every tween has started
    _currentTweeners.clear();
    for (const Ref<Base::ATweenAnimation>& animation : AnimationAssets()) {
        if (!animation || !AnimationTarget) continue;
        const Callback<void()> onFinished(this, &ATweenSegment::OnTweenFinished);
        _currentTweeners.push_back(animatingState == State::Opening ? animation->Animate(*AnimationTarget, onFinished)
                                                                    : animation->AnimateBack(*AnimationTarget, onFinished));
        ++_remainingCallbacks;
    }
    OnTweenFinished();
    return true;
}

void ATweenSegment::OnTweenFinished() {
    if (--_remainingCallbacks != 0) return;
    _currentTweeners.clear();
    if (_windowAnimationState == State::Opening)
        OnOpenAnimationFinished();
    else
        OnCloseAnimationFinished();
}

void ATweenSegment::FinishAnimation() {
    for (Tween& tween : std::exchange(_currentTweeners, {})) tween.Kill(true);
}

}  // namespace Orvik::View::Window::Animation::Tweening
