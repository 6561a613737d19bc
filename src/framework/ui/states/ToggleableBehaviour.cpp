#include "framework/ui/states/ToggleableBehaviour.h"

#include "framework/data/Variables.h"

using namespace Engine;

namespace Orvik::StateControls::Toggle {

void AToggleableBehaviour::Describe(TypeBuilder<AToggleableBehaviour>& type) {
    type.Base<Component>().Field<&AToggleableBehaviour::_state>("_state");
}

void ObjectToggleStatePreset::Describe(TypeBuilder<ObjectToggleStatePreset>& type) {
    type.Field<&ObjectToggleStatePreset::_target>("_target")
        .Field<&ObjectToggleStatePreset::OnStateValuePresets>("OnStateValuePresets")
        .Field<&ObjectToggleStatePreset::OffStateValuePresets>("OffStateValuePresets")
        .Field<&ObjectToggleStatePreset::_state>("_state");
}
void ObjectToggleStatePreset::UpdateState() {
    if (_target) StateChange::ApplyValuePresets(_state ? OnStateValuePresets : OffStateValuePresets, Target());
}

void ToggleObjectState::Describe(TypeBuilder<ToggleObjectState>& type) {
    type.Base<Component>().Field<&ToggleObjectState::_objectToggleStatePreset>("_objectToggleStatePreset");
}

void ToggleByBoolVariable::Describe(TypeBuilder<ToggleByBoolVariable>& type) {
    type.Base<Component>()
        .Field<&ToggleByBoolVariable::VariableToggle>("VariableToggle")
        .Field<&ToggleByBoolVariable::ToggleableBehaviour>("ToggleableBehaviour");
}
void ToggleByBoolVariable::OnWake() { VariableToggle->RegisterAutoUpdate({this, &ToggleByBoolVariable::OnVariableChanged}); }
void ToggleByBoolVariable::OnDestroy() {
    if (VariableToggle) VariableToggle->UnregisterAutoUpdate({this, &ToggleByBoolVariable::OnVariableChanged});
}
void ToggleByBoolVariable::OnVariableChanged(DataStructures::Variables::AVariableOf<bool>* variable, const bool&) {
    if (ToggleableBehaviour) ToggleableBehaviour->SetState(variable->Value());
}

}  // namespace Orvik::StateControls::Toggle
