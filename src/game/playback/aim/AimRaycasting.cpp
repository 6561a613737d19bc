#include "game/playback/aim/AimRaycasting.h"

#include <algorithm>

#include "diagnostics/debug/PhysicsDebugging.h"
#include "engine/core/Math.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/RigidBody.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "game/playback/aim/AimBounceUtils.h"
#include "game/playback/aim/AimInterfaces.h"
#include "game/playback/aim/RaycastHitDistanceComparer.h"

using namespace Engine;

namespace Kelmar::Aiming {
namespace {

constexpr Vec3 RaycastBoxHalfExtents{AimRaycasting::RAYCAST_SAMPLE_HALFDEPTH, AimRaycasting::RAYCAST_SAMPLE_HALFTHICKNESS,
                                     AimRaycasting::RAYCAST_RAY_HALFTHICKNESS};

bool IsBlocker(const RaycastHit& hit) { return hit.Collider && hit.Collider->Get<Physics::IAimBlocker>(); }
bool IsBounce(const RaycastHit& hit, Vec3 direction) {
    Physics::IBouncesProjectiles* surface = nullptr;
    return AimBounceUtils::TryGetBounceSurface(hit, surface) && AimBounceUtils::IsBounce(direction, hit, *surface);
}

}  // namespace

void AimRaycasting::Describe(TypeBuilder<AimRaycasting>& type) {
    type.Base<DataAsset>()
        .Field<&AimRaycasting::_layerMask>("_layerMask")
        .Field<&AimRaycasting::_headshotHitboxLayerMask>("_headshotHitboxLayerMask")
        .Field<&AimRaycasting::_bodyHitboxLayerMask>("_bodyHitboxLayerMask");
}

void AimRaycasting::Cast(PhysicsScene& physicsScene, AimCastState& output, AimBoxParams startingAimBoxParams, float maxDistance) {
    output.Reset();
    AimBoxParams& current = startingAimBoxParams;
    float remaining = maxDistance;
    int hitsBefore;
    do {
        hitsBefore = output.CastHitCount;
        CastSegment(physicsScene, output, current, maxDistance - remaining, remaining);
    } while (output.CastHitCount > hitsBefore && TryBounce(output, current, remaining) && remaining > 0);
}

bool AimRaycasting::TryBounce(const AimCastState& output, AimBoxParams& aimBoxParams, float& remainingDistance) {
    RaycastHit hit;
    if (!output.TryGetCurrentLastHit(hit) || !IsBounce(hit, aimBoxParams.Direction)) return false;
    Quat turn;
    AimBounceUtils::CalculateBounce(hit, aimBoxParams.Direction, turn);
    aimBoxParams = {.Origin = aimBoxParams.Origin + Math::Normalize(aimBoxParams.Direction) * hit.Distance,
                    .Direction = turn * aimBoxParams.Direction,
                    .Orientation = turn * aimBoxParams.Orientation};
    remainingDistance = std::max(0.f, remainingDistance - hit.Distance);
    return true;
}

void AimRaycasting::CastSegment(PhysicsScene& physicsScene, AimCastState& output, const AimBoxParams& aimBoxParams, float startingDistance,
                                float remainingDistance) {
    WorkRaycastHitCount = PerformSingleCast(physicsScene, aimBoxParams, WorkRaycastHits, remainingDistance);
    const int copied = std::min(WorkRaycastHitCount, output.Capacity() - output.CastHitCount);
    std::copy_n(WorkRaycastHits.begin(), copied, output.Hits.begin() + output.CastHitCount);
    output.CastHitCount += copied;

    RaycastHit last;
    const bool isCutShort = output.TryGetCurrentLastHit(last) && (IsBlocker(last) || IsBounce(last, aimBoxParams.Direction));
    const float end = isCutShort ? last.Distance : remainingDistance;
    output.AimCastChain.push_back({aimBoxParams, end, end + startingDistance});
}

int AimRaycasting::PerformSingleCast(PhysicsScene& physicsScene, const AimBoxParams& aimBoxParams, std::span<RaycastHit> hits,
                                     float maxDistance) {
    int hitCount = physicsScene.SweepBox(aimBoxParams.Origin, RaycastBoxHalfExtents, aimBoxParams.Direction, aimBoxParams.Orientation,
                                         maxDistance, _layerMask, hits);
    ProcessHits(physicsScene, aimBoxParams, hits, hitCount, maxDistance);
    return hitCount;
}

void AimRaycasting::ProcessHits(PhysicsScene& physicsScene, const AimBoxParams& aimBoxParams, std::span<RaycastHit> hits, int& hitCount,
                                float maxDistance) {
    hits = hits.first(static_cast<std::size_t>(hitCount));
    for (RaycastHit& hit : hits)
        if (IsValid(hit)) hit.Distance = glm::distance(Vec2(aimBoxParams.Origin), Vec2(hit.Point));
    auto& comparer = Physics::RaycastHitDistanceComparer::Instance();
    comparer.Initialize(*this);
    comparer.Sort(hits);

    for (int i = 0; i < hitCount; ++i) {
        RaycastHit& hit = hits[static_cast<std::size_t>(i)];
        if (IsInvalid(hit)) {
            hitCount = i;
        } else if (IsBlocker(hit) ||
                   (IsBounce(hit, aimBoxParams.Direction) && IncreaseBouncePrecision(physicsScene, aimBoxParams, hit, maxDistance))) {
            hitCount = i + 1;
        }
    }
}

bool AimRaycasting::IncreaseBouncePrecision(PhysicsScene& physicsScene, const AimBoxParams& aimBoxParams, RaycastHit& hit,
                                            float maxDistance) {
    const Vec3 origin(aimBoxParams.Origin.x, aimBoxParams.Origin.y, GetZPosForRaycast(hit));
    // The box touches a plate before its middle does. A ray that ended with the sweep would miss there, and a projectile, which sweeps
    // frame by frame, would leave the aim's path.
    constexpr float Reserve = 1;
    const int count =
        physicsScene.CastRay(origin, aimBoxParams.Direction, RAYCAST_MAX_DISTANCE + Reserve, _layerMask, SecondaryWorkRaycastHits);
    const auto end = SecondaryWorkRaycastHits.begin() + count;
    // Another plate that the ray also meets would take the place of this one, and of the enemies before it.
    const auto found = std::find_if(SecondaryWorkRaycastHits.begin(), end, [&](const RaycastHit& rayHit) {
        return rayHit.Collider == hit.Collider && IsBounce(rayHit, aimBoxParams.Direction);
    });
    if (found == end) hit.Distance = 0;  // only its edge is in the way, where neither aim nor shots turn
    if (found == end || found->Distance > maxDistance + Reserve) return false;
    hit = *found;
    return true;
}

void AimRaycasting::PreviewRaycast(const AimCastState& aimCastState, Color debugColor) {
    for (const AimCastChainSegment& leg : aimCastState.AimCastChain) PreviewRaycast(leg.AimBoxParams, debugColor, leg.EndDistanceLocal);
}
void AimRaycasting::PreviewRaycast(const AimBoxParams& aimBoxParams, Color debugColor, float maxDistance) {
    using Physics::PhysicsDebugging;
    PhysicsDebugging::DrawBoxCastBox(aimBoxParams.Origin, RaycastBoxHalfExtents, aimBoxParams.Orientation, aimBoxParams.Direction,
                                     maxDistance, debugColor, PhysicsDebugging::DebugDrawer::Runtime());
}

float AimRaycasting::GetZPosForRaycast(const RaycastHit& hit) {
    const RigidBody* body = hit.Body();
    return body ? body->GetTransform().Position().z : hit.Point.z;
}

bool AimRaycasting::IsValid(const RaycastHit& hit) { return hit.Point != Vec3(0); }
bool AimRaycasting::IsAimInteractible(const RaycastHit& hit) { return hit.Collider && hit.Collider->Get<Physics::IAimInteractible>(); }
bool AimRaycasting::IsOn(LayerMask mask, const BoxCollider* collider) {
    return collider && mask.Contains(collider->GetSceneObject().Layer());
}

}  // namespace Kelmar::Aiming
