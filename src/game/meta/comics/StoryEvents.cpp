#include "game/meta/comics/StoryEvents.h"

#include "game/items/kinds/OutfitDefinition.h"
#include "game/items/model/ItemsManager.h"

using namespace Engine;
using namespace Kelmar::Items::Outfits;
using OutfitsCache = Kelmar::Items::_Common::ItemsCache<OutfitItem>;

namespace Kelmar::Comics {
namespace {

void PutOn(const Ref<OutfitDefinition>& outfit) {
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
    PutOn(_TempOutfit);
}

void StoryEventLoseTempOutfit::Describe(TypeBuilder<StoryEventLoseTempOutfit>& type) {
    type.Base<AStoryEvent>()
        .Field<&StoryEventLoseTempOutfit::_TempOutfitToLose>("_TempOutfitToLose")
        .Field<&StoryEventLoseTempOutfit::_NakedOutfit>("_NakedOutfit");
}
void StoryEventLoseTempOutfit::Execute() {
    const OutfitItem *lost = OutfitsCache::Find(_TempOutfitToLose), *naked = OutfitsCache::Find(_NakedOutfit);
    if (!lost || !naked) return;
    naked->StateData().SetIsOwned(true);
    PutOn(_NakedOutfit);
    lost->StateData().SetIsTempOwned(false);
}

}  // namespace Kelmar::Comics
