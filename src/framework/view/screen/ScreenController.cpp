#include "framework/view/screen/ScreenController.h"

using namespace Engine;

namespace Orvik::View::Screen {

void BaseScreenController::Describe(TypeBuilder<BaseScreenController>& type) {
    type.Base<BaseParentViewBehaviour>()
        .Field<&BaseScreenController::HideScreenOnLoad>("HideScreenOnLoad")
        .Field<&BaseScreenController::OcclusionMode>("OcclusionMode");
}

void BaseScreenController::ShowScreenInternal() {
    ShowScreen();
    OnShowView(this);
}
void BaseScreenController::HideScreenInternal() {
    HideScreen();
    OnHideView(this);
}

void BaseScreenController::SetActive(bool active) {
    if (active == _isActive) return;
    if (active && !_isOccluded) ShowScreenInternal();
    if (!active && IsViewVisible()) HideScreenInternal();
    _isActive = active;
    OnScreenActiveChange(active);
}

void BaseScreenController::SetFocus(bool focus) {
    if (focus == _hasFocus) return;
    _hasFocus = focus;
    OnScreenFocusChange(focus);
    if (_hasFocus && !std::exchange(_firstFocus, true)) OnScreenReady();
}

void BaseScreenController::SetOccluded(bool occluded) {
    if (occluded == _isOccluded) return;
    if (OcclusionMode == ScreenOcclusionMode::Hide && _isActive) {
        if (occluded)
            HideScreenInternal();
        else
            ShowScreenInternal();
    }
    _isOccluded = occluded;
    OnScreenOccludedChange(occluded);
}

void BaseScreenController::HideScreenAfterLoad() {
    HideScreenInternal();
    _isActive = false;
    OnScreenActiveChange(false);
}

}  // namespace Orvik::View::Screen
