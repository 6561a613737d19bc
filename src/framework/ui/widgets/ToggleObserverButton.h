#pragma once
#include "framework/data/Observables.h"

namespace Engine {
class Button;
}
namespace Orvik::StateControls::Toggle {
class AToggleableBehaviour;
}

namespace Orvik::CustomUI::Buttons {

// A button that inverts an observed bool value when it is clicked. A toggle shows the current value.
class ToggleObserverButton : public DataStructures::Observables::ObserverBehaviour<bool> {
public:
    static void Describe(Engine::TypeBuilder<ToggleObserverButton>& type);
    Engine::Ref<Engine::Button> Button;
    Engine::Ref<StateControls::Toggle::AToggleableBehaviour> ToggleableBehaviour;

protected:
    void OnStart() override;
    void OnDestroy() override;
    void OnValueChanged(bool newValue, bool oldValue) override;
    virtual void OnClick();
};

}  // namespace Orvik::CustomUI::Buttons
