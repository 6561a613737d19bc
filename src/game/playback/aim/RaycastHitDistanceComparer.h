#pragma once
#include <span>

#include "engine/core/Ref.h"

namespace Engine {
struct RaycastHit;
}
namespace Kelmar::Aiming {
class AimRaycasting;
}
namespace Kelmar::Physics {

// Sorts the hits of a sweep. The first of these rules that distinguishes two hits decides:
// 1. Valid hits come before invalid ones.
// 2. Hitboxes and IAimInteractible objects come before all other objects.
// 3. Heads come before bodies.
// 4. Nearer hits come before more distant ones.
class RaycastHitDistanceComparer {
public:
    static RaycastHitDistanceComparer& Instance();

    void Initialize(Aiming::AimRaycasting& aimRaycasting);                        // needed before the first sort; later calls do nothing
    int Compare(const Engine::RaycastHit& x, const Engine::RaycastHit& y) const;  // returns a negative number if x comes before y
    void Sort(std::span<Engine::RaycastHit> hits) const;                          // keeps the order of equal hits

private:
    struct SortKey {  // everything that decides the order of a hit
        bool AimValid, AimHeadshot, AimBodyshot;
        bool AimHitbox;  // also true for an IAimInteractible
        float Distance;
    };
    SortKey GetSortKey(const Engine::RaycastHit& hit) const;
    static int Compare(const SortKey& a, const SortKey& b);  // returns a negative number if a comes before b

    Engine::Ref<Aiming::AimRaycasting> AimRaycasting;
    bool inited = false;
};

}  // namespace Kelmar::Physics
