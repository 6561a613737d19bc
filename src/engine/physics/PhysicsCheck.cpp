#include "engine/physics/PhysicsCheck.h"

#include "engine/core/Math.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/BoxSweep.h"
#include "engine/physics/PhysicsSettings.h"
#include "engine/scene/Transform.h"

namespace Engine {
namespace {

bool IsSheared(const Box& box) {
    const auto lean = [&](int a, int b) { return std::abs(glm::dot(box.axis[a], box.axis[b])); };
    return std::max({lean(0, 1), lean(0, 2), lean(1, 2)}) > 1e-3f;
}

}  // namespace

void CheckLayers(std::vector<std::string>& faults) {
    const std::vector<std::string>& layers = PhysicsRules::Current().Faults;
    faults.insert(faults.end(), layers.begin(), layers.end());
}

void CheckBox(const Object& object, std::vector<std::string>& faults) {
    const auto* collider = Cast<BoxCollider>(&object);
    Box box;
    if (collider && MakeBox(collider->GetTransform().LocalToWorld(), Vec3(0), Vec3(1), box) && IsSheared(box))
        faults.emplace_back("a box that is turned needs an evenly scaled parent");
}

}  // namespace Engine
