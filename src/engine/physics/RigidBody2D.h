#pragma once
#include "engine/core/MathTypes.h"
#include "engine/scene/Component.h"

namespace Engine {

// A body in the plane of the play, which keeps its depth. It is always kinematic: nothing but code and tweens moves it, and the
// colliders on it and below come along.
class RigidBody2D : public Component {
public:
    static void Describe(TypeBuilder<RigidBody2D>& type);

    Vec2 Position() const;
    void SetPosition(Vec2 position);
    float Rotation() const;  // degrees, against the clock as the viewer sees it
    void SetRotation(float degrees);
};

}  // namespace Engine
