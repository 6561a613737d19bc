#include "tests/support/ShootingBot.h"

#include <algorithm>

#include "engine/physics/BoxCollider.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/AGame.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/flow/time/TimeScaleManager.h"
#include "game/playback/aim/AimLaser.h"
#include "game/playback/characters/EnemyCharacterController.h"
#include "game/playback/characters/Hitbox.h"
#include "game/playback/characters/HostageCharacterController.h"
#include "game/playback/hero/HeroCharacterController.h"
#include "game/playback/props/IndirectKillProps.h"
#include "game/playback/weapons/WeaponController.h"

using namespace Engine;
using namespace Kelmar;
using Kelmar::Entities::Props::AIndirectKillPropController;

// Returns whether the owner of a hitbox is a prop that would kill an enemy if it was hit.
static bool IsDeadlyProp(const Component* owner) {
    const auto* prop = Cast<AIndirectKillPropController>(owner);
    if (!prop || prop->IsUsed()) return false;
    std::vector<Ref<EnemyCharacterController>> enemies;
    prop->GetTargetEnemies(enemies);
    return std::ranges::any_of(enemies, [](const auto& enemy) { return enemy->IsAwake() && !enemy->IsMarkedForDeath(); });
}

static bool IsAlreadyDefeated(const BaseNonPlayerCharacterController& character) {
    return character.IsBoss() ? !character.IsAlive() : character.IsMarkedForDeath();  // a boss needs several hits
}

bool ShootingBot::ShouldFire(const Characters::Hero::HeroCharacterController& hero) {
    constexpr float MinLaserOpacity = 0.5f;
    if (hero.AimLaser().CurrentOpacity() < MinLaserOpacity) return false;

    // Fires if the first undefeated character in the line of fire is no hostage, or if a deadly prop is in front of this character.
    for (const RaycastHit& hit : hero.AimLaser().CurrentCast()) {
        const Hitbox* hitbox = hit.Collider ? hit.Collider->Get<Hitbox>() : nullptr;
        if (!hitbox) continue;
        const Ref<Component> owner = hitbox->Owner();
        if (IsDeadlyProp(owner.Get())) return true;

        const auto* character = Cast<BaseNonPlayerCharacterController>(owner.Get());
        if (!character || !character->IsAwake() || IsAlreadyDefeated(*character)) continue;
        const bool isHostage = Cast<HostageCharacterController>(character);
        return !isHostage;
    }
    return false;
}

void ShootingBot::AfterFrame() {
    const auto* manager = Orvik::Core::AGame::Service<Gameplay::GameplayManager>();
    const auto* hero = manager ? manager->Hero() : nullptr;
    const bool isPaused = Kelmar::Entities::TimeScale::TimeScaleManager::Instance()->IsPaused();  // in a pause, players cannot shoot
    if (hero && !isPaused) AfterFrame(*hero);
}

void ShootingBot::AfterFrame(const Characters::Hero::HeroCharacterController& hero) {
    constexpr int MinFramesBetweenShots = 10;
    ++_framesSinceShot;
    if (_framesSinceShot < MinFramesBetweenShots) return;

    const bool isShotPlanned = _framesUntilShot > 0;
    if (isShotPlanned) {
        --_framesUntilShot;
    } else {
        if (!ShouldFire(hero)) return;
        _framesUntilShot = _reactionFrames;
    }
    if (_framesUntilShot > 0) return;

    hero.WeaponController->ShootBurstIfReady();
    _framesSinceShot = 0;
    ++_shotCount;
}
