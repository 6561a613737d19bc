#pragma once
#include "framework/currency/exchange/VCExchangeButtons.h"
#include "framework/currency/overlay/CurrencyOverlayItem.h"
#include "services/ads/OfferWallButtons.h"

// Buttons with which the player gets coins and gems. A button that cannot do so shows a hint with the reason.
namespace Kelmar {

class KelmarCurrencyOverlayItem : public Orvik::CurrencySystem::Overlay::DynamicCurrencyOverlayItem {  // a tap in the menu opens the shop
public:
    static void Describe(Engine::TypeBuilder<KelmarCurrencyOverlayItem>& type) { type.Base<DynamicCurrencyOverlayItem>(); }

protected:
    void OnClick() override;
};

class KelmarExchangeButton : public Orvik::Purchasing::Display::Buttons::VCOfferExchangeButton {
public:
    static void Describe(Engine::TypeBuilder<KelmarExchangeButton>& type) { type.Base<VCOfferExchangeButton>(); }

protected:
    void HandleHasEnoughCurrency() override;  // refuses to spend currency that is not displayed yet
    void HandleNotEnoughCurrency() override;
};

class KelmarOfferWallButton : public Orvik::Adverts::OfferWallUtils::OpenOfferWallButton {
public:
    static void Describe(Engine::TypeBuilder<KelmarOfferWallButton>& type) { type.Base<OpenOfferWallButton>(); }

protected:
    void OnFailedToShowOfferWall() override;
};

}  // namespace Kelmar
