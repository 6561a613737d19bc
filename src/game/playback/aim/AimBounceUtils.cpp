#include "game/playback/aim/AimBounceUtils.h"

#include "engine/core/Math.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/PhysicsScene.h"
#include "engine/scene/SceneObject.h"
#include "game/playback/aim/AimInterfaces.h"

using namespace Engine;

namespace Kelmar::Aiming::AimBounceUtils {
namespace {

Vec3 FlatNormal(const RaycastHit& hit) { return Math::Normalize(Vec3(hit.Normal.x, hit.Normal.y, 0)); }

// A surface can forbid bounces towards negative or positive x or y. Returns false if the direction points partly towards a forbidden side.
bool AllowsDirection(const Physics::IBouncesProjectiles& surface, Vec3 direction) {
    if (direction.x < 0 && !surface.CanBounceToNegativeX()) return false;
    if (direction.x > 0 && !surface.CanBounceToPositiveX()) return false;
    if (direction.y < 0 && !surface.CanBounceToNegativeY()) return false;
    if (direction.y > 0 && !surface.CanBounceToPositiveY()) return false;
    return true;
}

}  // namespace

bool TryGetBounceSurface(const RaycastHit& raycastHit, Physics::IBouncesProjectiles*& bounceSurface) {
    const BoxCollider* collider = raycastHit.Collider.Get();
    bounceSurface = collider ? collider->Get<Physics::IBouncesProjectiles>() : nullptr;
    if (bounceSurface && !bounceSurface->enabled()) bounceSurface = nullptr;
    return bounceSurface != nullptr;
}

bool IsBounce(Vec3 moveDirection, const RaycastHit& hit, const Physics::IBouncesProjectiles& bounceSurface) {
    const Vec3 normal = FlatNormal(hit);
    const bool isHitFromFront = glm::dot(moveDirection, normal) < 0;
    if (!isHitFromFront || hit.Distance <= 0) return false;

    const Vec3 reflectedDirection = glm::reflect(moveDirection, normal);
    return AllowsDirection(bounceSurface, normal) && AllowsDirection(bounceSurface, reflectedDirection);
}

void CalculateBounce(const RaycastHit& bounceHit, Vec3 moveDirection, Quat& rotationOffset) {
    const Vec3 reflectedDirection = glm::reflect(moveDirection, FlatNormal(bounceHit));
    rotationOffset = Math::RotationBetween(moveDirection, reflectedDirection);
}

}  // namespace Kelmar::Aiming::AimBounceUtils
