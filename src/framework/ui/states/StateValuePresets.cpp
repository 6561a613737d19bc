#include "framework/ui/states/StateValuePresets.h"

using namespace Engine;

namespace Orvik::StateControls::StateChange::StateValuePresets {

void TransformPositionPreset::Describe(TypeBuilder<TransformPositionPreset>& type) {
    ValuePreset::Describe(type);
    type.Field<&TransformPositionPreset::SetLocal>("SetLocal");
}
void TransformPositionPreset::ApplyTo(Transform& transform) const {
    if (SetLocal)
        transform.SetLocalPosition(PresetState());
    else
        transform.SetPosition(PresetState());
}

void TransformRotationPreset::Describe(TypeBuilder<TransformRotationPreset>& type) {
    ValuePreset::Describe(type);
    type.Field<&TransformRotationPreset::SetLocal>("SetLocal");
}
void TransformRotationPreset::ApplyTo(Transform& transform) const {
    const Quat rotation = Math::FromEuler(PresetState());
    if (SetLocal)
        transform.SetLocalRotation(rotation);
    else
        transform.SetRotation(rotation);
}

}  // namespace Orvik::StateControls::StateChange::StateValuePresets
