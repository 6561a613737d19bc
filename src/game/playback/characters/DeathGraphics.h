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

// What one sees of hits and of a death. The dead fall as one piece, in the pose that their animator leaves behind, or with limbs that a
// clip still moves; hats and weapons drop beside them. A boss shakes under thirteen blasts first.
class DeathGraphics : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<DeathGraphics>& type);
    DeathGraphics();
    ~DeathGraphics() override;

    bool IsAlive() const { return _isAlive; }  // as BaseCharacterController::IsAlive, but true until a boss has fallen
    void ResetState();
    void SetHeadShotted(bool headShot) { headShotted = headShot; }  // the hit that is about to do its damage
    void OnBulletHit(const Items::Weapons::Runtime::ProjectileHitInfo& hitInfo, bool headShot);
    void Exploded();  // he was near one: flames
    void Die();       // once, until the next ResetState

protected:
    void OnWake() override;

private:
    using Bodies = std::vector<Engine::Ref<Engine::RigidBody>>;

    void SetAlive(bool alive);
    void Collapse();
    static void ShowFx(Engine::Ref<Engine::SceneObject> fxBody, Engine::Ref<Engine::SceneObject> fxHead, bool headShot,
                       Engine::Vec3 flight);  // what sticks in him, on the side from which it came
    static void PlayParticles(Engine::Ref<Engine::ParticleSystem> particle, Engine::Vec3 place);
    static void Drop(const Bodies& bodies, Engine::Ref<Engine::Transform> parent);
    Engine::Ref<Engine::Transform> GetParentForUnparenting() const;
    Engine::Routine FlyOut();
    Engine::Routine ExplodeBoss();

    bool unparentOnDeath = false, isPlayer = false;
    Bodies DropOnDeath, DropOnHeadshot, RagdollRigidbodies;
    std::vector<Physics::RigidbodyForcePreset> ApplyForceOnDeath;
    Engine::Ref<Engine::Animator> MyAnimator;
    Engine::Ref<Engine::ClipAnimation> _limbs;  // runs while the animator does not
    std::vector<Engine::Ref<Engine::SceneObject>> DisableOnDeath;
    std::vector<Engine::Ref<Engine::Component>> DestroyCompOnDeath;
    float BulletForce = 150;
    Engine::Ref<Engine::SceneObject> HeadSplat, BodySplat, HeadNail, BodyNail;
    Engine::Ref<Engine::ParticleSystem> FireHit, BulletHit, EnergyHit;
    Engine::Ref<Engine::Transform> flyOut;  // leaves for the sky
    float flyOutInitialSpeed = 10, flyOutAccel = 50, flyOutDuration = 20;
    Engine::Ref<Engine::ParticleSystem> bossExplosion, bossBigExplosion;
    Engine::Ref<BossCharacterController> controller;
    Engine::Ref<Kelmar::BlobShadow> blobShadow;

    bool _isAlive = true, headShotted = false, died = false;
};

}  // namespace Kelmar
