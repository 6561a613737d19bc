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
    OutfitCustomColorsData::Color customColor;
    if (colorOverrides && colorOverrides->TryGetCustomColor(slotIndex, customColor)) return customColor->Color();

    constexpr Color Transparent{0, 0, 0, 0};
    const std::vector<Color>& defaultColors = outfit.DefaultColors();
    const auto index = static_cast<std::size_t>(slotIndex);
    return index < defaultColors.size() ? defaultColors[index] : Transparent;
}
OutfitCustomColorsData::Color OutfitItem::GetOutfitColorDef(int slot) const {
    OutfitCustomColorsData::Color customColor;
    StateData().TryGetCustomColor(slot, customColor);
    return customColor;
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
    for (const OutfitItem* outfit : Items::_Common::ItemsCache<OutfitItem>::GetAllItems()) {
        if (!outfit->IsOwned()) continue;
        if (!Orvik::Utils::Accepts(_FilterType, _Outfits, Ref(&outfit->Definition()))) return false;
    }
    return true;
}

}  // namespace Kelmar
