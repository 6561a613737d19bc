#include "game/meta/shop/CurrencyShop.h"

#include "game/flow/states/GameState.h"
#include "game/meta/ViewExtensions.h"
#include "game/meta/hud/Messages.h"

namespace Kelmar {

void KelmarCurrencyOverlayItem::OnClick() {
    DynamicCurrencyOverlayItem::OnClick();
    auto* views = Orvik::Core::AGame::Service<ViewExtensions>();
    if (views && Gameplay::GameState::Current() == &Gameplay::GameState::Menu()) views->OpenCurrencyShopWindow();
}
void KelmarExchangeButton::HandleNotEnoughCurrency() {
    if (const auto* hints = UI::HintMessagesManager::Instance()) hints->SpawnNegative(hints->InsufficientFundsTerm(), *this);
    VCOfferExchangeButton::HandleNotEnoughCurrency();
}
void KelmarOfferWallButton::OnFailedToShowOfferWall() {
    if (const auto* hints = UI::HintMessagesManager::Instance()) hints->SpawnNegative(hints->NoAdvertTerm(), *this);
    OpenOfferWallButton::OnFailedToShowOfferWall();
}

}  // namespace Kelmar
