#pragma once
#include <vector>

#include "engine/core/MathTypes.h"
#include "framework/view/ViewBehaviour.h"

namespace Engine {
class Camera;
class Material;
}  // namespace Engine

namespace Kelmar::Level::Background {

// The background of a level. It follows the level's camera and sets the background colour, fog, ambient light and sky.
class ABaseWorldBackground : public Orvik::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ABaseWorldBackground>& type);

protected:
    void OnWake() override;
    void ApplyRenderSettings();
    bool TryGetCamTransform(Engine::Transform*& transform);  // false if there is no level camera yet

private:
    Engine::Ref<Engine::Camera> Cam;
    Engine::Color bgColor{0, 0, 1, 1}, fogColor{0, 0, 1, 1};
    float fogStart = 15, fogEnd = 100;
    Engine::Color ambientColor;
    Engine::Ref<Engine::Material> enviroMaterial;
};

// An endless background of tiles. There are two groups of tiles for each axis; when the camera has passed one group, that group is moved
// ahead of the other.
class BackgroundScrolling3D : public ABaseWorldBackground {
public:
    static void Describe(Engine::TypeBuilder<BackgroundScrolling3D>& type);

protected:
    void OnStart() override;
    void OnLateFrame() override;

private:
    using Tiles = std::vector<Engine::Ref<Engine::Transform>>;
    static void MoveTilesAhead(Tiles& behind, Tiles& ahead, Engine::Vec3 step);

    Tiles top, bottom, left, right;
    bool xOnly = false;
    float height = 50, width = 30;
};

// A parallax background: layers from back to front, of which the nearer ones scroll faster, and a wobbling light. Does nothing if there are
// no layers.
class ScrollBackground : public ABaseWorldBackground {
public:
    static void Describe(Engine::TypeBuilder<ScrollBackground>& type);

protected:
    void OnStart() override;
    void OnLateFrame() override;

private:
    struct Layer {
        Engine::Ref<Engine::Material> Material;  // this layer's own copy, scrolled by its texture offset
        float YOffset, XTiling;
    };

    std::vector<Engine::Ref<Engine::SceneObject>> bgLayers;
    float globalMult = 5, globalOffset = 0;
    Engine::Ref<Engine::Transform> bgTransform, staticLight;
    float cookieWobbleSpd = 180, cookieWobbleStrength = 0.1f;

    std::vector<Layer> _layers;
    float _bgOffsetY = 0, _cookieWobbleAngle = 0;
};

}  // namespace Kelmar::Level::Background
