#include "game/playback/weapons/WeaponController.h"

#include <algorithm>

#include "engine/core/Math.h"
#include "engine/core/Resettable.h"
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
    static constinit Resettable<Signal<WeaponController&>> signal;
    return *signal;
}
Signal<WeaponController&>& WeaponController::OnWeaponWillDespawn() {
    static constinit Resettable<Signal<WeaponController&>> signal;
    return *signal;
}
Signal<>& WeaponController::OnShootEmpty() {
    static constinit Resettable<Signal<>> signal;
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
    if (heroAnimator && AmmoRemaining() != MagazineCapacity()) heroAnimator->AnimateReload();
    SetAmmoRemaining(MagazineCapacity());
}

void WeaponController::OnScreenTapInputReceived() {
    if (IsReadyToFire()) _fireRateLimit.TryExecute({this, &WeaponController::ShootBurstIfReady});
}
bool WeaponController::IsReadyToFire() const {
    const auto* manager = AGame::Service<GameplayManager>();
    if (!manager || !manager->IsGameplayInProgress()) return false;
    if (!manager->Hero() || !manager->Hero()->IsAlive()) return false;
    return aimLaser->CurrentOpacity() > 0;  // the laser is visible while the hero aims
}
void WeaponController::ShootBurstIfReady() {
    if (!IsReadyToFire()) return;
    const int burstSize = std::max(_linkedWeaponDefinition->BulletsPerBurst(), 1);
    StartRoutine(ShootInBurst(burstSize));
}

Routine WeaponController::ShootInBurst(int burstSize) {
    if (!HasAmmo()) {
        ReportEmptyMagazine();
        co_return;
    }
    SetAmmoRemaining(AmmoRemaining() - 1);  // a whole burst uses up one bullet

    // The first shot is fired in the next frame at the earliest, along the aim of that frame. Several shots may be due in one frame.
    double nextShotTime = Time::Now();
    for (int i = 0; i < burstSize; ++i) {
        while (Time::Now() <= nextShotTime) co_await NextFrame{};
        const bool isFirstShot = i == 0;
        Shoot(nextShotTime, isFirstShot);
        nextShotTime += BURST_INTERVAL;
    }
}

void WeaponController::ReportEmptyMagazine() {
    OnShootEmpty().Dispatch();
    if (LevelFx* fx = LevelFx::Instance()) fx->SpawnClickBubble(aimLaser->StartPoint()->Position(), &GetTransform());
}

void WeaponController::Shoot(double fireTime, bool isFirstShot) {
    MarkTargetsForDeath();
    FireBullet(fireTime, isFirstShot);
}

void WeaponController::MarkTargetsForDeath() const {
    // Mark the targets immediately, so that they count as beaten before the projectile reaches them.
    int remainingPierceCount = _linkedWeaponDefinition->PierceCount();
    const WeaponShotInfo shot{aimLaser->GetCurrentRaycastHitsCopy()};
    for (const RaycastHit& hit : shot.RaycastHits) {
        // The projectile cannot hit targets behind an object that blocks the aim.
        const Transform* target = hit.HitTransform();
        if (target && target->Get<Physics::IAimBlocker>()) return;

        // Each target that is marked uses up one pierce.
        const Hitbox* hitbox = hit.Collider ? hit.Collider->Get<Hitbox>() : nullptr;
        const bool isMarked = hitbox && HitboxExtensions::TryMarkForDeath(*hitbox);
        if (isMarked) --remainingPierceCount;
        if (remainingPierceCount < 1) return;
    }
}

void WeaponController::FireBullet(double fireTime, bool isFirstShot) {
    Mobile::Vibrations::Vibrate(Mobile::VibrationIntensity::Strong);

    // Fire a projectile from the pool. A thrown weapon has the material of the weapon's skin.
    const Transform& muzzle = *aimLaser->StartPoint();
    ProjectileController& projectile = _projectilePool->SpawnProjectile(muzzle.Position(), muzzle.Rotation());
    if (_WeaponDisplay) _WeaponDisplay->PlayShootAnim(&projectile.GetTransform());
    const Ref<WeaponSkins::WeaponSkinDefinition> skin = _linkedWeaponItem ? _linkedWeaponItem->ActiveSkin() : nullptr;
    const Ref<WeaponDefinition> weapon = activeWeapon->Value();
    projectile.Fire(weapon, PierceCount(), fireTime, isFirstShot, skin);

    KelmarGame::EventAggregator().Trigger(EventBulletFired{.Bullet = &projectile});
    if (LevelFx* fx = LevelFx::Instance()) fx->SpawnShootBubble(muzzle.Position());

    const bool isThrownWeapon = projectile.Throwable();
    if (heroAnimator && isThrownWeapon) HideThrownWeapon();
}
void WeaponController::HideThrownWeapon() const {
    // The projectile is the weapon itself, so hide the weapon in the hero's hand for a moment, or until he reloads.
    const bool wasLastAmmo = !HasAmmo();
    heroAnimator->HeroAnimFx().Throw(wasLastAmmo);
}

}  // namespace Kelmar::Items::Weapons::Runtime
