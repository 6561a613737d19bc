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
    const auto* canvas = GetSceneObject().FindUpwards<Canvas>(true);
    const auto width = static_cast<float>(canvas ? canvas->PixelWidth() : Screen().Width);
    const auto height = static_cast<float>(canvas ? canvas->PixelHeight() : Screen().Height);
    if (width <= 0 || height <= 0) return;
    const Rect area = GetSafeArea();
    TargetRect->SetAnchorMin({Left ? area.x / width : 0, Bottom ? area.y / height : 0});
    TargetRect->SetAnchorMax({Right ? area.Max().x / width : 1, Top ? area.Max().y / height : 1});
}

}  // namespace Orvik::View
