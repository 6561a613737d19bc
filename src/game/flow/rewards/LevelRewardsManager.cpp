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
    const bool isBoss = levelType && levelType->IsBossFight();
    return std::make_shared<CurrencyIntRewardDefinition>(_RewardCurrency,
                                                         isBoss ? _BossFightReward : numEnemiesKilled * _RewardPerEnemyKilled);
}

}  // namespace Kelmar::Rewards
