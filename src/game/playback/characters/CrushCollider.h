#pragma once
#include "engine/scene/Component.h"

namespace Kelmar {
class BaseNonPlayerCharacterController;

// A trigger around a character that kills him as soon as anything falls into it, once. On a layer that meets only what falls.
class CrushCollider : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<CrushCollider>& type);

protected:
    void OnTriggerEntered(Engine::BoxCollider&) override;

private:
    Engine::Ref<BaseNonPlayerCharacterController> _CharacterController;
    Engine::Ref<Engine::Transform> _CrushFxPoint;
};

}  // namespace Kelmar
