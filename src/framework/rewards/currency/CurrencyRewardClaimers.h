#pragma once
#include "framework/core/ServiceBases.h"
#include "framework/currency/wallet/Wallet.h"
#include "framework/rewards/currency/CurrencyRewards.h"
#include "framework/rewards/model/RewardClaimer.h"

namespace Orvik::Rewards::CurrencyRewards {
using CurrencySystem::Wallet;

// Adds currency rewards to a wallet. After a silent claim, the screen still shows the old balance. To update the screen later, use the
// reward's UpdateCurrencyDisplayValue, which is also passed to OnSilentClaimEvent.
class WalletRewardClaimer : public IRewardClaimer {
public:
    explicit WalletRewardClaimer(Wallet& targetWallet, bool claimSilently = false)
        : ClaimSilently(claimSilently), _targetWallet(&targetWallet) {}
    bool IsFullyClaimable(IRewardInstance* reward) override;
    // Call IsFullyClaimable() first: if the wallet cannot hold the currency, the player gets nothing, but the reward is marked as claimed.
    bool TryClaim(IRewardInstance* reward) override;

    Engine::CallbackList<IUpdateCurrencyDisplayValue::Ptr> OnSilentClaimEvent;
    bool ClaimSilently = false;

protected:
    virtual void Claim(ACurrencyRewardInstance& reward, Wallet& wallet);
    virtual IUpdateCurrencyDisplayValue::Ptr ClaimWithoutDisplay(ACurrencyRewardInstance& reward, Wallet& wallet);

private:
    Engine::Ref<Wallet> _targetWallet;
};

// Updates the displayed balance after other code has changed the balance itself.
class FakeWalletRewardClaimer : public WalletRewardClaimer {
public:
    using WalletRewardClaimer::WalletRewardClaimer;

protected:
    void Claim(ACurrencyRewardInstance& reward, Wallet& wallet) override;  // only updates displayed balances of int currencies
    IUpdateCurrencyDisplayValue::Ptr ClaimWithoutDisplay(ACurrencyRewardInstance& reward, Wallet& wallet) override;
};

// Collects the display updates of all silent claims that a claimer makes while this object exists.
class UpdatedCurrencyCollector : public Engine::RefTarget {
public:
    explicit UpdatedCurrencyCollector(WalletRewardClaimer& claimer);
    ~UpdatedCurrencyCollector();
    std::vector<IUpdateCurrencyDisplayValue::Ptr> UpdatedCurrencies;

private:
    void AddUpdate(IUpdateCurrencyDisplayValue::Ptr update) { UpdatedCurrencies.push_back(std::move(update)); }
    WalletRewardClaimer& _claimer;
};

// The service that claims currency rewards.
class IGlobalCurrencyClaimer {
public:
    using DisplayUpdates = std::vector<IUpdateCurrencyDisplayValue::Ptr>;
    using WalletClaimer = std::shared_ptr<CurrencyRewards::WalletRewardClaimer>;
    virtual ~IGlobalCurrencyClaimer() = default;
    virtual WalletClaimer WalletRewardClaimer() const = 0;
    virtual WalletClaimer WalletSilentRewardClaimer() const = 0;
    virtual MultiRewardClaimer& RewardClaimer() = 0;
    virtual MultiRewardClaimer& SilentRewardClaimer() = 0;
    virtual bool CanBeFullyClaimed(IRewardInstance* reward) = 0;
    // Claims all parts of the reward that can be claimed. With `claimAll`, claims either the whole reward or nothing. Returns false if some
    // part was not claimed. `updatedCurrencies` receives the updates for the displayed balances.
    virtual bool TryClaimSilently(IRewardInstance* reward, bool claimAll, DisplayUpdates& updatedCurrencies) = 0;
    virtual bool TryClaim(IRewardInstance* reward) = 0;
};
class GlobalCurrencyClaimer : public Core::AService<IGlobalCurrencyClaimer>, public virtual IGlobalCurrencyClaimer {
public:
    static void Describe(Engine::TypeBuilder<GlobalCurrencyClaimer>& type) { type.Base<AService<IGlobalCurrencyClaimer>>(); }
    // No currency can be claimed until one of these two functions has been called.
    void Initialize(WalletClaimer rewardClaimer, WalletClaimer silentRewardClaimer);
    void Initialize(Wallet& globalWallet);

