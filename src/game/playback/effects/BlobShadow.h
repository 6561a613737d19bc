#pragma once
#include "engine/core/MathTypes.h"
#include "engine/physics/Layers.h"
#include "engine/scene/Component.h"

namespace Engine {
class MeshRenderer;
}

namespace Kelmar {

// A dark disc on the ground below a character. Replaces the real shadow while the player has switched shadows off. The disc gets smaller
// when the character rises.
class BlobShadow : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BlobShadow>& type);

protected:
    void OnStart() override;
    void OnFrame() override;

private:
    Engine::Ref<Engine::MeshRenderer> render;  // defaults to the renderer on the same object
    Engine::Ref<Engine::Transform> character;  // defaults to the parent
    Engine::LayerMask layerMask;
};

// Keeps its object at the initial offset from the target. Ignores rotations of the target.
class SimpleTransformFollower : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SimpleTransformFollower>& type);

protected:
    void OnStart() override;
    void OnLateFrame() override;

private:
    Engine::Ref<Engine::Transform> _targetTransform;
    Engine::Vec3 _initialVector{0};
};

}  // namespace Kelmar
