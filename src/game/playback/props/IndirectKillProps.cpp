#include "game/playback/props/IndirectKillProps.h"

#include <algorithm>
#include <array>

#include "diagnostics/debug/PhysicsDebugging.h"
#include "engine/audio/AudioManager.h"
#include "engine/core/Math.h"
#include "engine/core/ProcessState.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/PhysicsScene.h"
#include "engine/physics/RigidBody.h"
#include "engine/render/MeshHolder.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "framework/core/game/KelmarGame.h"
#include "game/flow/time/TimeScaleManager.h"
#include "game/playback/characters/EnemyCharacterController.h"
#include "game/playback/effects/LevelFx.h"
#include "game/playback/props/PropDefinitions.h"

using namespace Engine;
using Kelmar::Physics::PhysicsDebugging;

namespace Kelmar::Entities::Props {
namespace {

constexpr std::size_t MaxTargets = 256;

std::array<Ref<BoxCollider>, MaxTargets>& SharedTargets() {
    static constinit ProcessState<std::array<Ref<BoxCollider>, MaxTargets>> targets;
    return *targets;
}
// Returns the nearest T on or above the collider's object. Returns null if there is no T or the collider has been destroyed.
template <class T> T* OwnerOf(const Ref<BoxCollider>& collider) {
    return collider ? collider->GetSceneObject().FindUpwards<T>(true) : nullptr;
}

}  // namespace

void AIndirectKillPropController::Describe(TypeBuilder<AIndirectKillPropController>& type) { type.Base<Component>(); }
AIndirectKillPropController::Targets AIndirectKillPropController::GatherTargets() const {
    return GatherTargets(PhysicsOf(GetSceneObject().GetScene()));
}
void AIndirectKillPropController::MarkEnemiesForDeath(Targets targets) {
    for (const Ref<BoxCollider>& target : targets)
        if (auto* character = OwnerOf<BaseNonPlayerCharacterController>(target)) character->MarkForDeath();
}
void AIndirectKillPropController::GetTargetEnemies(std::vector<Ref<EnemyCharacterController>>& enemies) const {
    enemies.clear();
    for (const Ref<BoxCollider>& target : GatherTargets()) {
        if (&target->GetSceneObject() == &GetSceneObject()) continue;
        if (auto* enemy = OwnerOf<EnemyCharacterController>(target)) enemies.emplace_back(enemy);
    }
}

void AIndirectKillPropController::OnLateFrame() {
    if (PhysicsDebugging::IsCastDrawingEnabled() && !IsUsed() && PropDefinition()) DrawTargetArea();
}

// ---- Explosive props

void ExplosivePropController::Describe(TypeBuilder<ExplosivePropController>& type) {
    type.Base<AIndirectKillPropController>()
        .Field<&ExplosivePropController::_PropDefinition>("_PropDefinition")
        .Field<&ExplosivePropController::_HitFlash>("_HitFlash")
        .Callable<&ExplosivePropController::StartExplosion>("StartExplosion");
}
PropDefinition* ExplosivePropController::PropDefinition() const { return _PropDefinition.Get(); }
AIndirectKillPropController::Targets ExplosivePropController::GatherTargets(PhysicsScene& physicsScene) const {
    const int count =
        physicsScene.OverlapSphere(GetTransform().Position(), _PropDefinition->ExplosionRadius(), LayerMask::All(), SharedTargets());
    return Targets(SharedTargets()).first(static_cast<std::size_t>(count));
}
bool ExplosivePropController::TryMarkForDeath() {
    MarkEnemiesForDeath(GatherTargets());
    return true;
}
void ExplosivePropController::OnProjectileHit(const ProjectileHitInfo&, bool& decrementPierce, bool& forceStopProjectile) {
    decrementPierce = !IsUsed();
    forceStopProjectile = true;
    if (IsUsed()) return;
    StartExplosion();
    KelmarGame::EventAggregator().Trigger(EventPropExploded{.Prop = this});
}
void ExplosivePropController::DrawTargetArea() const {
    PhysicsDebugging::DrawSphere(GetTransform().Position(), _PropDefinition->ExplosionRadius(), {1, 0, 0},
                                 PhysicsDebugging::DebugDrawer::Runtime());
}
void ExplosivePropController::StartExplosion() { StartRoutine(ExplosionRoutine()); }

Routine ExplosivePropController::ExplosionRoutine() {
    constexpr float GrowthSpeed = 3.33f;
    const auto delta = [] { return TimeScale::TimeScaleManager::PausableUnscaledDeltaTime(); };
    SetIsUsed(true);
    const Targets gathered = GatherTargets();
    const std::vector<Ref<BoxCollider>> targets(gathered.begin(), gathered.end());  // copied, as other props overwrite the result
    MarkEnemiesForDeath(targets);
    _HitFlash.Flash(false);
    for (float timer = 0; timer <= FuseSeconds; timer += delta()) {
        const Vec3 growth = Vec3(1, -1, 1) * GrowthSpeed * delta();  // wider and flatter
        GetTransform().SetLocalScale(GetTransform().LocalScale() + growth);
        co_await NextFrame{};
    }
    AudioManager::Play("explosion_barrel", {.Position = SoundPosition::Following(&GetTransform())});
    _HitFlash.KillFlash();
    Explode(targets);
}
void ExplosivePropController::Explode(Targets targets) {
    const Vec3 center = GetTransform().Position();
    std::vector<RigidBody*> pushed;  // a body with several colliders is pushed only once
    for (const Ref<BoxCollider>& target : targets) {
        if (!target || &target->GetSceneObject() == &GetSceneObject()) continue;
        if (auto* character = OwnerOf<BaseNonPlayerCharacterController>(target)) character->OnExplosionHit();
        RigidBody* body = target->AttachedBody();
        if (!body || std::find(pushed.begin(), pushed.end(), body) != pushed.end()) continue;
        pushed.push_back(body);
        body->ApplyExplosion(_PropDefinition->ExplosionForce(), center, _PropDefinition->ExplosionRadius(),
                             _PropDefinition->LiftModifier());
    }
    if (LevelFx* fx = LevelFx::Instance()) fx->SpawnExplosionFx(center);
    Destroy(Ref<Object>(&GetSceneObject()));
}

}  // namespace Kelmar::Entities::Props

