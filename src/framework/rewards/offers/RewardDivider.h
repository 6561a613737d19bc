#pragma once
#include "engine/content/DataAsset.h"
#include "framework/rewards/currency/CurrencyRewards.h"

// Divides a reward into smaller rewards and distributes them over the slots of a list. Some slots can stay empty.
namespace Orvik::Rewards::RewardDefinitionDivider {
using RewardList = std::vector<IRewardInstance::Ptr>;  // the reward in each slot; null if the slot is empty

// How to divide a reward with fewer units (e.g. coins) than slots. Random can put several units into the same slot, FlatRandom cannot.
enum class ShortageDistribution : int { Random = 0, FlatRandom = 1, FillFromLeft = 2, FillFromRight = 3, Equidistant = 4 };
inline std::array<Engine::EnumName, 5> EnumNames(ShortageDistribution) {
    return {{{"Random", 0}, {"FlatRandom", 1}, {"FillFromLeft", 2}, {"FillFromRight", 3}, {"Equidistant", 4}}};
}
// How to divide a reward with more units (e.g. coins) than slots.
enum class AbundanceDistribution : int { Linear = 0, Random = 1, LinearWithRandom = 2 };
inline std::array<Engine::EnumName, 3> EnumNames(AbundanceDistribution) {
    return {{{"Linear", 0}, {"Random", 1}, {"LinearWithRandom", 2}}};
}

// Divides one kind of reward. DivideToInstances() ignores rewards of other kinds, and returns `destList` as it is.
class ARewardTypeDivider : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<ARewardTypeDivider>& type) { type.Base<DataAsset>(); }
    virtual RewardList DivideToInstances(const IRewardInstance::Ptr& originalRewardInstance, int slotCount, RewardList destList = {}) = 0;
};

class RewardDivider : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<RewardDivider>& type);
    // Adds the parts of the reward to the slots in `destList` and returns this list. `destList` must be empty or contain `slotCount`
    // entries.
    RewardList DivideToInstances(IRewardDefinition& originalRewardDefinition, int slotCount, RewardList destList = {});
    RewardList DivideToInstances(const IRewardInstance::Ptr& originalRewardInstance, int slotCount, RewardList destList = {});

private:
    std::vector<Engine::Ref<ARewardTypeDivider>> SingleTypeDividers;
};

// Divides rewards of class T: decides how many units each slot gets. Derived classes create the rewards for the slots.
template <class T> class ARewardTypeDividerOf : public ARewardTypeDivider {
public:
    static void Describe(Engine::TypeBuilder<ARewardTypeDividerOf>& type);
    RewardList DivideToInstances(const IRewardInstance::Ptr& originalRewardInstance, int slotCount, RewardList destList = {}) override;

protected:
    // Returns false if this divider does not support the reward.
    virtual bool Initialize(const IRewardInstance::Ptr& originalRewardInstance) = 0;
    virtual int GetAvailableAmount() const = 0;                  // returns the number of units in the original reward
    virtual void FillRewardInstance(int index, int amount) = 0;  // adds a reward with `amount` units to a slot
    virtual void AddRewardAtIndex(int index, IRewardInstance::Ptr rewardInstance);
    virtual RewardList CleanupAndReturnResult() { return std::move(DestList); }

    RewardList DestList;  // the slots that DivideToInstances() is filling; unused at other times

private:
    void LinearDistribution(int unitCount, int slotCount, float steepness);
    void RandomDistribution(int unitCount, int slotCount);
    void DistributeAbundance(int unitCount, int slotCount);
    void DistributeShortage(int unitCount, int slotCount);
    void DistributeAtEqualDistances(int unitCount, int slotCount);

    RewardDefinitionDivider::ShortageDistribution ShortageDistribution = RewardDefinitionDivider::ShortageDistribution::Equidistant;
    RewardDefinitionDivider::AbundanceDistribution AbundanceDistribution = RewardDefinitionDivider::AbundanceDistribution::Linear;
    float Steepness = 1;  // for linear distributions: approximate ratio of the amount in the last slot to the amount in the first slot
    // for LinearWithRandom: about this fraction of the units is distributed randomly, or less if there are few units
    float RandomPortion = 0.5f;
};

// Divides a single currency reward with an int amount. FilterMode and Currencies can limit the divider to some currencies.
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
    RewardList RewardsInSlot(int index) const;  // the rewards inside a multi reward, the single reward in the slot, or an empty list

    CurrencyFilterMode FilterMode = CurrencyFilterMode::NoFilter;
    std::vector<Engine::Ref<CurrencyRewards::ABaseCurrencyDefinition>> Currencies;
    std::shared_ptr<CurrencyRewards::CurrencyIntRewardInstance> _currencyIntRewardInstance;
};

// Adds up the rewards of each currency inside a reward, and divides the sums that SingleIntCurrencyDivider supports. Marks all currency
// rewards inside as claimed, so that the player cannot claim them in addition to their parts.
class IntCurrencyDivider : public ARewardTypeDivider {
public:
    static void Describe(Engine::TypeBuilder<IntCurrencyDivider>& type);
    RewardList DivideToInstances(const IRewardInstance::Ptr& originalRewardInstance, int slotCount, RewardList destList = {}) override;

private:
    Engine::Ref<RewardDefinitionDivider::SingleIntCurrencyDivider> SingleIntCurrencyDivider;
};

}  // namespace Orvik::Rewards::RewardDefinitionDivider
