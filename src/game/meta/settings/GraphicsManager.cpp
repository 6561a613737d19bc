#include "game/meta/settings/GraphicsManager.h"

#include "engine/render/Light.h"
#include "engine/render/Shader.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "framework/saving/game/AppDataSO.h"
#include "framework/saving/game/SaveData.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/items/visuals/ItemThumbnails.h"
#include "game/playback/effects/BlobShadow.h"
#include "game/playback/hero/HeroAnimFx.h"
#include "game/playback/hero/HeroCharacterController.h"

using namespace Engine;
using Kelmar::Data::SaveData;

namespace Kelmar {

bool ShadowSettings::SaveDataValue() const { return SaveData::AppData().ShadowsOn(); }
void ShadowSettings::SetSaveDataValue(bool value) { SaveData::AppData().SetShadowsOn(value); }
void ShadowSettings::ApplyValue(bool value) {
    CurrentRenderSettings().Shadows = value ? ShadowQuality::HardOnly : ShadowQuality::Disable;
    std::vector<BlobShadow*> blobShadows;
    for (SceneObject* root : Scenes::Roots()) root->GetAllInTree(blobShadows, /*inactiveToo=*/true);
    for (BlobShadow* blobShadow : blobShadows) blobShadow->GetSceneObject().SetActive(!value);
}

bool TrailSettings::SaveDataValue() const { return SaveData::AppData().TrailOn(); }
void TrailSettings::SetSaveDataValue(bool value) { SaveData::AppData().SetTrailOn(value); }
void TrailSettings::ApplyValue(bool value) {
    auto* gameplay = Orvik::Core::AGame::Service<Gameplay::GameplayManager>();
    auto* hero = gameplay ? gameplay->Hero() : nullptr;
    std::vector<Characters::Hero::HeroAnimFx*> effects;
    if (hero) hero->GetSceneObject().GetAllInTree(effects, /*inactiveToo=*/true);
    for (auto* effect : effects) effect->TrailEnabled = value;
}

void OutlineShaderSettings::Describe(TypeBuilder<OutlineShaderSettings>& type) {
    type.Field<&OutlineShaderSettings::_LODShaders>("_LODShaders");
}
bool OutlineShaderSettings::SaveDataValue() const { return SaveData::AppData().OutlinesOn(); }
void OutlineShaderSettings::SetSaveDataValue(bool value) { SaveData::AppData().SetOutlinesOn(value); }
void OutlineShaderSettings::ApplyValue(bool value) {
    const int maximumDetail = value ? LOD_OUTLINES_ON : LOD_OUTLINES_OFF;
    for (const std::string& name : _LODShaders)
        if (const Ref<Shader> shader = Shader::Find(name)) shader->SetMaximumDetail(maximumDetail);

    // The cached thumbnails were rendered with the previous setting.
    if (auto* thumbnails = Orvik::Core::AGame::Service<Rendering::WeaponThumbnailProvider>()) thumbnails->ClearCache();
}

void GraphicsManager::Describe(TypeBuilder<GraphicsManager>& type) {
    type.Base<ALoadableServiceManager>()
        .Field<&GraphicsManager::_OutlineShaderSettings>("_OutlineShaderSettings")
        .Field<&GraphicsManager::_ShadowSettings>("_ShadowSettings")
        .Field<&GraphicsManager::_TrailSettings>("_TrailSettings");
}
Routine GraphicsManager::ServiceLoadingRoutine() {
    _OutlineShaderSettings.ApplyLoadedValue();
    _ShadowSettings.ApplyLoadedValue();
    _TrailSettings.ApplyLoadedValue();
    co_return;
}

}  // namespace Kelmar
