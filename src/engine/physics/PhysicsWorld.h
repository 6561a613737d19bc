#pragma once
#include <tuple>

#include "engine/physics/BodySolver.h"
#include "engine/physics/ColliderSet.h"
#include "engine/physics/TriggerWatch.h"

namespace Engine {

// The state of the physics, which all scenes share.
struct PhysicsWorld {
    ColliderSet Colliders;
    BodySolver Bodies{Colliders};
    TriggerWatch Triggers{Colliders};

    // Buffers, kept so that Step() and OverlapSphere() need not allocate.
    std::vector<BodySolver::NewCollision> Collisions;
    std::vector<TriggerWatch::Entered> Entered;
    std::vector<std::tuple<float, std::uint64_t, BoxCollider*>> FoundInSphere;

    static PhysicsWorld& Current();
    static void Step(float delta, float unscaledDelta);  // moves the bodies, then calls OnTriggerEntered and OnCollisionBegan
};

}  // namespace Engine
