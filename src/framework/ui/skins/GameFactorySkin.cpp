#include "framework/ui/skins/GameFactorySkin.h"

#include "engine/render/Texture.h"
#include "engine/scene/SceneObject.h"
#include "framework/ui/skins/GameFactoryAudio.h"

using namespace Engine;

namespace Orvik::GameFactory::Skin {

void GameFactorySkin::Describe(TypeBuilder<GameFactorySkin>& type) {
    type.Base<DataAsset>()
        .Field<&GameFactorySkin::_Templates>("_Templates")
        .Field<&GameFactorySkin::_Transforms>("_Transforms")
        .Field<&GameFactorySkin::_RectTransforms>("_RectTransforms")
        .Field<&GameFactorySkin::_Colors>("_Colors")
        .Field<&GameFactorySkin::_Sprites>("_Sprites")
        .Field<&GameFactorySkin::_Textures>("_Textures")
        .Field<&GameFactorySkin::_Strings>("_Strings")
        .Field<&GameFactorySkin::_CurrencySkins>("_CurrencySkins")
        .Field<&GameFactorySkin::_GlobalDataAssets>("_GlobalDataAssets")
        .Field<&GameFactorySkin::_Managers>("_Managers")
        .Field<&GameFactorySkin::_LocalizedStrings>("_LocalizedStrings")
        .Field<&GameFactorySkin::_AudioGroups>("_AudioGroups")
        // The old content layout. OnAfterDeserialize() moves these values to the fields above.
        .Field<&GameFactorySkin::_TemplatesOLD>("_TemplatesOLD")
        .Field<&GameFactorySkin::_AudioGroupsOLD>("_AudioGroupsOLD")
        .Field<&GameFactorySkin::_TransformsOLD>("_TransformsOLD")
        .Field<&GameFactorySkin::_RectTransformsOLD>("_RectTransformsOLD")
        .Field<&GameFactorySkin::_ColorsOLD>("_ColorsOLD")
        .Field<&GameFactorySkin::_SpritesOLD>("_SpritesOLD")
        .Field<&GameFactorySkin::_CurrencySkinsOLD>("_CurrencySkinsOLD")
        .Field<&GameFactorySkin::_GlobalDataAssetsOLD>("_GlobalDataAssetsOLD")
        .Field<&GameFactorySkin::_LocalizedStringsOLD>("_LocalizedStringsOLD")
        .AfterFieldsLoaded<&GameFactorySkin::OnAfterDeserialize>();
}

void GameFactorySkin::OnAfterDeserialize() {
    // In the old content layout, a skin contains its values directly, without bundles.
    MoveToBundle(_TemplatesOLD, _Templates);
    MoveToBundle(_AudioGroupsOLD, _AudioGroups);
    MoveToBundle(_TransformsOLD, _Transforms);
    MoveToBundle(_RectTransformsOLD, _RectTransforms);
    MoveToBundle(_ColorsOLD, _Colors);
    MoveToBundle(_SpritesOLD, _Sprites);
    MoveToBundle(_CurrencySkinsOLD, _CurrencySkins);
    MoveToBundle(_GlobalDataAssetsOLD, _GlobalDataAssets);
    MoveToBundle(_LocalizedStringsOLD, _LocalizedStrings);
}

}  // namespace Orvik::GameFactory::Skin
