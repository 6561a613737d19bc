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

// The hero's weapon. A tap fires a burst along the aim. Each shot first marks the targets in the aim for death, then spawns a projectile. A
// whole burst uses up one bullet of the magazine. Taps are ignored while the hero does not aim. If the magazine is empty, a tap fires
// nothing.
class WeaponController : public Engine::Component {
public:
    static constexpr double BURST_INTERVAL = 1.0 / 75;  // seconds of scaled time between the shots of a burst
    static constexpr float FIRE_RATE_INTERVAL = 0.01f;  // interval of the FireRateLimit, in seconds of real time

    static void Describe(Engine::TypeBuilder<WeaponController>& type);

    void Initialize(WeaponItem& weapon);  // thrown projectiles get the item's active skin
    // weaponSkin is ignored: thrown projectiles get the active skin of LinkedWeaponItem().
    void Initialize(Engine::Ref<WeaponDefinition> weaponDefinition, Engine::Ref<WeaponSkins::WeaponSkinDefinition> weaponSkin);
    void Terminate();
    void ResetState();  // refills the magazine without an animation
    void Reload();      // refills the magazine, and plays the reload animation if the magazine was not full

    void OnScreenTapInputReceived();
    bool IsReadyToFire() const;
    void ShootBurstIfReady();

    int MagazineCapacity() const;  // returns 0 if there is no weapon
    int PierceCount() const;       // returns the largest int if there is no weapon
    int AmmoRemaining() const { return _numBulletsInMagazine; }
    void SetAmmoRemaining(int bullets);
    bool HasAmmo() const { return _numBulletsInMagazine > 0; }
    Engine::Ref<WeaponDefinition> LinkedWeaponDefinition() const { return _linkedWeaponDefinition; }
    Engine::Ref<WeaponItem> LinkedWeaponItem() const { return _linkedWeaponItem; }

    Engine::Signal<> SignalAmmoChanged;

    // All weapons share these signals.
    static Engine::Signal<WeaponController&>& OnWeaponSpawned();
    static Engine::Signal<WeaponController&>& OnWeaponWillDespawn();
    static Engine::Signal<>& OnShootEmpty();

protected:
    void OnStart() override;
    void OnDestroy() override;

private:
    Engine::Routine ShootInBurst(int burstSize);
    void Shoot(double fireTime, bool isFirstShot);
    void MarkTargetsForDeath() const;
    void FireBullet(double fireTime, bool isFirstShot);
    void HideThrownWeapon() const;
    void ReportEmptyMagazine();

    Engine::Ref<Aiming::AimLaser> aimLaser;
    Engine::Ref<Characters::Hero::HeroAnimator> heroAnimator;
    Engine::Ref<Level::WaypointSignal> reloadSignal;
    Engine::Ref<WeaponDisplay> _WeaponDisplay;  // optional; animates the weapon when it shoots
    Engine::Ref<WeaponDefinitionVariable> activeWeapon;

    Engine::Ref<WeaponDefinition> _linkedWeaponDefinition;
    Engine::Ref<WeaponItem> _linkedWeaponItem;
    Engine::Ref<ProjectilePool> _projectilePool;
    int _numBulletsInMagazine = 0;
    FireRateLimit _fireRateLimit{FIRE_RATE_INTERVAL};
};

}  // namespace Kelmar::Items::Weapons::Runtime
