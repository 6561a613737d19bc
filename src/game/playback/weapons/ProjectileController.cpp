#include "game/playback/weapons/ProjectileController.h"

#include <algorithm>
#include <array>

#include "engine/audio/AudioManager.h"
#include "engine/core/Math.h"
#include "engine/core/Resettable.h"
#include "engine/core/Time.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/RigidBody.h"
#include "engine/render/Ribbon.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "framework/core/GlobalData.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/flow/time/TimeScaleManager.h"
#include "game/items/kinds/WeaponDefinition.h"
#include "game/playback/aim/AimBounceUtils.h"
#include "game/playback/aim/AimInterfaces.h"
#include "game/playback/aim/AimRaycasting.h"
#include "game/playback/characters/EnemyCharacterController.h"
#include "game/playback/characters/Hitbox.h"
#include "game/playback/effects/LevelFx.h"

using namespace Engine;
using namespace Kelmar::Aiming;
using Kelmar::Entities::TimeScale::TimeScaleManager;

namespace Kelmar::Items::Weapons::Runtime {
namespace {

PhysicsScene& SharedPhysicsScene() { return PhysicsOf({}); }  // all scenes share one physics scene

// State that all projectiles share.
struct ProjectileState {
    AimCastState CastResult{ProjectileController::MAX_RAYCAST_HITS};
    Ref<AimRaycasting> Raycasting = Orvik::Data::GlobalData::Get<AimRaycasting>();
    int LastShotId = 0;

