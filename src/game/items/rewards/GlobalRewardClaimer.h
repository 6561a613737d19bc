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

// Service that gives the player any reward: money, weapons, skins, outfits and secret levels. Available once the global wallet exists.
class IGlobalRewardClaimer {
public:
    using Updates = std::vector<IUpdateCurrencyDisplayValue::Ptr>;
    virtual ~IGlobalRewardClaimer() = default;
    virtual bool CanBeFullyClaimed(IRewardInstance* reward) = 0;  // also true for items that the player already owns
    virtual bool TryClaim(IRewardInstance* reward, RewardSource source, PurchasePrice::Ptr purchasePrice = {},
                          std::optional<int> pickOrder = {}) = 0;
    // Saves money at once, but the currency bars only show it when updatedCurrencies are animated. With claimAllCondition, nothing is
    // claimed unless CanBeFullyClaimed().
    virtual bool TryClaimSilently(IRewardInstance* reward, RewardSource source, PurchasePrice::Ptr purchasePrice,
                                  std::optional<int> pickOrder, bool claimAllCondition, Updates& updatedCurrencies) = 0;

    // Dispatched when a single reward has been claimed, but not for a MultiRewardInstance or its children.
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
                          bool claimAllCondition, Updates& updatedCurrencies) override;

private:
    void Report(IRewardInstance& reward, RewardSource source, PurchasePrice::Ptr purchasePrice, std::optional<int> pickOrder);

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

// Starts the secret game flow, and returns to the main flow when its level has been won. The reward itself always stays unclaimed, so its
// owner has to remember that it was used.
class SecretLevelRewardClaimer : public Engine::RefTarget, public Orvik::Rewards::IRewardClaimer {
public:
    // True for any reward, so that a quest can be claimed even if the player already owns the item that it gives.
    bool IsFullyClaimable(IRewardInstance*) override { return true; }
    bool TryClaim(IRewardInstance* reward) override;

private:
    void OnGameFlowChanged(Worlds::AGameFlow& gameFlow);
    void OnLevelEndReached(const Windows::Contexts::LevelSuccessContext& context);
    void StopListening();
};

}  // namespace SecretLevelReward
}  // namespace Kelmar::Rewards
