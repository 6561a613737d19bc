#include "framework/ui/platform/FrameRate.h"

#include "engine/core/Resettable.h"
#include "engine/motion/Animator.h"
#include "engine/platform/Application.h"
#include "engine/platform/Preferences.h"
#include "engine/ui/Controls.h"

using namespace Engine;

namespace Orvik::Utils::FrameRateSetting {

static constexpr int HighFrameRate = 60, LowFrameRate = 30;

Signal<int>& FrameRateSetter::OnTargetFpsChanged() {
    static constinit Resettable<Signal<int>> signal;
    return *signal;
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
    const int savedFrameRate = GetDefaultSavedFPSValue();
    if (savedFrameRate >= 1) Application::SetTargetFrameRate(savedFrameRate);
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
    UpdateDisplayState(/*animate=*/false);
}
void FrameRateAnimatedToggleDisplay::OnClick() {
    const bool wasHigh = FrameRateSetter::GetTargetFps() == HighFrameRate;
    FrameRateSetter::SetTargetFps(wasHigh ? LowFrameRate : HighFrameRate);
    UpdateDisplayState(/*animate=*/true);
}
void FrameRateAnimatedToggleDisplay::UpdateDisplayState(bool animate) {
    if (!Animator) return;
    if (FrameRateSetter::GetTargetFps() == HighFrameRate)
        Animator->Play(animate ? ToggleAnimation1ID : ToggleAnimation1EndID);
    else
        Animator->Play(animate ? ToggleAnimation2ID : ToggleAnimation2EndID);
}

}  // namespace Orvik::Utils::FrameRateSetting
