#pragma once
#include <vector>

#include "engine/core/MathTypes.h"
#include "engine/core/Routine.h"
#include "engine/scene/Component.h"

namespace Engine {
class Animator;
class ClipAnimation;
class ParticleSystem;
class RigidBody;
}  // namespace Engine
namespace Kelmar::Items::Weapons::Runtime {
class ProjectileHitInfo;
}
namespace Kelmar::Physics {
struct RigidbodyForcePreset;
}

namespace Kelmar {
class BlobShadow;
class BossCharacterController;

// Shows hits on a character and its death. The dead body falls stiffly in its last pose, or with limbs that are still moved by a clip; hats
// and weapons drop beside it. A boss is first shaken by a series of explosions.
class DeathGraphics : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<DeathGraphics>& type);
    DeathGraphics();
    ~DeathGraphics() override;

    bool IsAlive() const { return _isAlive; }  // like BaseCharacterController::IsAlive, but stays true while a boss explodes
    void ResetState();
    void SetIsHeadshot(bool headShot) { headShotted = headShot; }  // whether the next damage comes from a headshot
    void OnBulletHit(const Items::Weapons::Runtime::ProjectileHitInfo& hitInfo, bool headShot);
    void Exploded();  // shows flames after a nearby explosion
    void Die();       // does nothing when called again before ResetState()

protected:
    void OnWake() override;

private:
    using Bodies = std::vector<Engine::Ref<Engine::RigidBody>>;

    void SetAlive(bool alive);
    void Collapse();
    // Shows the web or nail that sticks in the body, on the side from which the projectile came.
    static void ShowFx(Engine::Ref<Engine::SceneObject> fxBody, Engine::Ref<Engine::SceneObject> fxHead, bool headShot,
                       Engine::Vec3 flightDirection);
    static void PlayParticles(Engine::Ref<Engine::ParticleSystem> particle, Engine::Vec3 position);
    static void Drop(const Bodies& bodies, Engine::Ref<Engine::Transform> parent);
    Engine::Ref<Engine::Transform> GetParentForUnparenting() const;
    Engine::Routine FlyOutRoutine();
    Engine::Routine ExplodeBoss();

    bool unparentOnDeath = false, isPlayer = false;
    Bodies DropOnDeath, DropOnHeadshot, RagdollRigidbodies;
    std::vector<Physics::RigidbodyForcePreset> ApplyForceOnDeath;
    Engine::Ref<Engine::Animator> MyAnimator;
    Engine::Ref<Engine::ClipAnimation> _limbAnimation;  // optional; moves the limbs of the dead body
    std::vector<Engine::Ref<Engine::SceneObject>> DisableOnDeath;
    std::vector<Engine::Ref<Engine::Component>> DestroyCompOnDeath;
    float BulletForce = 150;
    Engine::Ref<Engine::SceneObject> HeadSplat, BodySplat, HeadNail, BodyNail;
    Engine::Ref<Engine::ParticleSystem> FireHit, BulletHit, EnergyHit;
    Engine::Ref<Engine::Transform> flyOut;  // optional; rises into the sky after the death
    float flyOutInitialSpeed = 10, flyOutAccel = 50, flyOutDuration = 20;
    Engine::Ref<Engine::ParticleSystem> bossExplosion, bossBigExplosion;
    Engine::Ref<BossCharacterController> controller;
    Engine::Ref<Kelmar::BlobShadow> blobShadow;

    bool _isAlive = true, headShotted = false, died = false;
};

}  // namespace Kelmar
