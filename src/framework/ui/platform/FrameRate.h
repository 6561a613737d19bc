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

// The frame rate that the player has chosen, stored in the Preferences.
struct FrameRateSetter {
    static constexpr std::string_view TargetFpsID = "TargetFPS";
    static constexpr int DefaultSaveValue = INT_MIN;  // returned by GetDefaultSavedFPSValue() if nothing is stored

    static Engine::Signal<int>& OnTargetFpsChanged();
    static void SetTargetFps(int value);
    static int GetTargetFps();
    static int GetDefaultSavedFPSValue();
    static void SetDefaultFrameRate(int defaultValue);  // does nothing if the player has chosen a frame rate
    static void ClearOnReload() { OnTargetFpsChanged().RemoveAllListeners(); }
    static void ApplySavedFrameRate();  // called once when the program starts; ignores values below 1
};

class FrameRateAnimatedToggleDisplay : public View::AViewBehaviour {  // toggles between 60 and 30 frames per second
public:
    static void Describe(Engine::TypeBuilder<FrameRateAnimatedToggleDisplay>& type);
    void OnClick();
    void UpdateDisplayState(bool animate);

    Engine::Ref<Engine::Animator> Animator;
    // Animator states: 1 for 60 frames per second, 2 for any other frame rate. Those with "End" are played when the view appears.
    std::string ToggleAnimation1ID, ToggleAnimation2ID, ToggleAnimation1EndID, ToggleAnimation2EndID;
    Engine::Ref<Engine::Button> Button;

protected:
    void OnShow() override;
};

}  // namespace Orvik::Utils::FrameRateSetting
