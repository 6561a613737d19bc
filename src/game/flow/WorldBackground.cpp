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
    Transform* cameraTransform = nullptr;
    if (TryGetCamTransform(cameraTransform)) Cam->SetBackground(bgColor);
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

void BackgroundScrolling3D::MoveRearTilesToFront(Tiles& rear, Tiles& front, Vec3 offset) {
    for (const Ref<Transform>& tile : rear) tile->SetPosition(tile->Position() + offset);
    std::swap(rear, front);
}
void BackgroundScrolling3D::OnLateFrame() {
    Transform* cameraTransform = nullptr;
    if (!TryGetCamTransform(cameraTransform)) return;
    const Vec3 cameraPosition = cameraTransform->Position();

    const bool scrollsHorizontally = !left.empty() && !right.empty() && width > 0;
    const bool scrollsVertically = !xOnly && !top.empty() && !bottom.empty() && height > 0;
    if (scrollsHorizontally) ScrollHorizontally(cameraPosition.x);
    if (scrollsVertically) ScrollVertically(cameraPosition.y);
}
// When the camera passes the front tiles, the tiles behind the camera move in front of them.
void BackgroundScrolling3D::ScrollHorizontally(float cameraX) {
    const Vec3 offsetToLeft(-2 * width, 0, 0), offsetToRight(2 * width, 0, 0);
    while (cameraX < left[0]->Position().x) MoveRearTilesToFront(/*rear=*/right, /*front=*/left, offsetToLeft);
    while (cameraX > right[0]->Position().x) MoveRearTilesToFront(/*rear=*/left, /*front=*/right, offsetToRight);
}
void BackgroundScrolling3D::ScrollVertically(float cameraY) {
    const Vec3 offsetToTop(0, 2 * height, 0), offsetToBottom(0, -2 * height, 0);
    while (cameraY > top[0]->Position().y) MoveRearTilesToFront(/*rear=*/bottom, /*front=*/top, offsetToTop);
    while (cameraY < bottom[0]->Position().y) MoveRearTilesToFront(/*rear=*/top, /*front=*/bottom, offsetToBottom);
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

    // The background keeps its initial height relative to the camera.
    Transform* cameraTransform = nullptr;
    if (TryGetCamTransform(cameraTransform)) _heightAboveCamera = bgTransform->Position().y - cameraTransform->Position().y;

    // Each layer needs its own material, because the layers scroll at different speeds.
    for (const Ref<SceneObject>& layer : bgLayers) {
        const Ref<Renderer> renderer = layer->Get<Renderer>();
        Material& material = renderer->MakeMaterialUnique();
        _layers.push_back({.Material = &material, .YOffset = material.TextureOffset().y, .XTiling = material.TextureScale().x});
    }

    ApplyRenderSettings();
}
void ScrollBackground::OnLateFrame() {
    Transform* cameraTransform = nullptr;
    if (_layers.empty() || !TryGetCamTransform(cameraTransform)) return;
    const Vec3 cameraPosition = cameraTransform->Position();
    ScrollLayers(cameraPosition.x);
    WobbleLight();

    // The whole background follows the camera.
    bgTransform->SetPosition({cameraPosition.x, _heightAboveCamera + cameraPosition.y, bgTransform->Position().z});
}
void ScrollBackground::ScrollLayers(float cameraX) {
    // The layers are listed from back to front, and nearer layers scroll faster.
    float layerNumber = 0;
    for (const Layer& layer : _layers) {
        ++layerNumber;
        const float scrollSpeed = layerNumber * layerNumber * globalMult;
        const float xOffset = scrollSpeed * (cameraX + globalOffset) * layer.XTiling;
        layer.Material->SetTextureOffset({xOffset, layer.YOffset});
    }
}
void ScrollBackground::WobbleLight() {
    // The light wobbles around the origin.
    _wobbleAngle += Time::Delta() * cookieWobbleSpd;
    if (staticLight) {
        const Quat wobbleRotation = Math::FromEuler(Vec3(_wobbleAngle));
        staticLight->SetPosition(wobbleRotation * Vec3(1) * cookieWobbleStrength);
    }
}

}  // namespace Kelmar::Level::Background
