#pragma once
#include "framework/core/ServiceBases.h"
#include "framework/currency/wallet/Wallet.h"
#include "framework/rewards/currency/CurrencyRewards.h"
#include "framework/rewards/model/RewardClaimer.h"

namespace Orvik::Rewards::CurrencyRewards {
using CurrencySystem::Wallet;

// Puts money into a wallet. Silently, the balance is saved at once and the screens still show the old one: the entry that brings them
// up lies on the reward, and OnSilentClaimEvent hands it out.
class WalletRewardClaimer : public IRewardClaimer {
public:
    explicit WalletRewardClaimer(Wallet& targetWallet, bool claimSilently = false)
        : ClaimSilently(claimSilently), _targetWallet(&targetWallet) {}
    bool IsFullyClaimable(IRewardInstance* reward) override;
    bool TryClaim(IRewardInstance* reward) override;  // true also for a currency that the wallet cannot hold: ask first

    Engine::CallbackList<IUpdateCurrencyDisplayValue::Ptr> OnSilentClaimEvent;
    bool ClaimSilently = false;

protected:
    virtual void Claim(ACurrencyRewardInstance& reward, Wallet& wallet);
    virtual IUpdateCurrencyDisplayValue::Ptr ClaimSilent(ACurrencyRewardInstance& reward, Wallet& wallet);

private:
    Engine::Ref<Wallet> _targetWallet;
};

class FakeWalletRewardClaimer : public WalletRewardClaimer {  // for money that came another way and only has to be shown
public:
    using WalletRewardClaimer::WalletRewardClaimer;

protected:
    void Claim(ACurrencyRewardInstance& reward, Wallet& wallet) override;  // whole amounts
    IUpdateCurrencyDisplayValue::Ptr ClaimSilent(ACurrencyRewardInstance& reward, Wallet& wallet) override;
};

class UpdatedCurrencyCollector : public Engine::Living {  // what the silent claims left to show, as long as it lives
public:
    explicit UpdatedCurrencyCollector(WalletRewardClaimer& target);
    ~UpdatedCurrencyCollector();
    std::vector<IUpdateCurrencyDisplayValue::Ptr> UpdatedCurrencies;

private:
    void Collect(IUpdateCurrencyDisplayValue::Ptr update) { UpdatedCurrencies.push_back(std::move(update)); }
    WalletRewardClaimer& _target;
};

// Claims into the global wallet. A service, once that exists.
class IGlobalCurrencyClaimer {
public:
    using Updates = std::vector<IUpdateCurrencyDisplayValue::Ptr>;
    using WalletClaimer = std::shared_ptr<CurrencyRewards::WalletRewardClaimer>;
    virtual ~IGlobalCurrencyClaimer() = default;
    virtual WalletClaimer WalletRewardClaimer() const = 0;  // these four are for whoever builds a claimer of his own
    virtual WalletClaimer WalletSilentRewardClaimer() const = 0;
    virtual MultiRewardClaimer& RewardClaimer() = 0;
    virtual MultiRewardClaimer& SilentRewardClaimer() = 0;
    virtual bool CanBeFullyClaimed(IRewardInstance* reward) = 0;
    virtual bool TryClaimSilently(IRewardInstance* reward, bool claimAllCondition,
                                  Updates& updatedCurrencies) = 0;  // the condition: all or nothing
    virtual bool TryClaim(IRewardInstance* reward) = 0;
};
class GlobalCurrencyClaimer : public Core::AService<IGlobalCurrencyClaimer>, public virtual IGlobalCurrencyClaimer {
public:
    static void Describe(Engine::TypeBuilder<GlobalCurrencyClaimer>& type) { type.Base<AService<IGlobalCurrencyClaimer>>(); }
    void Initialize(WalletClaimer rewardClaimer, WalletClaimer silentRewardClaimer);  // until then nothing can be claimed
    void Initialize(Wallet& globalWallet);

