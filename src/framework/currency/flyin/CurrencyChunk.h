#pragma once
#include "engine/text/Label.h"
#include "engine/ui/Image.h"
#include "framework/currency/definitions/CurrencyDefinitions.h"
#include "framework/data/SerializableDictionary.h"

namespace Orvik::CurrencyFlyIn {
using CurrencySystem::Definitions::ABaseCurrencyDefinition;

class CurrencyChunk : public Engine::Component {  // on the template of what flies: a picture and, if authored, its part of the amount
public:
    static void Describe(Engine::TypeBuilder<CurrencyChunk>& type);
    void SetCurrency(Engine::Ref<ABaseCurrencyDefinition> currencyDefinition);  // in its skin's colours and sprites
    void SetAmount(int value);
    void SetSprite(Engine::Ref<Engine::Sprite> sprite);
    Engine::RichTextLabel* ValueText() const { return valueText.Get(); }  // these two may be none
    Engine::Image* CurrencyImage() const { return icon.Get(); }

private:
    template <class TElement, class TVisualID> using Visuals =
        Orvik::Utils::SerializableDictionary<Engine::Ref<TElement>, Engine::Ref<TVisualID>>;

    Engine::Ref<Engine::RichTextLabel> valueText;
    Engine::Ref<Engine::Image> icon;
    Visuals<Engine::Graphic, CurrencySystem::Definitions::CurrencyColorID> updatedGraphicColors;
    Visuals<Engine::Image, CurrencySystem::Definitions::CurrencySpriteID> updatedImageSprites;
};

}  // namespace Orvik::CurrencyFlyIn
