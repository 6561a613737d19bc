#include "engine/physics/PhysicsCheck.h"

#include "engine/core/Math.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/BoxSweep.h"
#include "engine/physics/PhysicsSettings.h"
#include "engine/scene/Transform.h"

namespace Engine {
namespace {

// Returns true if the axes of the box are not perpendicular to each other.
bool IsSheared(const Box& box) {
    constexpr float Tolerance = 1e-3f;
    const auto absCosine = [&](int firstAxis, int secondAxis) { return std::abs(glm::dot(box.axes[firstAxis], box.axes[secondAxis])); };
    return std::max({absCosine(0, 1), absCosine(0, 2), absCosine(1, 2)}) > Tolerance;
}

}  // namespace

void CheckLayers(std::vector<std::string>& errors) {
    const std::vector<std::string>& layerErrors = PhysicsRules::Current().Errors;
    errors.insert(errors.end(), layerErrors.begin(), layerErrors.end());
}

void CheckColliderShape(const Object& object, std::vector<std::string>& errors) {
    const auto* collider = Cast<BoxCollider>(&object);
    if (!collider) return;
    Box unitBox;
    const bool hasVolume = MakeBox(collider->GetTransform().LocalToWorld(), Vec3(0), Vec3(1), unitBox);
    if (hasVolume && IsSheared(unitBox)) errors.emplace_back("a rotated box collider needs a parent with the same scale along all axes");
}

}  // namespace Engine
