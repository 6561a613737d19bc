#pragma once
#include <array>

#include "engine/core/EnumName.h"
#include "engine/core/MathTypes.h"
#include "engine/core/Ref.h"

namespace Engine {
class BoxCollider;
class RigidBody;
class SceneObject;
}  // namespace Engine
namespace Kelmar::Items::Weapons {
class WeaponDefinition;
}
namespace Kelmar::Items::Weapons::Runtime {

enum class HitType : int { Web = 0, Bullet = 1, Energy = 2, Nail = 3, Fire = 4 };  // selects the visual effects of a hit
inline std::array<Engine::EnumName, 5> EnumNames(HitType) { return {{{"Web", 0}, {"Bullet", 1}, {"Energy", 2}, {"Nail", 3}, {"Fire", 4}}}; }

class ProjectileHitInfo {
public:
    Engine::Ref<WeaponDefinition> OriginWeapon;  // null if the projectile was not fired by the hero's weapon
    Engine::Vec3 Point{0};
    Engine::Ref<Engine::RigidBody> HitRigidbody;
    Engine::Vec3 HitNormal{0}, Direction{0};  // Direction: of the projectile's flight
    HitType FxType = HitType::Bullet;
    bool IsHeadshot = false;
    Engine::Ref<Engine::SceneObject> ProjectileGO;
    int ShotId = 0;  // number of the shot, the same for all its hits; ProjectileGO cannot tell shots apart, as projectiles are reused

    Engine::Ref<Engine::BoxCollider> HitCollider() const { return _hitCollider; }
    void SetHitCollider(Engine::Ref<Engine::BoxCollider> collider);  // also sets IsHeadshot

private:
    Engine::Ref<Engine::BoxCollider> _hitCollider;
};

// Implemented by everything that reacts to projectiles. OnProjectileHit() must always set both flags: `decrementPierce` reduces the number
// of targets that the projectile can still pierce, `forceStopProjectile` ends its flight.
class IProjectileHitReceiver {
public:
    virtual ~IProjectileHitReceiver() = default;
    virtual void OnProjectileHit(const ProjectileHitInfo& hitInfo, bool& decrementPierce, bool& forceStopProjectile) = 0;
};

}  // namespace Kelmar::Items::Weapons::Runtime
