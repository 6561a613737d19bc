#pragma once
#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "game/playback/aim/AimInterfaces.h"
#include "game/playback/weapons/ProjectileHitInfo.h"

namespace Engine {
class Transform;
}
namespace Kelmar {
class BaseNonPlayerCharacterController;
}

// Surfaces that stop or bounce the aim and projectiles. Add each to the object of its collider, on a layer in AimRaycasting's _layerMask.
namespace Kelmar::Level {

// Stops the aim and all shots. Needs a Hitbox on the same object with this component as its owner, or projectiles do not find it.
class ProjectileBlockingSurface : public Engine::Component,
                                  public virtual Physics::IAimBlocker,
                                  public virtual Items::Weapons::Runtime::IProjectileHitReceiver {
public:
    static void Describe(Engine::TypeBuilder<ProjectileBlockingSurface>& type);
    void OnProjectileHit(const Items::Weapons::Runtime::ProjectileHitInfo&, bool& decrementPierce, bool& forceStopProjectile) override {
        decrementPierce = forceStopProjectile = true;
    }
};

// Bounces the aim and projectiles. While the component is disabled, they pass through.
class ProjectileBouncingSurface : public Engine::Component, public virtual Physics::IBouncesProjectiles {
public:
    static void Describe(Engine::TypeBuilder<ProjectileBouncingSurface>& type);
    bool enabled() const override { return IsEnabled(); }
    bool CanBounceToNegativeX() const override { return _CanBounceToNegativeX; }
    bool CanBounceToPositiveX() const override { return _CanBounceToPositiveX; }
    bool CanBounceToNegativeY() const override { return _CanBounceToNegativeY; }
    bool CanBounceToPositiveY() const override { return _CanBounceToPositiveY; }
    void Hit() override;  // shakes _Visual, in unscaled time

private:
    Engine::Ref<Engine::Transform> _Visual;
    bool _CanBounceToNegativeX = true, _CanBounceToPositiveX = true, _CanBounceToNegativeY = true, _CanBounceToPositiveY = true;
};

class ProjectileBouncingShield : public ProjectileBouncingSurface {  // stops bouncing once its owner is marked for death
public:
    static void Describe(Engine::TypeBuilder<ProjectileBouncingShield>& type);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void OnOwnerMarkedForDeath() { SetEnabled(false); }

    Engine::Ref<BaseNonPlayerCharacterController> _Owner;
};

// Content check: a bouncing surface may only be rotated about z, or it would deflect the aim out of the xy plane.
void CheckBouncingSurface(const Engine::Object& object, std::vector<std::string>& faults);

}  // namespace Kelmar::Level
