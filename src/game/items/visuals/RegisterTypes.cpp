#include "game/RegisterGame.h"
#include "game/items/visuals/OutfitDisplay.h"

using namespace Engine;

namespace Kelmar {

void RegisterItemVisualTypes() {
    using namespace Items;
    RegisterType<Outfits::OutfitDisplay>();
    RegisterType<Outfits::ActiveOutfitApplier>();
}

}  // namespace Kelmar
