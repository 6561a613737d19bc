#include "framework/ui/widgets/ToggleObserverButton.h"

#include "engine/core/Log.h"
#include "engine/ui/Controls.h"
#include "framework/ui/states/ToggleableBehaviour.h"

using namespace Engine;

namespace Orvik::CustomUI::Buttons {

void ToggleObserverButton::Describe(TypeBuilder<ToggleObserverButton>& type) {
    type.Base<ObserverBehaviour<bool>>().Field<&ToggleObserverButton::Button>("Button").Field<&ToggleObserverButton::ToggleableBehaviour>(
        "ToggleableBehaviour");
}

void ToggleObserverButton::OnStart() {
    if (Button)
        Button->SignalClicked().AddListener({this, &ToggleObserverButton::OnClick});
    else
        Log::Error("[" + Name() + "] => ToggleObserverButton missing reference", this);
}
void ToggleObserverButton::OnDestroy() {
    Button = nullptr;
    ObserverBehaviour::OnDestroy();
}
void ToggleObserverButton::OnValueChanged(bool newValue, bool) {
    if (ToggleableBehaviour) ToggleableBehaviour->SetState(newValue);
}
void ToggleObserverButton::OnClick() {
    bool value = false;
    if (TryGetObservedValue(value)) TrySetObservedValue(!value);
}

}  // namespace Orvik::CustomUI::Buttons
