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

// The one way to give the player anything: money into his wallet, weapons, skins and outfits into his items, the way into a secret
// level. A service, once the global wallet exists.
class IGlobalRewardClaimer {
public:
    using Updates = std::vector<IUpdateCurrencyDisplayValue::Ptr>;
    virtual ~IGlobalRewardClaimer() = default;
    virtual bool CanBeFullyClaimed(IRewardInstance* reward) = 0;  // also what he has already
    virtual bool TryClaim(IRewardInstance* reward, RewardSource source, PurchasePrice::Ptr purchasePrice = {},
                          std::optional<int> pickOrder = {}) = 0;
    // The money is saved at once; the updates show it later. claimAllCondition: all or nothing.
    virtual bool TryClaimSilently(IRewardInstance* reward, RewardSource source, PurchasePrice::Ptr purchasePrice,
                                  std::optional<int> pickOrder, bool claimAllCondition, Updates& updatedCurrencies) = 0;

    // A single reward was given; a multi reward tells nothing.
    Engine::Signal<const Analytics::CurrencyGainedContext&> SignalCurrencyGained;
    Engine::Signal<const Analytics::ItemGainedContext&> SignalItemGained;
};

class GlobalRewardClaimer : public Orvik::Core::AService<IGlobalRewardClaimer>, public virtual IGlobalRewardClaimer {
public:
    static void Describe(Engine::TypeBuilder<GlobalRewardClaimer>& type) { type.Base<AService<IGlobalRewardClaimer>>(); }
    void Initialize(Orvik::CurrencySystem::Wallet& globalWallet);  // before any claim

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

// Leads into the secret flow, and back when its level is won. The reward itself stays unclaimed: whoever gave it marks its own record.
class SecretLevelRewardClaimer : public Engine::Living, public Orvik::Rewards::IRewardClaimer {
public:
    bool IsFullyClaimable(IRewardInstance*) override { return true; }  // of every reward, so that all can be taken
    bool TryClaim(IRewardInstance* reward) override;

private:
    void OnGameFlowChanged(Worlds::AGameFlow& gameFlow);
    void OnLevelEndReached(const Windows::Contexts::LevelSuccessContext& context);
    void StopListening();
};

}  // namespace SecretLevelReward
}  // namespace Kelmar::Rewards
