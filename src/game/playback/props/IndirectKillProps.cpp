#include "game/playback/props/IndirectKillProps.h"

#include <algorithm>
#include <array>

#include "diagnostics/debug/PhysicsDebugging.h"
#include "engine/audio/AudioManager.h"
#include "engine/core/Math.h"
#include "engine/core/Resettable.h"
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
constexpr Vec3 Down{0, -1, 0};

// The memory for the results of GatherTargets(). All props share it.
std::array<Ref<BoxCollider>, MaxTargets>& SharedTargetBuffer() {
    static constinit Resettable<std::array<Ref<BoxCollider>, MaxTargets>> targets;
    return *targets;
}
// The memory for the hits from which DroppablePropController::GatherTargets() takes its results.
std::array<RaycastHit, MaxTargets>& SharedHitBuffer() {
    static constinit Resettable<std::array<RaycastHit, MaxTargets>> hits;
    return *hits;
}
// Returns the nearest T on or above the collider's object. Returns null if there is no T or the collider has been destroyed.
template <class T> T* FindOwner(const Ref<BoxCollider>& collider) {
    return collider ? collider->GetSceneObject().FindUpwards<T>(true) : nullptr;
}

}  // namespace

void AIndirectKillPropController::Describe(TypeBuilder<AIndirectKillPropController>& type) { type.Base<Component>(); }
AIndirectKillPropController::Targets AIndirectKillPropController::GatherTargets() const {
    return GatherTargets(PhysicsOf(GetSceneObject().GetScene()));
}
void AIndirectKillPropController::MarkEnemiesForDeath(Targets targets) {
    for (const Ref<BoxCollider>& target : targets)
        if (auto* character = FindOwner<BaseNonPlayerCharacterController>(target)) character->MarkForDeath();
}
void AIndirectKillPropController::GetTargetEnemies(std::vector<Ref<EnemyCharacterController>>& enemies) const {
    enemies.clear();
    for (const Ref<BoxCollider>& target : GatherTargets()) {
        const bool isOwnCollider = &target->GetSceneObject() == &GetSceneObject();
        if (isOwnCollider) continue;
        if (auto* enemy = FindOwner<EnemyCharacterController>(target)) enemies.emplace_back(enemy);
    }
}

void AIndirectKillPropController::OnLateFrame() {
    if (!PhysicsDebugging::IsCastDrawingEnabled()) return;
    if (!IsUsed() && PropDefinition()) DrawTargetArea();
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
    const Vec3 center = GetTransform().Position();
    auto& targetBuffer = SharedTargetBuffer();
    const int targetCount = physicsScene.OverlapSphere(center, _PropDefinition->ExplosionRadius(), LayerMask::All(), targetBuffer);
    return Targets(targetBuffer.data(), static_cast<std::size_t>(targetCount));
}
bool ExplosivePropController::TryMarkForDeath() {
    MarkEnemiesForDeath(GatherTargets());
    return true;
}
void ExplosivePropController::OnProjectileHit(const ProjectileHitInfo&, bool& usesPierce, bool& stopsProjectile) {
    usesPierce = !IsUsed();
    stopsProjectile = true;
    if (IsUsed()) return;
    StartExplosion();
    KelmarGame::EventAggregator().Trigger(EventPropExploded{.Prop = this});
}
void ExplosivePropController::DrawTargetArea() const {
    constexpr Color Red{1, 0, 0};
    PhysicsDebugging::DrawSphere(GetTransform().Position(), _PropDefinition->ExplosionRadius(), Red,
                                 PhysicsDebugging::DebugDrawer::Runtime());
}
void ExplosivePropController::StartExplosion() { StartRoutine(ExplosionRoutine()); }

