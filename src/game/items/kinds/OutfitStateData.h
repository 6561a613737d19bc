#pragma once
#include <vector>

#include "game/items/kinds/ColorDefinition.h"

namespace Kelmar::Items::Outfits {

// The colours that the player has chosen for an outfit, one for each slot. Where the colour is null or no longer exists in the game, the
// outfit's default colour is used.
class OutfitCustomColorsData {
public:
    using Color = Engine::Ref<Colors::ColorDefinition>;
    static void Describe(Engine::TypeBuilder<OutfitCustomColorsData>& type);

    bool TryGetCustomColor(int index, Color& color) const;
    void SetCustomColor(int index, Color color);  // adds slots if needed; a negative index means slot 0
    void CopyFrom(const OutfitCustomColorsData& other);

    Engine::Signal<> SignalOnCustomColorsChanged;

private:
    std::vector<Color> customColors = std::vector<Color>(5);
};

class OutfitStateData : public _Common::ItemStateData {
public:
    static void Describe(Engine::TypeBuilder<OutfitStateData>& type);

    bool BossBeaten() const { return _bossBeaten; }
    void SetBossBeaten(bool beaten);
    int TimesOffered() const { return _timesOffered; }
    void SetTimesOffered(int times);
    OutfitCustomColorsData& CustomColorsData() { return _customColorsData; }
    bool TryGetCustomColor(int index, OutfitCustomColorsData::Color& color) const {
        return _customColorsData.TryGetCustomColor(index, color);
    }
    void SetCustomColor(int index, OutfitCustomColorsData::Color color);
    Engine::Signal<>& SignalOnCustomColorsChanged() { return _customColorsData.SignalOnCustomColorsChanged; }

private:
    bool _bossBeaten = false;
    int _timesOffered = 0;
    OutfitCustomColorsData _customColorsData;
};

}  // namespace Kelmar::Items::Outfits
