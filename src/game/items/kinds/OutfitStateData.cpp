#include "game/items/kinds/OutfitStateData.h"

#include <algorithm>

using namespace Engine;

namespace Kelmar::Items::Outfits {

void OutfitCustomColorsData::Describe(TypeBuilder<OutfitCustomColorsData>& type) {
    type.JsonReplacedList<&OutfitCustomColorsData::customColors>("c");
}
bool OutfitCustomColorsData::TryGetCustomColor(int index, Color& color) const {
    const bool isSlot = index >= 0 && static_cast<std::size_t>(index) < customColors.size();
    const Color chosen = isSlot ? customColors[static_cast<std::size_t>(index)] : Color();
    color = chosen && chosen->IsValid() ? chosen : Color();
    return static_cast<bool>(color);
}
void OutfitCustomColorsData::SetCustomColor(int index, Color color) {
    const auto slot = static_cast<std::size_t>(std::max(index, 0));
    if (slot >= customColors.size()) customColors.resize(slot + 1);
    customColors[slot] = color;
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
