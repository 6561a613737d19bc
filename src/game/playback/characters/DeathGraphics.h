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

// Shows hits on a character, and the character's death.
class DeathGraphics : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<DeathGraphics>& type);
    DeathGraphics();
    ~DeathGraphics() override;

    bool IsAlive() const { return _isAlive; }  // a dying boss counts as alive until his big explosion
    void ResetState();
    void SetIsHeadshot(bool isHeadshot) { headShotted = isHeadshot; }  // call this before Die(): a headshot drops more objects
    void OnBulletHit(const Items::Weapons::Runtime::ProjectileHitInfo& hitInfo, bool isHeadshot);
    void Exploded();  // shows flames on a character that was hit by an explosion
    void Die();       // further calls do nothing until ResetState() is called

protected:
    void OnWake() override;

private:
    using Bodies = std::vector<Engine::Ref<Engine::RigidBody>>;

    void SetAlive(bool isAlive);  // also enables MyAnimator for a living character, or _limbAnimation for a dead one
    void Collapse();
    void ShowPlayerDeath() const;
    void DropObjects();
    void RemoveObjects() const;
    void ShowBlobShadow();
    void HideHitEffects() const;
    void ExplodeAndShakeBoss(Engine::Vec3 originalPosition);  // shows a small explosion; the boss shakes around his original position
    void ShowHit(const Items::Weapons::Runtime::ProjectileHitInfo& hitInfo, bool isHeadshot);
    // Shows the web or nail that sticks in the body or head, on the side from which the projectile came.
    static void ShowFx(Engine::Ref<Engine::SceneObject> fxBody, Engine::Ref<Engine::SceneObject> fxHead, bool isHeadshot,
                       Engine::Vec3 flightDirection);
    static void PlayParticles(Engine::Ref<Engine::ParticleSystem> particles, Engine::Vec3 position);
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
    Engine::Ref<Engine::Transform> flyOut;  // optional; an object that rises into the sky when the character has died
    float flyOutInitialSpeed = 10, flyOutAccel = 50, flyOutDuration = 20;
    Engine::Ref<Engine::ParticleSystem> bossExplosion, bossBigExplosion;
    Engine::Ref<BossCharacterController> controller;
    Engine::Ref<Kelmar::BlobShadow> blobShadow;

    bool _isAlive = true, headShotted = false, died = false;
};

}  // namespace Kelmar
