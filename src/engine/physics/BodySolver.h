#pragma once
#include <memory>
#include <optional>
#include <vector>

#include "engine/core/MathTypes.h"
#include "engine/core/Ref.h"

namespace Engine {
class BoxCollider;
class ColliderSet;
class RigidBody;
struct MovingBody;

// Simulates dynamic rigid bodies with the Bullet library. Bodies that were not added with Add() are ignored.
class BodySolver {
public:
    struct NewCollision {
        Ref<BoxCollider> First, Second;  // First is the collider that was created earlier
        Vec3 Point;
    };

    explicit BodySolver(ColliderSet& colliders);
    ~BodySolver();

    void Add(RigidBody& body);
    void Remove(RigidBody& body);
    void MarkChanged(RigidBody& body);                 // must be called after a change of the body's Mass() or UseGravity()
    void ApplyImpulse(RigidBody& body, Vec3 impulse);  // applies the impulse at the center of mass
    void ApplyImpulse(RigidBody& body, Vec3 impulse, Vec3 worldPoint);
    void ChangeVelocity(RigidBody& body, Vec3 change);
    std::optional<Vec3> CenterOfMass(RigidBody& body);  // in world space; nullopt if the body was not added

    void Step(float seconds, std::vector<NewCollision>& collisions);  // moves the bodies and appends the new collisions

private:
    struct World;
    // Applies all external changes to the simulation and returns the simulated body, or returns null if the body was not added.
    MovingBody* GetUpToDate(RigidBody& body);

    ColliderSet& _colliders;
    std::unique_ptr<World> _world;  // null while there is no dynamic body
};

}  // namespace Engine
