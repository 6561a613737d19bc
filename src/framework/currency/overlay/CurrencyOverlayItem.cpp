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
    if (animator && sign != 0) animator->SetTrigger(sign > 0 ? _animatorHashFlash : _animatorHashSpent);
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
void DynamicCurrencyOverlayItem::KeepVisibleUntil(const AnimationPromise& promise, int& runningAnimations) {
    ++runningAnimations;
    UpdateState();
    promise.Finally({this, [this, &runningAnimations] {
                         if (--runningAnimations > 0) return;
                         _chunksAnimationFinished = Time::UnscaledNow();
                         UpdateState();
                     }});
}
void DynamicCurrencyOverlayItem::UpdateState() {
    const bool isHiddenOrHiding = _currentState == State::Hidden || _currentState == State::Hiding;
    const bool isNeeded = _isRequested || IsAnimatingAddedChunks() || IsAnimatingSpentChunks();
    if (isNeeded) {
        _animateOutDelayRoutine.Stop();
        SetState(isHiddenOrHiding ? State::Showing : State::Visible);
        if (isHiddenOrHiding) _animatedLayout->AnimateIn({this, &DynamicCurrencyOverlayItem::OnAnimatedIn});
    } else if (_currentState == State::Showing) {
        StartAnimateOutRoutine(0);
    } else if (_currentState == State::Visible) {
        const auto sinceChunks = static_cast<float>(Time::UnscaledNow() - _chunksAnimationFinished);
        StartAnimateOutRoutine(sinceChunks < DelayAfterChunks ? DelayAfterChunks - sinceChunks : DelayAfterRequired);
    }
}
void DynamicCurrencyOverlayItem::OnAnimatedIn() {
    if (_currentState == State::Showing) SetState(State::Visible);  // else the bar is already about to hide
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

void DynamicCurrencyOverlayItem::AnimateNotEnoughCurrency() {
    Tweens::Kill(*this, true);
    if (!currencyImage || !currencyText) return;
    const Color red{1, 0, 0, 1}, imageColor = currencyImage->Color(), textColor = currencyText->Color();
    TweenSequence colors = Tweens::Sequence(*this);
    colors.Append(Tweens::Color(*currencyImage, red, 0.3f));
    colors.Append(Tweens::Color(*currencyImage, imageColor, 2));
    colors.Insert(0, Tweens::Color(*currencyText, red, 0.3f));
    colors.Append(Tweens::Color(*currencyText, textColor, 2));
    for (Transform* part : {&currencyImage->GetTransform(), &currencyText->GetTransform()})
        Orvik::Utils::TweenExtensions::TweenBlendablePunchPosition(*part, Vec3(0.2f, 0, 0), 1.5f, 10, 1).SetTag(*this);
}

void DynamicCurrencyOverlayItem::SetTimerID(std::string timerID) { _timerListener.SetTimerID(std::move(timerID)); }
void DynamicCurrencyOverlayItem::UpdateNotification() {
    if (!_notificationToggle) return;
    _notificationToggle->SetState(!_timerListener.TimerID().empty() && _timerListener.IsActive() == NotifyWhenTimerActive);
}

}  // namespace Orvik::CurrencySystem::Overlay
