#include "framework/currency/overlay/CurrencyOverlayItem.h"

#include "engine/core/Time.h"
#include "engine/motion/Animator.h"
#include "engine/motion/UiTweens.h"
#include "engine/scene/Transform.h"
#include "engine/text/Label.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "framework/currency/overlay/AnimatedLayout.h"
#include "framework/data/TweenExtensions.h"
#include "framework/ui/states/ToggleableBehaviour.h"

using namespace Engine;

namespace Orvik::CurrencySystem::Overlay {

void CurrencyOverlayItem::Describe(TypeBuilder<CurrencyOverlayItem>& type) {
    type.Base<ParentViewBehaviour>()
        .Field<&CurrencyOverlayItem::CurrencyController>("CurrencyController")
        .Field<&CurrencyOverlayItem::Button>("Button")
        .Field<&CurrencyOverlayItem::animator>("animator")
        .Field<&CurrencyOverlayItem::FlashStateName>("FlashStateName")
        .Field<&CurrencyOverlayItem::SpentStateName>("SpentStateName")
        .Field<&CurrencyOverlayItem::_clickable>("_clickable");
}
void CurrencyOverlayItem::OnWake() {
    ParentViewBehaviour::OnWake();
    _animatorHashFlash = Animator::Hash(FlashStateName);
    _animatorHashSpent = Animator::Hash(SpentStateName);
}
void CurrencyOverlayItem::OnShow() {
    ParentViewBehaviour::OnShow();
    CurrencyController->OnIntCurrencyChange.Add({this, &CurrencyOverlayItem::OnCurrencyChange<int>});
    CurrencyController->OnDoubleCurrencyChange.Add({this, &CurrencyOverlayItem::OnCurrencyChange<double>});
    SetListeningToClicks(_clickable);
}
void CurrencyOverlayItem::OnHide() {
    ParentViewBehaviour::OnHide();
    SetListeningToClicks(false);
    if (!CurrencyController) return;
    CurrencyController->OnIntCurrencyChange.Remove({this, &CurrencyOverlayItem::OnCurrencyChange<int>});
    CurrencyController->OnDoubleCurrencyChange.Remove({this, &CurrencyOverlayItem::OnCurrencyChange<double>});
}
void CurrencyOverlayItem::SetClickable(bool clickable) {
    _clickable = clickable;
    SetListeningToClicks(clickable && IsVisible());
}
void CurrencyOverlayItem::SetListeningToClicks(bool listen) {
    if (!Button) return;
    if (listen)
        Button->SignalClicked().AddListener({this, &CurrencyOverlayItem::OnClick});
    else
        Button->SignalClicked().RemoveListener({this, &CurrencyOverlayItem::OnClick});
}
void CurrencyOverlayItem::HandleCurrencyChange(const Pockets::ICurrencyChange& change) {
    const int sign = change.GetCompareToZero();
    if (!animator || sign == 0) return;
    const bool isGain = sign > 0;
    animator->SetTrigger(isGain ? _animatorHashFlash : _animatorHashSpent);
}

// ---- DynamicCurrencyOverlayItem

void DynamicCurrencyOverlayItem::Describe(TypeBuilder<DynamicCurrencyOverlayItem>& type) {
    type.Base<CurrencyOverlayItem>()
        .Field<&DynamicCurrencyOverlayItem::_animationTarget>("_animationTarget")
        .Field<&DynamicCurrencyOverlayItem::_animatedLayout>("_animatedLayout")
        .Field<&DynamicCurrencyOverlayItem::currencyImage>("currencyImage")
        .Field<&DynamicCurrencyOverlayItem::currencyText>("currencyText")
        .Field<&DynamicCurrencyOverlayItem::DelayAfterRequired>("DelayAfterRequired")
        .Field<&DynamicCurrencyOverlayItem::DelayAfterChunks>("DelayAfterChunks")
        .Field<&DynamicCurrencyOverlayItem::_notificationToggle>("_notificationToggle")
        .Field<&DynamicCurrencyOverlayItem::NotifyWhenTimerActive>("NotifyWhenTimerActive");
}
void DynamicCurrencyOverlayItem::OnWake() {
    CurrencyOverlayItem::OnWake();
    _timerListener.SignalOnTimerStateChange.AddListener({this, &DynamicCurrencyOverlayItem::OnTimerStateChange});
}
void DynamicCurrencyOverlayItem::OnEnable() {
    CurrencyOverlayItem::OnEnable();
    UpdateNotification();
}
void DynamicCurrencyOverlayItem::HandleCurrencyChange(const Pockets::ICurrencyChange& change) {
    CurrencyOverlayItem::HandleCurrencyChange(change);
    OnCurrencyUpdatedEvent(*this);
}

void DynamicCurrencyOverlayItem::SetState(State newState) {
    _currentState = newState;
    OnStateUpdatedEvent(*this);
}
void DynamicCurrencyOverlayItem::SetIsRequested(bool requested) {
    _isRequested = requested;
    UpdateState();
}
void DynamicCurrencyOverlayItem::SetChunksAddedAnimationPromise(const AnimationPromise& promise) {
    ++_currentAddedAnimations;
    UpdateState();  // shows the bar if it is hidden
    promise.Finally({this, &DynamicCurrencyOverlayItem::OnAddedAnimationEnded});
}
void DynamicCurrencyOverlayItem::SetChunksSpentAnimationPromise(const AnimationPromise& promise) {
    ++_currentSpentAnimations;
    UpdateState();  // shows the bar if it is hidden
    promise.Finally({this, &DynamicCurrencyOverlayItem::OnSpentAnimationEnded});
}
void DynamicCurrencyOverlayItem::OnAddedAnimationEnded() {
    --_currentAddedAnimations;
    if (!IsAnimatingAddedChunks()) OnLastAnimationEnded();
}
void DynamicCurrencyOverlayItem::OnSpentAnimationEnded() {
    --_currentSpentAnimations;
    if (!IsAnimatingSpentChunks()) OnLastAnimationEnded();
}
void DynamicCurrencyOverlayItem::OnLastAnimationEnded() {
    _chunksAnimationFinished = Time::UnscaledNow();
    UpdateState();  // hides the bar after a delay if nothing else needs it
}
void DynamicCurrencyOverlayItem::UpdateState() {
    const bool isNeeded = _isRequested || IsAnimatingAddedChunks() || IsAnimatingSpentChunks();
    if (isNeeded)
        ShowBar();
    else
        HideBar();
}
void DynamicCurrencyOverlayItem::ShowBar() {
    _animateOutDelayRoutine.Stop();
    const bool isHiddenOrHiding = _currentState == State::Hidden || _currentState == State::Hiding;
    if (isHiddenOrHiding) {
        SetState(State::Showing);
        _animatedLayout->AnimateIn({this, &DynamicCurrencyOverlayItem::OnAnimatedIn});
    } else {
        SetState(State::Visible);
    }
}
void DynamicCurrencyOverlayItem::HideBar() {
    // A completely visible bar waits before it slides out.
    if (_currentState == State::Showing)
        StartAnimateOutRoutine(/*delay=*/0);
    else if (_currentState == State::Visible)
        StartAnimateOutRoutine(DelayBeforeHiding());
}
float DynamicCurrencyOverlayItem::DelayBeforeHiding() const {
    // After an animated gain or loss, the bar stays longer, so that the player can read the new balance.
    const auto secondsSinceAnimation = static_cast<float>(Time::UnscaledNow() - _chunksAnimationFinished);
    const bool wasJustAnimated = secondsSinceAnimation < DelayAfterChunks;
    return wasJustAnimated ? DelayAfterChunks - secondsSinceAnimation : DelayAfterRequired;
}
void DynamicCurrencyOverlayItem::OnAnimatedIn() {
    // Keep the state of a bar that is already waiting to slide out.
    if (_currentState == State::Showing) SetState(State::Visible);
}
void DynamicCurrencyOverlayItem::StartAnimateOutRoutine(float delay) {
    if (IsActiveAndEnabled()) _animateOutDelayRoutine = StartRoutine(AnimateOutDelayRoutine(delay));
    SetState(State::HideTimeOut);
}
Routine DynamicCurrencyOverlayItem::AnimateOutDelayRoutine(float delay) {
    co_await RealSeconds(delay);
    SetState(State::Hiding);
    _animatedLayout->AnimateOut({this, &DynamicCurrencyOverlayItem::OnAnimatedOut});
}

static Tween ShakeHorizontally(Transform& transform) {
    const Vec3 punch(0.2f, 0, 0);
    constexpr float duration = 1.5f, elasticity = 1;
    constexpr int vibrato = 10;
    return Orvik::Utils::TweenExtensions::TweenBlendablePunchPosition(transform, punch, duration, vibrato, elasticity);
}

void DynamicCurrencyOverlayItem::AnimateNotEnoughCurrency() {
    Tweens::Kill(*this, /*complete=*/true);  // restores the colours if the previous animation is still running
    if (!currencyImage || !currencyText) return;

    // The image and the text turn red together. Then the image gets its normal colour back, and after it the text.
    constexpr float reddenDuration = 0.3f, restoreDuration = 2;
    const Color red{1, 0, 0, 1}, imageColor = currencyImage->Color(), textColor = currencyText->Color();
    TweenSequence sequence = Tweens::Sequence(*this);
    sequence.Append(Tweens::Color(*currencyImage, red, reddenDuration));
    sequence.Join(Tweens::Color(*currencyText, red, reddenDuration));
    sequence.Append(Tweens::Color(*currencyImage, imageColor, restoreDuration));
    sequence.Append(Tweens::Color(*currencyText, textColor, restoreDuration));

    ShakeHorizontally(currencyImage->GetTransform()).SetTag(*this);
    ShakeHorizontally(currencyText->GetTransform()).SetTag(*this);
}

void DynamicCurrencyOverlayItem::SetTimerID(std::string timerID) { _timerListener.SetTimerID(std::move(timerID)); }
void DynamicCurrencyOverlayItem::UpdateNotification() {
    if (!_notificationToggle) return;
    const bool hasTimer = !_timerListener.TimerID().empty();
    _notificationToggle->SetState(hasTimer && _timerListener.IsActive() == NotifyWhenTimerActive);
}

}  // namespace Orvik::CurrencySystem::Overlay
