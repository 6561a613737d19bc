#pragma once
#include <array>

#include "engine/content/DataAsset.h"
#include "game/playback/aim/AimCastState.h"

namespace Kelmar::Aiming {

// Casts the aim: a chain of sweeps of a thin box that bounces off surfaces and ends at the first IAimBlocker. The box is 6 units deep, so
// that it also hits what stands beside the plane in which the game is played. Get the one instance from GlobalData. Casting allocates no
// memory, but uses buffers of the instance: do not cast from several threads.
class AimRaycasting : public Engine::DataAsset {
public:
    static constexpr float RAYCAST_SAMPLE_HALFDEPTH = 3, RAYCAST_SAMPLE_HALFTHICKNESS = 0.05f, RAYCAST_RAY_HALFTHICKNESS = 0.05f;
    static constexpr float RAYCAST_MAX_DISTANCE = 20;  // length of the whole chain
    static constexpr int MAX_RAYCAST_HITS = 256;

    static void Describe(Engine::TypeBuilder<AimRaycasting>& type);

    // Casts the whole chain. maxDistance is its total length.
    void Cast(Engine::PhysicsScene& physicsScene, AimCastState& output, AimBoxParams startingAimBoxParams, float maxDistance);
    // Casts one segment of the chain and appends it to output. startingDistance is the length of the chain before it.
    void CastSegment(Engine::PhysicsScene& physicsScene, AimCastState& output, const AimBoxParams& aimBoxParams, float startingDistance,
                     float remainingDistance);
    // Sweeps the box once. Returns the number of hits up to the one that stops or bounces the aim; RaycastHitDistanceComparer sorts them.
    int PerformSingleCast(Engine::PhysicsScene& physicsScene, const AimBoxParams& aimBoxParams, std::span<Engine::RaycastHit> hits,
                          float maxDistance);
    // Sorts the hits of a sweep and drops those behind the one that stops or bounces the aim.
    void ProcessHits(Engine::PhysicsScene& physicsScene, const AimBoxParams& aimBoxParams, std::span<Engine::RaycastHit> hits,
                     int& hitCount, float maxDistance);
    // Replaces the box's hit on a bouncing surface with the hit of a ray. Returns false if the ray misses the surface.
    bool IncreaseBouncePrecision(Engine::PhysicsScene& physicsScene, const AimBoxParams& aimBoxParams, Engine::RaycastHit& hit,
                                 float maxDistance);
    // Draws the swept boxes in the running game, for debugging.
    static void PreviewRaycast(const AimCastState& aimCastState, Engine::Color debugColor);
    static void PreviewRaycast(const AimBoxParams& aimBoxParams, Engine::Color debugColor, float maxDistance);
    static float GetZPosForRaycast(const Engine::RaycastHit& hit);

    static bool IsValid(const Engine::RaycastHit& hit);  // false if the box overlapped the collider from the start
    static bool IsInvalid(const Engine::RaycastHit& hit) { return !IsValid(hit); }
    static bool IsAimInteractible(const Engine::RaycastHit& hit);
    bool IsHeadshot(const Engine::RaycastHit& hit) const { return IsHeadshot(hit.Collider.Get()); }
    bool IsHeadshot(const Engine::BoxCollider* collider) const { return IsOnLayer(_headshotHitboxLayerMask, collider); }
    bool IsBodyShot(const Engine::RaycastHit& hit) const { return IsOnLayer(_bodyHitboxLayerMask, hit.Collider.Get()); }
    bool IsHitbox(const Engine::RaycastHit& hit) const { return IsHeadshot(hit) || IsBodyShot(hit) || IsAimInteractible(hit); }

private:
    static bool IsOnLayer(Engine::LayerMask mask, const Engine::BoxCollider* collider);
    static bool TryBounce(const AimCastState& output, AimBoxParams& aimBoxParams, float& remainingDistance);

    Engine::LayerMask _layerMask, _headshotHitboxLayerMask, _bodyHitboxLayerMask;
    std::array<Engine::RaycastHit, MAX_RAYCAST_HITS> WorkRaycastHits, SecondaryWorkRaycastHits;  // buffers for box sweeps and for rays
    int WorkRaycastHitCount = 0;
};

}  // namespace Kelmar::Aiming
