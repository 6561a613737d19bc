#pragma once
#include "game/items/model/ItemDefinitions.h"

namespace Engine {
class Material;
}
namespace Kelmar::Items::Weapons::WeaponSkins {

// A material for weapons.
class WeaponSkinDefinition : public _Common::BaseDefinition {
public:
    static void Describe(Engine::TypeBuilder<WeaponSkinDefinition>& type);
    Engine::Ref<Engine::Material> Material() const { return material; }
    Engine::Ref<Engine::Material> MaterialOverrideForThumbnail() const { return materialOverrideForThumbnail; }

private:
    Engine::Ref<Engine::Material> material, materialOverrideForThumbnail;
};

class WeaponSkinDefinitionsTranslator : public _Common::AItemDefinitionsTranslator<WeaponSkinDefinition> {
public:
    static void Describe(Engine::TypeBuilder<WeaponSkinDefinitionsTranslator>& type);
};

}  // namespace Kelmar::Items::Weapons::WeaponSkins
