#pragma once
#include "framework/currency/definitions/CurrencyAmount.h"
#include "game/items/model/ItemDefinitions.h"
#include "game/items/model/ItemStates.h"

namespace Engine {
class Sprite;
}
namespace Kelmar::Items::Colors {

class ColorCategory : public _Common::ItemCategory {
public:
    static void Describe(Engine::TypeBuilder<ColorCategory>& type);
};

class ColorDefinition : public _Common::ItemDefinitionOf<ColorCategory> {  // a colour that the player can choose for parts of an outfit
public:
    static void Describe(Engine::TypeBuilder<ColorDefinition>& type);
    Engine::Color Color() const { return color; }
    Engine::Ref<Engine::Sprite> Thumb() const { return thumb; }
    const Orvik::CurrencySystem::CurrencyAmountInt& UnlockPrice() const { return _UnlockPrice; }
    int ListOrder() const { return listOrder; }
    Engine::Ref<Engine::SceneObject> GetThumbnailTemplate() const override { return {}; }
    std::string ItemTypeIDForAnalytics() const override { return "color"; }

private:
    Engine::Color color;
    Engine::Ref<Engine::Sprite> thumb;
    Orvik::CurrencySystem::CurrencyAmountInt _UnlockPrice;
    int listOrder = 0;
};

class ColorDefinitionsTranslator : public _Common::AItemDefinitionsTranslator<ColorDefinition> {
public:
    static void Describe(Engine::TypeBuilder<ColorDefinitionsTranslator>& type);
};

class ColorStateData : public _Common::ItemStateData {
public:
    static void Describe(Engine::TypeBuilder<ColorStateData>& type);
};

}  // namespace Kelmar::Items::Colors
