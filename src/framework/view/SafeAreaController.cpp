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

void SafeAreaController::Refresh() {
    if (!TargetRect) TargetRect = &RectTransform::Require(*this, "SafeAreaController");

    const auto* canvas = GetSceneObject().FindUpwards<Canvas>(/*includeInactive=*/true);
    const auto width = static_cast<float>(canvas ? canvas->PixelWidth() : Screen().Width);
    const auto height = static_cast<float>(canvas ? canvas->PixelHeight() : Screen().Height);
    if (width <= 0 || height <= 0) return;

    // The anchors are fractions of the canvas size, so the parent of TargetRect must fill the canvas.
    const Rect safeArea = GetSafeArea();
    TargetRect->SetAnchorMin({Left ? safeArea.x / width : 0, Bottom ? safeArea.y / height : 0});
    TargetRect->SetAnchorMax({Right ? safeArea.Max().x / width : 1, Top ? safeArea.Max().y / height : 1});
}

}  // namespace Orvik::View