    static ProjectileState& Instance() {
        static constinit Resettable<ProjectileState> state;
        return *state;
    }
};

// Returns a shared object, which the next call overwrites.
const AimCastState& CastAim(const AimBoxParams& aimBoxParams, float length) {
    ProjectileState& state = ProjectileState::Instance();
    state.Raycasting->Cast(SharedPhysicsScene(), state.CastResult, aimBoxParams, length);
    return state.CastResult;
}

const Hitbox* HitboxOf(const RaycastHit& hit) { return hit.Collider ? hit.Collider->Get<Hitbox>() : nullptr; }

Component* OwnerOf(const RaycastHit& hit) {
    const Hitbox* hitbox = HitboxOf(hit);
    return hitbox ? hitbox->Owner().Get() : nullptr;
}

}  // namespace

void ProjectileController::Describe(TypeBuilder<ProjectileController>& type) {
    type.Base<Component>()
        .Field<&ProjectileController::trail>("trail")
        .Field<&ProjectileController::mesh>("mesh")
        .Field<&ProjectileController::hitType>("hitType")
        .Field<&ProjectileController::shootSound>("shootSound")
        .Field<&ProjectileController::hitSound>("hitSound")
        .Field<&ProjectileController::throwable>("throwable");
}

void ProjectileController::OnWake() {
    if (!trail) return;
    trailPos = trail->GetTransform().LocalPosition();
    _trailTime = trail->Time();
    _trailWidth = trail->WidthMultiplier();
}

void ProjectileController::Fire(Ref<WeaponDefinition> originWeapon, int pierceCount, double fireTime, bool isFirstShot,
                                Ref<WeaponSkins::WeaponSkinDefinition> weaponSkin) {
    constexpr bool IgnoreCollisions = false;
    _originWeapon = originWeapon;
    _remainingPierceCount = pierceCount;
    _runningRoutine = StartRoutine(FlightRoutine(AimRaycasting::RAYCAST_MAX_DISTANCE, SPEED, IgnoreCollisions, {}, fireTime));

    const bool hasSound = isFirstShot || !originWeapon || !originWeapon->Sound_on_first_shot_only();
    if (hasSound) PlaySound(shootSound);
    if (throwable && weaponSkin && mesh) mesh->SetMaterial(weaponSkin->Material());
}

void ProjectileController::SetInitialState() {
    _shotId = ++ProjectileState::Instance().LastShotId;
    _lastPiercedObject = nullptr;
    if (mesh) mesh->SetEnabled(true);
    if (!trail) return;

    // FadeTrail() may have changed these values at the end of the previous flight.
    trail->GetTransform().SetLocalPosition(trailPos);
    trail->SetTime(_trailTime);
    trail->SetWidthMultiplier(_trailWidth);

    trail->Clear();
    trail->SetEnabled(true);
    trail->SetEmitting(true);
}

void ProjectileController::Halt() {
    if (trail) trail->SetEnabled(false);
    _runningRoutine.Stop();
}

Routine ProjectileController::FlightRoutine(float maxDistance, float speed, bool ignoreCollisions, Callback<void()> callbackOnHit,
                                            double fireTime) {
    SetInitialState();
    if (fireTime >= 0) Spin(Math::Clamp(float(Time::Now() - fireTime), 0, Time::Delta()));

    FlightProgress progress;
    do {
        if (!ignoreCollisions) {
            const StepResult result = ProcessHitsAndBounces(progress, maxDistance);
            if (result == StepResult::EndsAtBounce) break;
        }
        GetTransform().SetPosition(GetTransform().Position() + GetTransform().Forward() * progress.StepLength);
        Spin(TimeScaleManager::DeltaTime());
        co_await NextFrame{};

        progress.StepLength = std::min(TimeScaleManager::DeltaTime() * speed, maxDistance - progress.UsedRange);
        progress.UsedRange += progress.StepLength;
    } while (!progress.IsStopped && progress.UsedRange < maxDistance);

    callbackOnHit();
    if (trail) {
        if (mesh) mesh->SetEnabled(false);
        co_await FadeTrail(speed);
    }
    _runningRoutine = {};
    RequestDespawnSignal.Dispatch(*this);
}

// Processes all hits and bounces of the current step, and moves the projectile to the last bounce.
ProjectileController::StepResult ProjectileController::ProcessHitsAndBounces(FlightProgress& progress, float maxDistance) {
    while (progress.StepLength > 0) {
        const bool hasBounced = ProcessHitsUntilBounce(progress, maxDistance);
        if (!hasBounced) return StepResult::FliesRestOfStep;
        if (progress.IsStopped || progress.UsedRange >= maxDistance) return StepResult::EndsAtBounce;
    }
    return StepResult::FliesRestOfStep;
}
bool ProjectileController::ProcessHitsUntilBounce(FlightProgress& progress, float maxDistance) {
    const Transform& transform = GetTransform();
    const AimBoxParams box{transform.Position(), transform.Forward(), transform.Rotation()};
    MarkEnemiesForDeath(maxDistance, box, progress.UsedRange);

    // The cast ends at the next bounce or at the end of the step.
    const AimCastState& cast = CastAim(box, progress.StepLength);
    HitEnemiesMissedByCast(box, cast);
    progress.IsStopped = ProcessCollisions(cast);

    const std::optional<Bounce> bounce = TryDetectBounce(cast, box.Direction);
    if (!bounce) return false;
    bounce->Surface->Hit();  // shakes the surface
    PlaySound("ricochet");
    MoveToBounce(bounce->Hit, box);

    // The range of the whole step is already used. Use the distance to the bounce again, so that each bounce shortens the flight.
    const float bounceDistance = bounce->Hit.Distance;
    progress.StepLength = std::max(0.f, progress.StepLength - bounceDistance);
    progress.UsedRange += bounceDistance;
    return true;
}
void ProjectileController::MoveToBounce(const RaycastHit& bounceHit, const AimBoxParams& box) {
    Quat bounceRotation;
    AimBounceUtils::CalculateBounce(bounceHit, box.Direction, bounceRotation);
    GetTransform().SetPosition(box.Origin + box.Direction * bounceHit.Distance);
    GetTransform().SetRotation(bounceRotation * box.Orientation);
}

void ProjectileController::MarkEnemiesForDeath(float maxDistance, const AimBoxParams& aimBoxParams, float distanceFlown) {
    for (const RaycastHit& hit : CastAim(aimBoxParams, maxDistance - distanceFlown))
        if (const Hitbox* hitbox = HitboxOf(hit)) HitboxExtensions::TryMarkForDeath(*hitbox);
}

// Returns true if the enemy already counts as beaten, but the projectile has not killed him yet. Bosses may survive a hit.
static bool IsMarkedButAlive(const EnemyCharacterController& enemy) {
    return !enemy.IsBoss() && enemy.IsAlive() && enemy.IsMarkedForDeath();
}

static bool IsHitBy(const AimCastState& cast, const EnemyCharacterController& enemy) {
    return std::ranges::find(cast, &enemy, OwnerOf) != cast.end();
}

// Sweeps a wider box than CastAim(), to find enemies who have moved slightly out of the line of fire. Unused elements have no collider.
static std::array<RaycastHit, ProjectileController::MAX_RAYCAST_HITS> FindNearbyHits(const AimBoxParams& box, float distance) {
    constexpr Vec3 HalfExtents{AimRaycasting::RAYCAST_SAMPLE_HALFDEPTH, 0.2f, AimRaycasting::RAYCAST_RAY_HALFTHICKNESS};
    std::array<RaycastHit, ProjectileController::MAX_RAYCAST_HITS> hits;
    SharedPhysicsScene().SweepBox(box.Origin, HalfExtents, box.Direction, box.Orientation, distance, LayerMask::All(), hits);
    return hits;
}

// Hits enemies who are marked for death but were missed by the cast.
//
// The cast misses an enemy who has moved slightly out of the line of fire, and an enemy whose collider contains the start of the cast.
void ProjectileController::HitEnemiesMissedByCast(const AimBoxParams& box, const AimCastState& cast) {
    const int originalPierceCount = _remainingPierceCount;
    const float castDistance = cast.AimCastChain.front().EndDistanceLocal;
    for (const RaycastHit& hit : FindNearbyHits(box, castDistance)) {
        const auto* enemy = Cast<EnemyCharacterController>(OwnerOf(hit));
        if (!enemy || !IsMarkedButAlive(*enemy)) continue;

        // In this step, the projectile flies as far as the cast. Hit the enemy if the projectile would fly past him.
        const float enemyDistance = glm::dot(hit.Collider->WorldCenter() - box.Origin, box.Direction);
        const bool fliesPastEnemy = enemyDistance < castDistance;
        if (fliesPastEnemy && !IsHitBy(cast, *enemy)) ProcessCollisions({&hit, 1});
    }

    // These extra hits do not count against the number of enemies that the projectile can pierce.
    _remainingPierceCount = originalPierceCount;
}

bool ProjectileController::ProcessCollisions(std::span<const RaycastHit> hits) {
    for (const RaycastHit& hit : hits) {
        // Skip a target that was just hit. The cast may contain both the head and the body of a target.
        const Ref<Component> owner = OwnerOf(hit);
        auto* target = owner ? owner->Get<IProjectileHitReceiver>() : nullptr;
        const bool wasJustHit = owner == _lastPiercedObject;
        if (!target || wasJustHit) continue;
        _lastPiercedObject = owner;

        const bool isStopped = HitTarget(*target, hit);
        if (isStopped) return true;
    }
    return false;
}
bool ProjectileController::HitTarget(IProjectileHitReceiver& target, const RaycastHit& hit) {
    // The target decides whether the hit uses up a pierce, and whether it stops the projectile.
    const ProjectileHitInfo hitInfo = MakeHitInfo(hit);
    bool usesPierce = false, stopsProjectile = false;
    target.OnProjectileHit(hitInfo, usesPierce, stopsProjectile);
    if (auto* manager = Orvik::Core::AGame::Service<Gameplay::GameplayManager>()) manager->SignalProjectileHit.Dispatch(hitInfo);
    if (usesPierce) --_remainingPierceCount;

    LevelFx* fx = LevelFx::Instance();
    if (stopsProjectile && fx) fx->SpawnWallHit(GetTransform().Position(), GetTransform().Rotation());
    PlaySound(hitSound);
    return stopsProjectile || _remainingPierceCount < 1;
}

ProjectileHitInfo ProjectileController::MakeHitInfo(const RaycastHit& hit) const {
    ProjectileHitInfo hitInfo;
    hitInfo.OriginWeapon = _originWeapon;
    hitInfo.Point = AimRaycasting::IsValid(hit) ? hit.Point : GetTransform().Position();  // an invalid hit has no point
    hitInfo.HitRigidbody = hit.Body();
    hitInfo.SetHitCollider(hit.Collider);
    hitInfo.HitNormal = hit.Normal;
    hitInfo.Direction = GetTransform().Forward();
    hitInfo.FxType = hitType;
    hitInfo.ProjectileGO = &GetSceneObject();
    hitInfo.ShotId = _shotId;
    return hitInfo;
}

std::optional<ProjectileController::Bounce> ProjectileController::TryDetectBounce(const AimCastState& cast, Vec3 moveDirection) {
    for (const RaycastHit& hit : cast) {
        Physics::IBouncesProjectiles* surface = nullptr;
        const bool hasSurface = AimBounceUtils::TryGetBounceSurface(hit, surface);
        if (hasSurface && AimBounceUtils::IsBounce(moveDirection, hit, *surface)) return Bounce{hit, surface};
    }
    return std::nullopt;
}

void ProjectileController::Spin(float seconds) {
    if (GetTransform().ChildCount() == 0) return;
    Transform& spinningPart = GetTransform().Child(0);
    const Vec3 eulerAngles = Math::ToEuler(spinningPart.Rotation()) + Vec3(0, 0, seconds * ROTSPEED);
    spinningPart.SetRotation(Math::FromEuler(eulerAngles));
}

// Makes the trail shorter and thinner until it has vanished. Meanwhile, the trail moves forwards a little and back again.
Routine ProjectileController::FadeTrail(float speed) {
    constexpr float FadeSpeed = 1.66f;  // how much the trail's Time() decreases per second

    const Vec3 startPosition = trail->GetTransform().Position();
    float elapsed = 0;
    while (trail->Time() > 0) {
        const float deltaTime = TimeScaleManager::DeltaTime();
        elapsed += deltaTime;
        trail->SetTime(std::max(0.f, trail->Time() - FadeSpeed * deltaTime));

        // The distance first increases with the elapsed time, and then decreases with the remaining ratio.
        const float remainingRatio = trail->Time() / _trailTime;
        const float distance = elapsed * speed * remainingRatio;
        trail->GetTransform().SetPosition(startPosition + GetTransform().Forward() * distance);
        trail->SetWidthMultiplier(remainingRatio * _trailWidth);
        co_await NextFrame{};
    }

    trail->Clear();
    trail->SetEmitting(false);
    trail->SetEnabled(false);
}

void ProjectileController::PlaySound(std::string_view soundGroup) const {
    AudioManager::Play(soundGroup, {.Position = SoundPosition::Following(&GetTransform())});
}

}  // namespace Kelmar::Items::Weapons::Runtime
