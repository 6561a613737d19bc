#pragma once
#include "framework/rewards/model/RewardDefinitions.h"

namespace Kelmar::Items::Weapons {
class WeaponCategory;
}

// Rewards that the game's vendors and wheels fall back on.
namespace Kelmar::Rewards {
using Orvik::Rewards::IRewardDefinition;
using Orvik::Rewards::IRewardInstance;

class AGameRewardDefinition : public virtual IRewardDefinition {
public:
    static void Describe(Engine::TypeBuilder<AGameRewardDefinition>& type) { type.Base<IRewardDefinition>(); }
    IRewardInstance::Ptr CreateReward(bool noConditionalCheck) override;
};
class WeightedRandomReward : public AGameRewardDefinition {  // one draw: nothing when what it picks has no luck
public:
    struct RewardWithWeight {
        static void Describe(Engine::TypeBuilder<RewardWithWeight>& type);
        IRewardDefinition::Ptr _Reward;
        float _Weight = 1;
    };
    static void Describe(Engine::TypeBuilder<WeightedRandomReward>& type);
    IRewardInstance::Ptr TryCreateReward() override;

private:
    std::vector<RewardWithWeight> _RewardsWithWeights;
};
class WaterfallRewardDefinition : public AGameRewardDefinition {  // the first that can
public:
    static void Describe(Engine::TypeBuilder<WaterfallRewardDefinition>& type);
    IRewardInstance::Ptr TryCreateReward() override;

private:
    std::vector<IRewardDefinition::Ptr> _Waterfall;
};
class RandomWeaponRewardDefinition : public AGameRewardDefinition {  // one that the player has not
public:
    static void Describe(Engine::TypeBuilder<RandomWeaponRewardDefinition>& type);
    IRewardInstance::Ptr TryCreateReward() override;

private:
    std::vector<Engine::Ref<Items::Weapons::WeaponCategory>> _AllowedCategories;  // none: all
};

}  // namespace Kelmar::Rewards
