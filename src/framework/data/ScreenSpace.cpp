#include "framework/data/ScreenSpace.h"

#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "engine/ui/Canvas.h"

using namespace Engine;

namespace Orvik::Utils {

void CameraCutout::Describe(TypeBuilder<CameraCutout>& type) {
    type.Base<Component>()
        .Field<&CameraCutout::AutoUpdate>("AutoUpdate")
        .Field<&CameraCutout::CameraCutoutRect>("CameraCutoutRect")
        .Field<&CameraCutout::ViewportCutoutRect>("ViewportCutoutRect");
}
void CameraCutout::TakeSettingsSnapshot() {
    const Camera* camera = Get<Camera>();
    if (!camera) return;
    OrthographicSize = camera->OrthographicSize();
    AspectRatio = camera->Aspect();
    _hadOwnAspect = camera->HasOwnAspect();
    FieldOfView = camera->FieldOfView();
    Position = GetTransform().Position();
    Rotation = GetTransform().Rotation();
}
void CameraCutout::OnFrame() {
    if (AutoUpdate) Apply();
}
void CameraCutout::Apply() {
    Camera* camera = Get<Camera>();
    const Rect &cutout = CameraCutoutRect, &viewport = ViewportCutoutRect;
    const bool isAnyEmpty = cutout.width <= 0 || cutout.height <= 0 || viewport.width <= 0 || viewport.height <= 0;
    if (!camera || isAnyEmpty) return;
    camera->SetViewport(viewport);
    camera->SetOrthographicSize(cutout.height * OrthographicSize);
    camera->SetAspect(cutout.width / cutout.height * AspectRatio);
    const bool isOrthographic = camera->IsOrthographic();
    const float up = isOrthographic && viewport.y <= 0 ? cutout.y : -(2 * cutout.y + 1 - cutout.height);
    const float right = isOrthographic && viewport.x <= 0 ? cutout.x : -(2 * cutout.x + 1 - cutout.width);
    GetTransform().SetPosition(Position + GetTransform().Up() * (OrthographicSize * up) +
                               GetTransform().Right() * (OrthographicSize * AspectRatio * right));
}
void CameraCutout::RestoreSettingsSnapshot() {
    Camera* camera = Get<Camera>();
    if (!camera) return;
    camera->SetOrthographicSize(OrthographicSize);
    camera->SetAspect(_hadOwnAspect ? AspectRatio : 0);
    camera->SetFieldOfView(FieldOfView);
    camera->SetViewport({0, 0, 1, 1});
    GetTransform().SetPosition(Position);
    GetTransform().SetRotation(Rotation);
}

void ACameraPositionTranslator::Describe(TypeBuilder<ACameraPositionTranslator>& type) {
    type.Base<ABaseService>()
        .Field<&ACameraPositionTranslator::_registerAsService>("_registerAsService")
        .Field<&ACameraPositionTranslator::Camera>("Camera");
}
void ACameraPositionTranslator::OnWake() {
    if (!Camera) Camera = Get<Engine::Camera>();
    UpdateRegistration();
}
Vec3 ACameraPositionTranslator::WorldToViewport(Vec3 worldPosition) const { return Camera->WorldToViewport(worldPosition); }
Vec3 ACameraPositionTranslator::ViewportToWorld(Vec3 viewportPosition) const { return Camera->ViewportToWorld(viewportPosition); }
Vec3 ACameraPositionTranslator::WorldToScreen(Vec3 worldPosition) const { return Camera->WorldToScreen(worldPosition); }
Vec3 ACameraPositionTranslator::ScreenToWorld(Vec3 screenPosition) const { return Camera->ScreenToWorld(screenPosition); }

void ACanvasPositionTranslator::Describe(TypeBuilder<ACanvasPositionTranslator>& type) {
    type.Base<Component>()
        .Field<&ACanvasPositionTranslator::_registerAsService>("_registerAsService")
        .Field<&ACanvasPositionTranslator::Canvas>("Canvas")
        .Field<&ACanvasPositionTranslator::ClampToPlane>("ClampToPlane");
}
void ACanvasPositionTranslator::OnWake() {
    if (!Canvas) Canvas = Get<Engine::Canvas>();
    UpdateRegistration();
}
Camera* ACanvasPositionTranslator::CameraOfCanvas() const { return Canvas ? Canvas->WorldCamera().Get() : nullptr; }
Vec3 ACanvasPositionTranslator::ClampedToPlane(Vec3 position, bool clampToPlane) const {
    if (clampToPlane) position.z = Canvas->GetTransform().LocalPosition().z;
    return position;
}
Vec3 ACanvasPositionTranslator::WorldToViewport(Vec3 worldPosition) const {
    const Camera* camera = CameraOfCanvas();
    return camera ? camera->WorldToViewport(worldPosition) : Vec3(0);
}
Vec3 ACanvasPositionTranslator::ViewportToWorld(Vec3 viewportPosition, bool clampToPlane) const {
    const Camera* camera = CameraOfCanvas();
    return camera ? camera->ViewportToWorld(ClampedToPlane(viewportPosition, clampToPlane)) : Vec3(0);
}
Vec3 ACanvasPositionTranslator::WorldToScreen(Vec3 worldPosition) const {
    const Camera* camera = CameraOfCanvas();
    return camera ? camera->WorldToScreen(worldPosition) : Vec3(0);
}
Vec3 ACanvasPositionTranslator::ScreenToWorld(Vec3 screenPosition, bool clampToPlane) const {
    const Camera* camera = CameraOfCanvas();
    return camera ? camera->ScreenToWorld(ClampedToPlane(screenPosition, clampToPlane)) : Vec3(0);
}

}  // namespace Orvik::Utils
