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

RaycastHitDistanceComparer::SortKey RaycastHitDistanceComparer::GetSortKey(const RaycastHit& hit) const {
    SortKey key;
    key.AimValid = Aiming::AimRaycasting::IsValid(hit);
    key.AimHeadshot = AimRaycasting->IsHeadshot(hit);
    key.AimBodyshot = AimRaycasting->IsBodyShot(hit);
    key.AimHitbox = key.AimHeadshot || key.AimBodyshot || Aiming::AimRaycasting::IsAimInteractible(hit);
    key.Distance = hit.Distance;
    return key;
}

int RaycastHitDistanceComparer::Compare(const SortKey& a, const SortKey& b) {
    constexpr int AComesFirst = -1, BComesFirst = 1, Equal = 0;
    if (a.AimValid != b.AimValid) return a.AimValid ? AComesFirst : BComesFirst;
    if (a.AimHitbox != b.AimHitbox) return a.AimHitbox ? AComesFirst : BComesFirst;

    // A head comes before a body, even if the body is nearer.
    if (a.AimHeadshot && !b.AimHeadshot && b.AimBodyshot) return AComesFirst;
    if (b.AimHeadshot && !a.AimHeadshot && a.AimBodyshot) return BComesFirst;

    if (a.Distance < b.Distance) return AComesFirst;
    if (a.Distance > b.Distance) return BComesFirst;
    return Equal;
}

int RaycastHitDistanceComparer::Compare(const RaycastHit& x, const RaycastHit& y) const { return Compare(GetSortKey(x), GetSortKey(y)); }

// Compare() is not transitive. For example, there may be a body, behind the body a wall that blocks the aim, and behind the wall a head.
// Then the body comes before the wall, the wall before the head, but the head before the body.
void RaycastHitDistanceComparer::Sort(std::span<RaycastHit> hits) const {
    // This is an insertion sort, because std::sort requires a transitive comparison. sortKeys[i] belongs to hits[i].
    std::array<SortKey, Aiming::AimRaycasting::MAX_RAYCAST_HITS> sortKeys;
    const std::size_t count = std::min(hits.size(), sortKeys.size());
    for (std::size_t i = 0; i < count; ++i) {
        const RaycastHit hit = hits[i];
        const SortKey key = GetSortKey(hit);

        // The hits before this one are already sorted. Move those that must come later up by one, and insert this hit before them.
        std::size_t insertIndex = i;
        while (insertIndex > 0 && Compare(key, sortKeys[insertIndex - 1]) < 0) {
            hits[insertIndex] = hits[insertIndex - 1];
            sortKeys[insertIndex] = sortKeys[insertIndex - 1];
            --insertIndex;
        }
        hits[insertIndex] = hit;
        sortKeys[insertIndex] = key;
    }
}

}  // namespace Kelmar::Physics
