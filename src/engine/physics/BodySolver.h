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

// Simulates the dynamic rigid bodies with the Bullet library. This costs nothing while there are none, and next to nothing while all of
// them are at rest. Calls for bodies that are not dynamic have no effect.
class BodySolver {
public:
    struct NewCollision {
        Ref<BoxCollider> First, Second;  // in order of creation
        Vec3 Point;
    };

    explicit BodySolver(ColliderSet& colliders);
    ~BodySolver();

    void Add(RigidBody& body);
    void Remove(RigidBody& body);
    void MarkChanged(RigidBody& body);                 // call when mass or gravity have changed; the body keeps its velocity
    void ApplyImpulse(RigidBody& body, Vec3 impulse);  // at the center of mass
    void ApplyImpulse(RigidBody& body, Vec3 impulse, Vec3 worldPoint);
    void ChangeVelocity(RigidBody& body, Vec3 change);
    std::optional<Vec3> CenterOfMass(RigidBody& body);

    void Step(float seconds, std::vector<NewCollision>& collisions);  // appends the collisions that begin in this step

private:
    struct World;
    MovingBody* Prepare(RigidBody& body);  // applies changes of other code first; null if the body is not dynamic

    ColliderSet& _colliders;
    std::unique_ptr<World> _world;  // null while there is no dynamic body
};

}  // namespace Engine
