#pragma once
#include "framework/core/ServiceBases.h"
#include "framework/rewards/currency/CurrencyRewardClaimers.h"
#include "game/items/rewards/PurchasePrice.h"
#include "services/analytics/game/RewardContexts.h"

namespace Kelmar::Windows::Contexts {
class LevelSuccessContext;
}
namespace Kelmar::Worlds {
class AGameFlow;
}
namespace Kelmar::Rewards {
using Analytics::RewardSource;
using Orvik::CurrencySystem::IUpdateCurrencyDisplayValue;
using Orvik::Rewards::IRewardInstance;

// Describes a claim for the analytics events.
struct ClaimDetails {
    RewardSource Source;
    PurchasePrice::Ptr Price = {};      // null if the reward is free
    std::optional<int> PickOrder = {};  // number of earlier rewards in the same visit to a vendor
};

// The service that claims all kinds of rewards for the player: currencies, weapons, weapon skins, outfits and secret levels.
class IGlobalRewardClaimer {
public:
    using DisplayUpdates = std::vector<IUpdateCurrencyDisplayValue::Ptr>;
    virtual ~IGlobalRewardClaimer() = default;
    // Returns true for any reward except null, even for an item that the player already owns.
    virtual bool CanBeFullyClaimed(IRewardInstance* reward) = 0;
    virtual bool TryClaim(IRewardInstance* reward, RewardSource source, PurchasePrice::Ptr purchasePrice = {},
                          std::optional<int> pickOrder = {}) = 0;
    // Like TryClaim(), but the currency bars keep their old balances until the caller animates `updatedCurrencies`. If `claimAll`
    // is true and CanBeFullyClaimed() returns false, nothing is claimed.
    virtual bool TryClaimSilently(IRewardInstance* reward, RewardSource source, PurchasePrice::Ptr purchasePrice,
                                  std::optional<int> pickOrder, bool claimAll, DisplayUpdates& updatedCurrencies) = 0;
    // Claims the reward unless CanBeFullyClaimed() returns false. Returns the changed balances. The currency bars keep their old balances
    // until the caller animates these changes.
    DisplayUpdates ClaimSilently(IRewardInstance* reward, const ClaimDetails& details);

    // Dispatched after the claim of a single currency or item reward. A MultiRewardInstance dispatches no signal, not even for the rewards
    // that it contains.
    Engine::Signal<const Analytics::CurrencyGainedContext&> SignalCurrencyGained;
    Engine::Signal<const Analytics::ItemGainedContext&> SignalItemGained;
};

class GlobalRewardClaimer : public Orvik::Core::AService<IGlobalRewardClaimer>, public virtual IGlobalRewardClaimer {
public:
    static void Describe(Engine::TypeBuilder<GlobalRewardClaimer>& type) { type.Base<AService<IGlobalRewardClaimer>>(); }
    void Initialize(Orvik::CurrencySystem::Wallet& globalWallet);  // must be called before the first claim

    bool CanBeFullyClaimed(IRewardInstance* reward) override { return _rewardClaimer.IsFullyClaimable(reward); }
    bool TryClaim(IRewardInstance* reward, RewardSource source, PurchasePrice::Ptr purchasePrice, std::optional<int> pickOrder) override;
    bool TryClaimSilently(IRewardInstance* reward, RewardSource source, PurchasePrice::Ptr purchasePrice, std::optional<int> pickOrder,
                          bool claimAll, DisplayUpdates& updatedCurrencies) override;

private:
    void DispatchGainedSignal(IRewardInstance& reward, RewardSource source, PurchasePrice::Ptr purchasePrice, std::optional<int> pickOrder);

    Orvik::Rewards::MultiRewardClaimer _rewardClaimer, _silentRewardClaimer;
    std::shared_ptr<Orvik::Rewards::CurrencyRewards::WalletRewardClaimer> _walletSilentRewardClaimer;
};

namespace SecretLevelReward {

class SecretLevelRewardInstance : public Orvik::Rewards::ARewardInstance {
public:
    static void Describe(Engine::TypeBuilder<SecretLevelRewardInstance>& type) { type.Base<ARewardInstance>(); }
    Ptr GetCopy() const override { return std::make_shared<SecretLevelRewardInstance>(); }
};
class SecretLevelRewardDefinition : public Orvik::Rewards::ARewardDefinition {
public:
    static void Describe(Engine::TypeBuilder<SecretLevelRewardDefinition>& type) { type.Base<ARewardDefinition>(); }

protected:
    IRewardInstance::Ptr GetRewardInstance() override { return std::make_shared<SecretLevelRewardInstance>(); }
};

// Closes the quests window and starts a secret level. Returns to the main flow when the player has reached the end of this level.
// TryClaim() always returns false, so the caller has to remember that the player has used the reward.
class SecretLevelRewardClaimer : public Engine::RefTarget, public Orvik::Rewards::IRewardClaimer {
public:
    bool IsFullyClaimable(IRewardInstance*) override { return true; }
    bool TryClaim(IRewardInstance* reward) override;

private:
    void PlaySecretLevel();
    void OnGameFlowChanged(Worlds::AGameFlow& gameFlow);
    void OnLevelEndReached(const Windows::Contexts::LevelSuccessContext& context);
    void StopListening();
};

}  // namespace SecretLevelReward
}  // namespace Kelmar::Rewards
