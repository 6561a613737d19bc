#include "game/meta/shop/CurrencyShop.h"

#include "engine/ui/Controls.h"
#include "game/flow/states/GameState.h"
#include "game/meta/kit/ViewExtensions.h"
#include "game/meta/kit/messages/Messages.h"

namespace Kelmar {

void KelmarCurrencyOverlayItem::OnClick() {
    DynamicCurrencyOverlayItem::OnClick();
    auto* views = Orvik::Core::AGame::Service<ViewExtensions>();
    const bool isInMenu = Gameplay::GameState::Current() == &Gameplay::GameState::Menu();
    if (views && isInMenu) views->OpenCurrencyShopWindow();
}
static void ShowInsufficientFundsHint(const Engine::Component& button) {
    if (const auto* hints = UI::HintMessagesManager::Instance()) hints->SpawnNegativeMessage(hints->InsufficientFundsTerm(), button);
}
void KelmarExchangeButton::HandleHasEnoughCurrency() {
    const bool isAffordable = !Price() || ViewExtensions::EnsureDisplayedBalanceCovers(*Price());
    if (isAffordable)
        VCOfferExchangeButton::HandleHasEnoughCurrency();
    else
        ShowInsufficientFundsHint(*Button());
}
void KelmarExchangeButton::HandleNotEnoughCurrency() {
    ShowInsufficientFundsHint(*Button());
    VCOfferExchangeButton::HandleNotEnoughCurrency();
}
void KelmarOfferWallButton::OnFailedToShowOfferWall() {
    if (const auto* hints = UI::HintMessagesManager::Instance()) hints->SpawnNegativeMessage(hints->NoAdvertTerm(), *this);
    OpenOfferWallButton::OnFailedToShowOfferWall();
}

}  // namespace Kelmar
