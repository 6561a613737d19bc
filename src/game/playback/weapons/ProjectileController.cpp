#include "game/playback/weapons/ProjectileController.h"

#include <algorithm>
#include <array>

#include "engine/audio/AudioManager.h"
#include "engine/core/Math.h"
#include "engine/core/ProcessState.h"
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

// The buffers for aim casts, shared by all projectiles: they cast one after the other, and none needs its result in a later frame.
struct SharedCast {
    AimCastState State{ProjectileController::MAX_RAYCAST_HITS};
    Ref<AimRaycasting> Aim = Orvik::Data::GlobalData::Get<AimRaycasting>();
    int LastShotNumber = 0;

    static SharedCast& Current() {
        static constinit ProcessState<SharedCast> shared;
        return *shared;
    }
    const AimCastState& Cast(const AimBoxParams& aimBoxParams, float length) {
        Aim->Cast(PhysicsOf({}), State, aimBoxParams, length);
        return State;
    }
};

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

void ProjectileController::Fire(Ref<WeaponDefinition> originWeapon, int pierceCount, double fireTime, bool first_shot,
                                Ref<WeaponSkins::WeaponSkinDefinition> weaponSkin) {
    _originWeapon = originWeapon;
    _remainingPierceCount = pierceCount;
    _runningRoutine = StartRoutine(FlightRoutine(AimRaycasting::RAYCAST_MAX_DISTANCE, SPEED, false, {}, fireTime));
    if (first_shot || !originWeapon || !originWeapon->Sound_on_first_shot_only()) Play(shootSound);
    if (throwable && weaponSkin && mesh) mesh->SetMaterial(weaponSkin->Material());
}

void ProjectileController::SetInitialState() {
    _shotId = ++SharedCast::Current().LastShotNumber;
    _lastPiercedObject = nullptr;
    if (mesh) mesh->SetEnabled(true);
    if (!trail) return;
    trail->GetTransform().SetLocalPosition(trailPos);  // the projectile may have been returned to its pool while the trail was fading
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
    float distanceFlown = 0, step = 0;
    bool isStopped = false;
    while (ignoreCollisions || Advance(distanceFlown, step, maxDistance, isStopped)) {
        GetTransform().SetPosition(GetTransform().Position() + GetTransform().Forward() * step);
        Spin(TimeScaleManager::DeltaTime());
        co_await NextFrame{};
        step = std::min(TimeScaleManager::DeltaTime() * speed, maxDistance - distanceFlown);
        distanceFlown += step;
        if (isStopped || distanceFlown >= maxDistance) break;
    }

    callbackOnHit();
    if (trail) {
        if (mesh) mesh->SetEnabled(false);
        co_await FadeTrail(speed);
    }
    _runningRoutine = {};
    RequestDespawnSignal.Dispatch(*this);
}

// Handles all hits and ricochets on the next `step` units. Afterwards, `step` is the distance still to fly straight on. Returns false if
// the flight ends at a ricochet.
bool ProjectileController::Advance(float& distanceFlown, float& step, float maxDistance, bool& isStopped) {
    Transform& bullet = GetTransform();
    while (step > 0) {
        const AimBoxParams box{bullet.Position(), bullet.Forward(), bullet.Rotation()};
        MarkEnemiesForDeath(maxDistance, box, distanceFlown);
        const AimCastState& cast = SharedCast::Current().Cast(box, step);
        HitEnemiesMissedByCast(box, cast);
        isStopped = ProcessCollisions(cast);
        RaycastHit bounceHit;
        if (!TryDetectBounce(cast, box.Direction, bounceHit)) return true;
        Quat bounceRotation;
        AimBounceUtils::CalculateBounce(bounceHit, box.Direction, bounceRotation);
        bullet.SetPosition(box.Origin + box.Direction * bounceHit.Distance);
        bullet.SetRotation(bounceRotation * box.Orientation);
        distanceFlown += bounceHit.Distance;
        step = std::max(0.f, step - bounceHit.Distance);
        if (isStopped || distanceFlown >= maxDistance) return false;
    }
    return true;
}

void ProjectileController::MarkEnemiesForDeath(float maxDistance, const AimBoxParams& aimBoxParams, float distanceFlown) {
    for (const RaycastHit& hit : SharedCast::Current().Cast(aimBoxParams, maxDistance - distanceFlown))
        if (const Hitbox* hitbox = HitboxOf(hit)) HitboxExtensions::TryMarkForDeath(*hitbox);
}

