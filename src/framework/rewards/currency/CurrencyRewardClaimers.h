#pragma once
#include "framework/core/ServiceBases.h"
#include "framework/currency/wallet/Wallet.h"
#include "framework/rewards/currency/CurrencyRewards.h"
#include "framework/rewards/model/RewardClaimer.h"

namespace Orvik::Rewards::CurrencyRewards {
using CurrencySystem::Wallet;

// Adds currency rewards to a wallet. A silent claim changes the balance, but not yet the value on the screen: the update for the screen is
// stored in the reward's UpdateCurrencyDisplayValue and passed to OnSilentClaimEvent.
class WalletRewardClaimer : public IRewardClaimer {
public:
    explicit WalletRewardClaimer(Wallet& targetWallet, bool claimSilently = false)
        : ClaimSilently(claimSilently), _targetWallet(&targetWallet) {}
    bool IsFullyClaimable(IRewardInstance* reward) override;
    // Returns true even if the wallet cannot hold the currency: check IsFullyClaimable() first.
    bool TryClaim(IRewardInstance* reward) override;

    Engine::CallbackList<IUpdateCurrencyDisplayValue::Ptr> OnSilentClaimEvent;
    bool ClaimSilently = false;

protected:
    virtual void Claim(ACurrencyRewardInstance& reward, Wallet& wallet);
    virtual IUpdateCurrencyDisplayValue::Ptr ClaimSilent(ACurrencyRewardInstance& reward, Wallet& wallet);

private:
    Engine::Ref<Wallet> _targetWallet;
};

class FakeWalletRewardClaimer : public WalletRewardClaimer {  // only changes the displayed value, for currency that was added elsewhere
public:
    using WalletRewardClaimer::WalletRewardClaimer;

protected:
    void Claim(ACurrencyRewardInstance& reward, Wallet& wallet) override;  // int currencies only
    IUpdateCurrencyDisplayValue::Ptr ClaimSilent(ACurrencyRewardInstance& reward, Wallet& wallet) override;
};

class UpdatedCurrencyCollector : public Engine::RefTarget {  // collects the display updates of all silent claims during its lifetime
public:
    explicit UpdatedCurrencyCollector(WalletRewardClaimer& target);
    ~UpdatedCurrencyCollector();
    std::vector<IUpdateCurrencyDisplayValue::Ptr> UpdatedCurrencies;

private:
    void Collect(IUpdateCurrencyDisplayValue::Ptr update) { UpdatedCurrencies.push_back(std::move(update)); }
    WalletRewardClaimer& _target;
};

// Service that claims rewards into the global wallet.
class IGlobalCurrencyClaimer {
public:
    using DisplayUpdates = std::vector<IUpdateCurrencyDisplayValue::Ptr>;
    using WalletClaimer = std::shared_ptr<CurrencyRewards::WalletRewardClaimer>;
    virtual ~IGlobalCurrencyClaimer() = default;
    // These four are building blocks for other claimers.
    virtual WalletClaimer WalletRewardClaimer() const = 0;
    virtual WalletClaimer WalletSilentRewardClaimer() const = 0;
    virtual MultiRewardClaimer& RewardClaimer() = 0;
    virtual MultiRewardClaimer& SilentRewardClaimer() = 0;
    virtual bool CanBeFullyClaimed(IRewardInstance* reward) = 0;
    // With claimAllCondition, nothing is claimed unless the whole reward can be.
    virtual bool TryClaimSilently(IRewardInstance* reward, bool claimAllCondition, DisplayUpdates& updatedCurrencies) = 0;
    virtual bool TryClaim(IRewardInstance* reward) = 0;
};
class GlobalCurrencyClaimer : public Core::AService<IGlobalCurrencyClaimer>, public virtual IGlobalCurrencyClaimer {
public:
    static void Describe(Engine::TypeBuilder<GlobalCurrencyClaimer>& type) { type.Base<AService<IGlobalCurrencyClaimer>>(); }
    void Initialize(WalletClaimer rewardClaimer, WalletClaimer silentRewardClaimer);  // nothing can be claimed before this call
    void Initialize(Wallet& globalWallet);

