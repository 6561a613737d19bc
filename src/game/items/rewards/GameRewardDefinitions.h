#pragma once
#include "framework/rewards/model/RewardDefinitions.h"

namespace Kelmar::Items::Weapons {
class WeaponCategory;
}

// Reward definitions that choose between several rewards.
namespace Kelmar::Rewards {
using Orvik::Rewards::IRewardDefinition;
using Orvik::Rewards::IRewardInstance;

class AGameRewardDefinition : public virtual IRewardDefinition {
public:
    static void Describe(Engine::TypeBuilder<AGameRewardDefinition>& type) { type.Base<IRewardDefinition>(); }
    IRewardInstance::Ptr CreateReward(bool noConditionalCheck) override;
};
// Chooses one of its rewards at random, in proportion to their weights. Gives nothing if the chosen reward cannot be created.
class WeightedRandomReward : public AGameRewardDefinition {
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
class WaterfallRewardDefinition : public AGameRewardDefinition {  // creates the first reward of its list that can be created
public:
    static void Describe(Engine::TypeBuilder<WaterfallRewardDefinition>& type);
    IRewardInstance::Ptr TryCreateReward() override;

private:
    std::vector<IRewardDefinition::Ptr> _Waterfall;
};
class RandomWeaponRewardDefinition : public AGameRewardDefinition {  // a random weapon that the player does not own yet
public:
    static void Describe(Engine::TypeBuilder<RandomWeaponRewardDefinition>& type);
    IRewardInstance::Ptr TryCreateReward() override;

private:
    std::vector<Engine::Ref<Items::Weapons::WeaponCategory>> _AllowedCategories;  // if empty, all categories are allowed
};

}  // namespace Kelmar::Rewards
