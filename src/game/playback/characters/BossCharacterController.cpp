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
    _OutfitDisplay->ApplyOutfitColors(_outfit->Definition(), nullptr);  // without the colours that the player has chosen for this outfit
}

OutfitItem* BossCharacterController::SelectOutfit() {
    std::vector<OutfitItem*> outfits = Items::_Common::ItemsCache<OutfitItem>::GetAllItems();
    std::erase_if(outfits, [](const OutfitItem* outfit) { return !outfit->IsBoss(); });
    OutfitItem* next = nullptr;
    for (OutfitItem* outfit : outfits)
        if (!outfit->BossBeaten() && (!next || outfit->BossPriority() < next->BossPriority())) next = outfit;
    if (next) return next;
    // When all are beaten, the level's random numbers decide, so that every attempt at the level meets the same boss.
    return Orvik::Utils::RandomHelper::RandomItem(outfits, &Definitions::World::LevelSectionProvider::LevelGenerationRNG());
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
void BossCharacterController::Die() {  // explosions and falling objects kill him whatever his hit points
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
    constexpr float Duration = 0.5f;  // in real time
    const int layer = animator->LayerIndex("Flinch");
    for (float t = 0; t < 1; t += Time::UnscaledDelta() / Duration) {
        animator->SetLayerWeight(layer, 1 - t);
        co_await NextFrame{};
    }
    animator->SetLayerWeight(layer, 0);
}

}  // namespace Kelmar
