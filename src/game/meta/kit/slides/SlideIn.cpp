#include "game/meta/kit/slides/SlideIn.h"

#include "engine/motion/Animator.h"
#include "engine/motion/TransformTweens.h"
#include "engine/motion/UiTweens.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Canvas.h"
#include "framework/ui/states/ToggleableBehaviour.h"

using namespace Engine;

namespace Kelmar::UI {

void SlideIn::Describe(TypeBuilder<SlideIn>& type) {
    type.Base<Component>()
        .Field<&SlideIn::canvasGroup>("canvasGroup")
        .Field<&SlideIn::interactableWhenActive>("interactableWhenActive")
        .Field<&SlideIn::blocksRaycastsWhenActive>("blocksRaycastsWhenActive")
        .Field<&SlideIn::SlideInTween>("SlideInTween")
        .Field<&SlideIn::SlideOutTween>("SlideOutTween")
        .Field<&SlideIn::Duration>("Duration");
}
RectTransform& SlideIn::Rectangle() const { return RectTransform::Require(*this, "SlideIn"); }
void SlideIn::SetCurrentState(SlideState state) {
    if (_currentState == state) return;
    _currentState = state;
    SignalStateChanged.Dispatch(state);
}
void SlideIn::SetInteractive(bool interactive) {
    if (!canvasGroup) return;
    if (interactive) {
        canvasGroup->SetInteractable(interactableWhenActive);
        canvasGroup->SetBlocksRaycasts(blocksRaycastsWhenActive);
    } else {
        if (interactableWhenActive) canvasGroup->SetInteractable(false);
        if (blocksRaycastsWhenActive) canvasGroup->SetBlocksRaycasts(false);
    }
}
void SlideIn::SetStateIn() {
    _targetState = SlideTargetState::In;
    SetCurrentState(SlideState::In);
    Tweens::Kill(Rectangle());
    SetStateInImpl();
    SetInteractive(true);
}
void SlideIn::SetStateOut() {
    _targetState = SlideTargetState::Out;
    SetCurrentState(SlideState::Out);
    Tweens::Kill(Rectangle());
    SetStateOutImpl();
    SetInteractive(false);
}
void SlideIn::TweenSlideIn() {
    if (_targetState == SlideTargetState::In) return;
    _targetState = SlideTargetState::In;
    SetCurrentState(SlideState::SlidingIn);
    Tweens::Kill(Rectangle());
    SetInteractive(true);
    Tween tween = SlideInImpl();
    tween.SetEase(SlideInTween).SetDelay(SlideInDelay).SetUnscaled();  // panels also move while the game is paused
    tween.OnComplete({this, [this] { SetCurrentState(SlideState::In); }});
}
void SlideIn::TweenSlideOut() {
    if (_targetState == SlideTargetState::Out) return;
    _targetState = SlideTargetState::Out;
    SetCurrentState(SlideState::SlidingOut);
    Tweens::Kill(Rectangle());
    SetInteractive(false);
    Tween tween = SlideOutImpl();
    tween.SetEase(SlideOutTween).SetDelay(SlideOutDelay).SetUnscaled();  // panels also move while the game is paused
    tween.OnComplete({this, [this] { SetCurrentState(SlideState::Out); }});
}

void SlideInAnchoredPosition::Describe(TypeBuilder<SlideInAnchoredPosition>& type) {
    type.Base<SlideIn>()
        .Field<&SlideInAnchoredPosition::_InAnchoredPosition>("_InAnchoredPosition")
        .Field<&SlideInAnchoredPosition::_OutAnchoredPosition>("_OutAnchoredPosition");
}
void SlideInAnchoredPosition::SetStateInImpl() { Rectangle().SetAnchoredPosition(_InAnchoredPosition); }
void SlideInAnchoredPosition::SetStateOutImpl() { Rectangle().SetAnchoredPosition(_OutAnchoredPosition); }
Tween SlideInAnchoredPosition::SlideInImpl() { return Tweens::AnchoredMove(Rectangle(), _InAnchoredPosition, Duration); }
Tween SlideInAnchoredPosition::SlideOutImpl() { return Tweens::AnchoredMove(Rectangle(), _OutAnchoredPosition, Duration); }

void ASlideInSingleAxis::SetStateOutImpl() {
    InitPositions();  // a trigger may call SetStateOut() before OnWake()
    SlideInAnchoredPosition::SetStateOutImpl();
}
void ASlideInSingleAxis::InitPositions() {
    if (std::exchange(_hasPositions, true)) return;
    const RectTransform& rectangle = Rectangle();
    const Vec2 axis = GetBaseVector(), inPosition = rectangle.AnchoredPosition();
    const float direction = glm::dot(Vec2(rectangle.LocalPosition()), axis) < 0 ? -1.f : 1.f;
    const float distance = glm::dot(rectangle.SizeDelta(), axis) + OutOffset;
    SetInAnchoredPosition(inPosition);
    SetOutAnchoredPosition(inPosition + direction * distance * axis);
}

void SlideInScale::SetStateInImpl() { Rectangle().SetLocalScale(Vec3(1)); }
void SlideInScale::SetStateOutImpl() { Rectangle().SetLocalScale(Vec3(0)); }
Tween SlideInScale::SlideInImpl() { return Tweens::Scale(Rectangle(), 1, Duration); }
Tween SlideInScale::SlideOutImpl() { return Tweens::Scale(Rectangle(), 0, Duration); }

void SlideInCanvasGroupAlpha::SetAlpha(float alpha) {
    Tweens::Kill(*canvasGroup);
    canvasGroup->SetAlpha(alpha);
}
Tween SlideInCanvasGroupAlpha::Fade(float alpha) {
    Tweens::Kill(*canvasGroup);
    return Tweens::Fade(*canvasGroup, alpha, Duration);
}

void SlideInAnimator::Describe(TypeBuilder<SlideInAnimator>& type) {
    type.Base<SlideIn>()
        .Field<&SlideInAnimator::Animator>("Animator")
        .Field<&SlideInAnimator::AnimatorStateBool>("AnimatorStateBool")
        .Field<&SlideInAnimator::AnimatorSkipTrigger>("AnimatorSkipTrigger")
        .Field<&SlideInAnimator::Invert>("Invert");
}
void SlideInAnimator::SkipAnimation(bool isIn) {
    Animator->SetBool(AnimatorStateBool, isIn != Invert);
    Animator->SetTrigger(AnimatorSkipTrigger);
}
Tween SlideInAnimator::StartAnimation(bool isIn) {
    Animator->ResetTrigger(AnimatorSkipTrigger);
    Animator->SetBool(AnimatorStateBool, isIn != Invert);
    return {};
}

void SlideInAnchoredPositionInPositionStatePreset::ApplyTo(SlideInAnchoredPosition& target) const {
    constexpr float Epsilon = 1e-10f;
    const Vec2 change = PresetState() - target.InAnchoredPosition();
    const bool isUnchanged = glm::dot(change, change) < Epsilon;
    if (isUnchanged) return;
    target.SetInAnchoredPosition(PresetState());
    const bool isInView = target.CurrentState() == SlideState::SlidingIn || target.CurrentState() == SlideState::In;
    if (isInView) target.SetStateIn();
}

void ToggleBySlideInState::StateDefinition::Describe(TypeBuilder<StateDefinition>& type) {
    type.Field<&StateDefinition::IsDefined>("IsDefined").Field<&StateDefinition::State>("State");
}
void ToggleBySlideInState::Describe(TypeBuilder<ToggleBySlideInState>& type) {
    type.Base<Component>()
        .Field<&ToggleBySlideInState::_SlideIn>("_SlideIn")
        .Field<&ToggleBySlideInState::_ToggleState>("_ToggleState")
        .Field<&ToggleBySlideInState::_OnStartSlidingIn>("_OnStartSlidingIn")
        .Field<&ToggleBySlideInState::_OnIn>("_OnIn")
        .Field<&ToggleBySlideInState::_OnStartSlidingOut>("_OnStartSlidingOut")
        .Field<&ToggleBySlideInState::_OnOut>("_OnOut");
}
void ToggleBySlideInState::OnWake() {
    if (!_SlideIn || !_ToggleState) return;
    _SlideIn->SignalStateChanged.AddListener({this, &ToggleBySlideInState::OnStateChanged});
    OnStateChanged(_SlideIn->CurrentState());  // a trigger may have moved the panel before this component woke
}
void ToggleBySlideInState::OnStateChanged(SlideState state) {
    switch (state) {
        case SlideState::SlidingIn:
            return Apply(_OnStartSlidingIn);
        case SlideState::In:
            return Apply(_OnIn);
        case SlideState::SlidingOut:
            return Apply(_OnStartSlidingOut);
        case SlideState::Out:
            return Apply(_OnOut);
        case SlideState::Undefined:
            return;
    }
}
void ToggleBySlideInState::Apply(const StateDefinition& definition) {
    if (definition.IsDefined) _ToggleState->SetState(definition.State);
}

}  // namespace Kelmar::UI
