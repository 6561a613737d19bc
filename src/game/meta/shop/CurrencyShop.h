#pragma once
#include "framework/currency/exchange/VCExchangeButtons.h"
#include "framework/currency/overlay/CurrencyOverlayItem.h"
#include "services/ads/OfferWallButtons.h"

// Buttons for getting coins and gems.
namespace Kelmar {

// A currency bar. A tap on the bar opens the shop if the game is in the menu.
class KelmarCurrencyOverlayItem : public Orvik::CurrencySystem::Overlay::DynamicCurrencyOverlayItem {
public:
    static void Describe(Engine::TypeBuilder<KelmarCurrencyOverlayItem>& type) { type.Base<DynamicCurrencyOverlayItem>(); }

protected:
    void OnClick() override;
};

class KelmarExchangeButton : public Orvik::Purchasing::Display::Buttons::VCOfferExchangeButton {
public:
    static void Describe(Engine::TypeBuilder<KelmarExchangeButton>& type) { type.Base<VCOfferExchangeButton>(); }

protected:
    // If the displayed balance is too low, lets all flying coins arrive immediately. If the balance is still too low, shows a hint instead
    // of buying.
    void HandleHasEnoughCurrency() override;
    void HandleNotEnoughCurrency() override;
};

class KelmarOfferWallButton : public Orvik::Adverts::OfferWallUtils::OpenOfferWallButton {
public:
    static void Describe(Engine::TypeBuilder<KelmarOfferWallButton>& type) { type.Base<OpenOfferWallButton>(); }

protected:
    void OnFailedToShowOfferWall() override;
};

}  // namespace Kelmar
