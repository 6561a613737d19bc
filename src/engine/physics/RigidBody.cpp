#include "engine/physics/RigidBody.h"

#include "engine/core/Math.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/scene/Transform.h"

namespace Engine {
namespace {

constexpr float ForceSeconds = 0.02f;

BodySolver& Bodies() { return PhysicsWorld::Current().Bodies; }

}  // namespace

void RigidBody::Describe(TypeBuilder<RigidBody>& type) {
    type.Base<Component>()
        .Field<&RigidBody::_Mass>("_Mass")
        .Field<&RigidBody::_IsKinematic>("_IsKinematic")
        .Field<&RigidBody::_UseGravity>("_UseGravity")
        .Field<&RigidBody::_Interpolate>("_Interpolate");
}

void RigidBody::OnEnable() {
    if (!_IsKinematic) Bodies().Add(*this);
}
void RigidBody::OnDisable() { Bodies().Remove(*this); }

void RigidBody::SetMass(float mass) {
    _Mass = mass;
    Bodies().MarkChanged(*this);
}

void RigidBody::SetKinematic(bool kinematic) {
    if (_IsKinematic == kinematic) return;
    _IsKinematic = kinematic;
    if (kinematic)
        Bodies().Remove(*this);
    else if (IsActiveAndEnabled() && !IsTemplate())
        Bodies().Add(*this);
}

void RigidBody::SetUseGravity(bool use) {
    if (_UseGravity == use) return;
    _UseGravity = use;
    Bodies().MarkChanged(*this);
}

void RigidBody::ApplyForce(Vec3 force, bool worldSpace) {
    const Vec3 worldForce = worldSpace ? force : GetTransform().DirectionToWorld(force);
    Bodies().ApplyImpulse(*this, worldForce * ForceSeconds);
}

void RigidBody::ApplyImpulse(Vec3 impulse, Vec3 worldPoint) { Bodies().ApplyImpulse(*this, impulse, worldPoint); }

void RigidBody::ChangeVelocity(Vec3 change) { Bodies().ChangeVelocity(*this, change); }

void RigidBody::ApplyExplosion(float force, Vec3 center, float radius, float upwardModifier) {
    const std::optional<Vec3> centerOfMass = Bodies().CenterOfMass(*this);
    if (!centerOfMass || !(radius > 0)) return;
    const float strength = std::max(0.0f, 1 - glm::distance(*centerOfMass, center) / radius);
    const Vec3 loweredCenter = center - Vec3(0, upwardModifier, 0);
    const Vec3 direction = Math::Normalize(*centerOfMass - loweredCenter);
    Bodies().ApplyImpulse(*this, direction * (force * strength));
}

}  // namespace Engine
