#pragma once
#include <cstdint>
#include <span>

#include "engine/core/Ref.h"

namespace Engine {
struct RaycastHit;
}
namespace Kelmar::Aiming {
class AimRaycasting;
}
namespace Kelmar::Physics {

// Sorts the hits of a sweep: valid hits before invalid ones, hit boxes and other IAimInteractible objects before plain ones, heads before
// bodies, and otherwise by distance. The only instance keeps the layer masks of the AimRaycasting that initialized it first.
class RaycastHitDistanceComparer {
public:
    static RaycastHitDistanceComparer& Instance();

    void Initialize(Aiming::AimRaycasting& aimRaycasting);                        // further calls are ignored
    int Compare(const Engine::RaycastHit& x, const Engine::RaycastHit& y) const;  // negative if x comes before y, 0 if they are equal
    void Sort(std::span<Engine::RaycastHit> hits) const;                          // stable

private:
    // Bit flags. AimNonHitbox: neither a hit box nor an IAimInteractible.
    enum Trait : std::uint8_t { AimValid = 1, AimInvalid = 2, AimHitbox = 4, AimNonHitbox = 8, AimHeadshot = 16, AimBodyshot = 32 };
    unsigned GetTraits(const Engine::RaycastHit& hit) const;
    static int Compare(unsigned traitsX, float distanceX, unsigned traitsY, float distanceY);

    Engine::Ref<Aiming::AimRaycasting> AimRaycasting;
    bool inited = false;
};

}  // namespace Kelmar::Physics
