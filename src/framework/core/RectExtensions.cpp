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
void RectTransformExtensions::SetAnchor(RectTransform& source, AnchorPresets allign, int offsetX, int offsetY) {
    struct Anchors {
        float MinX, MinY, MaxX, MaxY;
    };
    static constexpr Anchors presets[] = {
        {0, 1, 0, 1},       {0.5f, 1, 0.5f, 1}, {1, 1, 1, 1},       {0, 0.5f, 0, 0.5f}, {0.5f, 0.5f, 0.5f, 0.5f},
        {1, 0.5f, 1, 0.5f}, {0, 0, 0, 0},       {0.5f, 0, 0.5f, 0}, {1, 0, 1, 0},       {0, 0, 1, 0},
        {0, 0, 0, 1},       {1, 0, 1, 1},       {0.5f, 0, 0.5f, 1}, {0, 1, 1, 1},       {0, 0.5f, 1, 0.5f},
        {0, 0, 1, 0},       {0, 0, 1, 1}};
    source.SetAnchoredPosition({static_cast<float>(offsetX), static_cast<float>(offsetY)});
    const auto index = static_cast<std::size_t>(allign);
    if (index >= std::size(presets)) return;
    source.SetAnchorMin({presets[index].MinX, presets[index].MinY});
    source.SetAnchorMax({presets[index].MaxX, presets[index].MaxY});
}
void RectTransformExtensions::SetPivot(RectTransform& source, PivotPresets preset) {
    const int index = static_cast<int>(preset);  // counts from the top left, row by row
    if (index >= 0 && index < 9) source.SetPivot({static_cast<float>(index % 3) / 2, 1 - static_cast<float>(index / 3) / 2});
}

Rect RectTransformExtensions::ToScreenSpaceRect(const RectTransform& transform) {
    const Vec2 size = transform.Size() * Vec2(transform.WorldScale());
    const Vec3 position = transform.Position();
    return {position.x - size.x * transform.Pivot().x,
            static_cast<float>(Screen().Height) - position.y - size.y * (1 - transform.Pivot().y), size.x, size.y};
}
Vec2 RectTransformExtensions::PointLocalToScreenSpace(const RectTransform& transform, Vec2 point) {
    return ToScreenSpaceRect(transform).Min() + Vec2(transform.WorldScale()) * point;
}
Vec3 RectTransformExtensions::PointRelativeLocalToWorldSpace(const RectTransform& transform, Vec3 point) {
    return PointLocalToWorldSpace(transform, Vec3(Vec2(point) * transform.Size(), point.z));
}
Vec3 RectTransformExtensions::PointLocalToWorldSpace(const RectTransform& transform, Vec3 point) {
    const Vec2 size = transform.Size(), pivot = transform.Pivot();
    return transform.PointToWorld({point.x - size.x * pivot.x, point.y - (1 - pivot.y) * size.y, point.z});
}
Rect RectTransformExtensions::GetScreenRect(const RectTransform& rectTransform) {
    Camera* camera = nullptr;
    if (!TryGetCanvasCamera(rectTransform, camera)) camera = Camera::Main().Get();
    if (!camera) camera = Scenes::FindFirst<Camera>();
    if (!camera) throw InvalidOperationError("no camera sees '" + rectTransform.Name() + "'");
    const Rect local = rectTransform.LocalRect();
    const Vec2 min(camera->WorldToScreen(rectTransform.PointToWorld(Vec3(local.Min(), 0))));
    const Vec2 max(camera->WorldToScreen(rectTransform.PointToWorld(Vec3(local.Max(), 0))));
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
