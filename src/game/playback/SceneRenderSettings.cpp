#include "game/playback/SceneRenderSettings.h"

#include <unordered_map>

#include "engine/core/ProcessState.h"
#include "engine/render/Light.h"
#include "engine/render/Material.h"
#include "engine/scene/Scene.h"

using namespace Engine;

namespace Kelmar {
namespace {

std::unordered_map<std::string, SceneRenderSettings>& StoredSettings() {
    static constinit ProcessState<std::unordered_map<std::string, SceneRenderSettings>> settings;
    return *settings;
}

}  // namespace

void SceneRenderSettings::Set(const std::string& sceneName, const SceneRenderSettings& sceneRenderSettings) {
    StoredSettings()[sceneName] = sceneRenderSettings;
    if (const Ref<Scene> active = Scenes::Active(); active && active->Name() == sceneName) sceneRenderSettings.ApplyToCurrentScene();
}
bool SceneRenderSettings::TryGet(const std::string& sceneName, SceneRenderSettings& sceneRenderSettings) {
    const auto found = StoredSettings().find(sceneName);
    if (found != StoredSettings().end()) sceneRenderSettings = found->second;
    return found != StoredSettings().end();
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