    WalletClaimer WalletRewardClaimer() const override { return _walletRewardClaimer; }
    WalletClaimer WalletSilentRewardClaimer() const override { return _walletSilentRewardClaimer; }
    MultiRewardClaimer& RewardClaimer() override { return _rewardClaimer; }
    MultiRewardClaimer& SilentRewardClaimer() override { return _silentRewardClaimer; }
    bool CanBeFullyClaimed(IRewardInstance* reward) override { return _rewardClaimer.IsFullyClaimable(reward); }
    bool TryClaimSilently(IRewardInstance* reward, bool claimAllCondition, Updates& updatedCurrencies) override;
    bool TryClaim(IRewardInstance* reward) override { return _rewardClaimer.TryClaim(reward); }

private:
    WalletClaimer _walletRewardClaimer, _walletSilentRewardClaimer;
    MultiRewardClaimer _rewardClaimer, _silentRewardClaimer;
};

struct CurrencyRewardsExtensionMethods {
    using DefinitionList = std::vector<std::shared_ptr<ICurrencyRewardDefinition>>;
    static std::shared_ptr<ACurrencyRewardInstance> ToRewardInstance(const ICurrencyAmount& amount);
    static IRewardInstance::Ptr ToRewardInstance(const DefinitionList& definitions);  // one as it is, several together; none of none
    static std::shared_ptr<MultiRewardInstance> ToRewardInstanceAppend(const DefinitionList& definitions,
                                                                       std::shared_ptr<MultiRewardInstance> target);  // may be none
    static std::shared_ptr<ACurrencyRewardInstance> CreateCurrencyRewardInstance(Engine::Ref<ABaseCurrencyDefinition> currency,
                                                                                 std::int64_t amount);  // none: no known kind of number

    // These four find the money in multi rewards, but not what an offer holds.
    static std::vector<Engine::Ref<ABaseCurrencyDefinition>> ExtractCurrencyDefinitions(const IRewardInstance::Ptr& reward);
    static std::vector<std::shared_ptr<ACurrencyRewardInstance>> ExtractSpecificCurrencyRewards(
        const IRewardInstance::Ptr& reward, const std::vector<Engine::Ref<ABaseCurrencyDefinition>>& searchFor);
    static std::shared_ptr<ACurrencyRewardInstance> ExtractCurrencyRewardInstance(const IRewardInstance::Ptr& reward,
                                                                                  Engine::Ref<ABaseCurrencyDefinition> currency);
    // One for each currency: the first of them, which takes the sum.
    static std::vector<std::shared_ptr<ACurrencyRewardInstance>> ExtractAndSumUpCurrencyInstances(const IRewardInstance::Ptr& reward,
                                                                                                  bool markAsClaimed = false);

    // Money of one currency becomes one reward, what is to be shown of it included.
    static bool TrySumUp(ACurrencyRewardInstance& target, const ACurrencyRewardInstance& reward);
    static void SumUpCurrencyRewardInstances(std::vector<IRewardInstance::Ptr>& rewards);
    static std::vector<IRewardInstance::Ptr> FlattenAndSimplifyCurrenciesToList(const IRewardInstance::Ptr& reward);  // copies
    static IRewardInstance::Ptr FlattenAndSimplifyCurrencies(const IRewardInstance::Ptr& reward);
    static void AddOrSumUpCurrencyReward(MultiRewardInstance& target, const ICurrencyAmount& amount);
    static void SimplifyAndAdd(MultiRewardInstance& target, const IRewardInstance::Ptr& reward);

    static void MultiplyCurrencies(IRewardInstance& reward, float multiplier, bool includeNestedCurrencies = true);
    static void AnimateClaimedCurrencies(const IRewardInstance::Ptr& reward, Engine::Vec3 fromPosition);  // one flight for each currency
};

}  // namespace Orvik::Rewards::CurrencyRewards
