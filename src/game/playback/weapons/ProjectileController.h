#pragma once
#include <limits>
#include <span>
#include <string>

#include "engine/audio/SoundName.h"
#include "engine/core/Routine.h"
#include "engine/core/Signal.h"
#include "engine/scene/Component.h"
#include "game/playback/aim/AimCastState.h"
#include "game/playback/weapons/ProjectileHitInfo.h"

namespace Engine {
class MeshRenderer;
class TrailRenderer;
}  // namespace Engine
namespace Kelmar::Items::Weapons::WeaponSkins {
class WeaponSkinDefinition;
}
namespace Kelmar::Items::Weapons::Runtime {

// A projectile in flight. It ricochets along the same path as the aim, marks the targets ahead for death, hits those that it reaches, and
// asks to be returned to its pool when its trail has faded. The first child of its object spins.
class ProjectileController : public Engine::Component {
public:
    using HitType = Runtime::HitType;
    static constexpr float SPEED = 50, ROTSPEED = 960;  // units and degrees per second of scaled time
    static constexpr int MAX_RAYCAST_HITS = 64;

    static void Describe(Engine::TypeBuilder<ProjectileController>& type);

    void Fire(Engine::Ref<WeaponDefinition> originWeapon, int pierceCount, double fireTime, bool first_shot,
              Engine::Ref<WeaponSkins::WeaponSkinDefinition> weaponSkin);

    // Started by Fire() for the hero's shots, and directly by enemies. With `ignoreCollisions`, the projectile flies straight on for the
    // whole distance. `callbackOnHit` is called at the end of the flight, before the trail fades. `fireTime` is the scaled time at which
    // the shot was due; a negative value means now.
    Engine::Routine FlightRoutine(float maxDistance, float speed, bool ignoreCollisions, Engine::Callback<void()> callbackOnHit,
                                  double fireTime);
    void Halt();  // stops the flight immediately, without returning the projectile to its pool
    void PlayShootSound() const { Play(shootSound); }

    static void MarkEnemiesForDeath(float maxDistance, const Aiming::AimBoxParams& aimBoxParams, float distanceFlown);

    bool Throwable() const { return throwable; }  // true for a thrown weapon, false for a bullet
    Engine::Signal<ProjectileController&> RequestDespawnSignal;

protected:
    void OnWake() override;

private:
    void SetInitialState();
    bool Advance(float& distanceFlown, float& step, float maxDistance, bool& isStopped);
    bool ProcessCollisions(std::span<const Engine::RaycastHit> hits);  // returns true if the flight ends here
    void HitEnemiesMissedByCast(const Aiming::AimBoxParams& box, const Aiming::AimCastState& cast);
    bool TryDetectBounce(const Aiming::AimCastState& aimCastState, Engine::Vec3 moveDirection, Engine::RaycastHit& bounceHit) const;
    void Spin(float seconds);
    Engine::Routine FadeTrail(float speed);
    void Play(std::string_view soundGroup) const;

    Engine::Ref<Engine::TrailRenderer> trail;
    Engine::Ref<Engine::MeshRenderer> mesh;
    HitType hitType = HitType::Bullet;
    Engine::SoundName shootSound, hitSound;
    bool throwable = false;

    Engine::RoutineHandle _runningRoutine;
    Engine::Ref<WeaponDefinition> _originWeapon;
    int _remainingPierceCount = std::numeric_limits<int>::max(), _shotId = 0;
    Engine::Ref<Engine::Component> _lastPiercedObject;  // not hit again until something else has been hit
    Engine::Vec3 trailPos{0};
    float _trailTime = 0, _trailWidth = 1;  // authored values
};

}  // namespace Kelmar::Items::Weapons::Runtime
