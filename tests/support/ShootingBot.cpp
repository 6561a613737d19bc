#include "tests/support/ShootingBot.h"

#include <algorithm>

#include "engine/physics/BoxCollider.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/AGame.h"
#include "game/flow/manager/GameplayManager.h"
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

static bool WouldHelp(const AIndirectKillPropController& prop) {
    std::vector<Ref<EnemyCharacterController>> enemies;
    if (!prop.IsUsed()) prop.GetTargetEnemies(enemies);
    return std::any_of(enemies.begin(), enemies.end(), [](const auto& each) { return each->IsAwake() && !each->IsMarkedForDeath(); });
}

bool ShootingBot::ShouldFire(const Characters::Hero::HeroCharacterController& hero) {
    if (hero.AimLaser().CurrentOpacity() < 0.5f) return false;
    for (const RaycastHit& hit : hero.AimLaser().CurrentCast()) {
        const Hitbox* hitbox = hit.Collider ? hit.Collider->Get<Hitbox>() : nullptr;
        const Ref<Component> owner = hitbox ? hitbox->Owner() : Ref<Component>();
        if (const auto* prop = Cast<AIndirectKillPropController>(owner.Get()); prop && WouldHelp(*prop)) return true;
        const auto* target = Cast<BaseNonPlayerCharacterController>(owner.Get());
        if (!target || !target->IsAwake() || (target->IsBoss() ? !target->IsAlive() : target->IsMarkedForDeath())) continue;
        return !Cast<HostageCharacterController>(target);
    }
    return false;
}
void ShootingBot::AfterFrame() {
    const auto* manager = Orvik::Core::AGame::Service<Gameplay::GameplayManager>();
    if (const auto* hero = manager ? manager->Hero() : nullptr) AfterFrame(*hero);
}
void ShootingBot::AfterFrame(const Characters::Hero::HeroCharacterController& hero) {
    if (++_framesSinceTap < 10) return;
    if (_framesUntilTap == 0 && ShouldFire(hero)) _framesUntilTap = 1 + _reactionFrames;
    if (_framesUntilTap == 0 || --_framesUntilTap > 0) return;
    hero.WeaponController->ShootBurstIfReady();
    _framesSinceTap = 0;
    ++_shotCount;
}
