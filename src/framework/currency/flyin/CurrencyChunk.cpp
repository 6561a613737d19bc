#include "framework/currency/flyin/CurrencyChunk.h"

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
    updatedGraphicColors.ForEach([&](const Ref<Graphic>& graphic, const auto& id) {
        Color color;
        if (id && skin->TryGetColor(id, color)) graphic->SetColor(color);
    });
    updatedImageSprites.ForEach([&](const Ref<Image>& image, const auto& id) {
        Ref<Sprite> sprite;
        if (id && skin->TryGetSprite(id, sprite)) image->SetSprite(sprite);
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

}  // namespace Orvik::CurrencyFlyIn
