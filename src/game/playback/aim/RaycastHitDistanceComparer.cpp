#include "game/playback/aim/RaycastHitDistanceComparer.h"

#include <algorithm>
#include <array>

#include "engine/core/ProcessState.h"
#include "game/playback/aim/AimRaycasting.h"

using namespace Engine;

namespace Kelmar::Physics {

RaycastHitDistanceComparer& RaycastHitDistanceComparer::Instance() {
    static constinit ProcessState<RaycastHitDistanceComparer> instance;
    return *instance;
}

void RaycastHitDistanceComparer::Initialize(Aiming::AimRaycasting& aimRaycasting) {
    if (inited) return;
    inited = true;
    AimRaycasting = &aimRaycasting;
}

unsigned RaycastHitDistanceComparer::GetTraits(const RaycastHit& hit) const {
    unsigned traits = Aiming::AimRaycasting::IsValid(hit) ? AimValid : AimInvalid;
    if (AimRaycasting->IsHeadshot(hit)) traits |= AimHeadshot;
    if (AimRaycasting->IsBodyShot(hit)) traits |= AimBodyshot;
    const bool isHitbox = (traits & (AimHeadshot | AimBodyshot)) || Aiming::AimRaycasting::IsAimInteractible(hit);
    return traits | (isHitbox ? AimHitbox : AimNonHitbox);
}

int RaycastHitDistanceComparer::Compare(unsigned traitsX, float distanceX, unsigned traitsY, float distanceY) {
    struct Rule {  // a hit with the trait First comes before a hit with the trait Last
        Trait First, Last;
    };
    constexpr Rule Rules[] = {{AimValid, AimInvalid}, {AimHitbox, AimNonHitbox}, {AimHeadshot, AimBodyshot}};
    for (const Rule& rule : Rules) {
        const bool isFirstX = traitsX & rule.First, isFirstY = traitsY & rule.First;
        if (isFirstX && !isFirstY && (traitsY & rule.Last)) return -1;
        if (isFirstY && !isFirstX && (traitsX & rule.Last)) return 1;
    }
    return int(distanceX > distanceY) - int(distanceX < distanceY);
}

int RaycastHitDistanceComparer::Compare(const RaycastHit& x, const RaycastHit& y) const {
    return Compare(GetTraits(x), x.Distance, GetTraits(y), y.Distance);
}

// An insertion sort, because std::sort needs a transitive comparison. This one is not: a head comes before a nearer body, the body before a
// wall behind it, and that wall before the head. The hits are nearly sorted already, since physics returns them by distance.
void RaycastHitDistanceComparer::Sort(std::span<RaycastHit> hits) const {
    std::array<unsigned, Aiming::AimRaycasting::MAX_RAYCAST_HITS> traits;
    const std::size_t count = std::min(hits.size(), traits.size());
    for (std::size_t i = 0; i < count; ++i) {
        const RaycastHit hit = hits[i];
        const unsigned hitTraits = GetTraits(hit);
        std::size_t slot = i;
        while (slot > 0 && Compare(hitTraits, hit.Distance, traits[slot - 1], hits[slot - 1].Distance) < 0) {
            hits[slot] = hits[slot - 1];
            traits[slot] = traits[slot - 1];
            --slot;
        }
        hits[slot] = hit;
        traits[slot] = hitTraits;
    }
}

}  // namespace Kelmar::Physics
