#include "framework/ui/states/StatePreset.h"

#include "engine/content/ContentWalk.h"

using namespace Engine;

namespace Orvik::StateControls::StateChange {

void ApplyValuePresets(const ValuePresetList& valuePresets, Object* target) {
    for (const auto& valuePreset : valuePresets)
        if (valuePreset) valuePreset->ApplyTo(target);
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

        // Report each value preset that cannot be applied to this type of target.
        for (const auto& ownedPreset : preset.ValuePresets) {
            const AStateValuePreset* valuePreset = ownedPreset.get();
            if (!valuePreset || valuePreset->IsValidFor(target)) continue;
            const std::string presetType(Type::Of(typeid(*valuePreset))->ShortName());
            errors.push_back("'" + target->Name() + "' is no valid target for '" + presetType + "'");
        }
    });
}

}  // namespace Orvik::StateControls::StateChange
