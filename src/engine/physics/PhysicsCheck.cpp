#include "engine/physics/PhysicsCheck.h"

#include "engine/core/Math.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/BoxSweep.h"
#include "engine/physics/PhysicsSettings.h"
#include "engine/scene/Transform.h"

namespace Engine {
namespace {

bool IsSheared(const Box& box) {
    const auto cosine = [&](int a, int b) { return std::abs(glm::dot(box.axis[a], box.axis[b])); };
    return std::max({cosine(0, 1), cosine(0, 2), cosine(1, 2)}) > 1e-3f;
}

}  // namespace

void CheckLayers(std::vector<std::string>& errors) {
    const std::vector<std::string>& found = PhysicsRules::Current().Errors;
    errors.insert(errors.end(), found.begin(), found.end());
}

void CheckColliderShape(const Object& object, std::vector<std::string>& errors) {
    const auto* collider = Cast<BoxCollider>(&object);
    Box box;
    if (collider && MakeBox(collider->GetTransform().LocalToWorld(), Vec3(0), Vec3(1), box) && IsSheared(box))
        errors.emplace_back("a box that is turned needs an evenly scaled parent");
}

}  // namespace Engine
