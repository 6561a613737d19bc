#pragma once
#include <vector>

#include "engine/core/MathTypes.h"
#include "framework/view/ViewBehaviour.h"

namespace Engine {
class Camera;
class Material;
}  // namespace Engine

namespace Kelmar::Level::Background {

// What stands behind a level, with the colours, fog, ambient light and sky that it brings along. It follows the level's camera.
class ABaseWorldBackground : public Orvik::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ABaseWorldBackground>& type);

protected:
    void OnWake() override;
    void ApplyRenderSettings();
    bool TryGetCamTransform(Engine::Transform*& transform);  // false: the level's scene has none yet

private:
    Engine::Ref<Engine::Camera> Cam;
    Engine::Color bgColor{0, 0, 1, 1}, fogColor{0, 0, 1, 1};
    float fogStart = 15, fogEnd = 100;
    Engine::Color ambientColor;
    Engine::Ref<Engine::Material> enviroMaterial;
};

// Two groups of tiles on each axis take turns: the one behind the camera jumps ahead of the other.
class BackgroundScrolling3D : public ABaseWorldBackground {
public:
    static void Describe(Engine::TypeBuilder<BackgroundScrolling3D>& type);

protected:
    void OnStart() override;
    void OnLateFrame() override;

private:
    using Tiles = std::vector<Engine::Ref<Engine::Transform>>;
    static void Flip(Tiles& behind, Tiles& ahead, Engine::Vec3 step);

    Tiles top, bottom, left, right;
    bool xOnly = false;
    float height = 50, width = 30;
};

// Pictures behind each other, from back to front, that pass by the faster the nearer they are, and a light that wobbles. Without any
// picture it does nothing.
class ScrollBackground : public ABaseWorldBackground {
public:
    static void Describe(Engine::TypeBuilder<ScrollBackground>& type);

protected:
    void OnStart() override;
    void OnLateFrame() override;

private:
    struct Layer {
        Engine::Ref<Engine::Material> Material;  // its own, which scrolls
        float YOffset, XTiling;
    };

    std::vector<Engine::Ref<Engine::SceneObject>> bgLayers;
    float globalMult = 5, globalOffset = 0;
    Engine::Ref<Engine::Transform> bgTransform, staticLight;
    float cookieWobbleSpd = 180, cookieWobbleStrength = 0.1f;

    std::vector<Layer> _layers;
    float _bgYPos = 0, _cookieWobbleT = 0;
};

}  // namespace Kelmar::Level::Background
