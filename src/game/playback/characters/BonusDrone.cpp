#include "game/playback/characters/BonusDrone.h"

#include "engine/core/TypeBuilder.h"
#include "engine/scene/Transform.h"
#include "framework/currency/definitions/CurrencyDefinitions.h"
#include "game/flow/levels/RuntimeLevelInstance.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/playback/effects/LevelFx.h"

using namespace Engine;

namespace Kelmar {

void BonusDrone::Describe(TypeBuilder<BonusDrone>& type) {
    type.Base<BaseNonPlayerCharacterController>().Field<&BonusDrone::_Reward>("_Reward");
}

void BonusDrone::OnProjectileHit(const ProjectileHitInfo& hitInfo, bool& usesPierce, bool& stopsProjectile) {
    // Only the hit that kills the drone gives the reward. A sleeping drone survives hits.
    const bool isKilled = IsAlive() && _isAwake;
    if (isKilled) {
        if (LevelFx* fx = LevelFx::Instance()) fx->SpawnBonusRewardParticle(GetTransform().Position(), *_Reward.CurrencyDefinition());
        CollectReward();
    }
    BaseNonPlayerCharacterController::OnProjectileHit(hitInfo, usesPierce, stopsProjectile);
}
void BonusDrone::CollectReward() {
    auto* level = GameplayManager() ? GameplayManager()->CurrentLevelInstance() : nullptr;
    if (level) level->CollectCurrency(_Reward);
}

}  // namespace Kelmar
