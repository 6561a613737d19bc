#pragma once
#include <tuple>

#include "engine/physics/BodySolver.h"
#include "engine/physics/ColliderSet.h"
#include "engine/physics/TriggerWatch.h"

namespace Engine {

// Everything physical, for all scenes together.
struct PhysicsWorld {
    ColliderSet Colliders;
    BodySolver Bodies{Colliders};
    TriggerWatch Triggers{Colliders};

    // Kept from call to call, so that none allocates.
    std::vector<BodySolver::Begun> Begun;
    std::vector<TriggerWatch::Entered> Entered;
    std::vector<std::tuple<float, std::uint64_t, BoxCollider*>> FoundInSphere;

    static PhysicsWorld& Current();
    static void Step(float delta, float unscaledDelta);  // the frame's share: bodies move, then the hooks are called
};

}  // namespace Engine
