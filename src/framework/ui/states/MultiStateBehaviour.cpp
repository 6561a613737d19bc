#include "framework/ui/states/MultiStateBehaviour.h"

#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Orvik::StateControls::StateChange {

void AMultiStateBehaviour::Describe(TypeBuilder<AMultiStateBehaviour>& type) {
    type.Base<Component>().Field<&AMultiStateBehaviour::currentState>("currentState");
}
bool AMultiStateBehaviour::ApplyState(std::string_view stateID) {
    currentState = stateID;
    return true;
}

void MultiStatePresetBehaviour::Describe(TypeBuilder<MultiStatePresetBehaviour>& type) {
    type.Base<AMultiStateBehaviour>().Field<&MultiStatePresetBehaviour::_statePresets>("_statePresets");
}
bool MultiStatePresetBehaviour::ApplyState(std::string_view stateID) {
    currentState = stateID;
    for (StatePreset& preset : _statePresets) {
        if (preset.StateID != currentState) continue;
        preset.Apply();
        return true;
    }
    return false;
}

void MultiStateSceneObjectBehaviour::SceneObjectItem::Describe(TypeBuilder<SceneObjectItem>& type) {
    type.Field<&SceneObjectItem::stateID>("stateID").Field<&SceneObjectItem::targets>("targets");
}
void MultiStateSceneObjectBehaviour::SceneObjectItem::SetActive(bool active) const {
    for (const Ref<SceneObject>& target : targets)
        if (target) target->SetActive(active);
}
void MultiStateSceneObjectBehaviour::Describe(TypeBuilder<MultiStateSceneObjectBehaviour>& type) {
    type.Base<AMultiStateBehaviour>().Field<&MultiStateSceneObjectBehaviour::statePresets>("statePresets");
}
bool MultiStateSceneObjectBehaviour::ApplyState(std::string_view stateID) {
    currentState = stateID;
    for (const SceneObjectItem& item : statePresets) item.SetActive(false);
    for (const SceneObjectItem& item : statePresets) {
        if (item.StateID() != currentState) continue;
        item.SetActive(true);
        return true;
    }
    return false;
}

}  // namespace Orvik::StateControls::StateChange