// An ordinary enemy who is marked for death already counts as beaten, so he must not survive. But he may have moved slightly out of the
// line of fire since, or into it between two sweeps, where the next sweep starts inside his collider and misses it. Such enemies are hit
// when the projectile passes them, without any effect on its pierce count.
void ProjectileController::HitEnemiesMissedByCast(const AimBoxParams& box, const AimCastState& cast) {
    constexpr Vec3 WiderHalfExtents{AimRaycasting::RAYCAST_SAMPLE_HALFDEPTH, 0.2f, AimRaycasting::RAYCAST_RAY_HALFTHICKNESS};
    const float distance = cast.AimCastChain.front().EndDistanceLocal;
    std::array<RaycastHit, MAX_RAYCAST_HITS> nearbyHits;
    PhysicsOf({}).SweepBox(box.Origin, WiderHalfExtents, box.Direction, box.Orientation, distance, LayerMask::All(), nearbyHits);
    const int savedPierceCount = _remainingPierceCount;
    for (const RaycastHit& hit : nearbyHits) {
        const auto* enemy = Cast<EnemyCharacterController>(OwnerOf(hit));
        if (!enemy || enemy->IsBoss()) continue;
        if (!enemy->IsAlive() || !enemy->IsMarkedForDeath()) continue;
        const bool isPassed = glm::dot(hit.Collider->WorldCenter() - box.Origin, box.Direction) < distance;
        if (!isPassed) continue;
        const bool isInCast = std::ranges::find(cast, enemy, OwnerOf) != cast.end();
        if (!isInCast) ProcessCollisions({&hit, 1});
    }
    _remainingPierceCount = savedPierceCount;
}

bool ProjectileController::ProcessCollisions(std::span<const RaycastHit> hits) {
    for (const RaycastHit& hit : hits) {
        const Ref<Component> owner = OwnerOf(hit);
        auto* receiver = owner ? owner->Get<IProjectileHitReceiver>() : nullptr;
        if (!receiver || owner == _lastPiercedObject) continue;
        _lastPiercedObject = owner;

        ProjectileHitInfo info;
        info.OriginWeapon = _originWeapon;
        info.Point = AimRaycasting::IsValid(hit) ? hit.Point : GetTransform().Position();
        info.HitRigidbody = hit.Body();
        info.SetHitCollider(hit.Collider);
        info.HitNormal = hit.Normal;
        info.Direction = GetTransform().Forward();
        info.FxType = hitType;
        info.ProjectileGO = &GetSceneObject();
        info.ShotId = _shotId;
        bool decrementPierce = false, forceStop = false;
        receiver->OnProjectileHit(info, decrementPierce, forceStop);
        if (auto* manager = Orvik::Core::AGame::Service<Gameplay::GameplayManager>()) manager->SignalProjectileHit.Dispatch(info);
        if (decrementPierce) --_remainingPierceCount;
        LevelFx* fx = LevelFx::Instance();
        if (forceStop && fx) fx->SpawnWallHit(GetTransform().Position(), GetTransform().Rotation());
        Play(hitSound);
        if (forceStop || _remainingPierceCount < 1) return true;
    }
    return false;
}

bool ProjectileController::TryDetectBounce(const AimCastState& aimCastState, Vec3 moveDirection, RaycastHit& bounceHit) const {
    for (const RaycastHit& hit : aimCastState) {
        Physics::IBouncesProjectiles* surface = nullptr;
        if (!AimBounceUtils::TryGetBounceSurface(hit, surface) || !AimBounceUtils::IsBounce(moveDirection, hit, *surface)) continue;
        surface->Hit();
        bounceHit = hit;
        Play("ricochet");
        return true;
    }
    return false;
}

void ProjectileController::Spin(float seconds) {
    if (GetTransform().ChildCount() == 0) return;
    Transform& spinning = GetTransform().Child(0);
    spinning.SetRotation(Math::FromEuler(Math::ToEuler(spinning.Rotation()) + Vec3(0, 0, seconds * ROTSPEED)));
}

// The trail flies on a little while it shrinks.
Routine ProjectileController::FadeTrail(float speed) {
    const Vec3 start = trail->GetTransform().Position();
    float elapsed = 0;
    while (trail->Time() > 0) {
        elapsed += TimeScaleManager::DeltaTime();
        trail->SetTime(std::max(0.f, trail->Time() - 1.66f * TimeScaleManager::DeltaTime()));
        const float remaining = trail->Time() / _trailTime;
        trail->GetTransform().SetPosition(start + GetTransform().Forward() * (elapsed * speed * remaining));
        trail->SetWidthMultiplier(remaining * _trailWidth);
        co_await NextFrame{};
    }
    trail->Clear();
    trail->SetEmitting(false);
    trail->SetEnabled(false);
}

void ProjectileController::Play(std::string_view soundGroup) const {
    AudioManager::Play(soundGroup, {.Position = SoundPosition::Following(&GetTransform())});
}

}  // namespace Kelmar::Items::Weapons::Runtime
