#include "framework/rewards/offers/RewardDivider.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Error.h"
#include "engine/core/Random.h"
#include "framework/data/RandomHelper.h"
#include "framework/rewards/currency/CurrencyRewardClaimers.h"

using namespace Engine;
using Orvik::Rewards::CurrencyRewards::CurrencyIntRewardInstance;
using Orvik::Rewards::CurrencyRewards::CurrencyRewardsExtensionMethods;
using Orvik::Utils::RandomHelper;

namespace Orvik::Rewards::RewardDefinitionDivider {

static int RoundHalfToEven(float value) { return static_cast<int>(std::nearbyint(value)); }

void RewardDivider::Describe(TypeBuilder<RewardDivider>& type) {
    type.Base<DataAsset>().Field<&RewardDivider::SingleTypeDividers>("SingleTypeDividers");
}
RewardList RewardDivider::DivideToInstances(IRewardDefinition& originalRewardDefinition, int slotCount, RewardList destList) {
    const IRewardInstance::Ptr reward = originalRewardDefinition.TryCreateReward();
    if (!reward) return destList;
    return DivideToInstances(reward, slotCount, std::move(destList));
}
RewardList RewardDivider::DivideToInstances(const IRewardInstance::Ptr& originalRewardInstance, int slotCount, RewardList destList) {
    for (const auto& divider : SingleTypeDividers)
        destList = divider->DivideToInstances(originalRewardInstance, slotCount, std::move(destList));
    return destList;
}

template <class T> void ARewardTypeDividerOf<T>::Describe(TypeBuilder<ARewardTypeDividerOf>& type) {
    type.template Name<T>("Orvik.Rewards.RewardDefinitionDivider.ARewardTypeDivider")
        .template Base<ARewardTypeDivider>()
        .template Field<&ARewardTypeDividerOf::ShortageDistribution>("ShortageDistribution")
        .template Field<&ARewardTypeDividerOf::AbundanceDistribution>("AbundanceDistribution")
        .template Field<&ARewardTypeDividerOf::Steepness>("Steepness")
        .template Field<&ARewardTypeDividerOf::RandomPortion>("RandomPortion");
}
template <class T> RewardList ARewardTypeDividerOf<T>::DivideToInstances(const IRewardInstance::Ptr& originalRewardInstance, int slotCount,
                                                                         RewardList destList) {
    if (!Initialize(originalRewardInstance)) return destList;
    const int unitCount = GetAvailableAmount();
    if (unitCount <= 0) return destList;

    DestList = std::move(destList);
    if (DestList.empty()) DestList.resize(static_cast<std::size_t>(slotCount));
    if (unitCount > slotCount) {
        DistributeAbundance(unitCount, slotCount);
    } else if (unitCount < slotCount) {
        DistributeShortage(unitCount, slotCount);
    } else {
        for (int i = 0; i < slotCount; ++i) FillRewardInstance(i, 1);
    }
    return CleanupAndReturnResult();
}
template <class T> void ARewardTypeDividerOf<T>::DistributeAbundance(int unitCount, int slotCount) {
    switch (AbundanceDistribution) {
        case RewardDefinitionDivider::AbundanceDistribution::Linear:
            LinearDistribution(unitCount, slotCount, Steepness);
            return;
        case RewardDefinitionDivider::AbundanceDistribution::Random:
            RandomDistribution(unitCount, slotCount);
            return;
        case RewardDefinitionDivider::AbundanceDistribution::LinearWithRandom: {
            const float linearPortion = 1 - RandomPortion;
            const int linearUnitCount = std::max(slotCount, RoundHalfToEven(linearPortion * static_cast<float>(unitCount)));
            LinearDistribution(linearUnitCount, slotCount, Steepness);
            RandomDistribution(unitCount - linearUnitCount, slotCount);
            return;
        }
    }
    throw ArgumentRangeError("AbundanceDistribution", static_cast<int>(AbundanceDistribution));
}
template <class T> void ARewardTypeDividerOf<T>::DistributeAtEqualDistances(int unitCount, int slotCount) {
    // Place the units from the last slot to the first.
    const int lastSlot = slotCount - 1;
    const float distance = unitCount > 1 ? static_cast<float>(slotCount) / static_cast<float>(unitCount - 1) : 0;
    float distanceFromLastSlot = 0;
    for (int i = 0; i < unitCount; ++i) {
        const int slotIndex = lastSlot - static_cast<int>(distanceFromLastSlot);
        FillRewardInstance(std::clamp(slotIndex, 0, lastSlot), 1);
        distanceFromLastSlot += distance;
    }
}
template <class T> void ARewardTypeDividerOf<T>::DistributeShortage(int unitCount, int slotCount) {
    const auto addUnit = [this](int slotIndex) { FillRewardInstance(slotIndex, 1); };
    const int lastSlot = slotCount - 1;
    switch (ShortageDistribution) {
        case RewardDefinitionDivider::ShortageDistribution::Random:
            for (int i = 0; i < unitCount; ++i) addUnit(RandomHelper::GlobalRng().NextInt(0, slotCount));
            return;
        case RewardDefinitionDivider::ShortageDistribution::FlatRandom:
            for (const int slotIndex : RandomHelper::RandomSortedUniqueRangedArray(unitCount, 0, slotCount)) addUnit(slotIndex);
            return;
        case RewardDefinitionDivider::ShortageDistribution::FillFromLeft:
            for (int i = 0; i < unitCount; ++i) addUnit(i);
            return;
        case RewardDefinitionDivider::ShortageDistribution::FillFromRight:
            for (int i = 0; i < unitCount; ++i) addUnit(lastSlot - i);
            return;
        case RewardDefinitionDivider::ShortageDistribution::Equidistant:
            DistributeAtEqualDistances(unitCount, slotCount);
            return;
    }
    throw ArgumentRangeError("ShortageDistribution", static_cast<int>(ShortageDistribution));
}
// The amounts change linearly from slot to slot. The last slot gets about `steepness` times as much as the first slot. Every slot gets at
// least one unit.
template <class T> void ARewardTypeDividerOf<T>::LinearDistribution(int unitCount, int slotCount, float steepness) {
    const int lastSlot = slotCount - 1;
    const float averageAmount = static_cast<float>(unitCount) / static_cast<float>(slotCount);
    const float firstAmount = averageAmount * 2 / (steepness + 1);
    int remainingUnits = unitCount;
    for (int i = 0; i < lastSlot; ++i) {
        const float ratioToFirstAmount = 1 + (steepness - 1) * static_cast<float>(i) / static_cast<float>(lastSlot);
        const int linearAmount = std::max(1, RoundHalfToEven(firstAmount * ratioToFirstAmount));
        const int unitsForFollowingSlots = lastSlot - i;
        const int amount = std::min(linearAmount, remainingUnits - unitsForFollowingSlots);
        FillRewardInstance(i, amount);
        remainingUnits -= amount;
    }
    FillRewardInstance(lastSlot, remainingUnits);
}
template <class T> void ARewardTypeDividerOf<T>::RandomDistribution(int unitCount, int slotCount) {
    int slotIndex = 0;
    for (const int amount : RandomHelper::RandomValueDistribution(unitCount, slotCount)) {
        FillRewardInstance(slotIndex, amount);
        ++slotIndex;
    }
}
template <class T> void ARewardTypeDividerOf<T>::AddRewardAtIndex(int index, IRewardInstance::Ptr rewardInstance) {
    RewardList& slots = DestList;
    IRewardInstance::Ptr& slot = slots.at(static_cast<std::size_t>(index));
    if (!slot)
        slot = std::move(rewardInstance);
    else if (auto* multiReward = dynamic_cast<MultiRewardInstance*>(slot.get()))
        multiReward->AddReward(std::move(rewardInstance));
    else
        slot = std::make_shared<MultiRewardInstance>(std::vector{slot, std::move(rewardInstance)});
}
template class ARewardTypeDividerOf<CurrencyIntRewardInstance>;

void SingleIntCurrencyDivider::Describe(TypeBuilder<SingleIntCurrencyDivider>& type) {
    type.Base<ARewardTypeDividerOf>()
        .Field<&SingleIntCurrencyDivider::FilterMode>("FilterMode")
        .Field<&SingleIntCurrencyDivider::Currencies>("Currencies");
}
bool SingleIntCurrencyDivider::ShouldApply(const Ref<CurrencyRewards::ABaseCurrencyDefinition>& currency) const {
    if (FilterMode == CurrencyFilterMode::NoFilter) return true;
    const bool isListed = std::find(Currencies.begin(), Currencies.end(), currency) != Currencies.end();
    return isListed == (FilterMode == CurrencyFilterMode::Whitelist);
}
bool SingleIntCurrencyDivider::Initialize(const IRewardInstance::Ptr& originalRewardInstance) {
    _currencyIntRewardInstance = std::dynamic_pointer_cast<CurrencyIntRewardInstance>(originalRewardInstance);
    return _currencyIntRewardInstance && ShouldApply(_currencyIntRewardInstance->CurrencyDefinition());
}
void SingleIntCurrencyDivider::FillRewardInstance(int index, int amount) {
    AddRewardAtIndex(index, std::make_shared<CurrencyIntRewardInstance>(_currencyIntRewardInstance->CurrencyDefinition(), amount));
}
RewardList SingleIntCurrencyDivider::RewardsInSlot(int index) const {
    const RewardList& slots = DestList;
    const IRewardInstance::Ptr& reward = slots.at(static_cast<std::size_t>(index));
    if (!reward) return {};
    auto* multiReward = dynamic_cast<MultiRewardInstance*>(reward.get());
    return multiReward ? multiReward->Rewards() : RewardList{reward};
}
void SingleIntCurrencyDivider::AddRewardAtIndex(int index, IRewardInstance::Ptr rewardInstance) {
    const auto& addedReward = dynamic_cast<const CurrencyIntRewardInstance&>(*rewardInstance);

    // If the slot already contains the same currency, increase its amount.
    for (const IRewardInstance::Ptr& existingReward : RewardsInSlot(index)) {
        auto* currencyReward = dynamic_cast<CurrencyIntRewardInstance*>(existingReward.get());
        const bool isMerged = currencyReward && CurrencyRewardsExtensionMethods::TrySumUp(*currencyReward, addedReward);
        if (isMerged) return;
    }

    ARewardTypeDividerOf::AddRewardAtIndex(index, std::move(rewardInstance));
}
RewardList SingleIntCurrencyDivider::CleanupAndReturnResult() {
    _currencyIntRewardInstance = nullptr;
    return ARewardTypeDividerOf::CleanupAndReturnResult();
}

void IntCurrencyDivider::Describe(TypeBuilder<IntCurrencyDivider>& type) {
    type.Base<ARewardTypeDivider>().Field<&IntCurrencyDivider::SingleIntCurrencyDivider>("SingleIntCurrencyDivider");
}
RewardList IntCurrencyDivider::DivideToInstances(const IRewardInstance::Ptr& originalRewardInstance, int slotCount, RewardList destList) {
    const bool markAsClaimed = true;
    const auto currencyRewards = CurrencyRewardsExtensionMethods::ExtractAndSumUpCurrencyInstances(originalRewardInstance, markAsClaimed);
    for (const auto& currencyReward : currencyRewards)
        destList = SingleIntCurrencyDivider->DivideToInstances(currencyReward, slotCount, std::move(destList));
    return destList;
}

}  // namespace Orvik::Rewards::RewardDefinitionDivider
