#pragma once
#include <span>
#include <vector>

#include "engine/core/Routine.h"
#include "engine/scene/Component.h"
#include "framework/core/EventAggregator.h"
#include "game/playback/characters/Hitbox.h"
#include "game/playback/effects/HitFlash.h"
#include "game/playback/weapons/ProjectileHitInfo.h"

namespace Engine {
class MeshHolder;
class Mesh;
class PhysicsScene;
class RigidBody;
}  // namespace Engine
namespace Kelmar {
class EnemyCharacterController;
}

namespace Kelmar::Entities::Props {
class DroppablePropDefinition;
class ExplosivePropController;
class ExplosivePropDefinition;
class PropDefinition;

struct EventPropExploded : Orvik::Core::Events::IEvent {
    Engine::Ref<ExplosivePropController> Prop;
};

// A prop that kills characters when it is shot. They are marked for death at once, so that they no longer count as survivors.
class AIndirectKillPropController : public Engine::Component, public virtual Items::Weapons::Runtime::IProjectileHitReceiver {
public:
    using ProjectileHitInfo = Items::Weapons::Runtime::ProjectileHitInfo;
    using Targets = std::span<const Engine::Ref<Engine::BoxCollider>>;
    static void Describe(Engine::TypeBuilder<AIndirectKillPropController>& type);

    virtual Entities::Props::PropDefinition* PropDefinition() const = 0;
    bool IsUsed() const { return _isUsed; }
    void SetIsUsed(bool used) { _isUsed = used; }

    // Returns the colliders that the prop would hit now. The next call for any prop overwrites the result; copy it to keep it.
    virtual Targets GatherTargets(Engine::PhysicsScene& physicsScene) const = 0;
    Targets GatherTargets() const;
    void MarkEnemiesForDeath() const { MarkEnemiesForDeath(GatherTargets()); }
    static void MarkEnemiesForDeath(Targets targets);  // marks hostages too
    // Lists an enemy once for each of its colliders that would be hit.
    void GetTargetEnemies(std::vector<Engine::Ref<EnemyCharacterController>>& enemies) const;

protected:
    virtual void DrawTargetArea() const = 0;  // called in each frame while physics casts are displayed
    void OnLateFrame() override;

private:
    bool _isUsed = false;
};

class ExplosivePropController : public AIndirectKillPropController, public virtual IDeathMarkReceiver {
public:
    static constexpr float FuseSeconds = 0.13f;  // in real time: unaffected by slow motion, but stopped by a pause
    static void Describe(Engine::TypeBuilder<ExplosivePropController>& type);

    Entities::Props::PropDefinition* PropDefinition() const override;
    using AIndirectKillPropController::GatherTargets;
    Targets GatherTargets(Engine::PhysicsScene& physicsScene) const override;
    bool TryMarkForDeath() override;
    void OnProjectileHit(const ProjectileHitInfo& hitInfo, bool& decrementPierce, bool& forceStopProjectile) override;
    void StartExplosion();

protected:
    void DrawTargetArea() const override;

private:
    Engine::Routine ExplosionRoutine();
    void Explode(Targets targets);

    Engine::Ref<ExplosivePropDefinition> _PropDefinition;
    HitFlash _HitFlash;
};

}  // namespace Kelmar::Entities::Props

namespace Kelmar {

// Drops a heavy body on whoever stands below. The shot already marks them for death, because the hero may pass their point of failure
// before the body lands.
class DroppablePropController : public Entities::Props::AIndirectKillPropController, public virtual IDeathMarkReceiver {
public:
    static void Describe(Engine::TypeBuilder<DroppablePropController>& type);

    Entities::Props::PropDefinition* PropDefinition() const override;
    using AIndirectKillPropController::GatherTargets;
    Targets GatherTargets(Engine::PhysicsScene& physicsScene) const override;
    bool TryMarkForDeath() override;  // returns false once the prop has been shot
    void OnProjectileHit(const ProjectileHitInfo& hitInfo, bool& decrementPierce, bool& forceStopProjectile) override;

protected:
    void DrawTargetArea() const override;

private:
    Engine::Ref<Entities::Props::DroppablePropDefinition> _PropDefinition;
    Engine::Ref<Engine::RigidBody> _BodyToDrop;        // kinematic until it drops; needs a BoxCollider
    Engine::Ref<Engine::MeshHolder> meshFilterToSwap;  // the hook; shows meshToSwap once the body has dropped
    Engine::Ref<Engine::Mesh> meshToSwap;
};

}  // namespace Kelmar
