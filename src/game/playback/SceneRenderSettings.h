#pragma once
#include <string>

#include "engine/core/MathTypes.h"
#include "engine/core/Ref.h"

namespace Engine {
class Material;
}

namespace Kelmar {

// Fog, ambient light and sky of a scene. Set() stores them by the scene's name. KelmarScreenController applies the settings of the current
// screen's scene.
struct SceneRenderSettings {
    Engine::Color FogColor;
    float FogStartDistance = 0, FogEndDistance = 0;
    Engine::Color AmbientColor;
    Engine::StrongRef<Engine::Material> SkyboxMaterial;

    // Stores the settings, and also applies them if the scene is active.
    static void Set(const std::string& sceneName, const SceneRenderSettings& sceneRenderSettings);
    static bool TryGet(const std::string& sceneName, SceneRenderSettings& sceneRenderSettings);
    void ApplyToCurrentScene() const;
};

}  // namespace Kelmar
