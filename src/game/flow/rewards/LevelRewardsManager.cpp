#include "game/flow/rewards/LevelRewardsManager.h"

#include "game/flow/LevelTypes.h"

using namespace Kelmar::Definitions::World;

namespace Kelmar::Rewards {

void LevelRewardsManager::Describe(Engine::TypeBuilder<LevelRewardsManager>& type) {
    type.Base<DataAsset>()
        .Field<&LevelRewardsManager::_RewardCurrency>("_RewardCurrency")
        .Field<&LevelRewardsManager::_RewardPerEnemyKilled>("_RewardPerEnemyKilled")
        .Field<&LevelRewardsManager::_BossFightReward>("_BossFightReward")
        .Field<&LevelRewardsManager::_SecretLevelReward>("_SecretLevelReward");
}
std::shared_ptr<LevelRewardsManager::CurrencyIntRewardDefinition> LevelRewardsManager::GetLevelReward(const LevelType* levelType,
                                                                                                      int numEnemiesKilled) const {
    if (levelType && levelType->IsSecret()) return _SecretLevelReward;
    const bool isBossFight = levelType && levelType->IsBossFight();
    const int amount = isBossFight ? _BossFightReward : numEnemiesKilled * _RewardPerEnemyKilled;
    return std::make_shared<CurrencyIntRewardDefinition>(_RewardCurrency, amount);
}

}  // namespace Kelmar::Rewards
