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
    Engine::Ref<WeaponDefinition> OriginWeapon;  // the hero's weapon; null for shots of enemies
    Engine::Vec3 Point{0};
    Engine::Ref<Engine::RigidBody> HitRigidbody;
    Engine::Vec3 HitNormal{0};
    Engine::Vec3 Direction{0};  // flight direction of the projectile
    HitType FxType = HitType::Bullet;
    bool IsHeadshot = false;
    Engine::Ref<Engine::SceneObject> ProjectileGO;  // the projectile; do not keep this reference, because later shots reuse the object
    int ShotId = 0;                                 // the same for all hits of one shot

    Engine::Ref<Engine::BoxCollider> HitCollider() const { return _hitCollider; }
    void SetHitCollider(Engine::Ref<Engine::BoxCollider> collider);  // also sets IsHeadshot

private:
    Engine::Ref<Engine::BoxCollider> _hitCollider;
};

// Implemented by everything that reacts to projectiles. OnProjectileHit() sets two flags: `usesPierce` reduces the projectile's pierce
// count by 1, and `stopsProjectile` ends its flight.
class IProjectileHitReceiver {
public:
    virtual ~IProjectileHitReceiver() = default;
    virtual void OnProjectileHit(const ProjectileHitInfo& hitInfo, bool& usesPierce, bool& stopsProjectile) = 0;
};

}  // namespace Kelmar::Items::Weapons::Runtime
