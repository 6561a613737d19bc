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

enum class HitType : int { Web = 0, Bullet = 1, Energy = 2, Nail = 3, Fire = 4 };  // what it looks like
inline std::array<Engine::EnumName, 5> EnumNames(HitType) { return {{{"Web", 0}, {"Bullet", 1}, {"Energy", 2}, {"Nail", 3}, {"Fire", 4}}}; }

class ProjectileHitInfo {
public:
    Engine::Ref<WeaponDefinition> OriginWeapon;  // none: no weapon of the hero's
    Engine::Vec3 Point{0};
    Engine::Ref<Engine::RigidBody> HitRigidbody;
    Engine::Vec3 HitNormal{0}, Direction{0};  // Direction: in which the projectile flew
    HitType FxType = HitType::Bullet;
    bool IsHeadshot = false;
    Engine::Ref<Engine::SceneObject> ProjectileGO;
    int Shot = 0;  // its number: projectiles are used again for later shots, several hits of one shot have the same

    Engine::Ref<Engine::BoxCollider> HitCollider() const { return _hitCollider; }
    void SetHitCollider(Engine::Ref<Engine::BoxCollider> collider);  // also finds out whether it is a headshot

private:
    Engine::Ref<Engine::BoxCollider> _hitCollider;
};

// Whoever projectiles can hit. Both answers are given at every call: decrementPierce takes one from what the projectile can still go
// through, forceStopProjectile ends its flight here.
class IProjectileHitReceiver {
public:
    virtual ~IProjectileHitReceiver() = default;
    virtual void OnProjectileHit(const ProjectileHitInfo& hitInfo, bool& decrementPierce, bool& forceStopProjectile) = 0;
};

}  // namespace Kelmar::Items::Weapons::Runtime
