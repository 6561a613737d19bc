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

static int Round(float value) { return static_cast<int>(std::nearbyint(value)); }  // exact halves to the even neighbour

void RewardDivider::Describe(TypeBuilder<RewardDivider>& type) {
    type.Base<DataAsset>().Field<&RewardDivider::SingleTypeDividers>("SingleTypeDividers");
}
RewardList RewardDivider::DivideToInstances(IRewardDefinition& originalRewardDefinition, int count, RewardList destList) {
    const IRewardInstance::Ptr reward = originalRewardDefinition.TryCreateReward();
    return reward ? DivideToInstances(reward, count, std::move(destList)) : destList;
}
RewardList RewardDivider::DivideToInstances(const IRewardInstance::Ptr& originalRewardInstance, int count, RewardList destList) {
    for (const auto& divider : SingleTypeDividers)
        destList = divider->DivideToInstances(originalRewardInstance, count, std::move(destList));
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
template <class T>
RewardList ARewardTypeDividerOf<T>::DivideToInstances(const IRewardInstance::Ptr& originalRewardInstance, int count, RewardList destList) {
    if (!Initialize(originalRewardInstance)) return destList;
    const int available = GetAvailableAmount();
    if (available <= 0) return destList;
    DestList = std::move(destList);
    if (DestList.empty()) DestList.resize(static_cast<std::size_t>(count));
    if (count < available)
        DistributeAbundance(available, count);
    else if (available < count)
        DistributeShortage(available, count);
    else
        for (int i = 0; i < count; ++i) FillRewardInstance(i, 1);
    return CleanupAndReturnResult();
}
template <class T> void ARewardTypeDividerOf<T>::DistributeAbundance(int available, int count) {
    switch (AbundanceDistribution) {
        case RewardDefinitionDivider::AbundanceDistribution::Linear:
            return LinearDistribution(available, count, Steepness);
        case RewardDefinitionDivider::AbundanceDistribution::Random:
            return RandomDistribution(available, count);
        case RewardDefinitionDivider::AbundanceDistribution::LinearWithRandom: {
            const int linearAmount = std::max(count, Round((1 - RandomPortion) * static_cast<float>(available)));
            LinearDistribution(linearAmount, count, Steepness);
            return RandomDistribution(available - linearAmount, count);
        }
    }
    throw ArgumentRangeError("AbundanceDistribution", static_cast<int>(AbundanceDistribution));
}
template <class T> void ARewardTypeDividerOf<T>::DistributeShortage(int available, int count) {
    switch (ShortageDistribution) {
        case RewardDefinitionDivider::ShortageDistribution::Random:
            for (int i = 0; i < available; ++i) FillRewardInstance(Utils::RandomHelper::GlobalRng().NextInt(0, count), 1);
            return;
        case RewardDefinitionDivider::ShortageDistribution::FlatRandom:
            for (const int index : RandomHelper::RandomSortedUniqueRangedArray(available, 0, count)) FillRewardInstance(index, 1);
            return;
        case RewardDefinitionDivider::ShortageDistribution::FillFromLeft:
            for (int i = 0; i < available; ++i) FillRewardInstance(i, 1);
            return;
        case RewardDefinitionDivider::ShortageDistribution::FillFromRight:
            for (int i = 0; i < available; ++i) FillRewardInstance(count - 1 - i, 1);
            return;
        case RewardDefinitionDivider::ShortageDistribution::Equidistant: {
            const float step = available > 1 ? static_cast<float>(count) / static_cast<float>(available - 1) : 0;
            float position = 0;
            for (int i = 0; i < available; ++i, position += step)
                FillRewardInstance(std::clamp(count - 1 - static_cast<int>(position), 0, count - 1), 1);
            return;
        }
    }
    throw ArgumentRangeError("ShortageDistribution", static_cast<int>(ShortageDistribution));
}
template <class T> void ARewardTypeDividerOf<T>::LinearDistribution(int availableAmount, int bucketCount, float steepness) {
    const float average = static_cast<float>(availableAmount) / static_cast<float>(bucketCount);
    int remaining = availableAmount;
    for (int i = 0; i < bucketCount - 1; ++i) {
        const float ramp = 1 + (steepness - 1) * static_cast<float>(i) / static_cast<float>(bucketCount - 1);
        const int reserved = bucketCount - 1 - i;  // one unit for each of the following slots
        const int amount = std::min(std::max(1, Round(average * 2 / (steepness + 1) * ramp)), remaining - reserved);
        FillRewardInstance(i, amount);
        remaining -= amount;
    }
    FillRewardInstance(bucketCount - 1, remaining);
}
template <class T> void ARewardTypeDividerOf<T>::RandomDistribution(int availableAmount, int bucketCount) {
    int index = 0;
    for (const int amount : RandomHelper::RandomValueDistribution(availableAmount, bucketCount)) FillRewardInstance(index++, amount);
}
template <class T> void ARewardTypeDividerOf<T>::AddRewardAtIndex(int index, IRewardInstance::Ptr rewardInstance) {
    IRewardInstance::Ptr& slot = DestList.at(static_cast<std::size_t>(index));
    if (!slot)
        slot = std::move(rewardInstance);
    else if (auto* multi = dynamic_cast<MultiRewardInstance*>(slot.get()))
        multi->AddReward(std::move(rewardInstance));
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
void SingleIntCurrencyDivider::AddRewardAtIndex(int index, IRewardInstance::Ptr rewardInstance) {
    const auto& money = dynamic_cast<const CurrencyIntRewardInstance&>(*rewardInstance);
    const IRewardInstance::Ptr& slot = DestList.at(static_cast<std::size_t>(index));
    auto* multi = dynamic_cast<MultiRewardInstance*>(slot.get());
    for (const IRewardInstance::Ptr& existing : multi ? multi->Rewards() : RewardList{slot}) {
        auto* same = dynamic_cast<CurrencyIntRewardInstance*>(existing.get());
        if (same && same->CurrencyDefinition() == money.CurrencyDefinition())
            return same->SetCurrencyAmount(*same->CurrencyAmount()->Add(*money.CurrencyAmount()));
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
RewardList IntCurrencyDivider::DivideToInstances(const IRewardInstance::Ptr& originalRewardInstance, int count, RewardList destList) {
    const bool markAsClaimed = true;
    for (const auto& money : CurrencyRewardsExtensionMethods::ExtractAndSumUpCurrencyInstances(originalRewardInstance, markAsClaimed))
        destList = SingleIntCurrencyDivider->DivideToInstances(money, count, std::move(destList));
    return destList;
}

}  // namespace Orvik::Rewards::RewardDefinitionDivider
