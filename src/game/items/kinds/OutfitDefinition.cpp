#include "game/items/kinds/OutfitDefinition.h"

#include "engine/render/Material.h"
#include "engine/render/Mesh.h"

using namespace Engine;

namespace Kelmar {
namespace Items::Outfits {

void OutfitDefinition::Describe(TypeBuilder<OutfitDefinition>& type) {
    type.Base<ItemDefinitionOf<OutfitCategory>>()
        .Field<&OutfitDefinition::mainMesh>("mainMesh")
        .Field<&OutfitDefinition::lodMesh>("lodMesh")
        .Field<&OutfitDefinition::mainMaterial>("mainMaterial")
        .Field<&OutfitDefinition::defaultColors>("defaultColors")
        .Field<&OutfitDefinition::customizableColors>("customizableColors")
        .Field<&OutfitDefinition::_UnlockType>("_UnlockType")
        .Field<&OutfitDefinition::_BossPriority>("_BossPriority");
}

Color OutfitColorUtils::GetOutfitColor(const OutfitDefinition& outfit, const OutfitCustomColorsData* colorOverrides, int slotIndex) {
    OutfitCustomColorsData::Color chosen;
    if (colorOverrides && colorOverrides->TryGetCustomColor(slotIndex, chosen)) return chosen->Color();
    const auto slot = static_cast<std::size_t>(slotIndex);
    return slot < outfit.DefaultColors().size() ? outfit.DefaultColors()[slot] : Color{0, 0, 0, 0};
}
OutfitCustomColorsData::Color OutfitItem::GetOutfitColorDef(int slot) const {
    OutfitCustomColorsData::Color chosen;
    StateData().TryGetCustomColor(slot, chosen);
    return chosen;
}

}  // namespace Items::Outfits

void Entities::Conditions::OutfitOwnedCondition::Describe(TypeBuilder<OutfitOwnedCondition>& type) {
    type.Base<ICondition>()
        .JsonName("OwnOutfitCondition")
        .Field<&OutfitOwnedCondition::_FilterType>("_FilterType")
        .Field<&OutfitOwnedCondition::_Outfits>("_Outfits")
        .Json<&OutfitOwnedCondition::_FilterType>("_FilterType")
        .Json<&OutfitOwnedCondition::_Outfits>("_Outfits");
}
bool Entities::Conditions::OutfitOwnedCondition::Evaluate() const {
    using Items::Outfits::OutfitItem;
    for (const OutfitItem* outfit : Items::_Common::ItemsCache<OutfitItem>::GetAllItems())
        if (outfit->IsOwned() && !Orvik::Utils::Accepts(_FilterType, _Outfits, Ref(&outfit->Definition()))) return false;
    return true;
}

}  // namespace Kelmar
