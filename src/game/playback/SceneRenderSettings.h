#pragma once
#include <string>

#include "engine/core/MathTypes.h"
#include "engine/core/Ref.h"

namespace Engine {
class Material;
}

namespace Kelmar {

// Fog, ambient light and sky are the same for all scenes at a time, so each screen's scene has its own here and applies them from its
// first picture on.
struct SceneRenderSettings {
    Engine::Color FogColor;
    float FogStartDistance = 0, FogEndDistance = 0;
    Engine::Color AmbientColor;
    Engine::Held<Engine::Material> SkyboxMaterial;

    static void Set(const std::string& sceneName, const SceneRenderSettings& sceneRenderSettings);  // applied at once in the active scene
    static bool TryGet(const std::string& sceneName, SceneRenderSettings& sceneRenderSettings);
    void ApplyToCurrentScene() const;
};

}  // namespace Kelmar
