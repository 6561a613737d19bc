#pragma once
#include "framework/core/ServiceBases.h"
#include "framework/rewards/currency/CurrencyRewards.h"
#include "services/ads/Ads.h"

namespace Orvik::CurrencySystem {
class Wallet;
}
namespace Orvik::Rewards::CurrencyRewards {
class WalletRewardClaimer;
}
namespace Orvik::View::Window {
class WindowDefinition;
}

// Rewards for what the player earns on the offer wall. The wall reports running totals. A separate wallet stores how much of each total the
// player has already received, and the difference is paid. Both wallets are in one save file, so each credit is paid exactly once.
namespace Orvik::Adverts::OfferWallUtils {
using CurrencySystem::Definitions::ABaseCurrencyDefinition;
using Rewards::IRewardInstance;

struct CurrencyIDToDefinition {  // maps a currency of the offer wall to one of the game, at a rate of 1:1
    static void Describe(Engine::TypeBuilder<CurrencyIDToDefinition>& type);
    std::string ID;
    Engine::Ref<ABaseCurrencyDefinition> CurrencyDefinition;
};

class IOfferWallManager {
public:
    virtual ~IOfferWallManager() = default;
    virtual Engine::Ref<ABaseCurrencyDefinition> TranslateId(const std::string& currencyID) const = 0;  // null if unknown
    // Sets `reward` to the part of the totals that the player has not received yet, or to null. Returns true only if every update adds
    // something to the reward.
    virtual bool TryGetRewardDifference(const OfferWallCurrencyUpdates& updates, IRewardInstance::Ptr& reward) = 0;
    virtual bool ConfirmRewardsAsClaimed(IRewardInstance& reward) = 0;  // call after the player has received the reward
};

class OfferWallManager : public Core::AService<IOfferWallManager>, public virtual IOfferWallManager {
public:
    static void Describe(Engine::TypeBuilder<OfferWallManager>& type);
    Engine::Ref<ABaseCurrencyDefinition> TranslateId(const std::string& currencyID) const override;
    bool TryGetRewardDifference(const OfferWallCurrencyUpdates& updates, IRewardInstance::Ptr& reward) override;
    bool ConfirmRewardsAsClaimed(IRewardInstance& reward) override;

    bool AllowAsyncCreditUpdates() const { return _allowAsyncCreditUpdates; }
    void SetAllowAsyncCreditUpdates(bool allow);
    // Shows a reward that was claimed silently: in `claimWindow`, or without one as an animation to the currency bars.
    static void ShowClaimedReward(const IRewardInstance::Ptr& reward, Engine::Ref<Orvik::View::Window::WindowDefinition> claimWindow);

protected:
    void OnStart() override;
    virtual bool TryClaimReward(IRewardInstance& reward);
    using WalletClaimer = std::shared_ptr<Rewards::CurrencyRewards::WalletRewardClaimer>;
    virtual WalletClaimer TryGetTargetWalletRewardClaimer() const;  // for silent claims; null if not available yet

private:
    // Returns the wallet that stores what the player has already received. The first report creates it.
    std::shared_ptr<CurrencySystem::Wallet> GetOrCreatePaidOutWallet(const OfferWallCurrencyUpdates& updates) const;
    void ListenToCredits();
    void OnAds(Engine::Ref<IAds> ads);
    void OnOfferWallCurrencyChange(const OfferWallCurrencyUpdates& updates);

    std::vector<CurrencyIDToDefinition> TranslationEntries;
    std::string CustomWalletID = "OfferWallW";
    bool _allowAsyncCreditUpdates = false;                                 // also pay credits that the offer wall reports without a request
    Engine::Ref<Orvik::View::Window::WindowDefinition> ClaimRewardWindow;  // may be null
    bool _isWaitingForAds = false;
};

// Creates rewards for the latest changes, without checking what the player has already received.
struct OfferWallCurrencyExtensions {
    static std::shared_ptr<Rewards::CurrencyRewards::ACurrencyRewardInstance> TryGetCurrencyRewardInstance(
        const OfferWallCurrencyUpdate& update, const IOfferWallManager& manager);                     // null if the currency is unknown
    static bool TryGetReward(const OfferWallCurrencyUpdates& updates, IRewardInstance::Ptr& reward);  // true if every update gives a reward
};

}  // namespace Orvik::Adverts::OfferWallUtils