Routine ExplosivePropController::ExplosionRoutine() {
    constexpr Vec3 GrowthPerSecond{3.33f, -3.33f, 3.33f};  // the prop becomes wider and flatter
    constexpr bool IsBurning = false;
    const auto getDeltaTime = [] { return TimeScale::TimeScaleManager::PausableUnscaledDeltaTime(); };
    SetIsUsed(true);

    // Copy the targets: the next call of GatherTargets() overwrites them.
    const Targets currentTargets = GatherTargets();
    const std::vector<Ref<BoxCollider>> targets(currentTargets.begin(), currentTargets.end());
    MarkEnemiesForDeath(targets);

    // The prop flashes and swells until it explodes.
    _HitFlash.Flash(IsBurning);
    for (float elapsed = 0; elapsed <= FuseSeconds; elapsed += getDeltaTime()) {
        GetTransform().SetLocalScale(GetTransform().LocalScale() + GrowthPerSecond * getDeltaTime());
        co_await NextFrame{};
    }
    AudioManager::Play("explosion_barrel", {.Position = SoundPosition::Following(&GetTransform())});
    _HitFlash.KillFlash();
    Explode(targets);
}
void ExplosivePropController::Explode(Targets targets) {
    std::vector<RigidBody*> pushedBodies;
    for (const Ref<BoxCollider>& target : targets) {
        const bool isOwnCollider = target && &target->GetSceneObject() == &GetSceneObject();
        if (!target || isOwnCollider) continue;

        if (auto* character = FindOwner<BaseNonPlayerCharacterController>(target)) character->OnExplosionHit();

        // Push each body once, even if several of its colliders are hit.
        RigidBody* body = target->AttachedBody();
        const bool wasPushed = std::find(pushedBodies.begin(), pushedBodies.end(), body) != pushedBodies.end();
        if (!body || wasPushed) continue;
        pushedBodies.push_back(body);
        PushAway(*body);
    }

    if (LevelFx* fx = LevelFx::Instance()) fx->SpawnExplosionFx(GetTransform().Position());
    Destroy(Ref<Object>(&GetSceneObject()));
}
void ExplosivePropController::PushAway(RigidBody& body) const {
    body.ApplyExplosion(_PropDefinition->ExplosionForce(), GetTransform().Position(), _PropDefinition->ExplosionRadius(),
                        _PropDefinition->LiftModifier());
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

    // Find what the box would hit if it fell down.
    auto& hitBuffer = Entities::Props::SharedHitBuffer();
    const Vec3 halfSize = box->Size() * 0.5f;
    const int hitCount = physicsScene.SweepBox(box->WorldCenter(), halfSize, Entities::Props::Down, box->GetTransform().Rotation(),
                                               _PropDefinition->BoxCastMaxDistance(), _PropDefinition->BoxCastLayerMask(), hitBuffer);

    // Return the colliders of the hits. The next call overwrites this result.
    auto& targetBuffer = Entities::Props::SharedTargetBuffer();
    const auto targetCount = static_cast<std::size_t>(hitCount);
    for (std::size_t i = 0; i < targetCount; ++i) targetBuffer[i] = hitBuffer[i].Collider;
    return Targets(targetBuffer.data(), targetCount);
}
void DroppablePropController::DrawTargetArea() const {
    const BoxCollider* box = _BodyToDrop ? _BodyToDrop->Get<BoxCollider>() : nullptr;
    if (!box) return;
    constexpr Color Cyan{0, 1, 1};
    const Vec3 halfSize = box->Size() * 0.5f;
    PhysicsDebugging::DrawBoxCastBox(box->WorldCenter(), halfSize, box->GetTransform().Rotation(), Entities::Props::Down,
                                     _PropDefinition->BoxCastMaxDistance(), Cyan, PhysicsDebugging::DebugDrawer::Runtime());
}
bool DroppablePropController::TryMarkForDeath() {
    if (IsUsed()) return false;
    MarkEnemiesForDeath(GatherTargets());
    return true;
}
void DroppablePropController::OnProjectileHit(const ProjectileHitInfo& hitInfo, bool& usesPierce, bool& stopsProjectile) {
    usesPierce = !IsUsed();
    stopsProjectile = false;
    if (IsUsed()) return;
    SetIsUsed(true);

    // Mark the characters below immediately, so that they do not count as missed before the prop reaches them.
    MarkEnemiesForDeath(GatherTargets());

    constexpr float InitialFallSpeed = 10;
    _BodyToDrop->SetKinematic(false);
    _BodyToDrop->ChangeVelocity(Entities::Props::Down * InitialFallSpeed);

    const Quat noRotation(1, 0, 0, 0);
    if (LevelFx* fx = LevelFx::Instance()) fx->SpawnWallHit(hitInfo.Point, noRotation);
    meshFilterToSwap->SetMesh(meshToSwap);
}

}  // namespace Kelmar
