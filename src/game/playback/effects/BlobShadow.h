#pragma once
#include "engine/core/MathTypes.h"
#include "engine/physics/Layers.h"
#include "engine/scene/Component.h"

namespace Engine {
class MeshRenderer;
}

namespace Kelmar {

// A disc on the ground below a character, shown while real shadows are switched off. The higher the character, the smaller the disc.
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

class SimpleTransformFollower : public Engine::Component {  // keeps its initial offset from the target; ignores rotation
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
