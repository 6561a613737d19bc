#include "game/playback/aim/ProjectileSurfaces.h"

#include "engine/core/TypeBuilder.h"
#include "engine/motion/TransformTweens.h"
#include "engine/scene/Transform.h"
#include "game/playback/characters/BaseCharacterController.h"

using namespace Engine;

namespace Kelmar::Level {

void ProjectileBlockingSurface::Describe(TypeBuilder<ProjectileBlockingSurface>& type) { type.Base<Component>(); }

void ProjectileBouncingSurface::Describe(TypeBuilder<ProjectileBouncingSurface>& type) {
    type.Base<Component>()
        .Field<&ProjectileBouncingSurface::_Visual>("_Visual")
        .Field<&ProjectileBouncingSurface::_CanBounceToNegativeX>("_CanBounceToNegativeX")
        .Field<&ProjectileBouncingSurface::_CanBounceToPositiveX>("_CanBounceToPositiveX")
        .Field<&ProjectileBouncingSurface::_CanBounceToNegativeY>("_CanBounceToNegativeY")
        .Field<&ProjectileBouncingSurface::_CanBounceToPositiveY>("_CanBounceToPositiveY");
}
void ProjectileBouncingSurface::Hit() {
    constexpr float ShakeStrength = 0.1f, ShakeSeconds = 0.5f;
    constexpr bool CompleteEarlierShake = true;  // so that _Visual returns to its original position before it shakes again
    if (!_Visual) return;
    Tweens::Kill(*_Visual, CompleteEarlierShake);
    Tweens::ShakePosition(*_Visual, Vec3(ShakeStrength), ShakeSeconds).SetUnscaled(true);
}

void CheckBouncingSurface(const Object& object, std::vector<std::string>& errors) {
    constexpr float MinForwardZ = 0.9999f;
    const auto* surface = Cast<ProjectileBouncingSurface>(&object);
    if (!surface) return;
    const bool isTilted = std::abs(surface->GetTransform().Forward().z) < MinForwardZ;
    if (isTilted) errors.emplace_back("a bouncing surface may only be rotated about the z axis");
}

void ProjectileBouncingShield::Describe(TypeBuilder<ProjectileBouncingShield>& type) {
    type.Base<ProjectileBouncingSurface>().Field<&ProjectileBouncingShield::_Owner>("_Owner");
}
void ProjectileBouncingShield::OnEnable() {
    _Owner->SignalMarkedForDeath.AddListener({this, &ProjectileBouncingShield::OnOwnerMarkedForDeath});
}
void ProjectileBouncingShield::OnDisable() {
    if (_Owner) _Owner->SignalMarkedForDeath.RemoveListener({this, &ProjectileBouncingShield::OnOwnerMarkedForDeath});
}

}  // namespace Kelmar::Level
