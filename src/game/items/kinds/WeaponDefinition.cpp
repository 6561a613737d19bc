#include "game/items/kinds/WeaponDefinition.h"

#include "engine/scene/SceneObject.h"
#include "game/playback/characters/AttachmentPointsMapping.h"
#include "game/playback/weapons/ProjectileController.h"
#include "game/utils/SignalHolder.h"

using namespace Engine;

namespace Kelmar::Items::Weapons {

void WeaponCategory::Describe(TypeBuilder<WeaponCategory>& type) { type.Base<ItemCategory>(); }

void WeaponFireEvent::Describe(TypeBuilder<WeaponFireEvent>& type) {
    type.Field<&WeaponFireEvent::AnimatorTrigger>("AnimatorTrigger").Field<&WeaponFireEvent::SignalToDispatch>("SignalToDispatch");
}
void WeaponAttachment::Describe(TypeBuilder<WeaponAttachment>& type) {
    type.Field<&WeaponAttachment::AttachmentPointID>("AttachmentPointID")
        .Field<&WeaponAttachment::Template>("Template")
        .Field<&WeaponAttachment::WeaponFireEvents>("WeaponFireEvents");
}

void WeaponDefinition::Describe(TypeBuilder<WeaponDefinition>& type) {
    type.Base<ItemDefinitionOf>()
        .Field<&WeaponDefinition::attachmentDefinitions>("attachmentDefinitions")
        .Field<&WeaponDefinition::projectileTemplate>("projectileTemplate")
        .Field<&WeaponDefinition::magazineCapacity>("magazineCapacity")
        .Field<&WeaponDefinition::pierceCount>("pierceCount")
        .Field<&WeaponDefinition::bulletsPerBurst>("bulletsPerBurst")
        .Field<&WeaponDefinition::damage>("damage")
        .Field<&WeaponDefinition::defaultSkin>("defaultSkin")
        .Field<&WeaponDefinition::thumbnailTemplateOverride>("thumbnailTemplateOverride")
        .Field<&WeaponDefinition::sound_on_first_shot_only>("sound_on_first_shot_only");
}

Ref<SceneObject> WeaponDefinition::GetThumbnailTemplate() const {
    if (thumbnailTemplateOverride.IsToggled()) return thumbnailTemplateOverride;
    return attachmentDefinitions.empty() ? Ref<SceneObject>() : attachmentDefinitions.front().Template;
}

void WeaponDefinitionVariable::Describe(TypeBuilder<WeaponDefinitionVariable>& type) { type.Base<AVariableOf>(); }

}  // namespace Kelmar::Items::Weapons
