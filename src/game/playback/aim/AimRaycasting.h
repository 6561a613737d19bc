#pragma once
#include <array>

#include "engine/content/DataAsset.h"
#include "game/playback/aim/AimCastState.h"

namespace Kelmar::Aiming {

// Casts the aim: a chain of thin box sweeps, 3 units deep to either side of the plane of play, that ends at the first blocker and
// ricochets off bouncing surfaces. Found through GlobalData. A cast allocates nothing; the buffers are shared, so casts never overlap.
class AimRaycasting : public Engine::DataAsset {
public:
    static constexpr float RAYCAST_SAMPLE_HALFDEPTH = 3, RAYCAST_SAMPLE_HALFTHICKNESS = 0.05f, RAYCAST_RAY_HALFTHICKNESS = 0.05f;
    static constexpr float RAYCAST_MAX_DISTANCE = 20;  // of a full chain
    static constexpr int MAX_RAYCAST_HITS = 256;

    static void Describe(Engine::TypeBuilder<AimRaycasting>& type);

    // The whole chain, of at most that length.
    void Cast(Engine::PhysicsScene& physicsScene, AimCastState& output, AimBoxParams startingAimBoxParams, float maxDistance);
    // One leg of it, appended to what the output holds.
    void CastSegment(Engine::PhysicsScene& physicsScene, AimCastState& output, const AimBoxParams& aimBoxParams, float startingDistance,
                     float remainingDistance);
    // One sweep; its hits in the order in which they count, up to what ends it. Answers their number.
    int PerformSingleCast(Engine::PhysicsScene& physicsScene, const AimBoxParams& aimBoxParams, std::span<Engine::RaycastHit> hits,
                          float maxDistance);
    void ProcessHits(Engine::PhysicsScene& physicsScene, const AimBoxParams& aimBoxParams, std::span<Engine::RaycastHit> hits,
                     int& hitCount, float maxDistance);
    // Replaces a box's hit on a bouncing surface by that of a ray. False: the ray misses that surface.
    bool IncreaseBouncePrecision(Engine::PhysicsScene& physicsScene, const AimBoxParams& aimBoxParams, Engine::RaycastHit& hit,
                                 float maxDistance);
    // Draws a cast into the running game, leg by leg, for whoever looks for a fault.
    static void PreviewRaycast(const AimCastState& aimCastState, Engine::Color debugColor);
    static void PreviewRaycast(const AimBoxParams& aimBoxParams, Engine::Color debugColor, float maxDistance);
    static float GetZPosForRaycast(const Engine::RaycastHit& hit);

    static bool IsValid(const Engine::RaycastHit& hit);  // false: the box overlapped it from the start
    static bool IsInvalid(const Engine::RaycastHit& hit) { return !IsValid(hit); }
    static bool IsAimInteractible(const Engine::RaycastHit& hit);
    bool IsHeadshot(const Engine::RaycastHit& hit) const { return IsHeadshot(hit.Collider.Get()); }
    bool IsHeadshot(const Engine::BoxCollider* collider) const { return IsOn(_headshotHitboxLayerMask, collider); }
    bool IsBodyShot(const Engine::RaycastHit& hit) const { return IsOn(_bodyHitboxLayerMask, hit.Collider.Get()); }
    bool IsHitbox(const Engine::RaycastHit& hit) const { return IsHeadshot(hit) || IsBodyShot(hit) || IsAimInteractible(hit); }

private:
    static bool IsOn(Engine::LayerMask mask, const Engine::BoxCollider* collider);
    static bool TryBounce(const AimCastState& output, AimBoxParams& aimBoxParams, float& remainingDistance);

    Engine::LayerMask _layerMask, _headshotHitboxLayerMask, _bodyHitboxLayerMask;
    std::array<Engine::RaycastHit, MAX_RAYCAST_HITS> WorkRaycastHits, SecondaryWorkRaycastHits;  // of the last sweep and its ray
    int WorkRaycastHitCount = 0;
};

}  // namespace Kelmar::Aiming
