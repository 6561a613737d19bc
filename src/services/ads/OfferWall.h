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

// Rewards for the credits that the player earns on the offer wall. The offer wall reports running totals. A separate wallet stores how much
// of each total has already been paid, and the difference is added to the player's wallet.
namespace Orvik::Adverts::OfferWallUtils {
using CurrencySystem::Definitions::ABaseCurrencyDefinition;
using Rewards::IRewardInstance;

struct CurrencyIDToDefinition {  // maps a currency of the offer wall to a currency of the game, at a rate of 1:1
    static void Describe(Engine::TypeBuilder<CurrencyIDToDefinition>& type);
    std::string ID;
    Engine::Ref<ABaseCurrencyDefinition> CurrencyDefinition;
};

class IOfferWallManager {
public:
    virtual ~IOfferWallManager() = default;
    virtual Engine::Ref<ABaseCurrencyDefinition> TranslateId(const std::string& currencyID) const = 0;  // null if the ID is unknown
    // Sets `reward` to the part of the totals that has not been paid yet, or to null if there is nothing to pay. Returns true if there
    // are updates and each of them adds something to the reward.
    virtual bool TryGetRewardDifference(const OfferWallCurrencyUpdates& updates, IRewardInstance::Ptr& reward) = 0;
    // Adds the reward to the wallet of paid amounts. Call this after the player has received the reward. Reset the claimed state of the
    // reward first, because a reward that counts as claimed cannot be added.
    virtual bool ConfirmRewardsAsClaimed(IRewardInstance& reward) = 0;
};

class OfferWallManager : public Core::AService<IOfferWallManager>, public virtual IOfferWallManager {
public:
    static void Describe(Engine::TypeBuilder<OfferWallManager>& type);
    Engine::Ref<ABaseCurrencyDefinition> TranslateId(const std::string& currencyID) const override;
    bool TryGetRewardDifference(const OfferWallCurrencyUpdates& updates, IRewardInstance::Ptr& reward) override;
    bool ConfirmRewardsAsClaimed(IRewardInstance& reward) override;

    bool AllowAsyncCreditUpdates() const { return _allowAsyncCreditUpdates; }
    void SetAllowAsyncCreditUpdates(bool allow);
    // Shows a reward that was claimed silently: in `claimWindow` or, if this window cannot be opened, as an animation to the currency bars.
    static void ShowClaimedReward(const IRewardInstance::Ptr& reward, Engine::Ref<Orvik::View::Window::WindowDefinition> claimWindow);

protected:
    void OnStart() override;
    virtual bool TryClaimReward(IRewardInstance& reward);
    using WalletClaimer = std::shared_ptr<Rewards::CurrencyRewards::WalletRewardClaimer>;
    // Returns the claimer that adds rewards to the player's wallet while the screen still shows the old balance. Returns null if there is
    // none.
    virtual WalletClaimer TryGetTargetWalletRewardClaimer() const;

private:
    // Returns the wallet that stores how much has already been paid. If there is no such wallet, creates a wallet from `updates`.
    std::shared_ptr<CurrencySystem::Wallet> GetOrCreatePaidOutWallet(const OfferWallCurrencyUpdates& updates) const;
    std::vector<IRewardInstance::Ptr> CreateUnpaidRewards(const OfferWallCurrencyUpdates& updates) const;
    void ListenToCredits();
    void OnAds(Engine::Ref<IAds> ads);
    void OnOfferWallCurrencyChange(const OfferWallCurrencyUpdates& updates);

    std::vector<CurrencyIDToDefinition> TranslationEntries;
    std::string CustomWalletID = "OfferWallW";
    bool _allowAsyncCreditUpdates = false;  // if true, the game also pays credits that the offer wall reports without a request
    Engine::Ref<Orvik::View::Window::WindowDefinition> ClaimRewardWindow;  // may be null
    bool _isWaitingForAds = false;
};

// Creates rewards for the latest changes, without checking how much has already been paid.
struct OfferWallCurrencyExtensions {
    // Returns null if the currency is unknown.
    static std::shared_ptr<Rewards::CurrencyRewards::ACurrencyRewardInstance> TryGetCurrencyRewardInstance(
        const OfferWallCurrencyUpdate& update, const IOfferWallManager& manager);
    // Combines the rewards of all updates. Returns true if every update gives a reward.
    static bool TryGetReward(const OfferWallCurrencyUpdates& updates, IRewardInstance::Ptr& reward);
};

}  // namespace Orvik::Adverts::OfferWallUtils
