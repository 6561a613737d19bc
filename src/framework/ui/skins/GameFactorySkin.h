#pragma once
#include "framework/ui/skins/GameFactoryReferences.h"

namespace Orvik::GameFactory::Skin {

// The values that are specific to one build of the game. Content lists the values of each bundle as pairs of a reference and its value:
//
//     "_Colors": {"_ValuesDictionary": [["@Ids/Sky", "#FFC933"]]}
class GameFactorySkin : public Engine::DataAsset {
public:
    using GameFactoryTemplateSkinUtilityBundle = Utils::GameFactorySkinUtilityBundle<Reference::GameFactoryTemplateReference>;
    using GameFactoryTransformSkinUtilityBundle = Utils::GameFactorySkinUtilityBundle<Reference::GameFactoryTransformReference>;
    using GameFactoryRectTransformSkinUtilityBundle = Utils::GameFactorySkinUtilityBundle<Reference::GameFactoryRectTransformReference>;
    using GameFactoryColorSkinUtilityBundle = Utils::GameFactorySkinUtilityBundle<Reference::GameFactoryColorReference>;
    using GameFactorySpriteSkinUtilityBundle = Utils::GameFactorySkinUtilityBundle<Reference::GameFactorySpriteReference>;
    using GameFactoryTextureSkinUtilityBundle = Utils::GameFactorySkinUtilityBundle<Reference::GameFactoryTextureReference>;
    using GameFactoryStringSkinUtilityBundle = Utils::GameFactorySkinUtilityBundle<Reference::GameFactoryStringReference>;
    using GameFactoryCurrencySkinUtilityBundle = Utils::GameFactorySkinUtilityBundle<Reference::GameFactoryCurrencySkinReference>;
    using GameFactoryGlobalDataAssetUtilityBundle = Utils::GameFactorySkinUtilityBundle<Reference::GameFactoryGlobalDataAssetReference>;
    using GameFactoryManagerUtilityBundle = Utils::GameFactorySkinUtilityBundle<Reference::GameFactoryManagerReference>;
    using GameFactoryLocalizedStringSkinUtilityBundle = Utils::GameFactorySkinUtilityBundle<Reference::GameFactoryLocalizedStringReference>;
    using GameFactoryAudioGroupSkinUtilityBundle = Utils::GameFactorySkinUtilityBundle<Reference::GameFactoryAudioGroupReference>;

    static void Describe(Engine::TypeBuilder<GameFactorySkin>& type);

    const GameFactoryTemplateSkinUtilityBundle& Templates() const { return _Templates; }
    const GameFactoryTransformSkinUtilityBundle& Transforms() const { return _Transforms; }
    const GameFactoryRectTransformSkinUtilityBundle& RectTransforms() const { return _RectTransforms; }
    const GameFactoryColorSkinUtilityBundle& Colors() const { return _Colors; }
    const GameFactorySpriteSkinUtilityBundle& Sprites() const { return _Sprites; }
    const GameFactoryTextureSkinUtilityBundle& Textures() const { return _Textures; }
    const GameFactoryStringSkinUtilityBundle& Strings() const { return _Strings; }
    const GameFactoryCurrencySkinUtilityBundle& CurrencySkins() const { return _CurrencySkins; }
    const GameFactoryGlobalDataAssetUtilityBundle& GlobalDataAssets() const { return _GlobalDataAssets; }
    const GameFactoryManagerUtilityBundle& Managers() const { return _Managers; }
    const GameFactoryLocalizedStringSkinUtilityBundle& LocalizedStrings() const { return _LocalizedStrings; }
    const GameFactoryAudioGroupSkinUtilityBundle& AudioGroups() const { return _AudioGroups; }

    virtual void OnBeforeSerialize() {}
    virtual void OnAfterDeserialize();  // moves values of the old content layout into the bundles

protected:
    template <class TBundle> static void MoveToBundle(typename TBundle::Dictionary& oldValues, TBundle& bundle) {
        if (oldValues.Count() == 0) return;
        bundle.SetValuesDictionary(oldValues);
        oldValues.Clear();
    }

private:
    GameFactoryTemplateSkinUtilityBundle _Templates;
    GameFactoryTransformSkinUtilityBundle _Transforms;
    GameFactoryRectTransformSkinUtilityBundle _RectTransforms;
    GameFactoryColorSkinUtilityBundle _Colors;
    GameFactorySpriteSkinUtilityBundle _Sprites;
    GameFactoryTextureSkinUtilityBundle _Textures;
    GameFactoryStringSkinUtilityBundle _Strings;
    GameFactoryCurrencySkinUtilityBundle _CurrencySkins;
    GameFactoryGlobalDataAssetUtilityBundle _GlobalDataAssets;
    GameFactoryManagerUtilityBundle _Managers;
    GameFactoryLocalizedStringSkinUtilityBundle _LocalizedStrings;
    GameFactoryAudioGroupSkinUtilityBundle _AudioGroups;

    // Fields of the old content layout, in which a skin contained the dictionaries without bundles.
    GameFactoryTemplateSkinUtilityBundle::Dictionary _TemplatesOLD;
    GameFactoryAudioGroupSkinUtilityBundle::Dictionary _AudioGroupsOLD;
    GameFactoryTransformSkinUtilityBundle::Dictionary _TransformsOLD;
    GameFactoryRectTransformSkinUtilityBundle::Dictionary _RectTransformsOLD;
    GameFactoryColorSkinUtilityBundle::Dictionary _ColorsOLD;
    GameFactorySpriteSkinUtilityBundle::Dictionary _SpritesOLD;
    GameFactoryCurrencySkinUtilityBundle::Dictionary _CurrencySkinsOLD;
    GameFactoryGlobalDataAssetUtilityBundle::Dictionary _GlobalDataAssetsOLD;
    GameFactoryLocalizedStringSkinUtilityBundle::Dictionary _LocalizedStringsOLD;
};

}  // namespace Orvik::GameFactory::Skin
