#include "framework/view/screen/ScreenController.h"

#include "engine/core/Guarded.h"

using namespace Engine;

namespace Orvik::View::Screen {

void BaseScreenController::Describe(TypeBuilder<BaseScreenController>& type) {
    type.Base<BaseParentViewBehaviour>()
        .Field<&BaseScreenController::HideScreenOnLoad>("HideScreenOnLoad")
        .Field<&BaseScreenController::OcclusionMode>("OcclusionMode");
}

void BaseScreenController::ShowScreenInternal() {
    Guarded([this] { ShowScreen(); }, this);
    Guarded([this] { OnShowView(this); }, this);
}
void BaseScreenController::HideScreenInternal() {
    Guarded([this] { HideScreen(); }, this);
    Guarded([this] { OnHideView(this); }, this);
}

void BaseScreenController::SetActive(bool active) {
    if (active == _isActive) return;
    if (active && !_isOccluded) ShowScreenInternal();
    if (!active && IsViewVisible()) HideScreenInternal();
    _isActive = active;
    Guarded([&] { OnScreenActiveChange(active); }, this);
}

void BaseScreenController::SetFocus(bool focus) {
    if (focus == _hasFocus) return;
    _hasFocus = focus;
    Guarded([&] { OnScreenFocusChange(focus); }, this);
    if (_hasFocus && !std::exchange(_firstFocus, true)) Guarded([this] { OnScreenReady(); }, this);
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
    Guarded([&] { OnScreenOccludedChange(occluded); }, this);
}

void BaseScreenController::HideScreenAfterLoad() {
    HideScreenInternal();
    _isActive = false;
    OnScreenActiveChange(false);
}

}  // namespace Orvik::View::Screen
