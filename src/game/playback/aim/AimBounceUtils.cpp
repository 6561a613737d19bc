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

    // Neither the normal nor the reflected direction may point in a direction that the surface forbids.
    const Vec3 reflected = glm::reflect(moveDirection, normal);
    if (!bounceSurface.CanBounceToNegativeX() && (normal.x < 0 || reflected.x < 0)) return false;
    if (!bounceSurface.CanBounceToPositiveX() && (normal.x > 0 || reflected.x > 0)) return false;
    if (!bounceSurface.CanBounceToNegativeY() && (normal.y < 0 || reflected.y < 0)) return false;
    if (!bounceSurface.CanBounceToPositiveY() && (normal.y > 0 || reflected.y > 0)) return false;
    return true;
}

void CalculateBounce(const RaycastHit& bounceHit, Vec3 moveDirection, Quat& rotationOffset) {
    rotationOffset = Math::RotationBetween(moveDirection, glm::reflect(moveDirection, FlatNormal(bounceHit)));
}

}  // namespace Kelmar::Aiming::AimBounceUtils
