#include "framework/currency/flyin/CurrencyChunk.h"

#include <array>

#include "engine/motion/UiTweens.h"
#include "framework/data/TweenExtensions.h"

using namespace Engine;

namespace Orvik::CurrencyFlyIn {

void CurrencyChunk::Describe(TypeBuilder<CurrencyChunk>& type) {
    type.Base<Component>()
        .Field<&CurrencyChunk::valueText>("valueText")
        .Field<&CurrencyChunk::icon>("icon")
        .Field<&CurrencyChunk::updatedGraphicColors>("updatedGraphicColors")
        .Field<&CurrencyChunk::updatedImageSprites>("updatedImageSprites");
}
void CurrencyChunk::SetCurrency(Ref<ABaseCurrencyDefinition> currencyDefinition) {
    const auto skin = currencyDefinition ? currencyDefinition->CurrencySkin() : nullptr;
    if (!skin) return;

    // Apply the colours and sprites of the currency. Graphics for which the skin defines nothing stay unchanged.
    updatedGraphicColors.ForEach([&](const Ref<Graphic>& graphic, const auto& colorID) {
        Color color;
        const bool hasColor = colorID && skin->TryGetColor(colorID, color);
        if (hasColor) graphic->SetColor(color);
    });
    updatedImageSprites.ForEach([&](const Ref<Image>& image, const auto& spriteID) {
        Ref<Sprite> sprite;
        const bool hasSprite = spriteID && skin->TryGetSprite(spriteID, sprite);
        if (hasSprite) image->SetSprite(sprite);
    });
}
void CurrencyChunk::SetAmount(int value) {
    if (valueText) valueText->SetText(std::to_string(value));
}
void CurrencyChunk::SetSprite(Ref<Sprite> sprite) {
    if (!icon) return;
    icon->SetEnabled(true);
    icon->SetSprite(sprite);
}
void CurrencyChunk::InsertFadeOut(TweenSequence& sequence, float startTime, float duration) const {
    const std::array<Graphic*, 2> graphics{CurrencyImage(), ValueText()};
    for (Graphic* graphic : graphics) {
        if (!graphic) continue;
        Orvik::Utils::GraphicExtensionMethods::SetAlpha(*graphic, 1);
        sequence.Insert(startTime, Tweens::Fade(*graphic, 0, duration));
    }
}

}  // namespace Orvik::CurrencyFlyIn
