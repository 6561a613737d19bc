#pragma once
#include <string>

#include "engine/core/MathTypes.h"
#include "engine/core/Ref.h"

namespace Engine {
class Material;
}

namespace Kelmar {

// Fog, ambient light and sky of a scene. The engine has only one set of these settings for all loaded scenes. They are therefore stored
// here by scene name and applied when the scene's screen becomes active.
struct SceneRenderSettings {
    Engine::Color FogColor;
    float FogStartDistance = 0, FogEndDistance = 0;
    Engine::Color AmbientColor;
    Engine::Held<Engine::Material> SkyboxMaterial;

    // Also applies the settings if the scene is active.
    static void Set(const std::string& sceneName, const SceneRenderSettings& sceneRenderSettings);
    static bool TryGet(const std::string& sceneName, SceneRenderSettings& sceneRenderSettings);
    void ApplyToCurrentScene() const;
};

}  // namespace Kelmar
