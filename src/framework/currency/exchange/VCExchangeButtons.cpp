#include "framework/currency/exchange/VCExchangeButtons.h"

#include "engine/core/TryOrLog.h"
#include "engine/ui/Controls.h"
#include "framework/currency/manager/CurrencyManager.h"
#include "framework/rewards/currency/CurrencyRewardClaimers.h"
#include "framework/rewards/offers/OfferManager.h"
#include "framework/view/window/WindowManager.h"

using namespace Engine;
using Orvik::Core::AGame;
using Orvik::CurrencySystem::Global::ICurrencyManager;
using Orvik::Rewards::CurrencyRewards::IGlobalCurrencyClaimer;

namespace Orvik::Purchasing::Display::Buttons {

template <class TDisplay> void AExchangeButton<TDisplay>::Describe(TypeBuilder<AExchangeButton>& type) {
    type.template Name<TDisplay>("Orvik.Purchasing.Display.Buttons.AExchangeButton")
        .template Base<TDisplay>()
        .template Field<&AExchangeButton::_button>("Button");
}
template <class TDisplay> void AExchangeButton<TDisplay>::OnWake() {
    TDisplay::OnWake();
    if (!_button) _button = this->template Get<Engine::Button>();
}
template <class TDisplay> void AExchangeButton<TDisplay>::OnShow() {
    SetListeningToClicks(true);
    TDisplay::OnShow();
}
template <class TDisplay> void AExchangeButton<TDisplay>::OnHide() {
    SetListeningToClicks(false);
    TDisplay::OnHide();
}
template <class TDisplay> void AExchangeButton<TDisplay>::SetListeningToClicks(bool listen) {
    _isListening = listen;
    if (!_button) return;
    if (listen)
        _button->SignalClicked().AddListener({this, &AExchangeButton::OnClick});
    else
        _button->SignalClicked().RemoveListener({this, &AExchangeButton::OnClick});
}
template <class TDisplay> void AExchangeButton<TDisplay>::ReplaceButton(Ref<Engine::Button> button) {
    const bool wasListening = _isListening;
    SetListeningToClicks(false);
    _button = button;
    SetListeningToClicks(wasListening);
}
template <class TDisplay> void AExchangeButton<TDisplay>::OnClick() {
    auto* currencies = AGame::Service<ICurrencyManager>();
    if (!currencies) return;
    if (!this->Price() || currencies->HasEnoughCurrency(*this->Price()))
        HandleHasEnoughCurrency();
    else
        HandleNotEnoughCurrency();
}
template <class TDisplay> void AExchangeButton<TDisplay>::HandleNotEnoughCurrency() {
    auto* offers = AGame::Service<Offers::IOfferManager>();
    if (!offers) return;
    const ICurrencyAmount& price = *this->Price();
    const auto* pocket = AGame::RequiredService<ICurrencyManager>().GetCurrencyPocket(price.CurrencyDefinition());
    offers->DisplayOffer({pocket ? price.Subtract(*pocket->CurrencyAmount()) : price.Copy()});
}
template class AExchangeButton<BaseVCExchangeDisplay>;
template class AExchangeButton<VCOfferExchangeDisplay>;

void ABaseVCExchangeButton::UpdateGraphic() {
    if (Button()) Button()->SetInteractable(RewardInstance() && !RewardInstance()->IsClaimed());
}
void ABaseVCExchangeButton::HandleHasEnoughCurrency() {
    const IRewardInstance::Ptr reward = RewardInstance();
    if (!reward || reward->IsClaimed() || !CanBeFullyClaimed(*reward)) return;
    HandleExchange(*reward, Price());
    UpdateGraphic();
}

void AVCOfferExchangeButton::Describe(TypeBuilder<AVCOfferExchangeButton>& type) {
    type.Base<AExchangeButton<VCOfferExchangeDisplay>>().Field<&AVCOfferExchangeButton::Free>("Free");
}
void AVCOfferExchangeButton::UpdatePriceGraphic() {
    if (Free && Price() && Price()->IsFree()) ReplaceButton(Free);
    VCOfferExchangeDisplay::UpdatePriceGraphic();
}
void AVCOfferExchangeButton::UpdateOffer() {
    VCOfferExchangeDisplay::UpdateOffer();
    if (Button()) Button()->SetInteractable(OfferDefinition() || OfferInstance());
}
void AVCOfferExchangeButton::HandleHasEnoughCurrency() {
    if (!OfferInstance() && OfferDefinition()) CreateOfferInstance();
    const InstancePtr instance = OfferInstance();
    if (!instance) return;
    if (!instance->IsClaimed() && CanBeFullyClaimed(*instance)) {
        HandleExchange(OfferDefinition(), instance);
        OnOfferConsumed();
    }
    if (!OfferDefinition()) return;
    SetOfferInstance(nullptr);
    if (CreateAndShowInstance) UpdateOffer();
}
void AVCOfferExchangeButton::OnOfferConsumed() { OnOfferConsumedEvent(*this, {ExchangeOfferID()}); }

void VCOfferExchangeButton::Describe(TypeBuilder<VCOfferExchangeButton>& type) {
    type.Base<AVCOfferExchangeButton>()
        .Field<&VCOfferExchangeButton::OpenClaimWindow>("OpenClaimWindow")
        .Field<&VCOfferExchangeButton::ClaimWindowDefinition>("ClaimWindowDefinition");
}
bool VCOfferExchangeButton::CanBeFullyClaimed(IRewardInstance& rewardInstance) const {
    auto* claimer = AGame::Service<IGlobalCurrencyClaimer>();
    return claimer && claimer->CanBeFullyClaimed(&rewardInstance);
}
void VCOfferExchangeButton::HandleExchange(const DefinitionPtr&, const InstancePtr& offerInstance) {
    if (Price()) AGame::RequiredService<ICurrencyManager>().SpendCurrency(*Price(), Saving::Dirty::DirtyFlag::OnEndOfFrame);
    auto& claimer = AGame::RequiredService<IGlobalCurrencyClaimer>();
    IRewardInstance* reward = offerInstance->RewardInstance().get();
    if (!OpenClaimWindow || !ClaimWindowDefinition) {
        claimer.TryClaim(reward);
        return;
    }
    IGlobalCurrencyClaimer::DisplayUpdates updates;
    claimer.TryClaimSilently(reward, false, updates);
    View::Window::WindowManager::WindowPtr window;
    const auto open = [&] {
        if (auto* windows = AGame::Service<View::Window::WindowManager>())
            window = windows->OpenWindowOnRoot(ClaimWindowDefinition, Value(updates));
    };
    // Normally, the window updates the display values. They must not stay behind, because the game checks them before a purchase.
    if (!TryOrLog(open, this) || !window)
        for (const auto& update : updates) update->ApplyToDisplayValue();
}

}  // namespace Orvik::Purchasing::Display::Buttons
