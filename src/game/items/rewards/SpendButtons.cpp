#include "game/items/rewards/SpendButtons.h"

#include "engine/core/RequireReference.h"
#include "engine/core/TryOrLog.h"
#include "engine/ui/Controls.h"
#include "framework/currency/manager/CurrencyManager.h"
#include "framework/currency/view/CurrencyDisplay.h"
#include "framework/ui/states/MultiStateBehaviour.h"
#include "game/items/offers/LimitedOffers.h"
#include "game/meta/kit/ViewExtensions.h"
#include "game/meta/kit/messages/Messages.h"

using namespace Engine;
using namespace Orvik::CurrencySystem;
using Kelmar::Entities::LimitedOffers::LimitedOfferManager;
using Kelmar::UI::HintMessagesManager;
using Orvik::Core::AGame;

namespace Kelmar::Rewards::PriceDisplays {

void ASpendButton::Describe(TypeBuilder<ASpendButton>& type) { type.Base<AViewBehaviour>().Field<&ASpendButton::button>("button"); }
Button* ASpendButton::Button() const { return button ? button.Get() : Get<Engine::Button>(); }
void ASpendButton::OnWake() {
    AViewBehaviour::OnWake();
    button = Button();
    RequireReference(button, "button").SignalClicked().AddListener({this, &ASpendButton::OnClick});
}
void ASpendButton::OnShow() {
    AViewBehaviour::OnShow();
    UpdateReadyState();
}
void ASpendButton::ShowMessage(const std::string& term) {
    const Component* origin = button ? static_cast<const Component*>(button.Get()) : this;
    if (const auto* hints = HintMessagesManager::Instance()) hints->SpawnNegativeMessage(term, *origin);
}
void ASpendButton::SuppressWithMessage(std::string messageTerm) {
    _isDisabledWithMessage = true;
    _disabledMessageTerm = std::move(messageTerm);
    UpdateReadyState();
}
void ASpendButton::ResetSuppression() {
    _isDisabledWithMessage = false;
    _disabledMessageTerm.clear();
    UpdateReadyState();
}

void CurrencySpendButton::Describe(TypeBuilder<CurrencySpendButton>& type) {
    type.Base<ASpendButton>()
        .Field<&CurrencySpendButton::currencyPriceDisplay>("currencyPriceDisplay")
        .Field<&CurrencySpendButton::availabilityState>("availabilityState");
}
void CurrencySpendButton::SetPrice(ICurrencyAmount::Ptr amount) {
    _currentPrice = std::move(amount);
    UpdatePriceDisplay();
    UpdateReadyState();
}
void CurrencySpendButton::UpdatePriceDisplay() {
    if (currencyPriceDisplay && _currentPrice) currencyPriceDisplay->SetAmount(*_currentPrice);
}
CurrencySpendButton::CurrencySpendButtonState CurrencySpendButton::State() const {
    using enum CurrencySpendButtonState;
    if (!_currentPrice) return Unavailable;
    if (_currentPrice->IsFree()) return Free;
    auto* currencyManager = AGame::Service<Global::ICurrencyManager>();
    const bool canAfford = currencyManager && currencyManager->HasEnoughCurrency(*_currentPrice);
    return canAfford ? Ready : Unaffordable;
}
void CurrencySpendButton::UpdateReadyState() {
    if (availabilityState) availabilityState->ApplyState(State());
}
void CurrencySpendButton::OnShow() {
    UpdatePriceDisplay();
    ASpendButton::OnShow();
    if (auto* currencyManager = AGame::Service<Global::ICurrencyManager>())
        ListenWhileShown(currencyManager->SignalOnCurrencyChange(), {this, &CurrencySpendButton::OnCurrencyChanged});
}
void CurrencySpendButton::OnCurrencyChanged(Pockets::ACurrencyPocket& pocket, const Pockets::ICurrencyChange&) {
    if (_currentPrice && pocket.Definition() == _currentPrice->CurrencyDefinition()) UpdateReadyState();
}
void CurrencySpendButton::OnClick() {
    if (!_currentPrice) return;
    if (TrySpend()) {
        SignalOnSpendSuccess.Dispatch();
        return;
    }
    if (const auto* hints = HintMessagesManager::Instance()) ShowMessage(hints->InsufficientFundsTerm());
    SignalOnNotEnoughCurrency.Dispatch();
}
bool CurrencySpendButton::TrySpend() {
    auto* currencyManager = AGame::Service<Global::ICurrencyManager>();
    if (!currencyManager || !currencyManager->HasEnoughCurrency(*_currentPrice)) return false;
    if (!ViewExtensions::EnsureDisplayedBalanceCovers(*_currentPrice)) return false;

    currencyManager->SpendCurrency(*_currentPrice, Orvik::Saving::Dirty::DirtyFlag::OnEndOfFrame);

    // Start a limited offer if the remaining balance is too low to pay this price again.
    if (auto* limitedOfferManager = AGame::Service<LimitedOfferManager>())
        TryOrLog([&] { limitedOfferManager->TryCreateOffer(_currentPrice, /*openWindow=*/true); }, this);
    return true;
}

}  // namespace Kelmar::Rewards::PriceDisplays
