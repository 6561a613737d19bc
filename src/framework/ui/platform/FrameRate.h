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

// Sets the target frame rate of the program and stores the player's choice in the Preferences.
struct FrameRateSetter {
    static constexpr std::string_view TargetFpsID = "TargetFPS";  // key in the Preferences
    static constexpr int DefaultSaveValue = INT_MIN;              // returned by GetDefaultSavedFPSValue() if no frame rate is stored

    static Engine::Signal<int>& OnTargetFpsChanged();
    static void SetTargetFps(int value);
    static int GetTargetFps();
    static int GetDefaultSavedFPSValue();
    static void SetDefaultFrameRate(int defaultValue);  // does nothing if a frame rate is stored
    static void ClearOnReload() { OnTargetFpsChanged().RemoveAllListeners(); }
    static void ApplySavedFrameRate();  // called once when the program starts; ignores stored values below 1
};

// An animated button that switches between 60 and 30 frames per second.
class FrameRateAnimatedToggleDisplay : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<FrameRateAnimatedToggleDisplay>& type);
    void OnClick();
    void UpdateDisplayState(bool animate);

    Engine::Ref<Engine::Animator> Animator;
    // The animator states that are played when a click changes the frame rate to 60 and to 30.
    std::string ToggleAnimation1ID, ToggleAnimation2ID;
    // The animator states that are played when the view appears: the first if the frame rate is 60, the second otherwise.
    std::string ToggleAnimation1EndID, ToggleAnimation2EndID;
    Engine::Ref<Engine::Button> Button;

protected:
    void OnShow() override;
};

}  // namespace Orvik::Utils::FrameRateSetting
