#pragma once
#include <glm/gtc/quaternion.hpp>
#include <vector>

#include "engine/physics/PhysicsScene.h"

namespace Kelmar::Aiming {

struct AimBoxParams {  // start pose and direction of a box sweep, in world space
    Engine::Vec3 Origin{0}, Direction{0};
    Engine::Quat Orientation{1, 0, 0, 0};
};

struct AimCastChainSegment {  // a straight part of the aim
    Aiming::AimBoxParams AimBoxParams;
    float EndDistanceLocal = 0;   // length of this segment
    float EndDistanceGlobal = 0;  // length of the chain up to the end of this segment
    int HitCount = 0;

    Engine::Vec3 EndPoint() const { return AimBoxParams.Origin + AimBoxParams.Direction * EndDistanceLocal; }
};

// The result of an aim cast: the chain of segments, and the hits of all segments, from the first segment to the last. Hits that exceed the
// capacity are dropped. Later casts can reuse the object.
class AimCastState {
public:
    explicit AimCastState(int hitsBufferCapacity) : Hits(static_cast<std::size_t>(hitsBufferCapacity)) { AimCastChain.reserve(32); }

    int Capacity() const { return static_cast<int>(Hits.size()); }
    int Count() const { return CastHitCount; }
    // `index` should be below Count(): the other elements do not belong to the latest cast. Throws IndexRangeError if `index` is negative
    // or not below Capacity().
    Engine::RaycastHit& operator[](int index);
    const Engine::RaycastHit* begin() const { return Hits.data(); }
    const Engine::RaycastHit* end() const { return Hits.data() + CastHitCount; }
    bool TryGetCurrentLastHit(Engine::RaycastHit& hit) const;  // returns false and an empty hit if nothing was hit
    void Reset();
    std::vector<Engine::RaycastHit> GetCurrentRaycastHitsCopy() const { return {begin(), end()}; }

    std::vector<AimCastChainSegment> AimCastChain;
    std::vector<Engine::RaycastHit> Hits;
    int CastHitCount = 0;  // number of elements of Hits that belong to the latest cast
};

}  // namespace Kelmar::Aiming
