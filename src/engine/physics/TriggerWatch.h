#pragma once
#include <vector>

#include "engine/physics/ColliderSet.h"
#include "engine/physics/PairMemory.h"

namespace Engine {

// Who is inside the triggers that somebody listens to.
class TriggerWatch {
public:
    struct Entered {
        Ref<BoxCollider> Trigger, Other;
    };

    explicit TriggerWatch(const ColliderSet& colliders) : _colliders(colliders) {}
    void FindEntered(std::vector<Entered>& entered);  // who was not inside at the last call

private:
    void FindInside(const ColliderSet::Entry& trigger, std::vector<Entered>& entered);

    const ColliderSet& _colliders;
    PairMemory _inside;
};

}  // namespace Engine
