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
    float total = 0;
    for (const RewardWithWeight& entry : _RewardsWithWeights)
        if (entry._Reward) total += entry._Weight;
    const float drawn = RandomHelper::GlobalRng().NextFloat(0, total);
    float cumulativeWeight = 0;
    for (const RewardWithWeight& entry : _RewardsWithWeights) {
        if (!entry._Reward) continue;
        cumulativeWeight += entry._Weight;
        if (cumulativeWeight >= drawn) return entry._Reward->TryCreateReward();
    }
    return nullptr;
}

void WaterfallRewardDefinition::Describe(TypeBuilder<WaterfallRewardDefinition>& type) {
    type.Base<AGameRewardDefinition>().Field<&WaterfallRewardDefinition::_Waterfall>("_Waterfall");
}
IRewardInstance::Ptr WaterfallRewardDefinition::TryCreateReward() {
    for (const auto& definition : _Waterfall)
        if (IRewardInstance::Ptr reward = definition ? definition->TryCreateReward() : nullptr) return reward;
    return nullptr;
}

void RandomWeaponRewardDefinition::Describe(TypeBuilder<RandomWeaponRewardDefinition>& type) {
    type.Base<AGameRewardDefinition>().Field<&RandomWeaponRewardDefinition::_AllowedCategories>("_AllowedCategories");
}
IRewardInstance::Ptr RandomWeaponRewardDefinition::TryCreateReward() {
    using namespace Items::Weapons;
    std::vector<WeaponItem*> candidates = Items::_Common::ItemsCache<WeaponItem>::GetAllItems();
    const auto isAllowed = [&](const Ref<WeaponCategory>& category) {
        return _AllowedCategories.empty() || std::ranges::find(_AllowedCategories, category) != _AllowedCategories.end();
    };
    std::erase_if(candidates, [&](const WeaponItem* weapon) { return weapon->IsOwned() || !isAllowed(weapon->Definition().Category()); });
    const WeaponItem* picked = RandomHelper::RandomItem(candidates);
    return picked ? std::make_shared<WeaponRewardInstance>(&picked->Definition()) : nullptr;
}

}  // namespace Kelmar::Rewards
