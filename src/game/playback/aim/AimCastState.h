#pragma once
#include <glm/gtc/quaternion.hpp>
#include <vector>

#include "engine/physics/PhysicsScene.h"

namespace Kelmar::Aiming {

struct AimBoxParams {  // where the box stands that the aim sweeps, in the world
    Engine::Vec3 Origin{0}, Direction{0};
    Engine::Quat Orientation{1, 0, 0, 0};
};

struct AimCastChainSegment {  // one leg between two ricochets
    Aiming::AimBoxParams AimBoxParams;
    float EndDistanceLocal = 0;   // its length, up to the hit that ended it
    float EndDistanceGlobal = 0;  // along the whole chain
};

// What an aim cast found: its legs, and the hits of all legs in chain order. Its owner makes it once and uses it for every cast, so
// that none allocates; between casts it keeps the last result. Hits beyond the capacity are dropped.
class AimCastState {
public:
    explicit AimCastState(int hitsBufferCapacity) : Hits(static_cast<std::size_t>(hitsBufferCapacity)) { AimCastChain.reserve(32); }

    int Capacity() const { return static_cast<int>(Hits.size()); }
    int Count() const { return CastHitCount; }
    Engine::RaycastHit& operator[](int index);  // compared with the capacity, not the count; beyond it: IndexRangeError
    const Engine::RaycastHit* begin() const { return Hits.data(); }
    const Engine::RaycastHit* end() const { return Hits.data() + CastHitCount; }
    bool TryGetCurrentLastHit(Engine::RaycastHit& hit) const;  // false: an empty one, without collider
    void Reset();
    std::vector<Engine::RaycastHit> GetCurrentRaycastHitsCopy() const { return {begin(), end()}; }

    std::vector<AimCastChainSegment> AimCastChain;
    std::vector<Engine::RaycastHit> Hits;
    int CastHitCount = 0;  // how many of them belong to the last cast
};

}  // namespace Kelmar::Aiming
