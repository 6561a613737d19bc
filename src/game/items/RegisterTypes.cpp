#include "engine/content/Content.h"
#include "framework/currency/manager/game/KelmarCurrencyManager.h"
#include "game/RegisterGame.h"
#include "game/items/kinds/ColorItem.h"
#include "game/items/kinds/OutfitDefinition.h"
#include "game/items/kinds/WeaponItem.h"
#include "game/items/model/ItemsDataSO.h"
#include "game/items/rewards/CurrencyCheck.h"
#include "game/items/rewards/GameRewardDefinitions.h"
#include "game/items/rewards/GlobalRewardClaimer.h"
#include "game/items/rewards/OutfitUnlocking.h"
#include "game/items/rewards/VideoButton.h"
#include "game/items/vendors/VendorControllers.h"
#include "game/items/vendors/VendorDefinition.h"
#include "game/items/vendors/WeaponsVendor.h"

using namespace Engine;

namespace Kelmar {

void RegisterItemTypes() {
    using namespace Items;
    RegisterType<_Common::ItemCategory>();
    RegisterType<_Common::ItemCategoriesTranslator>();
    RegisterType<Weapons::WeaponSkins::WeaponSkinDefinition>();
    RegisterType<Weapons::WeaponSkins::WeaponSkinDefinitionsTranslator>();
    RegisterType<Weapons::WeaponCategory>();
    RegisterType<Weapons::WeaponDefinition>();
    RegisterType<Weapons::WeaponDefinitionsTranslator>();
    RegisterType<Weapons::WeaponDefinitionVariable>();
    RegisterType<Weapons::WeaponSkinDefinitionVariable>();
    RegisterType<Weapons::WeaponItemsManager>();
    RegisterType<Weapons::WeaponRewardInstance>();
    RegisterType<Weapons::WeaponSkinRewardInstance>();
    RegisterType<Outfits::OutfitCategory>();
    RegisterType<Outfits::OutfitDefinition>();
    RegisterType<Outfits::OutfitDefinitionsTranslator>();
    RegisterType<Outfits::OutfitDefinitionVariable>();
    RegisterType<Outfits::OutfitItemsManager>();
    RegisterType<Outfits::OutfitRewardInstance>();
    RegisterType<Entities::Conditions::OutfitOwnedCondition>();
    RegisterType<Colors::ColorCategory>();
    RegisterType<Colors::ColorDefinition>();
    RegisterType<Colors::ColorDefinitionsTranslator>();
    RegisterType<Colors::ColorDefinitionVariable>();
    RegisterType<Colors::ColorItemsManager>();

    RegisterType<Weapons::WeaponStateData>();
    RegisterType<Outfits::OutfitStateData>();
    RegisterType<Colors::ColorStateData>();
    RegisterType<_Common::ItemStates<Outfits::OutfitStateData>>();
    RegisterType<_Common::ItemStates<Weapons::WeaponStateData>>();
    RegisterType<_Common::ItemStates<Colors::ColorStateData>>();
    RegisterType<_Common::ItemsDataSO>();

    RegisterType<Vendors::VendorDefinition>();
    RegisterType<Vendors::VendorDefinitionTranslator>();
    RegisterType<Animations::VendorController>();
    RegisterType<Animations::WeaponsDealerVendorController>();
    RegisterType<Rewards::WeaponsVendor::WeaponsVendorOfferGroupDefinition>();
    RegisterType<Rewards::WeaponsVendor::WeaponsVendorOfferSlotDefinition>();
    RegisterType<Rewards::WeaponsVendor::WeaponsVendorManager>();
    RegisterType<Rewards::WeaponsVendor::WeaponsVendorOfferDisplay>();
    RegisterType<Rewards::WeaponsVendor::WeaponsVendorDisplay>();

    RegisterType<Rewards::PurchasePriceVirtualCurrency>();
    RegisterType<Rewards::IncrementalPrice>();
    RegisterType<Rewards::IncrementalPricesTranslator>();
    RegisterType<Rewards::PurchasePriceVirtualCurrencyIncremental>();
    RegisterType<Rewards::PurchasePriceSingleRewardedVideo>();
    RegisterType<Rewards::PriceDisplays::CurrencySpendButton>();
    RegisterType<Rewards::PriceDisplays::PriceButton>();
    RegisterType<Adverts::VideoButton>();
    RegisterType<Rewards::WeightedRandomReward>();
    RegisterType<Rewards::WaterfallRewardDefinition>();
    RegisterType<Rewards::RandomWeaponRewardDefinition>();
    RegisterType<Rewards::GlobalRewardClaimer>();
    RegisterType<Rewards::SecretLevelReward::SecretLevelRewardInstance>();
    RegisterType<Rewards::SecretLevelReward::SecretLevelRewardDefinition>();
    RegisterType<OutfitUnlockingManager>();
    RegisterType<Data::KelmarCurrencyManager>();
    Content::AddCheck(&Rewards::CheckCurrencies);
}

}  // namespace Kelmar
