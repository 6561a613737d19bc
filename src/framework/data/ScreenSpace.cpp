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
    _hadCustomAspect = camera->HasCustomAspect();
    FieldOfView = camera->FieldOfView();
    Position = GetTransform().Position();
    Rotation = GetTransform().Rotation();
}
void CameraCutout::OnFrame() {
    if (AutoUpdate) Apply();
}
static bool IsEmpty(const Rect& rect) { return rect.width <= 0 || rect.height <= 0; }

// Returns how far the camera has to move along one axis. 1 is half the height or width of the original view. The formulas are made for
// swipe transitions, whose cutouts touch an edge of the view.
static float OffsetToCutout(float sourceStart, float sourceSize, float screenStart, bool isOrthographic) {
    if (isOrthographic && screenStart <= 0) return sourceStart;  // only correct for a cutout at the upper or right edge of the view
    return -(2 * sourceStart + 1 - sourceSize);                  // only correct for a cutout at the lower or left edge
}

void CameraCutout::Apply() {
    Camera* camera = Get<Camera>();
    const Rect& sourceRect = CameraCutoutRect;    // the part of the original view that is shown
    const Rect& screenRect = ViewportCutoutRect;  // the part of the screen that shows the view
    if (!camera || IsEmpty(sourceRect) || IsEmpty(screenRect)) return;

    // The view of the camera before it was cropped.
    const Vec3 originalPosition = Position;
    const float originalHalfHeight = OrthographicSize;
    const float originalHalfWidth = OrthographicSize * AspectRatio;

    // Reduce the view to the size of the cutout.
    camera->SetViewport(screenRect);
    camera->SetOrthographicSize(sourceRect.height * originalHalfHeight);
    camera->SetAspect(sourceRect.width / sourceRect.height * AspectRatio);

    // Move the camera to the cutout.
    const bool isOrthographic = camera->IsOrthographic();
    const float upDistance = originalHalfHeight * OffsetToCutout(sourceRect.y, sourceRect.height, screenRect.y, isOrthographic);
    const float rightDistance = originalHalfWidth * OffsetToCutout(sourceRect.x, sourceRect.width, screenRect.x, isOrthographic);
    Transform& transform = GetTransform();
    transform.SetPosition(originalPosition + transform.Up() * upDistance + transform.Right() * rightDistance);
}
void CameraCutout::RestoreSettingsSnapshot() {
    Camera* camera = Get<Camera>();
    if (!camera) return;
    camera->SetOrthographicSize(OrthographicSize);
    camera->SetAspect(_hadCustomAspect ? AspectRatio : 0);  // 0 restores the aspect of the viewport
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
Vec3 ACanvasPositionTranslator::WithCanvasDepth(Vec3 position) const {
    return {position.x, position.y, Canvas->GetTransform().LocalPosition().z};
}
Vec3 ACanvasPositionTranslator::WorldToViewport(Vec3 worldPosition) const {
    const Camera* camera = CameraOfCanvas();
    return camera ? camera->WorldToViewport(worldPosition) : Vec3(0);
}
Vec3 ACanvasPositionTranslator::ViewportToWorld(Vec3 viewportPosition, bool clampToPlane) const {
    const Camera* camera = CameraOfCanvas();
    if (!camera) return Vec3(0);
    return camera->ViewportToWorld(clampToPlane ? WithCanvasDepth(viewportPosition) : viewportPosition);
}
Vec3 ACanvasPositionTranslator::WorldToScreen(Vec3 worldPosition) const {
    const Camera* camera = CameraOfCanvas();
    return camera ? camera->WorldToScreen(worldPosition) : Vec3(0);
}
Vec3 ACanvasPositionTranslator::ScreenToWorld(Vec3 screenPosition, bool clampToPlane) const {
    const Camera* camera = CameraOfCanvas();
    if (!camera) return Vec3(0);
    return camera->ScreenToWorld(clampToPlane ? WithCanvasDepth(screenPosition) : screenPosition);
}

}  // namespace Orvik::Utils
