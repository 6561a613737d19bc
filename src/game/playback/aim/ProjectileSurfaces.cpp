#include "game/playback/aim/ProjectileSurfaces.h"

#include "engine/core/Type.h"
#include "engine/motion/TransformTweens.h"
#include "engine/scene/Loop.h"
#include "engine/scene/Transform.h"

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
    if (_Visual) Tweens::ShakePosition(*_Visual, Vec3(0.1f), 0.5f).SetUnscaled(true);
}

void CheckPlate(std::string_view file, const Object& object, std::vector<std::string>& faults) {
    const auto* plate = Cast<ProjectileBouncingSurface>(&object);
    if (plate && std::abs(plate->GetTransform().Forward().z) < 0.9999f)
        faults.push_back(std::string(file) + ": " + Loop::PathOf(object) + ": a plate can only be turned about z");
}

}  // namespace Kelmar::Level