    WalletClaimer WalletRewardClaimer() const override { return _walletRewardClaimer; }
    WalletClaimer WalletSilentRewardClaimer() const override { return _walletSilentRewardClaimer; }
    MultiRewardClaimer& RewardClaimer() override { return _rewardClaimer; }
    MultiRewardClaimer& SilentRewardClaimer() override { return _silentRewardClaimer; }
    bool CanBeFullyClaimed(IRewardInstance* reward) override { return _rewardClaimer.IsFullyClaimable(reward); }
    bool TryClaimSilently(IRewardInstance* reward, bool claimAll, DisplayUpdates& updatedCurrencies) override;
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
    // Adds a reward for each definition to `target`, or to a new multi reward if `target` is null. Returns null if `target` is null and the
    // list is empty.
    static std::shared_ptr<MultiRewardInstance> ToRewardInstanceAppend(const DefinitionList& definitions,
                                                                       std::shared_ptr<MultiRewardInstance> target);
    // Returns null if the currency has neither int nor double amounts.
    static std::shared_ptr<ACurrencyRewardInstance> CreateCurrencyRewardInstance(Engine::Ref<ABaseCurrencyDefinition> currency,
                                                                                 std::int64_t amount);

    // The Extract functions search `reward` and the rewards inside multi rewards. They skip offers.
    static std::vector<Engine::Ref<ABaseCurrencyDefinition>> ExtractCurrencyDefinitions(const IRewardInstance::Ptr& reward);
    static std::vector<std::shared_ptr<ACurrencyRewardInstance>> ExtractSpecificCurrencyRewards(
        const IRewardInstance::Ptr& reward, const std::vector<Engine::Ref<ABaseCurrencyDefinition>>& currencies);
    // Returns the first reward of the currency, or null if there is none.
    static std::shared_ptr<ACurrencyRewardInstance> ExtractCurrencyRewardInstance(const IRewardInstance::Ptr& reward,
                                                                                  Engine::Ref<ABaseCurrencyDefinition> currency);
    // Returns one reward for each currency, with the total amount. This is the first reward of the currency inside `reward`, so `reward`
    // itself is changed.
    static std::vector<std::shared_ptr<ACurrencyRewardInstance>> ExtractAndSumUpCurrencyInstances(const IRewardInstance::Ptr& reward,
                                                                                                  bool markAsClaimed = false);

    // Adds the amount of `reward` to `target`, and merges the updates for the displayed balance. Returns false if the currencies differ.
    static bool TrySumUp(ACurrencyRewardInstance& target, const ACurrencyRewardInstance& reward);
    // Merges all rewards of the same currency into the first one, and removes the others from the list.
    static void SumUpCurrencyRewardInstances(std::vector<IRewardInstance::Ptr>& rewards);
    // These two functions copy `reward`, remove the nesting of the copy, and merge its rewards of the same currency.
    static std::vector<IRewardInstance::Ptr> FlattenAndSimplifyCurrenciesToList(const IRewardInstance::Ptr& reward);
    static IRewardInstance::Ptr FlattenAndSimplifyCurrencies(const IRewardInstance::Ptr& reward);
    // Adds the amount to the reward in `target` that has the same currency, or else adds a new reward.
    static void AddOrSumUpCurrencyReward(MultiRewardInstance& target, const ICurrencyAmount& amount);
    // Adds the single rewards inside `reward` to `target`, and merges rewards of the same currency. Skips empty rewards and amounts that
    // are not positive.
    static void SimplifyAndAdd(MultiRewardInstance& target, const IRewardInstance::Ptr& reward);

    static void MultiplyCurrencies(IRewardInstance& reward, float multiplier, bool includeNestedCurrencies = true);
    // Updates the displayed balances after a silent claim, with one animation for each currency.
    static void AnimateClaimedCurrencies(const IRewardInstance::Ptr& reward, Engine::Vec3 fromPosition);
};

}  // namespace Orvik::Rewards::CurrencyRewards
