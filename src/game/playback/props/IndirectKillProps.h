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

// Kills others when it is shot. It marks them for death at once, so whoever watches for survivors counts them as dealt with.
class AIndirectKillPropController : public Engine::Component, public virtual Items::Weapons::Runtime::IProjectileHitReceiver {
public:
    using ProjectileHitInfo = Items::Weapons::Runtime::ProjectileHitInfo;
    using Targets = std::span<const Engine::Ref<Engine::BoxCollider>>;
    static void Describe(Engine::TypeBuilder<AIndirectKillPropController>& type);

    virtual Entities::Props::PropDefinition* PropDefinition() const = 0;
    bool IsUsed() const { return _isUsed; }
    void SetIsUsed(bool used) { _isUsed = used; }

    // What it would reach now. All props share the memory: copy what has to last.
    virtual Targets GatherTargets(Engine::PhysicsScene& physicsScene) const = 0;
    Targets GatherTargets() const;
    void MarkEnemiesForDeath() const { MarkEnemiesForDeath(GatherTargets()); }
    static void MarkEnemiesForDeath(Targets targets);                                          // hostages too
    void GetTargetEnemies(std::vector<Engine::Ref<EnemyCharacterController>>& enemies) const;  // once for each of their colliders

protected:
    virtual void DrawReach() const = 0;  // where it would kill, while the game shows its casts
    void OnLateFrame() override;

private:
    bool _isUsed = false;
};

class ExplosivePropController : public AIndirectKillPropController, public virtual IDeathMarkReceiver {
public:
    static constexpr float FuseSeconds = 0.13f;  // whatever the slow motion, but not in a pause
    static void Describe(Engine::TypeBuilder<ExplosivePropController>& type);

    Entities::Props::PropDefinition* PropDefinition() const override;
    using AIndirectKillPropController::GatherTargets;
    Targets GatherTargets(Engine::PhysicsScene& physicsScene) const override;
    bool TryMarkForDeath() override;
    void OnProjectileHit(const ProjectileHitInfo& hitInfo, bool& decrementPierce, bool& forceStopProjectile) override;
    void StartExplosion();

protected:
    void DrawReach() const override;

private:
    Engine::Routine ExplosionRoutine();
    void Explode(Targets targets);

    Engine::Ref<ExplosivePropDefinition> _PropDefinition;
    HitFlash _HitFlash;
};

}  // namespace Kelmar::Entities::Props

namespace Kelmar {

// Its heavy part falls on whoever stands below. They count as dealt with from the shot on, for the flight may outlast their point of
// failure.
class DroppablePropController : public Entities::Props::AIndirectKillPropController, public virtual IDeathMarkReceiver {
public:
    static void Describe(Engine::TypeBuilder<DroppablePropController>& type);

    Entities::Props::PropDefinition* PropDefinition() const override;
    using AIndirectKillPropController::GatherTargets;
    Targets GatherTargets(Engine::PhysicsScene& physicsScene) const override;
    bool TryMarkForDeath() override;  // false: it has fallen
    void OnProjectileHit(const ProjectileHitInfo& hitInfo, bool& decrementPierce, bool& forceStopProjectile) override;

protected:
    void DrawReach() const override;

private:
    Engine::Ref<Entities::Props::DroppablePropDefinition> _PropDefinition;
    Engine::Ref<Engine::RigidBody> _BodyToDrop;        // kinematic until then, with a box
    Engine::Ref<Engine::MeshHolder> meshFilterToSwap;  // the holder, broken once it has let go
    Engine::Ref<Engine::Mesh> meshToSwap;
};

}  // namespace Kelmar
