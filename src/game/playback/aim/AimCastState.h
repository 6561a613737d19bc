#pragma once
#include <glm/gtc/quaternion.hpp>
#include <vector>

#include "engine/physics/PhysicsScene.h"

namespace Kelmar::Aiming {

struct AimBoxParams {  // start pose and direction of a box sweep, in world space
    Engine::Vec3 Origin{0}, Direction{0};
    Engine::Quat Orientation{1, 0, 0, 0};
};

struct AimCastChainSegment {  // one straight line of the aim, from one bounce to the next
    Aiming::AimBoxParams AimBoxParams;
    float EndDistanceLocal = 0;   // length of this segment
    float EndDistanceGlobal = 0;  // length of the chain up to the end of this segment
};

// The result of an aim cast: the chain of segments, and the hits of all segments in that order. Reuse one object for all casts, so that
// casting allocates no memory. Hits beyond the capacity are dropped.
class AimCastState {
public:
    explicit AimCastState(int hitsBufferCapacity) : Hits(static_cast<std::size_t>(hitsBufferCapacity)) { AimCastChain.reserve(32); }

    int Capacity() const { return static_cast<int>(Hits.size()); }
    int Count() const { return CastHitCount; }
    Engine::RaycastHit& operator[](int index);  // throws IndexRangeError beyond Capacity(), not already beyond Count()
    const Engine::RaycastHit* begin() const { return Hits.data(); }
    const Engine::RaycastHit* end() const { return Hits.data() + CastHitCount; }
    bool TryGetCurrentLastHit(Engine::RaycastHit& hit) const;  // returns false and an empty hit if nothing was hit
    void Reset();
    std::vector<Engine::RaycastHit> GetCurrentRaycastHitsCopy() const { return {begin(), end()}; }

    std::vector<AimCastChainSegment> AimCastChain;
    std::vector<Engine::RaycastHit> Hits;
    int CastHitCount = 0;  // number of elements of Hits that are in use
};

}  // namespace Kelmar::Aiming
