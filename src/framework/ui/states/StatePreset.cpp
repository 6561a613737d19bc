#include "framework/ui/states/StatePreset.h"

#include "engine/content/ContentWalk.h"

using namespace Engine;

namespace Orvik::StateControls::StateChange {

void ApplyAll(const ValuePresetList& values, Object* target) {
    for (const auto& value : values)
        if (value) value->ApplyTo(target);
}

void ObjectStatePreset::Describe(TypeBuilder<ObjectStatePreset>& type) {
    type.Field<&ObjectStatePreset::_target>("_target").Field<&ObjectStatePreset::ValuePresets>("ValuePresets");
}
void BaseStatePreset::Describe(TypeBuilder<BaseStatePreset>& type) { type.Field<&BaseStatePreset::ObjectPresets>("ObjectPresets"); }
void BaseStatePreset::Apply() {
    for (ObjectStatePreset& preset : ObjectPresets) preset.Apply();
}
void StatePreset::Describe(TypeBuilder<StatePreset>& type) { type.Base<BaseStatePreset>().Field<&StatePreset::StateID>("StateID"); }
void StatePresetBehaviour::Describe(TypeBuilder<StatePresetBehaviour>& type) {
    type.Base<Component>().Field<&StatePresetBehaviour::_statePreset>("_statePreset");
}

void CheckStateTargets(const Object& object, std::vector<std::string>& errors) {
    ForEachValue<ObjectStatePreset>(object, [&](const ObjectStatePreset& preset) {
        const Object* target = preset.Target();
        if (!target) return;
        for (const auto& valuePreset : preset.ValuePresets) {
            const AStateValuePreset* value = valuePreset.get();
            if (!value || value->IsValidFor(target)) continue;
            const std::string valueType(Type::Of(typeid(*value))->ShortName());
            errors.push_back("'" + target->Name() + "' has nothing for " + valueType + " to change");
        }
    });
}

}  // namespace Orvik::StateControls::StateChange
