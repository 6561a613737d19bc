#include "framework/view/screen/ScreenController.h"

#include "engine/core/TryOrLog.h"

using namespace Engine;

namespace Orvik::View::Screen {

void BaseScreenController::Describe(TypeBuilder<BaseScreenController>& type) {
    type.Base<BaseParentViewBehaviour>()
        .Field<&BaseScreenController::HideScreenOnLoad>("HideScreenOnLoad")
        .Field<&BaseScreenController::OcclusionMode>("OcclusionMode");
}

void BaseScreenController::ShowScreenInternal() {
    TryOrLog([this] { ShowScreen(); }, this);
    TryOrLog([this] { OnShowView(this); }, this);
}
void BaseScreenController::HideScreenInternal() {
    TryOrLog([this] { HideScreen(); }, this);
    TryOrLog([this] { OnHideView(this); }, this);
}

void BaseScreenController::SetActive(bool active) {
    if (active == _isActive) return;
    if (active && !_isOccluded) ShowScreenInternal();
    if (!active && IsViewVisible()) HideScreenInternal();
    _isActive = active;
    TryOrLog([&] { OnScreenActiveChange(active); }, this);
}

void BaseScreenController::SetFocus(bool focus) {
    if (focus == _hasFocus) return;
    _hasFocus = focus;
    TryOrLog([&] { OnScreenFocusChange(focus); }, this);

    const bool isFirstFocus = _hasFocus && !_firstFocus;
    if (!isFirstFocus) return;
    _firstFocus = true;
    TryOrLog([this] { OnScreenReady(); }, this);
}

void BaseScreenController::SetOccluded(bool occluded) {
    if (occluded == _isOccluded) return;

    // An inactive screen is already hidden, and stays hidden when the occlusion ends.
    if (OcclusionMode == ScreenOcclusionMode::Hide && _isActive) {
        if (occluded)
            HideScreenInternal();
        else
            ShowScreenInternal();
    }

    _isOccluded = occluded;
    TryOrLog([&] { OnScreenOccludedChange(occluded); }, this);
}

void BaseScreenController::HideScreenAfterLoad() {
    HideScreenInternal();
    _isActive = false;
    OnScreenActiveChange(false);
}

}  // namespace Orvik::View::Screen
