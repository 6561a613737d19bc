#include "game/playback/aim/RaycastHitDistanceComparer.h"

#include <algorithm>
#include <array>

#include "engine/core/Resettable.h"
#include "game/playback/aim/AimRaycasting.h"

using namespace Engine;

namespace Kelmar::Physics {

RaycastHitDistanceComparer& RaycastHitDistanceComparer::Instance() {
    static constinit Resettable<RaycastHitDistanceComparer> instance;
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
    struct Rule {  // a hit with the trait First comes before a hit that has the trait Second, but not First
        Trait First, Second;
        bool Applies(unsigned earlier, unsigned later) const { return (earlier & First) && !(later & First) && (later & Second); }
    };
    constexpr Rule Rules[] = {{AimValid, AimInvalid}, {AimHitbox, AimNonHitbox}, {AimHeadshot, AimBodyshot}};
    for (const Rule& rule : Rules) {
        if (rule.Applies(traitsX, traitsY)) return -1;
        if (rule.Applies(traitsY, traitsX)) return 1;
    }

    // No rule applies, so the nearer hit comes first.
    if (distanceX < distanceY) return -1;
    return distanceX > distanceY ? 1 : 0;
}

int RaycastHitDistanceComparer::Compare(const RaycastHit& x, const RaycastHit& y) const {
    return Compare(GetTraits(x), x.Distance, GetTraits(y), y.Distance);
}

// Compare() is not transitive. For example, there may be a body, behind the body a wall that blocks the aim, and behind the wall a head.
// Then the body comes before the wall, the wall before the head, but the head before the body.
void RaycastHitDistanceComparer::Sort(std::span<RaycastHit> hits) const {
    // Use an insertion sort, because std::sort requires a transitive comparison.
    std::array<unsigned, Aiming::AimRaycasting::MAX_RAYCAST_HITS> traits;
    const std::size_t count = std::min(hits.size(), traits.size());
    for (std::size_t i = 0; i < count; ++i) {
        const RaycastHit hit = hits[i];
        const unsigned hitTraits = GetTraits(hit);

        // Insert this hit into the sorted part of the list.
        std::size_t insertIndex = i;
        while (insertIndex > 0 && Compare(hitTraits, hit.Distance, traits[insertIndex - 1], hits[insertIndex - 1].Distance) < 0) {
            hits[insertIndex] = hits[insertIndex - 1];
            traits[insertIndex] = traits[insertIndex - 1];
            --insertIndex;
        }
        hits[insertIndex] = hit;
        traits[insertIndex] = hitTraits;
    }
}

}  // namespace Kelmar::Physics
