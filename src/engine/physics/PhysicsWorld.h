#pragma once
#include <tuple>

#include "engine/physics/BodySolver.h"
#include "engine/physics/ColliderSet.h"
#include "engine/physics/TriggerWatch.h"

namespace Engine {

// The physics simulation, which all scenes share.
struct PhysicsWorld {
    ColliderSet Colliders;
    BodySolver Bodies{Colliders};
    TriggerWatch Triggers{Colliders};

    // Buffers of Step() and PhysicsScene::OverlapSphere(), kept to avoid allocations in each frame.
    std::vector<BodySolver::NewCollision> Collisions;
    std::vector<TriggerWatch::Entered> EnteredTriggers;
    std::vector<std::tuple<float, std::uint64_t, BoxCollider*>> FoundInSphere;  // squared distance, id of the collider, collider

    static PhysicsWorld& Current();
    // Moves the bodies, then calls OnTriggerEntered and OnCollisionBegan. Does nothing if `delta` is 0.
    static void Step(float delta, float unscaledDelta);
};

}  // namespace Engine
