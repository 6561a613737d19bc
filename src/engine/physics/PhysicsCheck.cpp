#include "engine/physics/PhysicsCheck.h"

#include "engine/content/Content.h"
#include "engine/core/Math.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/BoxSweep.h"
#include "engine/physics/PhysicsSettings.h"
#include "engine/scene/Stage.h"
#include "engine/scene/Transform.h"

namespace Engine {
namespace {

bool IsSheared(const Box& box) {
    const auto lean = [&](int a, int b) { return std::abs(glm::dot(box.axis[a], box.axis[b])); };
    return std::max({lean(0, 1), lean(0, 2), lean(1, 2)}) > 1e-3f;
}

}  // namespace

void CheckPhysicsContent(std::vector<std::string>& faults) {
    const std::vector<std::string>& layers = PhysicsRules::Current().Faults;
    faults.insert(faults.end(), layers.begin(), layers.end());

    std::vector<BoxCollider*> colliders;
    for (const Ref<SceneObject>& root : Content::LoadAll<SceneObject>()) {
        colliders.clear();
        root->GetBelow(colliders, true);
        for (const BoxCollider* collider : colliders) {
            Box box;
            if (MakeBox(collider->GetTransform().LocalToWorld(), Vec3(0), Vec3(1), box) && IsSheared(box))
                faults.push_back(Stage::PathOf(*collider) + ": a box that is turned needs an evenly scaled parent");
        }
    }
}

}  // namespace Engine
