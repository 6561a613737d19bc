#pragma once
#include "engine/scene/Component.h"

namespace Kelmar {
class BaseNonPlayerCharacterController;

// Kills a character, even a saved hostage, when an object falls on him. Add this component to a trigger around the character, on the layer
// "Crush", which collides with falling objects.
class CrushCollider : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<CrushCollider>& type);

protected:
    void OnTriggerEntered(Engine::BoxCollider&) override;

private:
    void ShowCrushFx(BaseNonPlayerCharacterController& character) const;

    Engine::Ref<BaseNonPlayerCharacterController> _CharacterController;
    Engine::Ref<Engine::Transform> _CrushFxPoint;
};

}  // namespace Kelmar
