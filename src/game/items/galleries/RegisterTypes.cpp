#include "game/RegisterGame.h"
#include "game/items/galleries/ColorPrompts.h"
#include "game/items/galleries/OutfitSelect.h"
#include "game/items/galleries/WeaponRewardDisplays.h"
#include "game/items/galleries/WeaponSelect.h"

using namespace Engine;

namespace Kelmar {

void RegisterItemGalleryTypes() {
    using namespace Items::Weapons;
    namespace Cards = Items::Weapons::View;
    RegisterType<Cards::WeaponModularDisplay>();
    RegisterType<Cards::WeaponNameDisplayModule>();
    RegisterType<Cards::WeaponStatsDisplayModule>();
    RegisterType<Cards::WeaponSkinSelectorDisplayModule>();
    RegisterType<Cards::WeaponThumbnailDisplayModule>();
    RegisterType<Cards::ActiveWeaponSkinNameDisplayModule>();
    RegisterType<Cards::WeaponSkinDisplay>();
    RegisterType<WeaponRewardInstanceDisplay>();
    RegisterType<WeaponSkinRewardInstanceDisplay>();

    using namespace Kelmar::View::ItemSelect;
    RegisterType<WeaponSelect::WeaponDisplay>();
    RegisterType<WeaponSelect::WeaponSelectShelf>();
    RegisterType<WeaponSelect::WeaponSelectPage>();
    RegisterType<WeaponSelect::WeaponSelectView>();
    RegisterType<OutfitSelect::OutfitItemDisplay>();
    RegisterType<Kelmar::View::OutfitSelect::OutfitSelectPage>();
    RegisterType<OutfitSelect::OutfitSelectView>();
    RegisterType<Items::Colors::ColorSwatch>();
    RegisterType<ColorSelect::ColorDisplay>();
    RegisterType<ColorSelect::ColorSelectSlotController>();
    RegisterType<ColorSelect::ColorSelectOutfitDisplay>();
    RegisterType<ColorSelect::ColorSelectView>();
    RegisterType<ColorSelect::ColorBuyPrompt>();
    RegisterType<ColorSelect::UnboughtColorDisplay>();
    RegisterType<ColorSelect::ColorNotOwnedBuyPrompt>();
}

}  // namespace Kelmar
