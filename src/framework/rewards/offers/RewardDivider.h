#pragma once
#include "engine/content/DataAsset.h"
#include "framework/rewards/currency/CurrencyRewards.h"

// Spreads one reward over a row of places, in parts: a heap of coins over the steps of a stair, a few gems over its best ones.
namespace Orvik::Rewards::RewardDefinitionDivider {
using RewardList = std::vector<IRewardInstance::Ptr>;  // one a place: none, a reward or several in a multi reward

enum class ShortageDistribution : int { Random = 0, FlatRandom = 1, FillFromLeft = 2, FillFromRight = 3, Equidistant = 4 };
inline std::array<Engine::EnumName, 5> EnumNames(ShortageDistribution) {
    return {{{"Random", 0}, {"FlatRandom", 1}, {"FillFromLeft", 2}, {"FillFromRight", 3}, {"Equidistant", 4}}};
}
enum class AbundanceDistribution : int { Linear = 0, Random = 1, LinearWithRandom = 2 };
inline std::array<Engine::EnumName, 3> EnumNames(AbundanceDistribution) {
    return {{{"Linear", 0}, {"Random", 1}, {"LinearWithRandom", 2}}};
}

class ARewardTypeDivider : public Engine::DataAsset {  // of one kind of reward; another one leaves the list as it is
public:
    static void Describe(Engine::TypeBuilder<ARewardTypeDivider>& type) { type.Base<DataAsset>(); }
    virtual RewardList DivideToInstances(const IRewardInstance::Ptr& originalRewardInstance, int count, RewardList destList = {}) = 0;
};

class RewardDivider : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<RewardDivider>& type);
    // A given list has that many places already and keeps what is in it. Nothing to divide: it comes back as it was.
    RewardList DivideToInstances(IRewardDefinition& originalRewardDefinition, int count, RewardList destList = {});
    RewardList DivideToInstances(const IRewardInstance::Ptr& originalRewardInstance, int count, RewardList destList = {});

private:
    std::vector<Engine::Ref<ARewardTypeDivider>> SingleTypeDividers;
};

template <class T> class ARewardTypeDividerOf : public ARewardTypeDivider {  // says how many units of a T fall on which place
public:
    static void Describe(Engine::TypeBuilder<ARewardTypeDividerOf>& type);
    RewardList DivideToInstances(const IRewardInstance::Ptr& originalRewardInstance, int count, RewardList destList = {}) override;

protected:
    virtual bool Initialize(const IRewardInstance::Ptr& originalRewardInstance) = 0;  // false: not for this one
    virtual int GetAvailableAmount() const = 0;
    virtual void FillRewardInstance(int index, int amount) = 0;
    virtual void AddRewardAtIndex(int index, IRewardInstance::Ptr rewardInstance);
    virtual RewardList CleanupAndReturnResult() { return std::move(DestList); }

    RewardList DestList;  // of the present division

private:
    void LinearDistribution(int availableAmount, int bucketCount, float steepness);
    void RandomDistribution(int availableAmount, int bucketCount);
    void DistributeAbundance(int available, int count);
    void DistributeShortage(int available, int count);

    RewardDefinitionDivider::ShortageDistribution ShortageDistribution = RewardDefinitionDivider::ShortageDistribution::Equidistant;
    RewardDefinitionDivider::AbundanceDistribution AbundanceDistribution = RewardDefinitionDivider::AbundanceDistribution::Linear;
    float Steepness = 1;         // of the ramp: the last share to the first
    float RandomPortion = 0.5f;  // of LinearWithRandom
};

class SingleIntCurrencyDivider : public ARewardTypeDividerOf<CurrencyRewards::CurrencyIntRewardInstance> {
public:
    enum class CurrencyFilterMode : int { NoFilter = 0, Whitelist = 1, Blacklist = 2 };
    friend std::array<Engine::EnumName, 3> EnumNames(CurrencyFilterMode) { return {{{"NoFilter", 0}, {"Whitelist", 1}, {"Blacklist", 2}}}; }
    static void Describe(Engine::TypeBuilder<SingleIntCurrencyDivider>& type);
    bool ShouldApply(const Engine::Ref<CurrencyRewards::ABaseCurrencyDefinition>& currency) const;

protected:
    bool Initialize(const IRewardInstance::Ptr& originalRewardInstance) override;
    int GetAvailableAmount() const override { return _currencyIntRewardInstance ? _currencyIntRewardInstance->Value() : 0; }
    void FillRewardInstance(int index, int amount) override;
    void AddRewardAtIndex(int index, IRewardInstance::Ptr rewardInstance) override;  // to what is there of its currency
    RewardList CleanupAndReturnResult() override;

private:
    CurrencyFilterMode FilterMode = CurrencyFilterMode::NoFilter;
    std::vector<Engine::Ref<CurrencyRewards::ABaseCurrencyDefinition>> Currencies;
    std::shared_ptr<CurrencyRewards::CurrencyIntRewardInstance> _currencyIntRewardInstance;
};

class IntCurrencyDivider : public ARewardTypeDivider {  // all money in a reward, one currency after the other; it counts as claimed then
public:
    static void Describe(Engine::TypeBuilder<IntCurrencyDivider>& type);
    RewardList DivideToInstances(const IRewardInstance::Ptr& originalRewardInstance, int count, RewardList destList = {}) override;

private:
    Engine::Ref<RewardDefinitionDivider::SingleIntCurrencyDivider> SingleIntCurrencyDivider;
};

}  // namespace Orvik::Rewards::RewardDefinitionDivider
