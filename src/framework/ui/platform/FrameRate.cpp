#include "framework/ui/platform/FrameRate.h"

#include "engine/core/ProcessState.h"
#include "engine/motion/Animator.h"
#include "engine/platform/Application.h"
#include "engine/platform/Preferences.h"
#include "engine/ui/Controls.h"

using namespace Engine;

namespace Orvik::Utils::FrameRateSetting {

Signal<int>& FrameRateSetter::OnTargetFpsChanged() {
    static constinit ProcessState<Signal<int>> changed;
    return *changed;
}
void FrameRateSetter::SetTargetFps(int value) {
    Application::SetTargetFrameRate(value);
    Preferences::SetInt(TargetFpsID, value);
    Preferences::Save();
    OnTargetFpsChanged().Dispatch(GetTargetFps());
}
int FrameRateSetter::GetTargetFps() { return Application::TargetFrameRate(); }
int FrameRateSetter::GetDefaultSavedFPSValue() { return Preferences::Int(TargetFpsID, DefaultSaveValue); }
void FrameRateSetter::SetDefaultFrameRate(int defaultValue) {
    if (GetDefaultSavedFPSValue() == DefaultSaveValue) Application::SetTargetFrameRate(defaultValue);
}
void FrameRateSetter::ApplySavedFrameRate() {
    if (const int saved = GetDefaultSavedFPSValue(); saved >= 1) Application::SetTargetFrameRate(saved);
}

void FrameRateAnimatedToggleDisplay::Describe(TypeBuilder<FrameRateAnimatedToggleDisplay>& type) {
    type.Base<AViewBehaviour>()
        .Field<&FrameRateAnimatedToggleDisplay::Animator>("Animator")
        .Field<&FrameRateAnimatedToggleDisplay::ToggleAnimation1ID>("ToggleAnimation1ID")
        .Field<&FrameRateAnimatedToggleDisplay::ToggleAnimation2ID>("ToggleAnimation2ID")
        .Field<&FrameRateAnimatedToggleDisplay::ToggleAnimation1EndID>("ToggleAnimation1EndID")
        .Field<&FrameRateAnimatedToggleDisplay::ToggleAnimation2EndID>("ToggleAnimation2EndID")
        .Field<&FrameRateAnimatedToggleDisplay::Button>("Button");
}
void FrameRateAnimatedToggleDisplay::OnShow() {
    AViewBehaviour::OnShow();
    if (Button) ListenWhileShown(Button->SignalClicked(), {this, &FrameRateAnimatedToggleDisplay::OnClick});
    UpdateDisplayState(false);
}
void FrameRateAnimatedToggleDisplay::OnClick() {
    FrameRateSetter::SetTargetFps(FrameRateSetter::GetTargetFps() == 60 ? 30 : 60);
    UpdateDisplayState(true);
}
void FrameRateAnimatedToggleDisplay::UpdateDisplayState(bool animate) {
    if (!Animator) return;
    if (FrameRateSetter::GetTargetFps() == 60)
        Animator->Play(animate ? ToggleAnimation1ID : ToggleAnimation1EndID);
    else
        Animator->Play(animate ? ToggleAnimation2ID : ToggleAnimation2EndID);
}

}  // namespace Orvik::Utils::FrameRateSetting
