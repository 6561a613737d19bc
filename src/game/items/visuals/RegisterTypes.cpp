#include "game/RegisterGame.h"
#include "game/items/visuals/ItemStages.h"
#include "game/items/visuals/ItemThumbnails.h"
#include "game/items/visuals/OutfitDisplay.h"
#include "game/items/visuals/WeaponDisplay.h"
#include "game/items/visuals/WeaponVisual.h"

using namespace Engine;

namespace Kelmar {

void RegisterItemVisualTypes() {
    using namespace Items;
    RegisterType<Outfits::OutfitDisplay>();
    RegisterType<Outfits::ActiveOutfitApplier>();
    RegisterType<Weapons::WeaponVisual>();
    RegisterType<Weapons::WeaponDisplay>();
    RegisterType<Weapons::ActiveWeaponApplier>();
    RegisterType<Weapons::View::WeaponPrerenderingSceneController>();
    RegisterType<Weapons::View::OutfitPrerenderingSceneController>();
    RegisterType<Rendering::WeaponThumbnailProvider>();
    RegisterType<Rendering::OutfitThumbnailProvider>();
}

}  // namespace Kelmar
