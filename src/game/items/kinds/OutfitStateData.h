#pragma once
#include <vector>

#include "game/items/kinds/ColorDefinition.h"

namespace Kelmar::Items::Outfits {

// The colours that the player has chosen for the parts of an outfit. Null means the outfit's default colour.
class OutfitCustomColorsData {
public:
    using Color = Engine::Ref<Colors::ColorDefinition>;
    static void Describe(Engine::TypeBuilder<OutfitCustomColorsData>& type);

    bool TryGetCustomColor(int index, Color& color) const;  // returns false if this part has the default colour
    void SetCustomColor(int index, Color color);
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
