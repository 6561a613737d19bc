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

// Surfaces that stop or bounce the aim and projectiles. Add these components to the object with the collider, on a layer in the _layerMask
// of AimRaycasting.
namespace Kelmar::Level {

// Stops the aim. To stop projectiles, too, the object also needs a Hitbox whose owner is this component.
class ProjectileBlockingSurface : public Engine::Component,
                                  public virtual Physics::IAimBlocker,
                                  public virtual Items::Weapons::Runtime::IProjectileHitReceiver {
public:
    static void Describe(Engine::TypeBuilder<ProjectileBlockingSurface>& type);
    void OnProjectileHit(const Items::Weapons::Runtime::ProjectileHitInfo&, bool& usesPierce, bool& stopsProjectile) override {
        usesPierce = stopsProjectile = true;
    }
};

// Bounces the aim and projectiles while this component is enabled.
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

class ProjectileBouncingShield : public ProjectileBouncingSurface {  // disables itself when its owner is marked for death
public:
    static void Describe(Engine::TypeBuilder<ProjectileBouncingShield>& type);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void OnOwnerMarkedForDeath() { SetEnabled(false); }

    Engine::Ref<BaseNonPlayerCharacterController> _Owner;
};

// Adds an error if the object is a bouncing surface that is tilted out of the xy plane. Bounces are only calculated in this plane.
void CheckBouncingSurface(const Engine::Object& object, std::vector<std::string>& errors);

}  // namespace Kelmar::Level
