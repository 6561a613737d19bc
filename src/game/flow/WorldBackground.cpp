#include "game/flow/WorldBackground.h"

#include "engine/core/Math.h"
#include "engine/core/Time.h"
#include "engine/render/Camera.h"
#include "engine/render/Material.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Transform.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/playback/SceneRenderSettings.h"

using namespace Engine;

namespace Kelmar::Level::Background {
namespace {

Camera* LevelCamera() {
    const auto* manager = Orvik::Core::AGame::Service<Gameplay::GameplayManager>();
    return manager ? manager->LevelCamera() : nullptr;
}

}  // namespace

void ABaseWorldBackground::Describe(TypeBuilder<ABaseWorldBackground>& type) {
    type.Base<AViewBehaviour>()
        .Field<&ABaseWorldBackground::bgColor>("bgColor")
        .Field<&ABaseWorldBackground::fogColor>("fogColor")
        .Field<&ABaseWorldBackground::fogStart>("fogStart")
        .Field<&ABaseWorldBackground::fogEnd>("fogEnd")
        .Field<&ABaseWorldBackground::ambientColor>("ambientColor")
        .Field<&ABaseWorldBackground::enviroMaterial>("enviroMaterial");
}
void ABaseWorldBackground::OnWake() {
    AViewBehaviour::OnWake();
    Cam = LevelCamera();
}
void ABaseWorldBackground::ApplyRenderSettings() {
    Transform* camera = nullptr;
    if (TryGetCamTransform(camera)) Cam->SetBackground(bgColor);
    SceneRenderSettings::Set("Level", {fogColor, fogStart, fogEnd, ambientColor, enviroMaterial});
}
bool ABaseWorldBackground::TryGetCamTransform(Transform*& transform) {
    if (!Cam) Cam = LevelCamera();
    transform = Cam ? &Cam->GetTransform() : nullptr;
    return transform != nullptr;
}

void BackgroundScrolling3D::Describe(TypeBuilder<BackgroundScrolling3D>& type) {
    type.Base<ABaseWorldBackground>()
        .Field<&BackgroundScrolling3D::top>("top")
        .Field<&BackgroundScrolling3D::bottom>("bottom")
        .Field<&BackgroundScrolling3D::left>("left")
        .Field<&BackgroundScrolling3D::right>("right")
        .Field<&BackgroundScrolling3D::xOnly>("xOnly")
        .Field<&BackgroundScrolling3D::height>("height")
        .Field<&BackgroundScrolling3D::width>("width");
}
void BackgroundScrolling3D::OnStart() { ApplyRenderSettings(); }

void BackgroundScrolling3D::MoveTilesAhead(Tiles& behind, Tiles& ahead, Vec3 step) {
    for (const Ref<Transform>& tile : behind) tile->SetPosition(tile->Position() + step);
    std::swap(behind, ahead);
}
void BackgroundScrolling3D::OnLateFrame() {
    Transform* camera = nullptr;
    if (!TryGetCamTransform(camera)) return;
    const Vec3 cameraPosition = camera->Position();
    if (!left.empty() && !right.empty() && width > 0) {
        while (cameraPosition.x < left[0]->Position().x) MoveTilesAhead(right, left, {-2 * width, 0, 0});
        while (cameraPosition.x > right[0]->Position().x) MoveTilesAhead(left, right, {2 * width, 0, 0});
    }
    if (xOnly || top.empty() || bottom.empty() || height <= 0) return;
    while (cameraPosition.y > top[0]->Position().y) MoveTilesAhead(bottom, top, {0, 2 * height, 0});
    while (cameraPosition.y < bottom[0]->Position().y) MoveTilesAhead(top, bottom, {0, -2 * height, 0});
}

void ScrollBackground::Describe(TypeBuilder<ScrollBackground>& type) {
    type.Base<ABaseWorldBackground>()
        .Field<&ScrollBackground::bgLayers>("bgLayers")
        .Field<&ScrollBackground::globalMult>("globalMult")
        .Field<&ScrollBackground::globalOffset>("globalOffset")
        .Field<&ScrollBackground::bgTransform>("bgTransform")
        .Field<&ScrollBackground::staticLight>("staticLight")
        .Field<&ScrollBackground::cookieWobbleSpd>("cookieWobbleSpd")
        .Field<&ScrollBackground::cookieWobbleStrength>("cookieWobbleStrength");
}
void ScrollBackground::OnStart() {
    if (bgLayers.empty()) return;
    Transform* camera = nullptr;
    if (TryGetCamTransform(camera)) _bgOffsetY = bgTransform->Position().y - camera->Position().y;
    for (const Ref<SceneObject>& layer : bgLayers) {
        Material& material = Ref(layer->Get<Renderer>())->MakeMaterialUnique();
        _layers.push_back({&material, material.TextureOffset().y, material.TextureScale().x});
    }
    ApplyRenderSettings();
}
void ScrollBackground::OnLateFrame() {
    Transform* camera = nullptr;
    if (_layers.empty() || !TryGetCamTransform(camera)) return;
    const Vec3 cameraPosition = camera->Position();
    float depth = 0;
    for (const Layer& layer : _layers) {
        ++depth;
        layer.Material->SetTextureOffset({depth * depth * globalMult * (cameraPosition.x + globalOffset) * layer.XTiling, layer.YOffset});
    }
    _cookieWobbleAngle += Time::Delta() * cookieWobbleSpd;
    if (staticLight) staticLight->SetPosition(Math::FromEuler(Vec3(_cookieWobbleAngle)) * Vec3(1) * cookieWobbleStrength);
    bgTransform->SetPosition({cameraPosition.x, _bgOffsetY + cameraPosition.y, bgTransform->Position().z});
}

}  // namespace Kelmar::Level::Background
