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
    auto* currencyManager = AGame::Service<ICurrencyManager>();
    if (!currencyManager) return;
    const bool canPay = !this->Price() || currencyManager->HasEnoughCurrency(*this->Price());
    if (canPay)
        HandleHasEnoughCurrency();
    else
        HandleNotEnoughCurrency();
}
template <class TDisplay> void AExchangeButton<TDisplay>::HandleNotEnoughCurrency() {
    auto* offerManager = AGame::Service<Offers::IOfferManager>();
    if (!offerManager) return;
    const ICurrencyAmount& price = *this->Price();
    const auto* pocket = AGame::RequiredService<ICurrencyManager>().GetCurrencyPocket(price.CurrencyDefinition());
    const ICurrencyAmount::Ptr missingAmount = pocket ? price.Subtract(*pocket->CurrencyAmount()) : price.Copy();
    offerManager->DisplayOffer({missingAmount});
}
template class AExchangeButton<BaseVCExchangeDisplay>;
template class AExchangeButton<VCOfferExchangeDisplay>;

void ABaseVCExchangeButton::UpdateGraphic() {
    if (Button()) Button()->SetInteractable(RewardInstance() && !RewardInstance()->IsClaimed());
}
void ABaseVCExchangeButton::HandleHasEnoughCurrency() {
    const IRewardInstance::Ptr reward = RewardInstance();
    const bool canSell = reward && !reward->IsClaimed() && CanBeFullyClaimed(*reward);
    if (!canSell) return;
    HandleExchange(*reward, Price());
    UpdateGraphic();
}

void AVCOfferExchangeButton::Describe(TypeBuilder<AVCOfferExchangeButton>& type) {
    type.Base<AExchangeButton<VCOfferExchangeDisplay>>().Field<&AVCOfferExchangeButton::Free>("Free");
}
void AVCOfferExchangeButton::UpdatePriceGraphic() {
    const bool isFree = Price() && Price()->IsFree();
    if (Free && isFree) ReplaceButton(Free);
    VCOfferExchangeDisplay::UpdatePriceGraphic();
}
void AVCOfferExchangeButton::UpdateOffer() {
    VCOfferExchangeDisplay::UpdateOffer();
    if (Button()) Button()->SetInteractable(OfferDefinition() || OfferInstance());
}
void AVCOfferExchangeButton::HandleHasEnoughCurrency() {
    // An offer is sold as an instance, which may have to be created first.
    if (!OfferInstance() && OfferDefinition()) CreateOfferInstance();
    const InstancePtr instance = OfferInstance();
    if (!instance) return;

    SellIfClaimable(instance);
    const bool canBeSoldAgain = OfferDefinition() != nullptr;
    if (canBeSoldAgain) RenewOfferInstance();
}
void AVCOfferExchangeButton::SellIfClaimable(const InstancePtr& offerInstance) {
    const bool canSell = !offerInstance->IsClaimed() && CanBeFullyClaimed(*offerInstance);
    if (!canSell) return;
    HandleExchange(OfferDefinition(), offerInstance);
    OnOfferConsumed();
}
void AVCOfferExchangeButton::RenewOfferInstance() {
    SetOfferInstance(nullptr);
    if (CreateAndShowInstance) UpdateOffer();  // creates the new instance; otherwise, the next click creates it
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
static void Pay(const ICurrencyAmount& price) {
    AGame::RequiredService<ICurrencyManager>().SpendCurrency(price, Saving::Dirty::DirtyFlag::OnEndOfFrame);
}
void VCOfferExchangeButton::HandleExchange(const DefinitionPtr& /*offerDefinition*/, const InstancePtr& offerInstance) {
    // Pay and claim the reward in the same frame, so that both are saved together.
    if (Price()) Pay(*Price());

    auto& claimer = AGame::RequiredService<IGlobalCurrencyClaimer>();
    IRewardInstance* reward = offerInstance->RewardInstance().get();
    const bool hasClaimWindow = OpenClaimWindow && ClaimWindowDefinition;
    if (hasClaimWindow)
        ClaimWithWindow(claimer, reward);
    else
        claimer.TryClaim(reward);
}
void VCOfferExchangeButton::ClaimWithWindow(IGlobalCurrencyClaimer& claimer, IRewardInstance* reward) {
    // Claim the reward now. The claim window updates the displayed balances later.
    IGlobalCurrencyClaimer::DisplayUpdates displayUpdates;
    claimer.TryClaimSilently(reward, /*claimAll=*/false, displayUpdates);
    if (TryOpenClaimWindow(Value(displayUpdates))) return;

    // The window could not be opened, so update the displayed balances here.
    for (const auto& update : displayUpdates) update->ApplyToDisplayValue();
}

bool VCOfferExchangeButton::TryOpenClaimWindow(const Value& context) {
    bool isWindowOpen = false;
    const auto openClaimWindow = [&] {
        auto* windowManager = AGame::Service<View::Window::WindowManager>();
        isWindowOpen = windowManager && windowManager->OpenWindowOnRoot(ClaimWindowDefinition, context);
    };
    TryOrLog(openClaimWindow, this);
    return isWindowOpen;
}

}  // namespace Orvik::Purchasing::Display::Buttons
