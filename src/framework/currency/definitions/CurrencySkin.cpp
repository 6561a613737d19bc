#include "framework/currency/definitions/CurrencySkin.h"

using namespace Engine;

namespace Orvik::CurrencySystem::Definitions {

void ABaseVisualID::Describe(TypeBuilder<ABaseVisualID>& type) { type.Base<DataAsset>(); }
void CurrencyColorID::Describe(TypeBuilder<CurrencyColorID>& type) { type.Base<ABaseVisualID>(); }
void CurrencySpriteID::Describe(TypeBuilder<CurrencySpriteID>& type) { type.Base<ABaseVisualID>(); }
void CurrencySpriteNameID::Describe(TypeBuilder<CurrencySpriteNameID>& type) { type.Base<ABaseVisualID>(); }
void ABaseCurrencySkin::Describe(TypeBuilder<ABaseCurrencySkin>& type) { type.Base<DataAsset>(); }

void CurrencySkin::Describe(TypeBuilder<CurrencySkin>& type) {
    type.Base<ABaseCurrencySkin>()
        .Field<&CurrencySkin::_currencyTitle>("_currencyTitle")
        .Field<&CurrencySkin::_currencyDescription>("_currencyDescription")
        .Field<&CurrencySkin::_increasedSound>("_increasedSound")
        .Field<&CurrencySkin::_decreasedSound>("_decreasedSound")
        .Field<&CurrencySkin::_defaultColor>("_defaultColor")
        .Field<&CurrencySkin::_defaultSprite>("_defaultSprite")
        .Field<&CurrencySkin::_defaultSpriteName>("_defaultSpriteName")
        .Field<&CurrencySkin::colors>("colors")
        .Field<&CurrencySkin::sprites>("sprites")
        .Field<&CurrencySkin::_spriteNames>("_spriteNames");
}

bool ABaseCurrencySkin::TryGetSprite(Ref<CurrencySpriteID> spriteID, Ref<Sprite>& sprite) const {
    return Sprites().TryGetValue(spriteID, sprite);
}
bool ABaseCurrencySkin::TryGetColor(Ref<CurrencyColorID> colorID, Color& color) const { return Colors().TryGetValue(colorID, color); }
bool ABaseCurrencySkin::TryGetSpriteName(Ref<CurrencySpriteNameID> spriteNameID, std::string& spriteName) const {
    return SpriteNames().TryGetValue(spriteNameID, spriteName);
}

Ref<Sprite> ABaseCurrencySkin::GetSprite(Ref<CurrencySpriteID> spriteID) const {
    const Ref<Sprite>* sprite = Sprites().Find(spriteID);
    return sprite ? *sprite : DefaultSprite();
}
Color ABaseCurrencySkin::GetColor(Ref<CurrencyColorID> colorID) const {
    const Color* color = Colors().Find(colorID);
    return color ? *color : DefaultColor();
}
std::string ABaseCurrencySkin::GetSpriteName(Ref<CurrencySpriteNameID> spriteNameID) const {
    const std::string* name = SpriteNames().Find(spriteNameID);
    return name ? *name : DefaultSpriteName();
}

}  // namespace Orvik::CurrencySystem::Definitions
