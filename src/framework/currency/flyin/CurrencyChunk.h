#pragma once
#include "engine/motion/Tweens.h"
#include "engine/text/Label.h"
#include "engine/ui/Image.h"
#include "framework/currency/definitions/CurrencyDefinitions.h"
#include "framework/data/SerializableDictionary.h"

namespace Orvik::CurrencyFlyIn {
using CurrencySystem::Definitions::ABaseCurrencyDefinition;

// Shows the image and the amount of a chunk, an object that flies to a currency bar or falls from it.
class CurrencyChunk : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<CurrencyChunk>& type);
    void SetCurrency(Engine::Ref<ABaseCurrencyDefinition> currencyDefinition);  // applies the colours and sprites of the currency's skin
    void SetAmount(int value);
    void SetSprite(Engine::Ref<Engine::Sprite> sprite);
    // Adds tweens that fade out the image and the amount.
    void InsertFadeOut(Engine::TweenSequence& sequence, float startTime, float duration) const;
    Engine::RichTextLabel* ValueText() const { return valueText.Get(); }  // may be null
    Engine::Image* CurrencyImage() const { return icon.Get(); }           // may be null

private:
    template <class TElement, class TVisualID> using Visuals =
        Orvik::Utils::SerializableDictionary<Engine::Ref<TElement>, Engine::Ref<TVisualID>>;

    Engine::Ref<Engine::RichTextLabel> valueText;
    Engine::Ref<Engine::Image> icon;
    Visuals<Engine::Graphic, CurrencySystem::Definitions::CurrencyColorID> updatedGraphicColors;
    Visuals<Engine::Image, CurrencySystem::Definitions::CurrencySpriteID> updatedImageSprites;
};

}  // namespace Orvik::CurrencyFlyIn
