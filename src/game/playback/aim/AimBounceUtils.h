#pragma once
#include "engine/core/MathTypes.h"

namespace Engine {
struct RaycastHit;
}
namespace Kelmar::Physics {
class IBouncesProjectiles;
}

// How the aim and projectiles bounce off surfaces in the xy plane. The z of a surface's normal is ignored.
namespace Kelmar::Aiming::AimBounceUtils {

// Returns false, and null in bounceSurface, if the hit object has no enabled bouncing surface.
bool TryGetBounceSurface(const Engine::RaycastHit& raycastHit, Physics::IBouncesProjectiles*& bounceSurface);
// Returns true if the surface is hit from the front, the distance is above 0, and the CanBounceTo...() functions allow the bounce.
bool IsBounce(Engine::Vec3 moveDirection, const Engine::RaycastHit& hit, const Physics::IBouncesProjectiles& bounceSurface);
// Sets rotationOffset to the rotation from moveDirection to the reflected direction.
void CalculateBounce(const Engine::RaycastHit& bounceHit, Engine::Vec3 moveDirection, Engine::Quat& rotationOffset);

}  // namespace Kelmar::Aiming::AimBounceUtils
