#pragma once
#include <vector>

#include "engine/core/Signal.h"
#include "engine/physics/PhysicsScene.h"
#include "engine/scene/Component.h"
#include "framework/core/EventAggregator.h"
#include "game/playback/weapons/FireRateLimit.h"

namespace Kelmar::Aiming {
class AimLaser;
}
namespace Kelmar::Characters::Hero {
class HeroAnimator;
}
namespace Kelmar::Items::Weapons {
class WeaponDefinition;
class WeaponDefinitionVariable;
class WeaponDisplay;
class WeaponItem;
}  // namespace Kelmar::Items::Weapons
namespace Kelmar::Items::Weapons::WeaponSkins {
class WeaponSkinDefinition;
}
namespace Kelmar::Level {
class WaypointSignal;
}
namespace Kelmar::Items::Weapons::Runtime {
class ProjectileController;
class ProjectilePool;

struct EventBulletFired : Orvik::Core::Events::IEvent {
    Engine::Ref<ProjectileController> Bullet;
};

struct WeaponShotInfo {
    std::vector<Engine::RaycastHit> RaycastHits;  // copy of the aim's hits at the time of the shot
};

// The hero's weapon. A tap fires a burst along the aim. Each shot first marks the targets in the aim for death, then spawns a projectile.
// A burst uses up one bullet of the magazine, however many shots it has. Taps are ignored while the hero cannot shoot.
class WeaponController : public Engine::Component {
public:
    static constexpr double BURST_INTERVAL = 1.0 / 75;  // scaled time between the shots of a burst
    static constexpr float FIRE_RATE_INTERVAL = 0.01f;  // real time between two bursts

    static void Describe(Engine::TypeBuilder<WeaponController>& type);

    void Initialize(WeaponItem& weapon);  // shots will use the item's active skin
    void Initialize(Engine::Ref<WeaponDefinition> weaponDefinition, Engine::Ref<WeaponSkins::WeaponSkinDefinition> weaponSkin);
    void Terminate();
    void ResetState();  // refills the magazine
    void Reload();      // refills the magazine, with the reload animation unless it was full

    void OnScreenTapInputReceived();
    bool IsReadyToFire() const;
    void ShootBurstIfReady();

    int MagazineCapacity() const;  // 0 without a weapon
    int PierceCount() const;       // the largest int without a weapon
    int AmmoRemaining() const { return _numBulletsInMagazine; }
    void SetAmmoRemaining(int bullets);
    bool HasAmmo() const { return _numBulletsInMagazine > 0; }
    Engine::Ref<WeaponDefinition> LinkedWeaponDefinition() const { return _linkedWeaponDefinition; }
    Engine::Ref<WeaponItem> LinkedWeaponItem() const { return _linkedWeaponItem; }

    Engine::Signal<> SignalAmmoChanged;

    // Signals for all weapons.
    static Engine::Signal<WeaponController&>& OnWeaponSpawned();
    static Engine::Signal<WeaponController&>& OnWeaponWillDespawn();
    static Engine::Signal<>& OnShootEmpty();

protected:
    void OnStart() override;
    void OnDestroy() override;

private:
    Engine::Routine ShootInBurst(int burstSize);
    void Shoot(double fireTime, bool first_shot);
    void MarkTargetsForDeath() const;
    void FireBullet(double fireTime, bool first_shot);

    Engine::Ref<Aiming::AimLaser> aimLaser;
    Engine::Ref<Characters::Hero::HeroAnimator> heroAnimator;
    Engine::Ref<Level::WaypointSignal> reloadSignal;
    Engine::Ref<WeaponDisplay> _WeaponDisplay;  // optional; plays the effects of a shot at the weapon
    Engine::Ref<WeaponDefinitionVariable> activeWeapon;

    Engine::Ref<WeaponDefinition> _linkedWeaponDefinition;
    Engine::Ref<WeaponItem> _linkedWeaponItem;
    Engine::Ref<ProjectilePool> _projectilePool;
    int _numBulletsInMagazine = 0;
    FireRateLimit _fireRateLimit{FIRE_RATE_INTERVAL};
};

}  // namespace Kelmar::Items::Weapons::Runtime
