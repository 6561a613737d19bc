#pragma once
#include "engine/core/MathTypes.h"
#include "engine/scene/Component.h"

namespace Engine {

// Moves and rotates a scene object in the x-y plane, without simulating physics. The z position of the object stays the same.
class RigidBody2D : public Component {
public:
    static void Describe(TypeBuilder<RigidBody2D>& type);

    Vec2 Position() const;
    void SetPosition(Vec2 position);
    float Rotation() const;  // in degrees around the z axis
    void SetRotation(float degrees);
};

}  // namespace Engine
