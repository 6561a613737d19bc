#pragma once
#include "engine/core/MathTypes.h"
#include "engine/physics/Layers.h"
#include "engine/scene/Component.h"

namespace Engine {
class MeshRenderer;
}

namespace Kelmar {

// A disc on the ground below a character, for players without real shadows. The higher the character, the smaller the disc.
class BlobShadow : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BlobShadow>& type);

protected:
    void OnStart() override;
    void OnFrame() override;

private:
    Engine::Ref<Engine::MeshRenderer> render;  // none: the one on its object
    Engine::Ref<Engine::Transform> character;  // none: its parent
    Engine::LayerMask layerMask;
};

class SimpleTransformFollower : public Engine::Component {  // keeps its distance from the target, without turning along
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
