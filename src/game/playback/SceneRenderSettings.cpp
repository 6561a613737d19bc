#include "game/playback/SceneRenderSettings.h"

#include <unordered_map>

#include "engine/core/Resettable.h"
#include "engine/render/Light.h"
#include "engine/render/Material.h"
#include "engine/scene/Scene.h"

using namespace Engine;

namespace Kelmar {
namespace {

std::unordered_map<std::string, SceneRenderSettings>& StoredSettings() {
    static constinit Resettable<std::unordered_map<std::string, SceneRenderSettings>> settings;
    return *settings;
}

}  // namespace

void SceneRenderSettings::Set(const std::string& sceneName, const SceneRenderSettings& sceneRenderSettings) {
    StoredSettings()[sceneName] = sceneRenderSettings;
    const Ref<Scene> activeScene = Scenes::Active();
    if (activeScene && activeScene->Name() == sceneName) sceneRenderSettings.ApplyToCurrentScene();
}
bool SceneRenderSettings::TryGet(const std::string& sceneName, SceneRenderSettings& sceneRenderSettings) {
    const auto found = StoredSettings().find(sceneName);
    if (found == StoredSettings().end()) return false;
    sceneRenderSettings = found->second;
    return true;
}
void SceneRenderSettings::ApplyToCurrentScene() const {
    RenderSettings& settings = CurrentRenderSettings();
    settings.FogColor = FogColor;
    settings.FogStart = FogStartDistance;
    settings.FogEnd = FogEndDistance;
    settings.AmbientLight = AmbientColor;
    settings.Sky = SkyboxMaterial;
}

}  // namespace Kelmar
