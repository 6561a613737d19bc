#include "game/items/offers/LimitedOfferViews.h"

#include "engine/ui/Controls.h"
#include "framework/currency/view/CurrencyDisplay.h"
#include "framework/rewards/currency/CurrencyRewards.h"
#include "framework/ui/localization/LocalizableString.h"

using namespace Engine;
using Orvik::Core::AGame;

namespace Kelmar::Entities::LimitedOffers {

static void ShowOfferedAmount(LimitedOfferDefinition& offer, const Ref<CurrencyDisplay>& display) {
    const auto reward = offer.CreateOfferInstance()->RewardInstance();
    const auto* currencyReward = dynamic_cast<const Orvik::Rewards::CurrencyRewards::CurrencyIntRewardInstance*>(reward.get());
    if (currencyReward && display) display->SetAmount(*currencyReward->CurrencyAmount());
}

void LimitedOfferButton::Describe(TypeBuilder<LimitedOfferButton>& type) {
    type.Base<AViewBehaviour>()
        .Field<&LimitedOfferButton::_CurrencyDisplay>("_CurrencyDisplay")
        .Field<&LimitedOfferButton::_TimerController>("_TimerController");
}
void LimitedOfferButton::OnWake() {
    AViewBehaviour::OnWake();
    _limitedOfferManager = AGame::Service<LimitedOfferManager>();
    if (!_limitedOfferManager) return;
    _limitedOfferManager->OfferStateChangedSignal.AddListener({this, &LimitedOfferButton::OnOfferStateChanged});
    UpdateDisplay();
    if (_TimerController) _TimerController->SetTimerID(_limitedOfferManager->DurationTimerID());
}
void LimitedOfferButton::OnShow() {
    AViewBehaviour::OnShow();
    UpdateDisplay();
}
void LimitedOfferButton::UpdateDisplay() {
    const auto offer = _limitedOfferManager ? _limitedOfferManager->CurrentLimitedOffer() : nullptr;
    if (offer) ShowOfferedAmount(*offer, _CurrencyDisplay);
}

void LimitedOfferAutoSlide::OnWake() {
    AutoSlideByGameState::OnWake();
    _limitedOfferManager = AGame::Service<LimitedOfferManager>();
    if (!_limitedOfferManager) return;
    _limitedOfferManager->OfferStateChangedSignal.AddListener({this, &LimitedOfferAutoSlide::OnOfferStateChanged});
    _limitedOfferManager->OfferTakenSignal.AddListener({this, &LimitedOfferAutoSlide::UpdateState});
}
bool LimitedOfferAutoSlide::IsActive() const {
    if (!AutoSlideByGameState::IsActive() || !_limitedOfferManager) return false;
    return _limitedOfferManager->HasCurrentOffer() && !_limitedOfferManager->IsCurrentOfferTaken();
}

void LimitedOfferWindowController::Describe(TypeBuilder<LimitedOfferWindowController>& type) {
    type.Base<BaseKelmarWindowController>()
        .Field<&LimitedOfferWindowController::_SubtitleParam>("_SubtitleParam")
        .Field<&LimitedOfferWindowController::_CurrencyDisplay>("_CurrencyDisplay")
        .Field<&LimitedOfferWindowController::_TimerController>("_TimerController")
        .Field<&LimitedOfferWindowController::_TakeButton>("_TakeButton");
}
void LimitedOfferWindowController::PrepareToOpenWindow(const Value& context) {
    BaseKelmarWindowController::PrepareToOpenWindow(context);
    _limitedOfferManager = AGame::Service<LimitedOfferManager>();
    _offerDefinition = _limitedOfferManager ? _limitedOfferManager->CurrentLimitedOffer() : nullptr;
    if (!_offerDefinition) return;

    ShowOfferedAmount(*_offerDefinition, _CurrencyDisplay);
    _TimerController->SetTimerID(_limitedOfferManager->DurationTimerID());

    // Insert the multiplier of the offer into the subtitle.
    _SubtitleParam->ParamName = VALUE_PARAM;
    _SubtitleParam->SetValue(std::to_string(_offerDefinition->VisualMultiplierValue()));

    _TakeButton->SetInteractable(!_limitedOfferManager->IsCurrentOfferTaken());
}
void LimitedOfferWindowController::OnWindowOpening() {
    BaseKelmarWindowController::OnWindowOpening();
    if (!_offerDefinition) CloseWindowImmediately();
}
void LimitedOfferWindowController::OnShow() {
    BaseKelmarWindowController::OnShow();
    ListenWhileShown(_TakeButton->SignalClicked(), {this, &LimitedOfferWindowController::OnTakeClicked});
    if (_limitedOfferManager)
        ListenWhileShown(_limitedOfferManager->OfferStateChangedSignal, {this, &LimitedOfferWindowController::OnOfferStateChanged});
}
void LimitedOfferWindowController::OnOfferStateChanged(bool hasStarted) {
    if (hasStarted) return;
    if (State() == Orvik::View::Window::WindowState::Opening)
        CloseWindowImmediately();  // CloseWindow() does nothing while the window is opening
    else
        CloseWindow();
}
void LimitedOfferWindowController::OnTakeClicked() {
    const bool isStillCurrentOffer = _limitedOfferManager->CurrentLimitedOffer() == _offerDefinition;
    if (isStillCurrentOffer) _limitedOfferManager->TryTakeCurrentOffer(*_TakeButton);
    CloseWindow();
}

}  // namespace Kelmar::Entities::LimitedOffers
