#include "framework/core/RectExtensions.h"

#include <iterator>

#include "engine/core/Error.h"
#include "engine/core/Math.h"
#include "engine/platform/Device.h"
#include "engine/render/Camera.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"

using namespace Engine;

namespace Orvik::Core::ExtensionMethods {

void RectTransformExtensions::ResetOffset(RectTransform& source) {
    source.SetOffsetMin(Vec2(0));
    source.SetOffsetMax(Vec2(0));
}

namespace {
struct Anchors {  // positions in the parent: 0 is left or bottom, 1 is right or top
    float MinX, MinY, MaxX, MaxY;
};
// The anchors of each preset, in the order of AnchorPresets.
constexpr Anchors anchorPresets[] = {
    {0, 1, 0, 1},              // TopLeft
    {0.5f, 1, 0.5f, 1},        // TopCenter
    {1, 1, 1, 1},              // TopRight
    {0, 0.5f, 0, 0.5f},        // MiddleLeft
    {0.5f, 0.5f, 0.5f, 0.5f},  // MiddleCenter
    {1, 0.5f, 1, 0.5f},        // MiddleRight
    {0, 0, 0, 0},              // BottomLeft
    {0.5f, 0, 0.5f, 0},        // BottonCenter
    {1, 0, 1, 0},              // BottomRight
    {0, 0, 1, 0},              // BottomStretch
    {0, 0, 0, 1},              // VertStretchLeft
    {1, 0, 1, 1},              // VertStretchRight
    {0.5f, 0, 0.5f, 1},        // VertStretchCenter
    {0, 1, 1, 1},              // HorStretchTop
    {0, 0.5f, 1, 0.5f},        // HorStretchMiddle
    {0, 0, 1, 0},              // HorStretchBottom
    {0, 0, 1, 1},              // StretchAll
};
}  // namespace

void RectTransformExtensions::SetAnchor(RectTransform& target, AnchorPresets preset, int offsetX, int offsetY) {
    target.SetAnchoredPosition({static_cast<float>(offsetX), static_cast<float>(offsetY)});

    const auto index = static_cast<std::size_t>(preset);
    if (index >= std::size(anchorPresets)) return;  // unknown preset: keep the current anchors
    const Anchors& anchors = anchorPresets[index];
    target.SetAnchorMin({anchors.MinX, anchors.MinY});
    target.SetAnchorMax({anchors.MaxX, anchors.MaxY});
}
void RectTransformExtensions::SetPivot(RectTransform& source, PivotPresets preset) {
    // The presets form a grid of 3 x 3, counted from the top left, row by row.
    constexpr int columnCount = 3, presetCount = 9;
    const int index = static_cast<int>(preset);
    if (index < 0 || index >= presetCount) return;
    const int column = index % columnCount, row = index / columnCount;
    source.SetPivot({static_cast<float>(column) / 2, 1 - static_cast<float>(row) / 2});
}

Rect RectTransformExtensions::ToScreenSpaceRect(const RectTransform& transform) {
    const Vec2 size = transform.Size() * Vec2(transform.WorldScale()), pivot = transform.Pivot();
    const Vec3 position = transform.Position();
    const float left = position.x - size.x * pivot.x;
    const float top = static_cast<float>(Screen().Height) - position.y - size.y * (1 - pivot.y);
    return {left, top, size.x, size.y};
}
Vec2 RectTransformExtensions::PointLocalToScreenSpace(const RectTransform& transform, Vec2 point) {
    return ToScreenSpaceRect(transform).Min() + Vec2(transform.WorldScale()) * point;
}
Vec3 RectTransformExtensions::PointLocalToWorldSpace(const RectTransform& transform, Vec3 point) {
    const Vec2 size = transform.Size(), pivot = transform.Pivot();
    return transform.PointToWorld({point.x - size.x * pivot.x, point.y - (1 - pivot.y) * size.y, point.z});
}
Vec3 RectTransformExtensions::PointRelativeLocalToWorldSpace(const RectTransform& transform, Vec3 point) {
    return PointLocalToWorldSpace(transform, Vec3(Vec2(point) * transform.Size(), point.z));
}

static Camera& FindCameraFor(const RectTransform& rectTransform) {
    // Use the first camera that exists: the camera of the canvas, the main camera or any other camera.
    Camera* camera = nullptr;
    if (!RectTransformExtensions::TryGetCanvasCamera(rectTransform, camera)) camera = Camera::Main().Get();
    if (!camera) camera = Scenes::FindFirst<Camera>();
    if (!camera) throw InvalidOperationError("there is no camera that could show '" + rectTransform.Name() + "'");
    return *camera;
}

Rect RectTransformExtensions::GetScreenRect(const RectTransform& rectTransform) {
    const Camera& camera = FindCameraFor(rectTransform);

    // Convert two opposite corners of the rectangle to screen positions.
    const auto toScreen = [&](Vec2 localPoint) { return Vec2(camera.WorldToScreen(rectTransform.PointToWorld(Vec3(localPoint, 0)))); };
    const Rect localRect = rectTransform.LocalRect();
    const Vec2 min = toScreen(localRect.Min()), max = toScreen(localRect.Max());
    return {min.x, min.y, max.x - min.x, max.y - min.y};
}

Vec3 RectTransformExtensions::GetCanvasPosition(const Transform& transform) {
    const Canvas* canvas = transform.GetSceneObject().FindUpwards<Canvas>();
    return canvas ? canvas->GetTransform().PointToLocal(transform.Position()) : Vec3(0);
}
bool RectTransformExtensions::TryGetCanvasCamera(const Transform& transform, Camera*& camera) {
    const Canvas* canvas = transform.GetSceneObject().FindUpwards<Canvas>();
    camera = canvas ? canvas->WorldCamera().Get() : nullptr;
    return camera != nullptr;
}

Vec2 RectExtensions::Clamp(const Rect& rect, Vec2 position) {
    return {Math::Clamp(position.x, rect.x, rect.x + rect.width), Math::Clamp(position.y, rect.y, rect.y + rect.height)};
}

}  // namespace Orvik::Core::ExtensionMethods
