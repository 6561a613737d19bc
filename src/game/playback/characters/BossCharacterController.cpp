#include "game/playback/characters/BossCharacterController.h"

#include <algorithm>

#include "engine/core/Time.h"
#include "engine/motion/Animator.h"
#include "framework/data/RandomHelper.h"
#include "game/flow/levels/LevelSectionProvider.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/flow/states/GameState.h"
#include "game/items/kinds/OutfitDefinition.h"
#include "game/items/kinds/WeaponDefinition.h"
#include "game/items/visuals/OutfitDisplay.h"

using namespace Engine;
using Kelmar::Items::Outfits::OutfitItem;

namespace Kelmar {

void BossCharacterController::Describe(TypeBuilder<BossCharacterController>& type) {
    type.Base<EnemyCharacterController>()
        .Field<&BossCharacterController::startingHP>("startingHP")
        .Field<&BossCharacterController::_OutfitDisplay>("_OutfitDisplay")
        .Field<&BossCharacterController::animator>("animator");
}
void BossCharacterController::OnStart() {
    _currentHP = startingHP;
    if (GameplayManager()) GameplayManager()->SignalBossSpawned.Dispatch(*this);
    _outfit = SelectOutfit();
    if (!_OutfitDisplay || !_outfit) return;

    _OutfitDisplay->LinkItem(_outfit.Get());
    // The boss wears the original colours of the outfit, not the custom colours that the player may have chosen.
    _OutfitDisplay->ApplyOutfitColors(_outfit->Definition(), nullptr);
}

OutfitItem* BossCharacterController::SelectOutfit() {
    std::vector<OutfitItem*> bossOutfits = Items::_Common::ItemsCache<OutfitItem>::GetAllItems();
    std::erase_if(bossOutfits, [](const OutfitItem* outfit) { return !outfit->IsBoss(); });

    // Choose the next boss that the player has not beaten. Bosses with a lower priority value come first.
    OutfitItem* nextOutfit = nullptr;
    for (OutfitItem* outfit : bossOutfits) {
        if (outfit->BossBeaten()) continue;
        if (!nextOutfit || outfit->BossPriority() < nextOutfit->BossPriority()) nextOutfit = outfit;
    }
    if (nextOutfit) return nextOutfit;

    // All bosses have been beaten, so choose a random one.
    return Orvik::Utils::RandomHelper::RandomItem(bossOutfits, &Definitions::World::LevelSectionProvider::LevelGenerationRNG());
}

void BossCharacterController::SetCurrentHP(int hp) {
    _currentHP = hp;
    SignalHPChanged.Dispatch();
}
bool BossCharacterController::ApplyDamage(const ProjectileHitInfo& hitInfo, bool /*isHeadshot*/) {
    SetCurrentHP(std::max(0, _currentHP - hitInfo.OriginWeapon->Damage()));
    if (_currentHP > 0) {
        StartRoutine(Flinch());
        return false;
    }
    Die();
    return true;
}
// Explosions and falling objects call Die() directly. They kill the boss even if he still has hit points.
void BossCharacterController::Die() {
    const bool wasAlive = IsAlive();
    if (_currentHP >= 1) SetCurrentHP(0);
    const bool isLevelFailed = Gameplay::GameState::Current() == &Gameplay::GameState::Failed();
    if (_outfit && !isLevelFailed) _outfit->SetBossBeaten(true);
    EnemyCharacterController::Die();
    if (wasAlive && GameplayManager()) GameplayManager()->SignalBossDied.Dispatch(*this);
}
void BossCharacterController::FinishedDying() {
    if (GameplayManager()) GameplayManager()->SignalBossFinished.Dispatch(*this);
}

Routine BossCharacterController::Flinch() {
    constexpr float DurationSeconds = 0.5f;  // in real time
    const int layerIndex = animator->LayerIndex("Flinch");
    for (float progress = 0; progress < 1; progress += Time::UnscaledDelta() / DurationSeconds) {
        animator->SetLayerWeight(layerIndex, 1 - progress);
        co_await NextFrame{};
    }
    animator->SetLayerWeight(layerIndex, 0);
}

}  // namespace Kelmar
