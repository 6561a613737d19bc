#pragma once
#include "engine/core/MathTypes.h"

namespace Engine {
struct RaycastHit;
}
namespace Kelmar::Physics {
class IBouncesProjectiles;
}

// How the aim and projectiles bounce off surfaces. The z of a surface's normal is ignored, because the game is played in the xy plane.
namespace Kelmar::Aiming::AimBounceUtils {

// Returns false if the hit object has no bouncing surface, or a disabled one.
bool TryGetBounceSurface(const Engine::RaycastHit& raycastHit, Physics::IBouncesProjectiles*& bounceSurface);
// Returns false if the surface is hit from behind or does not bounce in the reflected direction.
bool IsBounce(Engine::Vec3 moveDirection, const Engine::RaycastHit& hit, const Physics::IBouncesProjectiles& bounceSurface);
// rotationOffset is the rotation from moveDirection to the reflected direction.
void CalculateBounce(const Engine::RaycastHit& bounceHit, Engine::Vec3 moveDirection, Engine::Quat& rotationOffset);

}  // namespace Kelmar::Aiming::AimBounceUtils
