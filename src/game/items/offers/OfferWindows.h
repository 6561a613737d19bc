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

// The offer that helps a player who lacks money: the first of an IOfferManager::OfferList, a bundle or an exchange. It closes once he has
// taken it.
class SingleOfferWindowController : public BaseKelmarWindowController {
public:
    static void Describe(Engine::TypeBuilder<SingleOfferWindowController>& type);
    void PrepareToOpenWindow(const Engine::Value& context) override;

protected:
    void OnWake() override;

private:
    void OnTaken() { CloseWindow(); }

    Engine::Ref<Orvik::Purchasing::Display::VCOfferExchangeDisplay> _Exchange;  // of these two the one that fits is seen
    Engine::Ref<Bundles::BundleDisplayController> _Bundle;
};

// Of all content: offers that the window for missing money can't show, and rows of the shop whose offer nobody makes.
void CheckOffersForMissingMoney(const Engine::Object& object, std::vector<std::string>& faults);
void CheckExchangeRows(const Engine::Object& object, std::vector<std::string>& faults);

// What the player has just got. It is his already: he is shown it, and the money flies from there to its bars. The context is the reward,
// or the updates of its claim.
class ClaimedWindowController : public BaseKelmarWindowController {
public:
    static void Describe(Engine::TypeBuilder<ClaimedWindowController>& type);
    void PrepareToOpenWindow(const Engine::Value& context) override;
    void OnWindowOpened() override;
    void OnWindowClosed(bool onPreload) override;

private:
    using Updates = Orvik::Rewards::CurrencyRewards::IGlobalCurrencyClaimer::Updates;
    void ShowMoney();

    Engine::Ref<Orvik::Rewards::Displays::ARewardInstanceDisplayController> _RewardDisplay;
    Updates _updates;
};

}  // namespace Kelmar::Entities::Offers
