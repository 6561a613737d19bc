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

// A shot on its way. It flies along the same ricocheting chain as the aim, claims whoever stands ahead, hits whoever it passes and asks
// its pool to take it back when its trail has faded. The first child of its object is the mesh that spins.
class ProjectileController : public Engine::Component {
public:
    using HitType = Runtime::HitType;
    static constexpr float SPEED = 50, ROTSPEED = 960;  // units and degrees per second of scaled time
    static constexpr int MAX_RAYCAST_HITS = 64;

    static void Describe(Engine::TypeBuilder<ProjectileController>& type);

    void Fire(Engine::Ref<WeaponDefinition> originWeapon, int pierceCount, double fireTime, bool first_shot,
              Engine::Ref<WeaponSkins::WeaponSkinDefinition> weaponSkin);

    // Enemies start it themselves, with ignoreCollisions: straight on for the whole distance. callbackOnHit comes at the
    // end of the flight, before the trail fades. fireTime: when the shot was due, in scaled time; below 0: now.
    Engine::Routine FlightRoutine(float maxDistance, float speed, bool ignoreCollisions, Engine::Callback<void()> callbackOnHit,
                                  double fireTime);
    void Halt();  // at once, where it is
    void PlayShootSound() const { Play(shootSound); }

    static void MarkEnemiesForDeath(float maxDistance, const Aiming::AimBoxParams& aimBoxParams, float flown);

    bool Throwable() const { return throwable; }  // thrown, no bullet
    Engine::Signal<ProjectileController&> RequestDespawnSignal;

protected:
    void OnWake() override;

private:
    void SetInitialState();
    bool Advance(float& flown, float& step, float maxDistance, bool& isStopped);
    bool ProcessCollisions(std::span<const Engine::RaycastHit> hits);  // true: the flight ends here
    void HitWhomItWouldMiss(const Aiming::AimBoxParams& box, const Aiming::AimCastState& cast);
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
    int _remainingPierceCount = std::numeric_limits<int>::max(), _shot = 0;
    Engine::Ref<Engine::Component> _lastPiercedObject;  // is not hit again until another one was
    Engine::Vec3 trailPos{0};
    float _trailTime = 0, _trailWidth = 1;  // as authored
};

}  // namespace Kelmar::Items::Weapons::Runtime
