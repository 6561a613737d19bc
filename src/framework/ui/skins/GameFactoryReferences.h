#pragma once
#include "engine/text/Localization.h"
#include "framework/currency/definitions/CurrencySkin.h"
#include "framework/data/SerializableValues.h"
#include "framework/data/UType.h"
#include "framework/ui/skins/GameFactorySkinReference.h"

namespace Engine {
class SceneObject;
class Sprite;
class Texture;
}  // namespace Engine
namespace Orvik::GameFactory::Utils {
class GameFactoryAudioGroupHandler;
}

// References to values of the current skin, with one class for each kind of value.
namespace Orvik::GameFactory::Skin::Reference {

class GameFactoryAudioGroupReference
    : public GameFactorySkinReference<GameFactoryAudioGroupReference,
                                      Engine::Ref<Orvik::GameFactory::Utils::GameFactoryAudioGroupHandler>> {
public:
    static const Bundle& BundleOf(const GameFactorySkin& skin);
};
class GameFactoryColorReference : public GameFactorySkinReference<GameFactoryColorReference, Engine::Color> {
public:
    static const Bundle& BundleOf(const GameFactorySkin& skin);
};

// Refers to the currency skin that the current GameFactorySkin contains. Currency definitions can use this reference as their
// ICurrencySkin. If the current GameFactorySkin has no value for the reference, all functions return empty texts and default values.
class GameFactoryCurrencySkinReference
    : public GameFactorySkinReference<GameFactoryCurrencySkinReference, Engine::Ref<CurrencySystem::Definitions::ABaseCurrencySkin>>,
      public virtual CurrencySystem::Definitions::ICurrencySkin {
public:
    static const Bundle& BundleOf(const GameFactorySkin& skin);

    std::string CurrencyTitle() const override;
    std::string CurrencyDescription() const override;
    std::string IncreasedSound() const override;
    std::string DecreasedSound() const override;
    bool TryGetSprite(Engine::Ref<CurrencySystem::Definitions::CurrencySpriteID> spriteID,
                      Engine::Ref<Engine::Sprite>& sprite) const override;
    bool TryGetColor(Engine::Ref<CurrencySystem::Definitions::CurrencyColorID> colorID, Engine::Color& color) const override;
    bool TryGetSpriteName(Engine::Ref<CurrencySystem::Definitions::CurrencySpriteNameID> spriteNameID,
                          std::string& spriteName) const override;
    Engine::Ref<Engine::Sprite> GetSprite(Engine::Ref<CurrencySystem::Definitions::CurrencySpriteID> spriteID) const override;
    Engine::Color GetColor(Engine::Ref<CurrencySystem::Definitions::CurrencyColorID> colorID) const override;
    std::string GetSpriteName(Engine::Ref<CurrencySystem::Definitions::CurrencySpriteNameID> spriteNameID) const override;
};
class GameFactoryGlobalDataAssetReference
    : public GameFactorySkinReference<GameFactoryGlobalDataAssetReference, Engine::Ref<Engine::DataAsset>> {
public:
    static void Describe(Engine::TypeBuilder<GameFactoryGlobalDataAssetReference>& type);
    static const Bundle& BundleOf(const GameFactorySkin& skin);

    const Engine::Type* AssetType() const { return _AssetType.Type(); }  // the expected type of the asset
    void SetAssetType(const Engine::Type* type) { _AssetType = type; }

private:
    DataStructures::UType _AssetType;
};
class GameFactoryLocalizedStringReference : public GameFactorySkinReference<GameFactoryLocalizedStringReference, Engine::LocalizedString> {
public:
    static const Bundle& BundleOf(const GameFactorySkin& skin);
};
class GameFactoryManagerReference : public GameFactorySkinReference<GameFactoryManagerReference, Engine::Ref<Engine::SceneObject>> {
public:
    static const Bundle& BundleOf(const GameFactorySkin& skin);
};
class GameFactoryTemplateReference : public GameFactorySkinReference<GameFactoryTemplateReference, Engine::Ref<Engine::SceneObject>> {
public:
    static const Bundle& BundleOf(const GameFactorySkin& skin);
};
class GameFactoryRectTransformReference
    : public GameFactorySkinReference<GameFactoryRectTransformReference, DataStructures::RectTransformSnapshot> {
public:
    static const Bundle& BundleOf(const GameFactorySkin& skin);
};
class GameFactorySpriteReference : public GameFactorySkinReference<GameFactorySpriteReference, Engine::Ref<Engine::Sprite>> {
public:
    static const Bundle& BundleOf(const GameFactorySkin& skin);
};
class GameFactoryStringReference : public GameFactorySkinReference<GameFactoryStringReference, std::string> {
public:
    static const Bundle& BundleOf(const GameFactorySkin& skin);
};
class GameFactoryTextureReference : public GameFactorySkinReference<GameFactoryTextureReference, Engine::Ref<Engine::Texture>> {
public:
    static const Bundle& BundleOf(const GameFactorySkin& skin);
};
class GameFactoryTransformReference : public GameFactorySkinReference<GameFactoryTransformReference, DataStructures::TransformSnapshot> {
public:
    static const Bundle& BundleOf(const GameFactorySkin& skin);
};

}  // namespace Orvik::GameFactory::Skin::Reference
