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

// Which hit of a sweep counts first: valid ones before invalid ones, hit boxes and what the aim reacts to before plain objects, heads
// before bodies, and only then the nearer one. There is one for the whole process, bound to the first settings that sort with it.
class RaycastHitDistanceComparer {
public:
    static RaycastHitDistanceComparer& Instance();

    void Initialize(Aiming::AimRaycasting& aimRaycasting);                        // only the first call counts
    int Compare(const Engine::RaycastHit& x, const Engine::RaycastHit& y) const;  // below 0: x goes first; 0: neither
    void Sort(std::span<Engine::RaycastHit> hits) const;                          // equal ones keep their order

private:
    enum Trait : std::uint8_t { AimValid = 1, AimHitbox = 2, AimBounce = 4, AimHeadshot = 8, AimBodyshot = 16 };
    unsigned TraitsOf(const Engine::RaycastHit& hit) const;
    static int Compare(unsigned x, float distanceX, unsigned y, float distanceY);

    Engine::Ref<Aiming::AimRaycasting> AimRaycasting;
    bool inited = false;
};

}  // namespace Kelmar::Physics
