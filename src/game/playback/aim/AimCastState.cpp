#include "game/playback/aim/AimCastState.h"

#include "engine/core/Error.h"

using namespace Engine;

namespace Kelmar::Aiming {

RaycastHit& AimCastState::operator[](int index) {
    if (index < 0 || index >= Capacity()) throw IndexRangeError("AimCastState: no hit " + std::to_string(index));
    return Hits[static_cast<std::size_t>(index)];
}
bool AimCastState::TryGetCurrentLastHit(RaycastHit& hit) const {
    hit = CastHitCount > 0 ? end()[-1] : RaycastHit();
    return CastHitCount > 0;
}
void AimCastState::Reset() {
    AimCastChain.clear();
    CastHitCount = 0;
}

}  // namespace Kelmar::Aiming
