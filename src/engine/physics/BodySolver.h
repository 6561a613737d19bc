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

// Moves the dynamic bodies. It costs nothing while there are none, and next to nothing while all of them rest. What it is told of a
// body that is not dynamic has no effect.
class BodySolver {
public:
    struct Begun {
        Ref<BoxCollider> First, Second;
        Vec3 Point;
    };

    explicit BodySolver(ColliderSet& colliders);
    ~BodySolver();

    void Add(RigidBody& body);
    void Remove(RigidBody& body);
    void Reshape(RigidBody& body);             // its mass or gravity is another one; the velocity stays
    void Push(RigidBody& body, Vec3 impulse);  // at the centre of mass
    void Push(RigidBody& body, Vec3 impulse, Vec3 point);
    void ChangeVelocity(RigidBody& body, Vec3 change);
    std::optional<Vec3> CenterOfMass(RigidBody& body);

    void Step(float seconds, std::vector<Begun>& begun);  // adds the collisions that begin

private:
    struct World;                        // there while bodies are dynamic
    MovingBody* Ready(RigidBody& body);  // none: not dynamic

    ColliderSet& _colliders;
    std::unique_ptr<World> _world;
};

}  // namespace Engine
