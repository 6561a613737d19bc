#pragma once
#include <vector>

#include "engine/core/MathTypes.h"
#include "framework/view/ViewBehaviour.h"

namespace Engine {
class Camera;
class Material;
}  // namespace Engine

namespace Kelmar::Level::Background {

// What stands behind a level: its colours, fog, ambient light and sky, applied at the start.
class ABaseWorldBackground : public Orvik::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ABaseWorldBackground>& type);

protected:
    void OnWake() override;
    void ApplyRenderSettings();
    bool TryGetCamTransform(Engine::Transform*& transform);

    Engine::Ref<Engine::Camera> Cam;

private:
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

}  // namespace Kelmar::Level::Background
