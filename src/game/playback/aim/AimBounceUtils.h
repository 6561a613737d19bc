#pragma once
#include "engine/core/MathTypes.h"

namespace Engine {
struct RaycastHit;
}
namespace Kelmar::Physics {
class IBouncesProjectiles;
}

// How aim and projectiles ricochet. Only the x and y of a surface's normal count: play is flat.
namespace Kelmar::Aiming::AimBounceUtils {

bool TryGetBounceSurface(const Engine::RaycastHit& raycastHit, Physics::IBouncesProjectiles*& bounceSurface);  // an enabled one
bool IsBounce(Engine::Vec3 moveDirection, const Engine::RaycastHit& hit, const Physics::IBouncesProjectiles& bounceSurface);
// Turns the incoming direction into the reflected one.
void CalculateBounce(const Engine::RaycastHit& bounceHit, Engine::Vec3 moveDirection, Engine::Quat& rotationOffset);

}  // namespace Kelmar::Aiming::AimBounceUtils
