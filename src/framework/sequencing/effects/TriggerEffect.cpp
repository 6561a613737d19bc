#include "framework/sequencing/effects/TriggerEffect.h"

using namespace Engine;

namespace Orvik::EffectSystem::TriggerEffects {

void EffectTriggerDefinition::Describe(TypeBuilder<EffectTriggerDefinition>& type) {
    type.Base<ASavedDefinition>().Field<&EffectTriggerDefinition::UniqueID>("UniqueID");
}

void ATriggerEffect::Describe(TypeBuilder<ATriggerEffect>& type) {
    type.Base<AEffect>().Base<ITriggerEffect>().Field<&ATriggerEffect::_triggers>("_triggers").Json<&ATriggerEffect::_triggers>("Trigs");
}
void ATriggerEffect::CopyValuesTo(AEffect& target) const {
    AEffect::CopyValuesTo(target);
    if (auto* triggerEffect = dynamic_cast<ATriggerEffect*>(&target)) triggerEffect->_triggers = _triggers;
}

}  // namespace Orvik::EffectSystem::TriggerEffects
