#include "game/meta/comics/StoryEvents.h"

#include "game/items/kinds/OutfitDefinition.h"
#include "game/items/model/ItemsManager.h"

using namespace Engine;
using namespace Kelmar::Items::Outfits;
using OutfitsCache = Kelmar::Items::_Common::ItemsCache<OutfitItem>;

namespace Kelmar::Comics {
namespace {

void WearOutfit(const Ref<OutfitDefinition>& outfit) {
    if (auto* outfits = Orvik::Core::AGame::Service<Items::_Common::AItemsManager<OutfitDefinition>>()) outfits->SetActiveItem(outfit);
}

}  // namespace

void StoryEventSetTempOutfit::Describe(TypeBuilder<StoryEventSetTempOutfit>& type) {
    type.Base<AStoryEvent>().Field<&StoryEventSetTempOutfit::_TempOutfit>("_TempOutfit");
}
void StoryEventSetTempOutfit::Execute() {
    const OutfitItem* item = OutfitsCache::Find(_TempOutfit);
    if (!item) return;
    item->StateData().SetIsTempOwned(true);
    WearOutfit(_TempOutfit);
}

void StoryEventLoseTempOutfit::Describe(TypeBuilder<StoryEventLoseTempOutfit>& type) {
    type.Base<AStoryEvent>()
        .Field<&StoryEventLoseTempOutfit::_TempOutfitToLose>("_TempOutfitToLose")
        .Field<&StoryEventLoseTempOutfit::_NakedOutfit>("_NakedOutfit");
}
void StoryEventLoseTempOutfit::Execute() {
    const OutfitItem* lostItem = OutfitsCache::Find(_TempOutfitToLose);
    const OutfitItem* nakedItem = OutfitsCache::Find(_NakedOutfit);
    if (!lostItem || !nakedItem) return;
    nakedItem->StateData().SetIsOwned(true);
    WearOutfit(_NakedOutfit);
    lostItem->StateData().SetIsTempOwned(false);
}

}  // namespace Kelmar::Comics
