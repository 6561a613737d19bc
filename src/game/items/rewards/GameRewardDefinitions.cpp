#include "game/items/rewards/GameRewardDefinitions.h"

#include <algorithm>

#include "framework/data/RandomHelper.h"
#include "game/items/kinds/WeaponItem.h"

using namespace Engine;
using Orvik::Utils::RandomHelper;

namespace Kelmar::Rewards {

IRewardInstance::Ptr AGameRewardDefinition::CreateReward(bool /*noConditionalCheck*/) {
    IRewardInstance::Ptr reward = TryCreateReward();
    return reward ? reward : std::make_shared<Orvik::Rewards::EmptyRewardInstance>();
}

void WeightedRandomReward::RewardWithWeight::Describe(TypeBuilder<RewardWithWeight>& type) {
    type.Field<&RewardWithWeight::_Reward>("_Reward").Field<&RewardWithWeight::_Weight>("_Weight");
}
void WeightedRandomReward::Describe(TypeBuilder<WeightedRandomReward>& type) {
    type.Base<AGameRewardDefinition>().Field<&WeightedRandomReward::_RewardsWithWeights>("_RewardsWithWeights");
}
IRewardInstance::Ptr WeightedRandomReward::TryCreateReward() {
    float totalWeight = 0;
    for (const RewardWithWeight& entry : _RewardsWithWeights)
        if (entry._Reward) totalWeight += entry._Weight;

    // Choose the first reward at which the sum of the weights reaches a random threshold.
    const float threshold = RandomHelper::GlobalRng().NextFloat(0, totalWeight);
    float cumulativeWeight = 0;
    for (const RewardWithWeight& entry : _RewardsWithWeights) {
        if (!entry._Reward) continue;
        cumulativeWeight += entry._Weight;
        if (cumulativeWeight >= threshold) return entry._Reward->TryCreateReward();
    }
    return nullptr;
}

void WaterfallRewardDefinition::Describe(TypeBuilder<WaterfallRewardDefinition>& type) {
    type.Base<AGameRewardDefinition>().Field<&WaterfallRewardDefinition::_Waterfall>("_Waterfall");
}
IRewardInstance::Ptr WaterfallRewardDefinition::TryCreateReward() {
    for (const IRewardDefinition::Ptr& definition : _Waterfall) {
        IRewardInstance::Ptr reward = definition ? definition->TryCreateReward() : nullptr;
        if (reward) return reward;
    }
    return nullptr;
}

void RandomWeaponRewardDefinition::Describe(TypeBuilder<RandomWeaponRewardDefinition>& type) {
    type.Base<AGameRewardDefinition>().Field<&RandomWeaponRewardDefinition::_AllowedCategories>("_AllowedCategories");
}
IRewardInstance::Ptr RandomWeaponRewardDefinition::TryCreateReward() {
    using namespace Items::Weapons;
    const auto isAllowed = [this](const Ref<WeaponCategory>& category) {
        return _AllowedCategories.empty() || std::ranges::count(_AllowedCategories, category) > 0;
    };

    std::vector<WeaponItem*> candidates;
    for (WeaponItem* weapon : Items::_Common::ItemsCache<WeaponItem>::GetAllItems())
        if (!weapon->IsOwned() && isAllowed(weapon->Definition().Category())) candidates.push_back(weapon);

    const WeaponItem* weapon = RandomHelper::RandomItem(candidates);
    return weapon ? std::make_shared<WeaponRewardInstance>(&weapon->Definition()) : nullptr;
}

}  // namespace Kelmar::Rewards
