#pragma once
#include <vector>

#include "engine/physics/ColliderSet.h"
#include "engine/physics/PairMemory.h"

namespace Engine {

// Finds the colliders that enter triggers. Triggers without a component that overrides OnTriggerEntered are skipped.
class TriggerWatch {
public:
    struct Entered {
        Ref<BoxCollider> Trigger, Other;
    };

    explicit TriggerWatch(const ColliderSet& colliders) : _colliders(colliders) {}
    void FindEntered(std::vector<Entered>& entered);  // appends the colliders that were not inside at the last call

private:
    void FindInside(const ColliderSet::Entry& trigger, std::vector<Entered>& entered);

    const ColliderSet& _colliders;
    PairMemory _inside;
};

}  // namespace Engine
