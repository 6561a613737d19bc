#include "game/items/kinds/WeaponSkinDefinition.h"

#include "engine/render/Material.h"

using namespace Engine;

namespace Kelmar::Items::Weapons::WeaponSkins {

void WeaponSkinDefinition::Describe(TypeBuilder<WeaponSkinDefinition>& type) {
    type.Base<BaseDefinition>()
        .Field<&WeaponSkinDefinition::material>("material")
        .Field<&WeaponSkinDefinition::materialOverrideForThumbnail>("materialOverrideForThumbnail");
}
void WeaponSkinDefinitionsTranslator::Describe(TypeBuilder<WeaponSkinDefinitionsTranslator>& type) {
    type.Base<AItemDefinitionsTranslator<WeaponSkinDefinition>>();
}

}  // namespace Kelmar::Items::Weapons::WeaponSkins
