#pragma once
#include "engine/content/DataAsset.h"
#include "framework/rewards/currency/CurrencyRewards.h"

// Divides one reward over a row of slots, e.g. 500 coins over the ten steps of a ladder.
namespace Orvik::Rewards::RewardDefinitionDivider {
using RewardList = std::vector<IRewardInstance::Ptr>;  // one entry for each slot: null, a reward, or a multi reward for several

// How to divide a reward that has fewer units (e.g. coins) than there are slots. FlatRandom gives no slot more than one unit.
enum class ShortageDistribution : int { Random = 0, FlatRandom = 1, FillFromLeft = 2, FillFromRight = 3, Equidistant = 4 };
inline std::array<Engine::EnumName, 5> EnumNames(ShortageDistribution) {
    return {{{"Random", 0}, {"FlatRandom", 1}, {"FillFromLeft", 2}, {"FillFromRight", 3}, {"Equidistant", 4}}};
}
// How to divide a reward that has more units than there are slots.
enum class AbundanceDistribution : int { Linear = 0, Random = 1, LinearWithRandom = 2 };
inline std::array<Engine::EnumName, 3> EnumNames(AbundanceDistribution) {
    return {{{"Linear", 0}, {"Random", 1}, {"LinearWithRandom", 2}}};
}

class ARewardTypeDivider : public Engine::DataAsset {  // divides one kind of reward; returns `destList` unchanged for others
public:
    static void Describe(Engine::TypeBuilder<ARewardTypeDivider>& type) { type.Base<DataAsset>(); }
    virtual RewardList DivideToInstances(const IRewardInstance::Ptr& originalRewardInstance, int count, RewardList destList = {}) = 0;
};

class RewardDivider : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<RewardDivider>& type);
    // Adds the parts to `destList`, which is either empty or has `count` entries. Returns it unchanged if there is nothing to divide.
    RewardList DivideToInstances(IRewardDefinition& originalRewardDefinition, int count, RewardList destList = {});
    RewardList DivideToInstances(const IRewardInstance::Ptr& originalRewardInstance, int count, RewardList destList = {});

private:
    std::vector<Engine::Ref<ARewardTypeDivider>> SingleTypeDividers;
};

// Decides how many units of a T each slot gets. Derived classes create the rewards.
template <class T> class ARewardTypeDividerOf : public ARewardTypeDivider {
public:
    static void Describe(Engine::TypeBuilder<ARewardTypeDividerOf>& type);
    RewardList DivideToInstances(const IRewardInstance::Ptr& originalRewardInstance, int count, RewardList destList = {}) override;

protected:
    virtual bool Initialize(const IRewardInstance::Ptr& originalRewardInstance) = 0;  // returns false if this divider does not apply
    virtual int GetAvailableAmount() const = 0;
    virtual void FillRewardInstance(int index, int amount) = 0;
    virtual void AddRewardAtIndex(int index, IRewardInstance::Ptr rewardInstance);
    virtual RewardList CleanupAndReturnResult() { return std::move(DestList); }

    RewardList DestList;  // the result, while DivideToInstances() runs

private:
    void LinearDistribution(int availableAmount, int bucketCount, float steepness);
    void RandomDistribution(int availableAmount, int bucketCount);
    void DistributeAbundance(int available, int count);
    void DistributeShortage(int available, int count);

    RewardDefinitionDivider::ShortageDistribution ShortageDistribution = RewardDefinitionDivider::ShortageDistribution::Equidistant;
    RewardDefinitionDivider::AbundanceDistribution AbundanceDistribution = RewardDefinitionDivider::AbundanceDistribution::Linear;
    float Steepness = 1;         // ratio of the last slot's amount to the first one's, if distributed linearly
    float RandomPortion = 0.5f;  // fraction of the units that LinearWithRandom distributes randomly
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
    void AddRewardAtIndex(int index, IRewardInstance::Ptr rewardInstance) override;  // merges rewards of the same currency
    RewardList CleanupAndReturnResult() override;

private:
    CurrencyFilterMode FilterMode = CurrencyFilterMode::NoFilter;
    std::vector<Engine::Ref<CurrencyRewards::ABaseCurrencyDefinition>> Currencies;
    std::shared_ptr<CurrencyRewards::CurrencyIntRewardInstance> _currencyIntRewardInstance;
};

// Divides all currency rewards inside a reward, one currency after the other, and marks the originals as claimed.
class IntCurrencyDivider : public ARewardTypeDivider {
public:
    static void Describe(Engine::TypeBuilder<IntCurrencyDivider>& type);
    RewardList DivideToInstances(const IRewardInstance::Ptr& originalRewardInstance, int count, RewardList destList = {}) override;

private:
    Engine::Ref<RewardDefinitionDivider::SingleIntCurrencyDivider> SingleIntCurrencyDivider;
};

}  // namespace Orvik::Rewards::RewardDefinitionDivider
