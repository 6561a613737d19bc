#pragma once
#include <string>

#include "framework/currency/definitions/CurrencyAmount.h"
#include "framework/rewards/model/RewardDefinitions.h"

// An offer gives the player a reward. A virtual currency offer has a price in one of the game's currencies. An offer definition creates an
// offer instance, which contains the reward. The instance can be claimed like any other reward.
namespace Orvik::Offers {
using CurrencySystem::CurrencyAmountInt;
using CurrencySystem::ICurrencyAmount;
using CurrencySystem::Definitions::ABaseCurrencyDefinition;
using Rewards::IRewardDefinition;
using Rewards::IRewardInstance;
using PricePtr = std::shared_ptr<CurrencyAmountInt>;

class IOfferInstance : public virtual Rewards::Interface::IRewardInstanceHolder {
public:
    virtual const std::string& OfferID() const = 0;
};
class IVirtualCurrencyOfferInstance : public virtual IOfferInstance {
public:
    virtual PricePtr GetPrice() = 0;  // returns an amount of 0 if no price is set
};

class OfferInstance : public virtual IOfferInstance, public Rewards::Comparing::IRewardComparable {
public:
    static void Describe(Engine::TypeBuilder<OfferInstance>& type);
    OfferInstance() = default;
    OfferInstance(std::string offerID, IRewardInstance::Ptr reward) : _offerID(std::move(offerID)), _rewardInstance(std::move(reward)) {}

    const std::string& OfferID() const override { return _offerID; }
    IRewardInstance::Ptr RewardInstance() const override { return _rewardInstance; }  // may be null
    bool IsClaimed() const override { return _rewardInstance && _rewardInstance->IsClaimed(); }
    void SetIsClaimed(bool isClaimed) override;
    IRewardInstance::Ptr GetCopy() const override;
    bool RewardEquals(const IRewardComparable& other) const override { return this == &other; }

protected:
    virtual std::shared_ptr<OfferInstance> CopyWith(IRewardInstance::Ptr reward) const;

private:
    std::string _offerID;
    IRewardInstance::Ptr _rewardInstance;
};
class VirtualCurrencyOfferInstance : public OfferInstance, public virtual IVirtualCurrencyOfferInstance {
public:
    static void Describe(Engine::TypeBuilder<VirtualCurrencyOfferInstance>& type);
    VirtualCurrencyOfferInstance() = default;
    VirtualCurrencyOfferInstance(std::string offerID, IRewardInstance::Ptr reward, PricePtr price)
        : OfferInstance(std::move(offerID), std::move(reward)), Price(std::move(price)) {}
    PricePtr GetPrice() override;

protected:
    std::shared_ptr<OfferInstance> CopyWith(IRewardInstance::Ptr reward) const override;

private:
    PricePtr Price;  // shared with the offer definition and with copies of this offer: a change affects all of them
};

namespace Definitions {

class IOfferDefinition : public virtual IRewardDefinition {
public:
    using Ptr = std::shared_ptr<IOfferDefinition>;
    virtual const std::string& OfferID() const = 0;
    virtual const IRewardDefinition::Ptr& RewardDefinition() const = 0;
    virtual void SetRewardDefinition(IRewardDefinition::Ptr rewardDefinition) = 0;
    virtual std::shared_ptr<IOfferInstance> CreateOfferInstance(bool noConditionalCheck = false) = 0;
    virtual std::shared_ptr<IOfferInstance> TryCreateOfferInstance() = 0;  // returns null if RewardDefinition() gives no reward
    virtual bool IsValid() const = 0;
};
class IVirtualCurrencyOfferDefinition : public virtual IOfferDefinition {
public:
    virtual PricePtr GetPrice() = 0;
};

class AOfferDefinition : public virtual IOfferDefinition {  // CreateReward() returns an offer instance, not just the reward inside
public:
    using Ptr = std::shared_ptr<AOfferDefinition>;
    static void Describe(Engine::TypeBuilder<AOfferDefinition>& type);

    const std::string& OfferID() const override { return _offerID; }
    const IRewardDefinition::Ptr& RewardDefinition() const override { return _rewardDefinition; }
    void SetRewardDefinition(IRewardDefinition::Ptr rewardDefinition) override { _rewardDefinition = std::move(rewardDefinition); }
    bool IsValid() const override { return true; }
    std::shared_ptr<IOfferInstance> CreateOfferInstance(bool noConditionalCheck = false) override;
    std::shared_ptr<IOfferInstance> TryCreateOfferInstance() override;
    IRewardInstance::Ptr CreateReward(bool noConditionalCheck = false) override { return CreateOfferInstance(noConditionalCheck); }
    IRewardInstance::Ptr TryCreateReward() override { return TryCreateOfferInstance(); }
    // Returns how much of a currency the offer gives (see CompareCurrencyAmount()), or null if it does not give this currency. Only counts
    // the first reward with this currency, which can also be directly inside a multi reward.
    virtual ICurrencyAmount::Ptr TryGetRewardWithDefinition(Engine::Ref<ABaseCurrencyDefinition> targetCurrency) const;

protected:
    explicit AOfferDefinition(std::string offerID = {}, IRewardDefinition::Ptr rewardDefinition = {})
        : _offerID(std::move(offerID)), _rewardDefinition(std::move(rewardDefinition)) {}
    virtual std::shared_ptr<IOfferInstance> CreateInstance(IRewardInstance::Ptr reward);

private:
    std::string _offerID;
    IRewardDefinition::Ptr _rewardDefinition;
};

class PackOfferDefinition : public AOfferDefinition {
public:
    using Ptr = std::shared_ptr<PackOfferDefinition>;
    static void Describe(Engine::TypeBuilder<PackOfferDefinition>& type) { type.Base<AOfferDefinition>(); }
    explicit PackOfferDefinition(std::string offerID = {}, IRewardDefinition::Ptr rewardDefinition = {})
        : AOfferDefinition(std::move(offerID), std::move(rewardDefinition)) {}
    virtual std::string_view GetOfferType() const { return "Pack"; }
};

class AVirtualCurrencyOfferDefinition : public AOfferDefinition, public virtual IVirtualCurrencyOfferDefinition {
public:
    using Ptr = std::shared_ptr<AVirtualCurrencyOfferDefinition>;
    static void Describe(Engine::TypeBuilder<AVirtualCurrencyOfferDefinition>& type) { type.Base<AOfferDefinition>(); }

protected:
    using AOfferDefinition::AOfferDefinition;
};
class VirtualCurrencyOfferDefinition : public AVirtualCurrencyOfferDefinition {
public:
    using Ptr = std::shared_ptr<VirtualCurrencyOfferDefinition>;
    static void Describe(Engine::TypeBuilder<VirtualCurrencyOfferDefinition>& type);
    explicit VirtualCurrencyOfferDefinition(std::string offerID = {}, PricePtr price = {}, IRewardDefinition::Ptr rewardDefinition = {})
        : AVirtualCurrencyOfferDefinition(std::move(offerID), std::move(rewardDefinition)), Price(std::move(price)) {}
    PricePtr GetPrice() override;

protected:
    std::shared_ptr<IOfferInstance> CreateInstance(IRewardInstance::Ptr reward) override;

private:
    PricePtr Price;
};

}  // namespace Definitions
}  // namespace Orvik::Offers
