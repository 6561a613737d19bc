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

// Reports the value presets that cannot be applied to the target.
static void ReportInvalidPresets(const ObjectStatePreset& objectPreset, std::vector<std::string>& errors) {
    const Object* target = objectPreset.Target();
    if (!target) return;

    for (const auto& valuePreset : objectPreset.ValuePresets) {
        if (!valuePreset || valuePreset->IsValidFor(target)) continue;
        const AStateValuePreset& invalidPreset = *valuePreset;
        const std::string presetType(Type::Of(typeid(invalidPreset))->ShortName());
        errors.push_back("'" + target->Name() + "' is no valid target for '" + presetType + "'");
    }
}

void CheckStateTargets(const Object& object, std::vector<std::string>& errors) {
    ForEachValue<ObjectStatePreset>(object, [&](const ObjectStatePreset& objectPreset) { ReportInvalidPresets(objectPreset, errors); });
}

}  // namespace Orvik::StateControls::StateChange
