#include "game/playback/props/PropDefinitions.h"

using namespace Engine;

namespace Kelmar::Entities::Props {

void PropDefinition::Describe(TypeBuilder<PropDefinition>& type) {
    type.Base<SavedDefinition>().Field<&PropDefinition::_NameLocalized>("_NameLocalized");
}
void PropDefinitionTranslator::Describe(TypeBuilder<PropDefinitionTranslator>& type) { type.Base<ADefinitionsTranslator>(); }

void ExplosivePropDefinition::Describe(TypeBuilder<ExplosivePropDefinition>& type) {
    type.Base<PropDefinition>()
        .Field<&ExplosivePropDefinition::_ExplosionForce>("_ExplosionForce")
        .Field<&ExplosivePropDefinition::_ExplosionRadius>("_ExplosionRadius")
        .Field<&ExplosivePropDefinition::_LiftModifier>("_LiftModifier");
}
void DroppablePropDefinition::Describe(TypeBuilder<DroppablePropDefinition>& type) {
    type.Base<PropDefinition>()
        .Field<&DroppablePropDefinition::_BoxCastMaxDistance>("_BoxCastMaxDistance")
        .Field<&DroppablePropDefinition::_BoxCastLayerMask>("_BoxCastLayerMask");
}

}  // namespace Kelmar::Entities::Props