    WalletClaimer WalletRewardClaimer() const override { return _walletRewardClaimer; }
    WalletClaimer WalletSilentRewardClaimer() const override { return _walletSilentRewardClaimer; }
    MultiRewardClaimer& RewardClaimer() override { return _rewardClaimer; }
    MultiRewardClaimer& SilentRewardClaimer() override { return _silentRewardClaimer; }
    bool CanBeFullyClaimed(IRewardInstance* reward) override { return _rewardClaimer.IsFullyClaimable(reward); }
    bool TryClaimSilently(IRewardInstance* reward, bool claimAllCondition, DisplayUpdates& updatedCurrencies) override;
    bool TryClaim(IRewardInstance* reward) override { return _rewardClaimer.TryClaim(reward); }

private:
    WalletClaimer _walletRewardClaimer, _walletSilentRewardClaimer;
    MultiRewardClaimer _rewardClaimer, _silentRewardClaimer;
};

struct CurrencyRewardsExtensionMethods {
    using DefinitionList = std::vector<std::shared_ptr<ICurrencyRewardDefinition>>;
    static std::shared_ptr<ACurrencyRewardInstance> ToRewardInstance(const ICurrencyAmount& amount);
    // Returns the reward itself for a single definition, a multi reward for several, and null for an empty list.
    static IRewardInstance::Ptr ToRewardInstance(const DefinitionList& definitions);
    // Adds to `target`, or to a new multi reward if it is null.
    static std::shared_ptr<MultiRewardInstance> ToRewardInstanceAppend(const DefinitionList& definitions,
                                                                       std::shared_ptr<MultiRewardInstance> target);
    // Returns null if the currency has neither int nor double amounts.
    static std::shared_ptr<ACurrencyRewardInstance> CreateCurrencyRewardInstance(Engine::Ref<ABaseCurrencyDefinition> currency,
                                                                                 std::int64_t amount);

    // These four search multi rewards, but not the rewards inside offers.
    static std::vector<Engine::Ref<ABaseCurrencyDefinition>> ExtractCurrencyDefinitions(const IRewardInstance::Ptr& reward);
    static std::vector<std::shared_ptr<ACurrencyRewardInstance>> ExtractSpecificCurrencyRewards(
        const IRewardInstance::Ptr& reward, const std::vector<Engine::Ref<ABaseCurrencyDefinition>>& searchFor);
    static std::shared_ptr<ACurrencyRewardInstance> ExtractCurrencyRewardInstance(const IRewardInstance::Ptr& reward,
                                                                                  Engine::Ref<ABaseCurrencyDefinition> currency);
    // Returns the first reward of each currency, after adding the amounts of the others to it.
    static std::vector<std::shared_ptr<ACurrencyRewardInstance>> ExtractAndSumUpCurrencyInstances(const IRewardInstance::Ptr& reward,
                                                                                                  bool markAsClaimed = false);

    // These merge rewards of the same currency into one, including their pending display updates.
    static bool TrySumUp(ACurrencyRewardInstance& target, const ACurrencyRewardInstance& reward);
    static void SumUpCurrencyRewardInstances(std::vector<IRewardInstance::Ptr>& rewards);
    static std::vector<IRewardInstance::Ptr> FlattenAndSimplifyCurrenciesToList(const IRewardInstance::Ptr& reward);  // returns copies
    static IRewardInstance::Ptr FlattenAndSimplifyCurrencies(const IRewardInstance::Ptr& reward);
    static void AddOrSumUpCurrencyReward(MultiRewardInstance& target, const ICurrencyAmount& amount);
    static void SimplifyAndAdd(MultiRewardInstance& target, const IRewardInstance::Ptr& reward);

    static void MultiplyCurrencies(IRewardInstance& reward, float multiplier, bool includeNestedCurrencies = true);
    static void AnimateClaimedCurrencies(const IRewardInstance::Ptr& reward, Engine::Vec3 fromPosition);  // one animation for each currency
};

}  // namespace Orvik::Rewards::CurrencyRewards
