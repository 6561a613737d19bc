#include "game/items/kinds/OutfitStateData.h"

#include <algorithm>

using namespace Engine;

namespace Kelmar::Items::Outfits {

void OutfitCustomColorsData::Describe(TypeBuilder<OutfitCustomColorsData>& type) {
    type.JsonReplacedList<&OutfitCustomColorsData::customColors>("c");
}
bool OutfitCustomColorsData::TryGetCustomColor(int index, Color& color) const {
    color = {};
    const bool isValidIndex = index >= 0 && static_cast<std::size_t>(index) < customColors.size();
    if (!isValidIndex) return false;

    const Color customColor = customColors[static_cast<std::size_t>(index)];
    if (!customColor || !customColor->IsValid()) return false;
    color = customColor;
    return true;
}
void OutfitCustomColorsData::SetCustomColor(int index, Color color) {
    const auto slotIndex = static_cast<std::size_t>(std::max(index, 0));
    if (slotIndex >= customColors.size()) customColors.resize(slotIndex + 1);
    customColors[slotIndex] = color;
    SignalOnCustomColorsChanged.Dispatch();
}
void OutfitCustomColorsData::CopyFrom(const OutfitCustomColorsData& other) {
    customColors = other.customColors;
    SignalOnCustomColorsChanged.Dispatch();
}

void OutfitStateData::Describe(TypeBuilder<OutfitStateData>& type) {
    type.Base<ItemStateData>()
        .JsonName("of")
        .Json<&OutfitStateData::_bossBeaten>("beat")
        .Json<&OutfitStateData::_timesOffered>("off")
        .Json<&OutfitStateData::_customColorsData>("c");
}
void OutfitStateData::SetBossBeaten(bool beaten) {
    _bossBeaten = beaten;
    InvokeSave();
}
void OutfitStateData::SetTimesOffered(int times) {
    _timesOffered = times;
    InvokeSave();
}
void OutfitStateData::SetCustomColor(int index, OutfitCustomColorsData::Color color) {
    _customColorsData.SetCustomColor(index, color);
    InvokeSave();
}

}  // namespace Kelmar::Items::Outfits
