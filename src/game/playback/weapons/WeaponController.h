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
    std::vector<Engine::RaycastHit> RaycastHits;  // what the shot examined: the aim's hits at its moment
};

// The hero's weapon: a tap becomes a burst along the aim. Each shot first claims whom the aim goes through, then a projectile flies
// there. A burst costs one bullet of the magazine, however many shots it has. Taps that come while no shot is possible are lost.
class WeaponController : public Engine::Component {
public:
    static constexpr double BURST_INTERVAL = 1.0 / 75;  // scaled time between the shots of a burst
    static constexpr float FIRE_RATE_INTERVAL = 0.01f;  // real time between two bursts

    static void Describe(Engine::TypeBuilder<WeaponController>& type);

    void Initialize(WeaponItem& weapon);  // from now on with the item's skin
    void Initialize(Engine::Ref<WeaponDefinition> weaponDefinition, Engine::Ref<WeaponSkins::WeaponSkinDefinition> weaponSkin);
    void Terminate();
    void ResetState();  // a full magazine
    void Reload();      // the same, with its animation unless it was full

    void OnScreenTapInputReceived();
    bool IsReadyToFire() const;
    void ShootBurstIfReady();

    int MagazineCapacity() const;  // 0 without a weapon
    int PierceCount() const;       // the largest number without a weapon
    int AmmoRemaining() const { return _numBulletsInMagazine; }
    void SetAmmoRemaining(int bullets);
    bool HasAmmo() const { return _numBulletsInMagazine > 0; }
    Engine::Ref<WeaponDefinition> LinkedWeaponDefinition() const { return _linkedWeaponDefinition; }
    Engine::Ref<WeaponItem> LinkedWeaponItem() const { return _linkedWeaponItem; }

    Engine::Signal<> SignalAmmoChanged;
    // Of all weapons.
    static Engine::Signal<WeaponController&>& OnWeaponSpawned();
    static Engine::Signal<WeaponController&>& OnWeaponWillDespawn();
    static Engine::Signal<>& OnShootEmpty();

protected:
    void OnStart() override;
    void OnDestroy() override;

private:
    Engine::Routine ShootInBurst(int burstSize);
    void Shoot(double fireTime, bool first_shot);
    void MarkTargets() const;
    void FireBullet(double fireTime, bool first_shot);

    Engine::Ref<Aiming::AimLaser> aimLaser;
    Engine::Ref<Characters::Hero::HeroAnimator> heroAnimator;
    Engine::Ref<Level::WaypointSignal> reloadSignal;
    Engine::Ref<WeaponDisplay> _WeaponDisplay;  // what is seen of a shot at the weapon
    Engine::Ref<WeaponDefinitionVariable> activeWeapon;

    Engine::Ref<WeaponDefinition> _linkedWeaponDefinition;
    Engine::Ref<WeaponItem> _linkedWeaponItem;
    Engine::Ref<ProjectilePool> _projectilePool;
    int _numBulletsInMagazine = 0;
    FireRateLimit _fireRateLimit{FIRE_RATE_INTERVAL};
};

}  // namespace Kelmar::Items::Weapons::Runtime
