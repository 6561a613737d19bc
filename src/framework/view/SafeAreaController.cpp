#include "framework/view/SafeAreaController.h"

#include "engine/platform/Device.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"

using namespace Engine;

namespace Orvik::View {

void SafeAreaController::Describe(TypeBuilder<SafeAreaController>& type) {
    type.Base<Component>()
        .Field<&SafeAreaController::TargetRect>("TargetRect")
        .Field<&SafeAreaController::Left>("Left")
        .Field<&SafeAreaController::Right>("Right")
        .Field<&SafeAreaController::Top>("Top")
        .Field<&SafeAreaController::Bottom>("Bottom");
}

Rect SafeAreaController::GetSafeArea() const { return Screen().SafeArea; }

// Returns the size in pixels of the canvas that contains the object. Without a canvas, the size of the screen is returned.
static Vec2 CanvasSizeOf(const SceneObject& object) {
    const auto* canvas = object.FindUpwards<Canvas>(/*includeInactive=*/true);
    if (canvas) return Vec2(canvas->PixelWidth(), canvas->PixelHeight());
    return Vec2(Screen().Width, Screen().Height);
}

void SafeAreaController::Refresh() {
    if (!TargetRect) TargetRect = &RectTransform::Require(*this, "SafeAreaController");

    const Vec2 canvasSize = CanvasSizeOf(GetSceneObject());
    if (canvasSize.x <= 0 || canvasSize.y <= 0) return;

    // The anchors are fractions of the canvas size, so the parent of TargetRect must fill the canvas. Sides that are not selected stay at
    // the edges of the canvas.
    const Rect safeArea = GetSafeArea();
    Vec2 anchorMin(0, 0), anchorMax(1, 1);
    if (Left) anchorMin.x = safeArea.x / canvasSize.x;
    if (Bottom) anchorMin.y = safeArea.y / canvasSize.y;
    if (Right) anchorMax.x = safeArea.Max().x / canvasSize.x;
    if (Top) anchorMax.y = safeArea.Max().y / canvasSize.y;
    TargetRect->SetAnchorMin(anchorMin);
    TargetRect->SetAnchorMax(anchorMax);
}

}  // namespace Orvik::View
