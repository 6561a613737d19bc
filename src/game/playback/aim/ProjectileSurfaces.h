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

// Walls and plates: they stand on their colliders' own objects, on a layer that the aim sees.
namespace Kelmar::Level {

// Ends the aim and every shot. Projectiles find it through a Hitbox beside it that names it as the owner.
class ProjectileBlockingSurface : public Engine::Component,
                                  public virtual Physics::IAimBlocker,
                                  public virtual Items::Weapons::Runtime::IProjectileHitReceiver {
public:
    static void Describe(Engine::TypeBuilder<ProjectileBlockingSurface>& type);
    void OnProjectileHit(const Items::Weapons::Runtime::ProjectileHitInfo&, bool& decrementPierce, bool& forceStopProjectile) override {
        decrementPierce = forceStopProjectile = true;
    }
};

// Aim and projectiles ricochet off it; disabled it is a plain object that they pass.
class ProjectileBouncingSurface : public Engine::Component, public virtual Physics::IBouncesProjectiles {
public:
    static void Describe(Engine::TypeBuilder<ProjectileBouncingSurface>& type);
    bool enabled() const override { return IsEnabled(); }
    bool CanBounceToNegativeX() const override { return _CanBounceToNegativeX; }
    bool CanBounceToPositiveX() const override { return _CanBounceToPositiveX; }
    bool CanBounceToNegativeY() const override { return _CanBounceToNegativeY; }
    bool CanBounceToPositiveY() const override { return _CanBounceToPositiveY; }
    void Hit() override;  // shakes what one sees of it, at full speed also in slow motion

private:
    Engine::Ref<Engine::Transform> _Visual;
    bool _CanBounceToNegativeX = true, _CanBounceToPositiveX = true, _CanBounceToNegativeY = true, _CanBounceToPositiveY = true;
};

class ProjectileBouncingShield : public ProjectileBouncingSurface {  // until its owner is marked for death
public:
    static void Describe(Engine::TypeBuilder<ProjectileBouncingShield>& type);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void OnOwnerMarkedForDeath() { SetEnabled(false); }

    Engine::Ref<BaseNonPlayerCharacterController> _Owner;
};

// The aim stays in the plane of play, so a plate must not lean out of it.
void CheckPlate(const Engine::Object& object, std::vector<std::string>& faults);

}  // namespace Kelmar::Level
