#pragma once
#include "engine/core/MathTypes.h"
#include "engine/scene/Component.h"

namespace Engine {

// A kinematic body for movement in the x-y plane: only code and tweens move it, and its z position stays. The colliders on its object and
// the descendants move with it.
class RigidBody2D : public Component {
public:
    static void Describe(TypeBuilder<RigidBody2D>& type);

    Vec2 Position() const;
    void SetPosition(Vec2 position);
    float Rotation() const;  // in degrees, counterclockwise on the screen
    void SetRotation(float degrees);
};

}  // namespace Engine
