#include "game/playback/weapons/WeaponController.h"

#include <algorithm>

#include "engine/core/Math.h"
#include "engine/core/ProcessState.h"
#include "engine/core/Routine.h"
#include "engine/core/Time.h"
#include "engine/physics/BoxCollider.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "framework/core/game/KelmarGame.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/items/kinds/WeaponItem.h"
#include "game/items/visuals/WeaponDisplay.h"
#include "game/playback/aim/AimInterfaces.h"
#include "game/playback/aim/AimLaser.h"
#include "game/playback/characters/Hitbox.h"
#include "game/playback/effects/LevelFx.h"
#include "game/playback/hero/HeroAnimFx.h"
#include "game/playback/hero/HeroAnimator.h"
#include "game/playback/hero/HeroCharacterController.h"
#include "game/playback/waypoints/Waypoint.h"
#include "game/playback/weapons/ProjectileController.h"
#include "game/playback/weapons/ProjectilePools.h"
#include "services/mobile/game/Vibrations.h"

using namespace Engine;
using Kelmar::Gameplay::GameplayManager;
using Orvik::Core::AGame;

namespace Kelmar::Items::Weapons::Runtime {

void WeaponController::Describe(TypeBuilder<WeaponController>& type) {
    type.Base<Component>()
        .Field<&WeaponController::aimLaser>("aimLaser")
        .Field<&WeaponController::heroAnimator>("heroAnimator")
        .Field<&WeaponController::reloadSignal>("reloadSignal")
        .Field<&WeaponController::_WeaponDisplay>("_WeaponDisplay")
        .Field<&WeaponController::activeWeapon>("activeWeapon");
}

Signal<WeaponController&>& WeaponController::OnWeaponSpawned() {
    static constinit ProcessState<Signal<WeaponController&>> signal;
    return *signal;
}
Signal<WeaponController&>& WeaponController::OnWeaponWillDespawn() {
    static constinit ProcessState<Signal<WeaponController&>> signal;
    return *signal;
}
Signal<>& WeaponController::OnShootEmpty() {
    static constinit ProcessState<Signal<>> signal;
    return *signal;
}

void WeaponController::OnStart() {
    Initialize(activeWeapon->Value(), nullptr);
    if (reloadSignal) reloadSignal->AddListener({this, &WeaponController::Reload});
    if (auto* manager = AGame::Service<GameplayManager>())
        manager->SignalScreenTap.AddListener({this, &WeaponController::OnScreenTapInputReceived});
}
void WeaponController::OnDestroy() { Terminate(); }

void WeaponController::Initialize(WeaponItem& weapon) {
    _linkedWeaponItem = &weapon;
    Initialize(&weapon.Definition(), weapon.ActiveSkin());
}
void WeaponController::Initialize(Ref<WeaponDefinition> weaponDefinition, Ref<WeaponSkins::WeaponSkinDefinition>) {
    Terminate();
    _linkedWeaponDefinition = weaponDefinition;
    _projectilePool = &AGame::RequiredService<ProjectilePools>().GetPoolByTemplate(weaponDefinition->ProjectileTemplate());
    ResetState();
    OnWeaponSpawned().Dispatch(*this);
}
void WeaponController::Terminate() {
    OnWeaponWillDespawn().Dispatch(*this);
    _projectilePool = nullptr;
}

int WeaponController::MagazineCapacity() const { return _linkedWeaponDefinition ? _linkedWeaponDefinition->MagazineCapacity() : 0; }
int WeaponController::PierceCount() const {
    return _linkedWeaponDefinition ? _linkedWeaponDefinition->PierceCount() : std::numeric_limits<int>::max();
}
void WeaponController::SetAmmoRemaining(int bullets) {
    _numBulletsInMagazine = bullets;
    SignalAmmoChanged.Dispatch();
}
void WeaponController::ResetState() {
    if (!_linkedWeaponDefinition) return;
    SetAmmoRemaining(MagazineCapacity());
    if (heroAnimator) heroAnimator->HeroAnimFx().ResetWpnVisual();
}
void WeaponController::Reload() {
    if (heroAnimator && _numBulletsInMagazine != MagazineCapacity()) heroAnimator->AnimateReload();
    SetAmmoRemaining(MagazineCapacity());
}

void WeaponController::OnScreenTapInputReceived() {
    if (IsReadyToFire()) _fireRateLimit.TryExecute({this, &WeaponController::ShootBurstIfReady});
}
bool WeaponController::IsReadyToFire() const {
    const auto* manager = AGame::Service<GameplayManager>();
    return manager && manager->IsGameplayInProgress() && manager->Hero() && manager->Hero()->IsAlive() && aimLaser->CurrentOpacity() > 0;
}
void WeaponController::ShootBurstIfReady() {
    if (IsReadyToFire()) StartRoutine(ShootInBurst(std::max(_linkedWeaponDefinition->BulletsPerBurst(), 1)));
}

// The first shot is fired in the frame after the tap, along the aim of that frame. Slow motion also slows down the burst.
Routine WeaponController::ShootInBurst(int burstSize) {
    if (!HasAmmo()) {
        OnShootEmpty().Dispatch();
        if (LevelFx* fx = LevelFx::Instance()) fx->SpawnClickBubble(aimLaser->StartPoint()->Position(), &GetTransform());
        co_return;
    }
    SetAmmoRemaining(_numBulletsInMagazine - 1);
    double fireTime = Time::Now();
    int shotCount = 0;
    while (shotCount < burstSize) {
        co_await NextFrame{};
        while (shotCount < burstSize && fireTime < Time::Now()) {  // one frame may be due for several shots
            Shoot(fireTime, shotCount == 0);
            ++shotCount;
            fireTime += BURST_INTERVAL;
        }
    }
}

void WeaponController::Shoot(double fireTime, bool first_shot) {
    MarkTargetsForDeath();
    FireBullet(fireTime, first_shot);
}

// Marks the targets for death, so that they no longer count as survivors while the projectile is still in flight.
void WeaponController::MarkTargetsForDeath() const {
    int remainingPierceCount = _linkedWeaponDefinition->PierceCount();
    const WeaponShotInfo shot{aimLaser->GetCurrentRaycastHitsCopy()};  // a copy, as marking a target may cause a new aim cast
    for (const RaycastHit& hit : shot.RaycastHits) {
        const Transform* target = hit.HitTransform();
        if (target && target->Get<Physics::IAimBlocker>()) return;
        const Hitbox* hitbox = hit.Collider ? hit.Collider->Get<Hitbox>() : nullptr;
        if (hitbox && HitboxExtensions::TryMarkForDeath(*hitbox)) --remainingPierceCount;
        if (remainingPierceCount < 1) return;
    }
}

void WeaponController::FireBullet(double fireTime, bool first_shot) {
    Mobile::Vibrations::Vibrate(Mobile::VibrationIntensity::Strong);
    const Transform& muzzle = *aimLaser->StartPoint();
    ProjectileController& projectile = _projectilePool->SpawnProjectile(muzzle.Position(), muzzle.Rotation());
    if (_WeaponDisplay) _WeaponDisplay->PlayShootAnim(&projectile.GetTransform());
    projectile.Fire(activeWeapon->Value(), PierceCount(), fireTime, first_shot,
                    _linkedWeaponItem ? _linkedWeaponItem->ActiveSkin() : nullptr);
    KelmarGame::EventAggregator().Trigger(EventBulletFired{.Bullet = &projectile});
    if (LevelFx* fx = LevelFx::Instance()) fx->SpawnShootBubble(muzzle.Position());
    if (heroAnimator && projectile.Throwable()) heroAnimator->HeroAnimFx().Throw(!HasAmmo());
}

}  // namespace Kelmar::Items::Weapons::Runtime
