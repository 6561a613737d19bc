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

// Sorts the hits of a sweep. Valid hits come before invalid ones, hitboxes and IAimInteractible objects before all other objects, and heads
// before bodies. Otherwise, the nearer hit comes first.
class RaycastHitDistanceComparer {
public:
    static RaycastHitDistanceComparer& Instance();

    void Initialize(Aiming::AimRaycasting& aimRaycasting);                        // needed before the first sort; later calls do nothing
    int Compare(const Engine::RaycastHit& x, const Engine::RaycastHit& y) const;  // returns a negative number if x comes before y
    void Sort(std::span<Engine::RaycastHit> hits) const;                          // keeps the order of equal hits

private:
    // Bit flags. An IAimInteractible counts as a hitbox.
    enum Trait : std::uint8_t { AimValid = 1, AimInvalid = 2, AimHitbox = 4, AimNonHitbox = 8, AimHeadshot = 16, AimBodyshot = 32 };
    unsigned GetTraits(const Engine::RaycastHit& hit) const;
    static int Compare(unsigned traitsX, float distanceX, unsigned traitsY, float distanceY);

    Engine::Ref<Aiming::AimRaycasting> AimRaycasting;
    bool inited = false;
};

}  // namespace Kelmar::Physics
