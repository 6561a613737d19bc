#pragma once
#include "engine/scene/Component.h"

namespace Kelmar {
class BaseNonPlayerCharacterController;

// A trigger around a character that kills the character when something falls on it. Must be on the layer "Crush", which only falling
// objects touch.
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
