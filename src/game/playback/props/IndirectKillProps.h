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

// A prop that kills characters when it is shot. The shot marks these characters for death immediately, so that they do not
// count as missed before they die.
class AIndirectKillPropController : public Engine::Component, public virtual Items::Weapons::Runtime::IProjectileHitReceiver {
public:
    using ProjectileHitInfo = Items::Weapons::Runtime::ProjectileHitInfo;
    using Targets = std::span<const Engine::Ref<Engine::BoxCollider>>;
    static void Describe(Engine::TypeBuilder<AIndirectKillPropController>& type);

    virtual Entities::Props::PropDefinition* PropDefinition() const = 0;
    bool IsUsed() const { return _isUsed; }
    void SetIsUsed(bool used) { _isUsed = used; }

    // Returns the colliders that the prop would hit now. The next call, even for another prop, overwrites the result.
    virtual Targets GatherTargets(Engine::PhysicsScene& physicsScene) const = 0;
    Targets GatherTargets() const;
    void MarkEnemiesForDeath() const { MarkEnemiesForDeath(GatherTargets()); }
    static void MarkEnemiesForDeath(Targets targets);  // also marks hostages
    // Finds the enemies whose colliders the prop would hit now. An enemy with several colliders may appear several times.
    void GetTargetEnemies(std::vector<Engine::Ref<EnemyCharacterController>>& enemies) const;

protected:
    virtual void DrawTargetArea() const = 0;  // called every frame until the prop is used, if the debug display of casts is on
    void OnLateFrame() override;

private:
    bool _isUsed = false;
};

class ExplosivePropController : public AIndirectKillPropController, public virtual IDeathMarkReceiver {
public:
    static constexpr float FuseSeconds = 0.13f;  // real time from StartExplosion() to the explosion, without pauses of the game
    static void Describe(Engine::TypeBuilder<ExplosivePropController>& type);

    Entities::Props::PropDefinition* PropDefinition() const override;
    using AIndirectKillPropController::GatherTargets;
    Targets GatherTargets(Engine::PhysicsScene& physicsScene) const override;
    bool TryMarkForDeath() override;
    void OnProjectileHit(const ProjectileHitInfo& hitInfo, bool& usesPierce, bool& stopsProjectile) override;
    void StartExplosion();

protected:
    void DrawTargetArea() const override;

private:
    Engine::Routine ExplosionRoutine();
    void Explode(Targets targets);
    void PushAway(Engine::RigidBody& body) const;

    Engine::Ref<ExplosivePropDefinition> _PropDefinition;
    HitFlash _HitFlash;
};

}  // namespace Kelmar::Entities::Props

namespace Kelmar {

// A prop that drops a heavy body on the characters below it.
class DroppablePropController : public Entities::Props::AIndirectKillPropController, public virtual IDeathMarkReceiver {
public:
    static void Describe(Engine::TypeBuilder<DroppablePropController>& type);

    Entities::Props::PropDefinition* PropDefinition() const override;
    using AIndirectKillPropController::GatherTargets;
    Targets GatherTargets(Engine::PhysicsScene& physicsScene) const override;
    bool TryMarkForDeath() override;  // returns false once the prop has been shot
    void OnProjectileHit(const ProjectileHitInfo& hitInfo, bool& usesPierce, bool& stopsProjectile) override;

protected:
    void DrawTargetArea() const override;

private:
    Engine::Ref<Entities::Props::DroppablePropDefinition> _PropDefinition;
    Engine::Ref<Engine::RigidBody> _BodyToDrop;        // kinematic until the prop is shot; must have a BoxCollider
    Engine::Ref<Engine::MeshHolder> meshFilterToSwap;  // shows meshToSwap once the prop has been shot
    Engine::Ref<Engine::Mesh> meshToSwap;
};

}  // namespace Kelmar
