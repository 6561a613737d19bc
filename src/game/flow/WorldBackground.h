#pragma once
#include <vector>

#include "engine/core/MathTypes.h"
#include "framework/view/ViewBehaviour.h"

namespace Engine {
class Camera;
class Material;
}  // namespace Engine

namespace Kelmar::Level::Background {

// Base class for backgrounds that follow the level's camera. ApplyRenderSettings() sets the background colour, fog, ambient light and sky
// of the level.
class ABaseWorldBackground : public Orvik::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ABaseWorldBackground>& type);

protected:
    void OnWake() override;
    void ApplyRenderSettings();
    bool TryGetCamTransform(Engine::Transform*& transform);  // returns false if there is no level camera

private:
    Engine::Ref<Engine::Camera> Cam;
    Engine::Color bgColor{0, 0, 1, 1}, fogColor{0, 0, 1, 1};
    float fogStart = 15, fogEnd = 100;
    Engine::Color ambientColor;
    Engine::Ref<Engine::Material> enviroMaterial;
};

// An endless background made of tiles. When the camera passes the front tiles, the rear tiles move in front of them.
class BackgroundScrolling3D : public ABaseWorldBackground {
public:
    static void Describe(Engine::TypeBuilder<BackgroundScrolling3D>& type);

protected:
    void OnStart() override;
    void OnLateFrame() override;

private:
    using Tiles = std::vector<Engine::Ref<Engine::Transform>>;
    void ScrollHorizontally(float cameraX);
    void ScrollVertically(float cameraY);
    static void MoveRearTilesToFront(Tiles& rear, Tiles& front, Engine::Vec3 offset);

    Tiles top, bottom, left, right;
    bool xOnly = false;
    float height = 50, width = 30;
};

// A parallax background with a wobbling light. The layers are listed from back to front; nearer layers scroll faster.
class ScrollBackground : public ABaseWorldBackground {
public:
    static void Describe(Engine::TypeBuilder<ScrollBackground>& type);

protected:
    void OnStart() override;
    void OnLateFrame() override;

private:
    struct Layer {
        Engine::Ref<Engine::Material> Material;  // a copy for this layer; the texture offset scrolls the layer
        float YOffset, XTiling;
    };
    void ScrollLayers(float cameraX);
    void WobbleLight();

    std::vector<Engine::Ref<Engine::SceneObject>> bgLayers;
    float globalMult = 5, globalOffset = 0;
    Engine::Ref<Engine::Transform> bgTransform, staticLight;
    float cookieWobbleSpd = 180, cookieWobbleStrength = 0.1f;

    std::vector<Layer> _layers;
    float _heightAboveCamera = 0, _wobbleAngle = 0;
};

}  // namespace Kelmar::Level::Background
