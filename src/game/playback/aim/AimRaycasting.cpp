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

void AimRaycasting::Cast(PhysicsScene& physicsScene, AimCastState& castState, AimBoxParams startingAimBoxParams, float maxDistance) {
    castState.Reset();
    AimBoxParams box = startingAimBoxParams;
    float remainingDistance = maxDistance;

    // Cast one straight segment after the other, until the aim no longer bounces or has reached its full length.
    do {
        const float travelledDistance = maxDistance - remainingDistance;
        const bool hasHit = CastSegment(physicsScene, castState, box, travelledDistance, remainingDistance);
        if (!hasHit) return;

        // If the aim bounces, the next segment begins at the bounce.
        const bool hasBounced = TryBounce(castState, box, remainingDistance);
        if (!hasBounced) return;
    } while (remainingDistance > 0);
}

// Moves the box to the latest hit, turns it to the reflected direction and reduces the remaining distance. Returns false if the aim does
// not bounce off this hit.
bool AimRaycasting::TryBounce(const AimCastState& castState, AimBoxParams& box, float& remainingDistance) {
    RaycastHit hit;
    if (!castState.TryGetCurrentLastHit(hit) || !IsBounce(hit, box.Direction)) return false;

    Quat bounceRotation;
    AimBounceUtils::CalculateBounce(hit, box.Direction, bounceRotation);
    box.Origin += Math::Normalize(box.Direction) * hit.Distance;
    box.Direction = bounceRotation * box.Direction;
    box.Orientation = bounceRotation * box.Orientation;
    remainingDistance = std::max(0.f, remainingDistance - hit.Distance);
    return true;
}

bool AimRaycasting::CastSegment(PhysicsScene& physicsScene, AimCastState& castState, const AimBoxParams& aimBoxParams,
                                float startingDistance, float remainingDistance) {
    // Cast the segment, and append as many hits as fit.
    WorkRaycastHitCount = PerformSingleCast(physicsScene, aimBoxParams, WorkRaycastHits, remainingDistance);
    const int newHitCount = std::min(WorkRaycastHitCount, castState.Capacity() - castState.CastHitCount);
    std::copy_n(WorkRaycastHits.begin(), newHitCount, castState.Hits.begin() + castState.CastHitCount);
    castState.CastHitCount += newHitCount;

    // The segment ends where the aim is blocked or bounces.
    RaycastHit lastHit;
    const bool endsAtHit = castState.TryGetCurrentLastHit(lastHit) && (IsBlocker(lastHit) || IsBounce(lastHit, aimBoxParams.Direction));
    const float length = endsAtHit ? lastHit.Distance : remainingDistance;
    castState.AimCastChain.push_back({aimBoxParams, length, length + startingDistance, newHitCount});
    return newHitCount > 0;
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

    // Distances are measured in the xy plane, in which the game is played.
    for (RaycastHit& hit : hits)
        if (IsValid(hit)) hit.Distance = glm::distance(Vec2(aimBoxParams.Origin), Vec2(hit.Point));

    auto& comparer = Physics::RaycastHitDistanceComparer::Instance();
    comparer.Initialize(*this);
    comparer.Sort(hits);
    hitCount = CountReachedHits(physicsScene, aimBoxParams, hits, maxDistance);
}
int AimRaycasting::CountReachedHits(PhysicsScene& physicsScene, const AimBoxParams& aimBoxParams, std::span<RaycastHit> hits,
                                    float maxDistance) {
    int count = 0;
    for (RaycastHit& hit : hits) {
        if (IsInvalid(hit)) break;  // invalid hits come last, so skip the rest
        ++count;
        bool isLastHit = IsBlocker(hit);
        if (!isLastHit && IsBounce(hit, aimBoxParams.Direction))
            isLastHit = IncreaseBouncePrecision(physicsScene, aimBoxParams, hit, maxDistance);
        if (isLastHit) break;
    }
    return count;
}

bool AimRaycasting::IncreaseBouncePrecision(PhysicsScene& physicsScene, const AimBoxParams& aimBoxParams, RaycastHit& hit,
                                            float maxDistance) {
    // The edge of the box reaches a tilted surface earlier than a ray from its center does, so the ray must be longer than the sweep.
    constexpr float ExtraDistance = 1;
    const Vec3 origin(aimBoxParams.Origin.x, aimBoxParams.Origin.y, GetZPosForRaycast(hit));
    const int rayHitCount =
        physicsScene.CastRay(origin, aimBoxParams.Direction, RAYCAST_MAX_DISTANCE + ExtraDistance, _layerMask, SecondaryWorkRaycastHits);

    // Find a hit of the ray on the same surface, to replace the hit of the box.
    const auto isBounceOffSameSurface = [&](const RaycastHit& rayHit) {
        return rayHit.Collider == hit.Collider && IsBounce(rayHit, aimBoxParams.Direction);
    };
    const auto end = SecondaryWorkRaycastHits.begin() + rayHitCount;
    const auto rayHit = std::find_if(SecondaryWorkRaycastHits.begin(), end, isBounceOffSameSurface);
    if (rayHit == end) {
        hit.Distance = 0;  // tells IsBounce() that the aim does not bounce off this hit
        return false;
    }
    if (rayHit->Distance > maxDistance + ExtraDistance) return false;
    hit = *rayHit;
    return true;
}

void AimRaycasting::PreviewRaycast(const AimCastState& aimCastState, Color debugColor) {
    for (const AimCastChainSegment& segment : aimCastState.AimCastChain)
        PreviewRaycast(segment.AimBoxParams, debugColor, segment.EndDistanceLocal);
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
bool AimRaycasting::IsOnLayer(LayerMask mask, const BoxCollider* collider) {
    return collider && mask.Contains(collider->GetSceneObject().Layer());
}

}  // namespace Kelmar::Aiming
