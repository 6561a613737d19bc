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

// What the player earns on the offer wall. The wall reports running totals; a second wallet holds how much of each was given to the player
// already, and he gets the difference. Both wallets lie in one save file, so each credit is given exactly once.
namespace Orvik::Adverts::OfferWallUtils {
using CurrencySystem::Definitions::ABaseCurrencyDefinition;
using Rewards::IRewardInstance;

struct CurrencyIDToDefinition {  // what a currency of the wall is worth here: one for one
    static void Describe(Engine::TypeBuilder<CurrencyIDToDefinition>& type);
    std::string ID;
    Engine::Ref<ABaseCurrencyDefinition> CurrencyDefinition;
};

class IOfferWallManager {
public:
    virtual ~IOfferWallManager() = default;
    virtual Engine::Ref<ABaseCurrencyDefinition> TranslateId(const std::string& currencyID) const = 0;  // none: unknown
    // What of the totals the player has not got yet; false: nothing, or not every update has something for him.
    virtual bool TryGetRewardDifference(const OfferWallCurrencyUpdates& updates, IRewardInstance::Ptr& reward) = 0;
    virtual bool ConfirmRewardsAsClaimed(IRewardInstance& reward) = 0;  // after the player got it
};

class OfferWallManager : public Core::AService<IOfferWallManager>, public virtual IOfferWallManager {
public:
    static void Describe(Engine::TypeBuilder<OfferWallManager>& type);
    Engine::Ref<ABaseCurrencyDefinition> TranslateId(const std::string& currencyID) const override;
    bool TryGetRewardDifference(const OfferWallCurrencyUpdates& updates, IRewardInstance::Ptr& reward) override;
    bool ConfirmRewardsAsClaimed(IRewardInstance& reward) override;

    bool AllowAsyncCreditUpdates() const { return _allowAsyncCreditUpdates; }
    void SetAllowAsyncCreditUpdates(bool allow);
    // What was claimed silently: in a window whose context it is, or flying to its bars.
    static void ShowClaimed(const IRewardInstance::Ptr& reward, Engine::Ref<Orvik::View::Window::WindowDefinition> claimWindow);

protected:
    void OnStart() override;
    virtual bool TryClaimReward(IRewardInstance& reward);
    using WalletClaimer = std::shared_ptr<Rewards::CurrencyRewards::WalletRewardClaimer>;
    virtual WalletClaimer TryGetTargetWalletRewardClaimer() const;  // a silent one; none: nobody can claim yet

private:
    std::shared_ptr<CurrencySystem::Wallet> MirrorWallet(const OfferWallCurrencyUpdates& updates) const;
    void ListenToCredits();
    void OnAds(Engine::Ref<IAds> ads);
    void OnOfferWallCurrencyChange(const OfferWallCurrencyUpdates& updates);

    std::vector<CurrencyIDToDefinition> TranslationEntries;
    std::string CustomWalletID = "OfferWallW";
    bool _allowAsyncCreditUpdates = false;  // whenever the wall tells of credits, not only when somebody asks
    Engine::Ref<Orvik::View::Window::WindowDefinition> ClaimRewardWindow;  // may be none
    bool _isWaitingForAds = false;
};

struct OfferWallCurrencyExtensions {  // rewards of what was just earned, whatever the player has got
    static std::shared_ptr<Rewards::CurrencyRewards::ACurrencyRewardInstance> TryGetCurrencyRewardInstance(
        const OfferWallCurrencyUpdate& update, const IOfferWallManager& manager);                     // none: unknown
    static bool TryGetReward(const OfferWallCurrencyUpdates& updates, IRewardInstance::Ptr& reward);  // true: of every update
};

}  // namespace Orvik::Adverts::OfferWallUtils
