#include "game/playback/aim/RaycastHitDistanceComparer.h"

#include <algorithm>
#include <array>

#include "engine/core/ProcessState.h"
#include "game/playback/aim/AimBounceUtils.h"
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

unsigned RaycastHitDistanceComparer::TraitsOf(const RaycastHit& hit) const {
    IBouncesProjectiles* surface = nullptr;
    unsigned traits = Aiming::AimRaycasting::IsValid(hit) ? AimValid : 0;
    if (AimRaycasting->IsHeadshot(hit)) traits |= AimHeadshot | AimHitbox;
    if (AimRaycasting->IsBodyShot(hit)) traits |= AimBodyshot | AimHitbox;
    if (!(traits & AimHitbox) && Aiming::AimRaycasting::IsAimInteractible(hit)) traits |= AimHitbox;
    if (!(traits & AimHitbox) && Aiming::AimBounceUtils::TryGetBounceSurface(hit, surface)) traits |= AimBounce;
    return traits;
}

int RaycastHitDistanceComparer::Compare(unsigned x, float distanceX, unsigned y, float distanceY) {
    const auto decide = [](bool winsX, bool losesX, bool winsY, bool losesY) {
        return winsX == winsY ? 0 : int(winsY && losesX) - int(winsX && losesY);
    };
    if (const int result = decide(x & AimValid, !(x & AimValid), y & AimValid, !(y & AimValid))) return result;
    if (const int result = decide(x & AimHitbox, !(x & (AimHitbox | AimBounce)), y & AimHitbox, !(y & (AimHitbox | AimBounce))))
        return result;
    if (const int result = decide(x & AimHeadshot, x & AimBodyshot, y & AimHeadshot, y & AimBodyshot)) return result;
    return int(distanceX > distanceY) - int(distanceX < distanceY);
}

int RaycastHitDistanceComparer::Compare(const RaycastHit& x, const RaycastHit& y) const {
    return Compare(TraitsOf(x), x.Distance, TraitsOf(y), y.Distance);
}

// Heads go before farther bodies but not before nearer walls, so the comparison is not transitive, which the library's sort does not
// survive. The hits arrive nearly sorted by their distance.
void RaycastHitDistanceComparer::Sort(std::span<RaycastHit> hits) const {
    std::array<unsigned, Aiming::AimRaycasting::MAX_RAYCAST_HITS> traits;
    const std::size_t count = std::min(hits.size(), traits.size());
    for (std::size_t i = 0; i < count; ++i) {
        const RaycastHit hit = hits[i];
        const unsigned own = TraitsOf(hit);
        std::size_t place = i;
        for (; place > 0 && Compare(own, hit.Distance, traits[place - 1], hits[place - 1].Distance) < 0; --place) {
            hits[place] = hits[place - 1];
            traits[place] = traits[place - 1];
        }
        hits[place] = hit;
        traits[place] = own;
    }
}

}  // namespace Kelmar::Physics
