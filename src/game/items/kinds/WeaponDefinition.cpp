#include "game/items/kinds/WeaponDefinition.h"

#include "game/playback/weapons/ProjectileController.h"

using namespace Engine;

namespace Kelmar::Items::Weapons {

void WeaponCategory::Describe(TypeBuilder<WeaponCategory>& type) { type.Base<ItemCategory>(); }

void WeaponDefinition::Describe(TypeBuilder<WeaponDefinition>& type) {
    type.Base<ItemDefinitionOf>()
        .Field<&WeaponDefinition::projectileTemplate>("projectileTemplate")
        .Field<&WeaponDefinition::magazineCapacity>("magazineCapacity")
        .Field<&WeaponDefinition::pierceCount>("pierceCount")
        .Field<&WeaponDefinition::bulletsPerBurst>("bulletsPerBurst")
        .Field<&WeaponDefinition::damage>("damage")
        .Field<&WeaponDefinition::defaultSkin>("defaultSkin")
        .Field<&WeaponDefinition::sound_on_first_shot_only>("sound_on_first_shot_only");
}

void WeaponDefinitionVariable::Describe(TypeBuilder<WeaponDefinitionVariable>& type) { type.Base<AVariableOf>(); }

}  // namespace Kelmar::Items::Weapons
