#include "game/RegisterGame.h"
#include "game/items/kinds/WeaponDefinition.h"
#include "game/items/model/ItemsDataSO.h"
#include "game/items/vendors/VendorDefinition.h"

using namespace Engine;

namespace Kelmar {

void RegisterItemTypes() {
    using namespace Items;
    RegisterType<_Common::ItemCategory>();
    RegisterType<Weapons::WeaponSkins::WeaponSkinDefinition>();
    RegisterType<Weapons::WeaponSkins::WeaponSkinDefinitionsTranslator>();
    RegisterType<Weapons::WeaponCategory>();
    RegisterType<Weapons::WeaponDefinition>();
    RegisterType<Weapons::WeaponDefinitionVariable>();
    RegisterType<Colors::ColorCategory>();
    RegisterType<Colors::ColorDefinition>();
    RegisterType<Colors::ColorDefinitionsTranslator>();

    RegisterType<Weapons::WeaponStateData>();
    RegisterType<Outfits::OutfitStateData>();
    RegisterType<Colors::ColorStateData>();
    RegisterType<_Common::ItemStates<Outfits::OutfitStateData>>();
    RegisterType<_Common::ItemStates<Weapons::WeaponStateData>>();
    RegisterType<_Common::ItemStates<Colors::ColorStateData>>();
    RegisterType<_Common::ItemsDataSO>();

    RegisterType<Vendors::VendorDefinition>();
}

}  // namespace Kelmar
