#pragma once
#include <climits>
#include <string>
#include <string_view>

#include "engine/core/Signal.h"
#include "framework/view/ViewBehaviour.h"

namespace Engine {
class Animator;
class Button;
}  // namespace Engine

namespace Orvik::Utils::FrameRateSetting {

// The frame rate that the player chose, kept on the device.
struct FrameRateSetter {
    static constexpr std::string_view TargetFpsID = "TargetFPS";
    static constexpr int DefaultSaveValue = INT_MIN;  // nothing is stored

    static Engine::Signal<int>& OnTargetFpsChanged();
    static void SetTargetFps(int value);
    static int GetTargetFps();
    static int GetDefaultSavedFPSValue();
    static void SetDefaultFrameRate(int defaultValue);  // only when nothing is stored
    static void ClearOnReload() { OnTargetFpsChanged().RemoveAllListeners(); }
    static void ApplySaved();  // once, when the program starts; below 1: the engine's own stays
};

class FrameRateAnimatedToggleDisplay : public View::AViewBehaviour {  // 60 or 30 frames
public:
    static void Describe(Engine::TypeBuilder<FrameRateAnimatedToggleDisplay>& type);
    void OnClick();
    void UpdateDisplayState(bool animate);

    Engine::Ref<Engine::Animator> Animator;
    std::string ToggleAnimation1ID, ToggleAnimation2ID, ToggleAnimation1EndID, ToggleAnimation2EndID;  // 1: 60 frames, 2: any other
    Engine::Ref<Engine::Button> Button;

protected:
    void OnShow() override;
};

}  // namespace Orvik::Utils::FrameRateSetting
