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
class WeightedRandomReward : public AGameRewardDefinition {  // draws one of its rewards by weight; null if that one cannot be created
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
class WaterfallRewardDefinition : public AGameRewardDefinition {  // the first of its rewards that can be created
public:
    static void Describe(Engine::TypeBuilder<WaterfallRewardDefinition>& type);
    IRewardInstance::Ptr TryCreateReward() override;

private:
    std::vector<IRewardDefinition::Ptr> _Waterfall;
};
class RandomWeaponRewardDefinition : public AGameRewardDefinition {  // a weapon that the player does not own
public:
    static void Describe(Engine::TypeBuilder<RandomWeaponRewardDefinition>& type);
    IRewardInstance::Ptr TryCreateReward() override;

private:
    std::vector<Engine::Ref<Items::Weapons::WeaponCategory>> _AllowedCategories;  // empty: all categories
};

}  // namespace Kelmar::Rewards
