#include "engine/physics/RigidBody2D.h"

#include "engine/core/TypeBuilder.h"
#include "engine/scene/Transform.h"

namespace Engine {

void RigidBody2D::Describe(TypeBuilder<RigidBody2D>& type) { type.Base<Component>(); }

Vec2 RigidBody2D::Position() const { return GetTransform().Position(); }
void RigidBody2D::SetPosition(Vec2 position) { GetTransform().SetPosition({position, GetTransform().Position().z}); }
float RigidBody2D::Rotation() const { return Math::ToEuler(GetTransform().Rotation()).z; }
void RigidBody2D::SetRotation(float degrees) { GetTransform().SetRotation(Math::FromEuler({0, 0, degrees})); }

}  // namespace Engine