namespace Kelmar {

void DroppablePropController::Describe(TypeBuilder<DroppablePropController>& type) {
    type.Base<AIndirectKillPropController>()
        .Field<&DroppablePropController::_PropDefinition>("_PropDefinition")
        .Field<&DroppablePropController::_BodyToDrop>("_BodyToDrop")
        .Field<&DroppablePropController::meshFilterToSwap>("meshFilterToSwap")
        .Field<&DroppablePropController::meshToSwap>("meshToSwap");
}
Entities::Props::PropDefinition* DroppablePropController::PropDefinition() const { return _PropDefinition.Get(); }
Entities::Props::AIndirectKillPropController::Targets DroppablePropController::GatherTargets(PhysicsScene& physicsScene) const {
    const BoxCollider* box = _BodyToDrop ? _BodyToDrop->Get<BoxCollider>() : nullptr;
    if (!box) return {};
    static constinit ProcessState<std::array<RaycastHit, Entities::Props::MaxTargets>> hits;
    const int count = physicsScene.SweepBox(box->WorldCenter(), box->Size() * 0.5f, {0, -1, 0}, box->GetTransform().Rotation(),
                                            _PropDefinition->BoxCastMaxDistance(), _PropDefinition->BoxCastLayerMask(), *hits);
    auto& targets = Entities::Props::SharedTargets();
    std::transform(hits->begin(), hits->begin() + count, targets.begin(), [](const RaycastHit& hit) { return hit.Collider; });
    return Targets(targets).first(static_cast<std::size_t>(count));
}
void DroppablePropController::DrawTargetArea() const {
    const BoxCollider* box = _BodyToDrop ? _BodyToDrop->Get<BoxCollider>() : nullptr;
    if (!box) return;
    PhysicsDebugging::DrawBoxCastBox(box->WorldCenter(), box->Size() * 0.5f, box->GetTransform().Rotation(), {0, -1, 0},
                                     _PropDefinition->BoxCastMaxDistance(), {0, 1, 1}, PhysicsDebugging::DebugDrawer::Runtime());
}
bool DroppablePropController::TryMarkForDeath() {
    if (IsUsed()) return false;
    MarkEnemiesForDeath(GatherTargets());
    return true;
}
void DroppablePropController::OnProjectileHit(const ProjectileHitInfo& hitInfo, bool& decrementPierce, bool& forceStopProjectile) {
    decrementPierce = !IsUsed();
    forceStopProjectile = false;
    if (IsUsed()) return;
    SetIsUsed(true);
    MarkEnemiesForDeath(GatherTargets());
    _BodyToDrop->SetKinematic(false);
    _BodyToDrop->ChangeVelocity({0, -10, 0});
    if (LevelFx* fx = LevelFx::Instance()) fx->SpawnWallHit(hitInfo.Point, {1, 0, 0, 0});
    meshFilterToSwap->SetMesh(meshToSwap);
}

}  // namespace Kelmar
