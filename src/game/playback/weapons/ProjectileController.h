#pragma once
#include <limits>
#include <optional>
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
namespace Kelmar::Physics {
class IBouncesProjectiles;
}
namespace Kelmar::Items::Weapons::WeaponSkins {
class WeaponSkinDefinition;
}
namespace Kelmar::Items::Weapons::Runtime {

// A projectile. After its flight, it dispatches RequestDespawnSignal to return to its pool.
//
// The first child of the projectile's object spins during the flight.
class ProjectileController : public Engine::Component {
public:
    using HitType = Runtime::HitType;
    static constexpr float SPEED = 50;      // units per second of scaled time
    static constexpr float ROTSPEED = 960;  // degrees per second of scaled time
    static constexpr int MAX_RAYCAST_HITS = 64;

    static void Describe(Engine::TypeBuilder<ProjectileController>& type);

    // Starts a shot of the hero. For `fireTime`, see FlightRoutine().
    void Fire(Engine::Ref<WeaponDefinition> originWeapon, int pierceCount, double fireTime, bool isFirstShot,
              Engine::Ref<WeaponSkins::WeaponSkinDefinition> weaponSkin);

    // Flies until the projectile is stopped or has flown `maxDistance`. Each bounce shortens this distance.
    // - `ignoreCollisions`: if true, the projectile flies straight through everything
    // - `callbackOnHit`: called at the end of the flight, before the trail fades
    // - `fireTime`: scaled time at which the shot was due, or a negative value for now. The projectile spins as if it had started then.
    Engine::Routine FlightRoutine(float maxDistance, float speed, bool ignoreCollisions, Engine::Callback<void()> callbackOnHit,
                                  double fireTime);
    void Halt();  // stops a flight that Fire() has started; does not return the projectile to its pool
    void PlayShootSound() const { PlaySound(shootSound); }

    // Calls TryMarkForDeath() for all hitboxes in the path of a projectile with the given pose.
    static void MarkEnemiesForDeath(float maxDistance, const Aiming::AimBoxParams& aimBoxParams, float distanceFlown);

    bool Throwable() const { return throwable; }  // true for a thrown weapon, false for a bullet
    Engine::Signal<ProjectileController&> RequestDespawnSignal;

protected:
    void OnWake() override;

private:
    struct FlightProgress {
        float UsedRange = 0;     // the distance flown; the distance to each bounce counts twice
        float StepLength = 0;    // remaining length of the current step, already included in UsedRange
        bool IsStopped = false;  // true if a hit has stopped the projectile
    };
    enum class StepResult { FliesRestOfStep, EndsAtBounce };
    struct Bounce {
        Engine::RaycastHit Hit;
        Physics::IBouncesProjectiles* Surface;
    };
    void SetInitialState();
    StepResult ProcessHitsAndBounces(FlightProgress& progress, float maxDistance);
    // Processes the hits up to the next bounce or the end of the step. Moves the projectile to the bounce. Returns false without a bounce.
    bool ProcessHitsUntilBounce(FlightProgress& progress, float maxDistance);
    void MoveToBounce(const Engine::RaycastHit& bounceHit, const Aiming::AimBoxParams& box);  // also turns to the reflected direction
    bool ProcessCollisions(std::span<const Engine::RaycastHit> hits);               // returns true if one of the hits stops the projectile
    bool HitTarget(IProjectileHitReceiver& target, const Engine::RaycastHit& hit);  // returns true if the hit stops the projectile
    ProjectileHitInfo MakeHitInfo(const Engine::RaycastHit& hit) const;
    void HitEnemiesMissedByCast(const Aiming::AimBoxParams& box, const Aiming::AimCastState& cast);
    static std::optional<Bounce> TryDetectBounce(const Aiming::AimCastState& cast, Engine::Vec3 moveDirection);  // returns the first bounce
    void Spin(float seconds);
    Engine::Routine FadeTrail(float speed);
    void PlaySound(std::string_view soundGroup) const;

    Engine::Ref<Engine::TrailRenderer> trail;
    Engine::Ref<Engine::MeshRenderer> mesh;
    HitType hitType = HitType::Bullet;
    Engine::SoundName shootSound, hitSound;
    bool throwable = false;

    Engine::RoutineHandle _runningRoutine;
    Engine::Ref<WeaponDefinition> _originWeapon;
    int _remainingPierceCount = std::numeric_limits<int>::max(), _shotId = 0;
    Engine::Ref<Engine::Component> _lastPiercedObject;  // the latest target, which is ignored until another one is hit

    // The original values of the trail, which are restored before each flight.
    Engine::Vec3 trailPos{0};
    float _trailTime = 0, _trailWidth = 1;
};

}  // namespace Kelmar::Items::Weapons::Runtime
