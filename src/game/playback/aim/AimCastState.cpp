#include "game/playback/aim/AimCastState.h"

#include "engine/core/Error.h"

using namespace Engine;

namespace Kelmar::Aiming {

RaycastHit& AimCastState::operator[](int index) {
    if (index < 0 || index >= Capacity()) throw IndexRangeError("AimCastState: the index " + std::to_string(index) + " is out of range");
    return Hits[static_cast<std::size_t>(index)];
}
bool AimCastState::TryGetCurrentLastHit(RaycastHit& hit) const {
    const bool hasHit = CastHitCount > 0;
    hit = hasHit ? *std::prev(end()) : RaycastHit();
    return hasHit;
}
void AimCastState::Reset() {
    AimCastChain.clear();
    CastHitCount = 0;
}

}  // namespace Kelmar::Aiming
