#pragma once
#include "framework/rewards/currency/CurrencyRewardClaimers.h"
#include "framework/rewards/offers/OfferManager.h"
#include "game/meta/kit/ModularWindow.h"

namespace Orvik::Purchasing::Display {
class VCOfferExchangeDisplay;
}
namespace Orvik::Rewards::Displays {
class ARewardInstanceDisplayController;
}
namespace Kelmar::Entities::Bundles {
class BundleDisplayController;
}

namespace Kelmar::Entities::Offers {

// Shows a bundle or a currency exchange. The window closes when the player has taken the offer.
class SingleOfferWindowController : public BaseKelmarWindowController {
public:
    static void Describe(Engine::TypeBuilder<SingleOfferWindowController>& type);
    void PrepareToOpenWindow(const Engine::Value& context) override;

protected:
    void OnWake() override;

private:
    void OnOfferTaken() { CloseWindow(); }

    Engine::Ref<Orvik::Purchasing::Display::VCOfferExchangeDisplay> _Exchange;  // shown if the offer is an exchange
    Engine::Ref<Bundles::BundleDisplayController> _Bundle;                      // shown if the offer is a bundle
};

// If the player lacks the money for a purchase, SingleOfferWindowController shows an offer. Checks that it can show each of these offers.
void CheckCurrencyOfferGenerators(const Engine::Object& object, std::vector<std::string>& errors);
// A VCOfferExchangeDisplay finds the currency exchange that it sells by an ID. Checks that this exchange exists.
void CheckExchangeRows(const Engine::Object& object, std::vector<std::string>& errors);

// Shows a reward that has just been claimed. Then the coins and gems of the reward fly to the currency bars.
class ClaimedWindowController : public BaseKelmarWindowController {
public:
    static void Describe(Engine::TypeBuilder<ClaimedWindowController>& type);
    void PrepareToOpenWindow(const Engine::Value& context) override;
    void OnWindowOpened() override;
    void OnWindowClosed(bool onPreload) override;

private:
    using DisplayUpdates = Orvik::Rewards::CurrencyRewards::IGlobalCurrencyClaimer::DisplayUpdates;
    void AnimateCurrencyBars();  // lets the coins and gems of the reward fly to the currency bars, but only once

    Engine::Ref<Orvik::Rewards::Displays::ARewardInstanceDisplayController> _RewardDisplay;
    DisplayUpdates _currencyBarUpdates;
};

}  // namespace Kelmar::Entities::Offers
