#pragma once
#include <vector>

#include "engine/physics/ColliderSet.h"
#include "engine/physics/PairMemory.h"

namespace Engine {

// Finds the colliders that enter triggers. Triggers without a component that overrides OnTriggerEntered() are skipped, and so
// are pairs of colliders that IgnoreCollisions() has excluded.
class TriggerWatch {
public:
    struct Entered {
        Ref<BoxCollider> Trigger, Other;
    };

    explicit TriggerWatch(const ColliderSet& colliders) : _colliders(colliders) {}
    void FindEntered(std::vector<Entered>& entered);  // appends the pairs that are new since the previous call

private:
    void FindNewOverlaps(const ColliderSet::Entry& trigger, std::vector<Entered>& entered);

    const ColliderSet& _colliders;
    PairMemory _insidePairs;  // the id of a trigger and the id of a collider inside it
};

}  // namespace Engine
