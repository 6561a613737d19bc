#pragma once
#include <array>

#include "engine/content/DataAsset.h"
#include "game/playback/aim/AimCastState.h"

namespace Kelmar::Aiming {

// Casts the aim by sweeping a thin box. The result is a chain of straight segments, with a new segment after each bounce. The box is deep,
// so that it also hits objects in front of and behind the plane in which the game is played.
//
// All casts must run on one thread: they share the buffers of the instance in GlobalData.
class AimRaycasting : public Engine::DataAsset {
public:
    static constexpr float RAYCAST_SAMPLE_HALFDEPTH = 3, RAYCAST_SAMPLE_HALFTHICKNESS = 0.05f, RAYCAST_RAY_HALFTHICKNESS = 0.05f;
    static constexpr float RAYCAST_MAX_DISTANCE = 20;  // maximum length of the hero's aim
    static constexpr int MAX_RAYCAST_HITS = 256;

    static void Describe(Engine::TypeBuilder<AimRaycasting>& type);

    // Casts the whole chain. maxDistance is the maximum length of the chain.
    void Cast(Engine::PhysicsScene& physicsScene, AimCastState& castState, AimBoxParams startingAimBoxParams, float maxDistance);
    // Casts one segment and appends it to the chain in castState. startingDistance is the length of the chain before this segment. Returns
    // true if hits were added.
    bool CastSegment(Engine::PhysicsScene& physicsScene, AimCastState& castState, const AimBoxParams& aimBoxParams, float startingDistance,
                     float remainingDistance);
    // Sweeps the box once and calls ProcessHits(). Returns the number of hits that remain.
    int PerformSingleCast(Engine::PhysicsScene& physicsScene, const AimBoxParams& aimBoxParams, std::span<Engine::RaycastHit> hits,
                          float maxDistance);
    // Sorts the hits of a sweep with the RaycastHitDistanceComparer. Reduces hitCount to drop invalid hits and all hits after the first one
    // that stops or bounces the aim.
    void ProcessHits(Engine::PhysicsScene& physicsScene, const AimBoxParams& aimBoxParams, std::span<Engine::RaycastHit> hits,
                     int& hitCount, float maxDistance);
    // Replaces the hit of the box on a bouncing surface with the more precise hit of a ray. Returns false if the ray does not bounce off
    // this surface, or meets the surface too far away.
    bool IncreaseBouncePrecision(Engine::PhysicsScene& physicsScene, const AimBoxParams& aimBoxParams, Engine::RaycastHit& hit,
                                 float maxDistance);
    // Draws the swept boxes in the running game, for debugging.
    static void PreviewRaycast(const AimCastState& aimCastState, Engine::Color debugColor);
    static void PreviewRaycast(const AimBoxParams& aimBoxParams, Engine::Color debugColor, float maxDistance);
    static float GetZPosForRaycast(const Engine::RaycastHit& hit);  // returns the z at which IncreaseBouncePrecision() casts its ray

    static bool IsValid(const Engine::RaycastHit& hit);  // returns false if the swept box overlapped the collider from the start
    static bool IsInvalid(const Engine::RaycastHit& hit) { return !IsValid(hit); }
    static bool IsAimInteractible(const Engine::RaycastHit& hit);
    bool IsHeadshot(const Engine::RaycastHit& hit) const { return IsHeadshot(hit.Collider.Get()); }
    bool IsHeadshot(const Engine::BoxCollider* collider) const { return IsOnLayer(_headshotHitboxLayerMask, collider); }
    bool IsBodyShot(const Engine::RaycastHit& hit) const { return IsOnLayer(_bodyHitboxLayerMask, hit.Collider.Get()); }
    bool IsHitbox(const Engine::RaycastHit& hit) const { return IsHeadshot(hit) || IsBodyShot(hit) || IsAimInteractible(hit); }

private:
    static bool IsOnLayer(Engine::LayerMask mask, const Engine::BoxCollider* collider);
    // Returns the number of hits up to the first one that stops or bounces the aim.
    int CountReachedHits(Engine::PhysicsScene& physicsScene, const AimBoxParams& aimBoxParams, std::span<Engine::RaycastHit> hits,
                         float maxDistance);
    static bool TryBounce(const AimCastState& castState, AimBoxParams& box, float& remainingDistance);

    Engine::LayerMask _layerMask, _headshotHitboxLayerMask, _bodyHitboxLayerMask;
    std::array<Engine::RaycastHit, MAX_RAYCAST_HITS> WorkRaycastHits;           // buffer for the hits of a box sweep
    std::array<Engine::RaycastHit, MAX_RAYCAST_HITS> SecondaryWorkRaycastHits;  // buffer for the hits of a ray
    int WorkRaycastHitCount = 0;
};

}  // namespace Kelmar::Aiming
