#include "framework/ui/skins/GameFactoryReferences.h"

#include "engine/render/Texture.h"
#include "framework/ui/skins/GameFactorySkin.h"

using namespace Engine;
using namespace Orvik::CurrencySystem::Definitions;

namespace Orvik::GameFactory::Skin::Reference {

void GameFactoryGlobalDataAssetReference::Describe(TypeBuilder<GameFactoryGlobalDataAssetReference>& type) {
    GameFactorySkinReference::Describe(type);
    type.Field<&GameFactoryGlobalDataAssetReference::_AssetType>("_AssetType");
}

auto GameFactoryAudioGroupReference::BundleOf(const GameFactorySkin& skin) -> const Bundle& { return skin.AudioGroups(); }
auto GameFactoryColorReference::BundleOf(const GameFactorySkin& skin) -> const Bundle& { return skin.Colors(); }
auto GameFactoryCurrencySkinReference::BundleOf(const GameFactorySkin& skin) -> const Bundle& { return skin.CurrencySkins(); }
auto GameFactoryGlobalDataAssetReference::BundleOf(const GameFactorySkin& skin) -> const Bundle& { return skin.GlobalDataAssets(); }
auto GameFactoryLocalizedStringReference::BundleOf(const GameFactorySkin& skin) -> const Bundle& { return skin.LocalizedStrings(); }
auto GameFactoryManagerReference::BundleOf(const GameFactorySkin& skin) -> const Bundle& { return skin.Managers(); }
auto GameFactoryTemplateReference::BundleOf(const GameFactorySkin& skin) -> const Bundle& { return skin.Templates(); }
auto GameFactoryRectTransformReference::BundleOf(const GameFactorySkin& skin) -> const Bundle& { return skin.RectTransforms(); }
auto GameFactorySpriteReference::BundleOf(const GameFactorySkin& skin) -> const Bundle& { return skin.Sprites(); }
auto GameFactoryStringReference::BundleOf(const GameFactorySkin& skin) -> const Bundle& { return skin.Strings(); }
auto GameFactoryTextureReference::BundleOf(const GameFactorySkin& skin) -> const Bundle& { return skin.Textures(); }
auto GameFactoryTransformReference::BundleOf(const GameFactorySkin& skin) -> const Bundle& { return skin.Transforms(); }

std::string GameFactoryCurrencySkinReference::CurrencyTitle() const { return Current() ? Current()->CurrencyTitle() : ""; }
std::string GameFactoryCurrencySkinReference::CurrencyDescription() const { return Current() ? Current()->CurrencyDescription() : ""; }
std::string GameFactoryCurrencySkinReference::IncreasedSound() const { return Current() ? Current()->IncreasedSound() : ""; }
std::string GameFactoryCurrencySkinReference::DecreasedSound() const { return Current() ? Current()->DecreasedSound() : ""; }

bool GameFactoryCurrencySkinReference::TryGetSprite(Ref<CurrencySpriteID> spriteID, Ref<Sprite>& sprite) const {
    sprite = {};
    return Current() && Current()->TryGetSprite(spriteID, sprite);
}
bool GameFactoryCurrencySkinReference::TryGetColor(Ref<CurrencyColorID> colorID, Color& color) const {
    color = {};
    return Current() && Current()->TryGetColor(colorID, color);
}
bool GameFactoryCurrencySkinReference::TryGetSpriteName(Ref<CurrencySpriteNameID> spriteNameID, std::string& spriteName) const {
    spriteName.clear();
    return Current() && Current()->TryGetSpriteName(spriteNameID, spriteName);
}
Ref<Sprite> GameFactoryCurrencySkinReference::GetSprite(Ref<CurrencySpriteID> spriteID) const {
    return Current() ? Current()->GetSprite(spriteID) : Ref<Sprite>();
}
Color GameFactoryCurrencySkinReference::GetColor(Ref<CurrencyColorID> colorID) const {
    return Current() ? Current()->GetColor(colorID) : Color();
}
std::string GameFactoryCurrencySkinReference::GetSpriteName(Ref<CurrencySpriteNameID> spriteNameID) const {
    return Current() ? Current()->GetSpriteName(spriteNameID) : "";
}

}  // namespace Orvik::GameFactory::Skin::Reference
