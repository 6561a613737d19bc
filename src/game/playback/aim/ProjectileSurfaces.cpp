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
    if (!_Visual) return;
    Tweens::Kill(*_Visual, true);  // resets the position if an earlier shake is still running
    Tweens::ShakePosition(*_Visual, Vec3(0.1f), 0.5f).SetUnscaled(true);
}

void CheckBouncingSurface(const Object& object, std::vector<std::string>& faults) {
    const auto* plate = Cast<ProjectileBouncingSurface>(&object);
    if (plate && std::abs(plate->GetTransform().Forward().z) < 0.9999f) faults.emplace_back("a plate can only be turned about z");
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
