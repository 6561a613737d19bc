#pragma once
#include <memory>

#include "engine/content/DataAsset.h"
#include "framework/rewards/currency/CurrencyRewards.h"

namespace Kelmar::Definitions::World {
class LevelType;
}
namespace Kelmar::Rewards {

class LevelRewardsManager : public Engine::DataAsset {  // settings asset: the rewards for winning a level
public:
    using CurrencyIntRewardDefinition = Orvik::Rewards::CurrencyRewards::CurrencyIntRewardDefinition;
    static void Describe(Engine::TypeBuilder<LevelRewardsManager>& type);
    std::shared_ptr<CurrencyIntRewardDefinition> GetLevelReward(const Definitions::World::LevelType* levelType, int numEnemiesKilled) const;

private:
    Engine::Ref<Orvik::CurrencySystem::Definitions::ABaseCurrencyDefinition> _RewardCurrency;
    int _RewardPerEnemyKilled = 10, _BossFightReward = 125;
    std::shared_ptr<CurrencyIntRewardDefinition> _SecretLevelReward;
};

}  // namespace Kelmar::Rewards
