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

// Shows an offer to a player who lacks money: a bundle or a currency exchange. The context is an IOfferManager::OfferList, of which the
// first offer is shown. The window closes once the offer has been taken.
class SingleOfferWindowController : public BaseKelmarWindowController {
public:
    static void Describe(Engine::TypeBuilder<SingleOfferWindowController>& type);
    void PrepareToOpenWindow(const Engine::Value& context) override;

protected:
    void OnWake() override;

private:
    void OnOfferTaken() { CloseWindow(); }

    Engine::Ref<Orvik::Purchasing::Display::VCOfferExchangeDisplay> _Exchange;  // only active if the offer is an exchange
    Engine::Ref<Bundles::BundleDisplayController> _Bundle;                      // only active if the offer is a bundle
};

// Content checks: all offers for missing money can be shown by SingleOfferWindowController, and all exchange rows refer to existing offers.
void CheckOffersForMissingMoney(const Engine::Object& object, std::vector<std::string>& errors);
void CheckExchangeRows(const Engine::Object& object, std::vector<std::string>& errors);

// Shows a reward that the player has just received, and lets its money fly to the currency bars. The reward has already been claimed. The
// context is the reward itself or the currency updates of its claim.
class ClaimedWindowController : public BaseKelmarWindowController {
public:
    static void Describe(Engine::TypeBuilder<ClaimedWindowController>& type);
    void PrepareToOpenWindow(const Engine::Value& context) override;
    void OnWindowOpened() override;
    void OnWindowClosed(bool onPreload) override;

private:
    using Updates = Orvik::Rewards::CurrencyRewards::IGlobalCurrencyClaimer::DisplayUpdates;
    void AnimateMoney();

    Engine::Ref<Orvik::Rewards::Displays::ARewardInstanceDisplayController> _RewardDisplay;
    Updates _updates;
};

}  // namespace Kelmar::Entities::Offers
