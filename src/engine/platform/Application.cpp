#include "engine/platform/Application.h"

#include "engine/core/Resettable.h"
#include "engine/platform/ApplicationState.h"

namespace Engine {

ApplicationState& ApplicationState::Instance() {
    static constinit Resettable<ApplicationState> state;
    return *state;
}

namespace Application {
namespace {
ApplicationState& State() { return ApplicationState::Instance(); }
}  // namespace

Signal<bool>& SignalPaused() { return State().Paused; }
Signal<>& SignalQuitting() { return State().Quitting; }
Signal<>& SignalLowMemory() { return State().LowMemory; }
void Quit() { State().IsQuitRequested = true; }

int TargetFrameRate() { return State().TargetFrameRate; }
void SetTargetFrameRate(int rate) { State().TargetFrameRate = rate; }
void SkipWaitForNextFrame() { State().IsWaitForNextFrameSkipped = true; }
bool RunsInBackground() { return State().RunsInBackground; }
void SetRunsInBackground(bool runs) { State().RunsInBackground = runs; }
void SetSleepTimeout(int seconds) { State().IsScreenKeptOn = seconds < 0; }

bool IsBackKeyPressed() { return State().IsBackKeyPressed; }
bool IsBackKeyReleased() { return State().IsBackKeyReleased; }
void ConsumeBackKey() {
    State().IsBackKeyPressed = false;
    State().IsBackKeyReleased = false;
}
Signal<const std::string&>& SignalTextInput() { return State().TextInput; }
void SetTextInputActive(bool isActive) { State().IsTextInputActive = isActive; }

bool IsPlaying() { return State().IsPlaying; }
void SetPlaying(bool isPlaying) { State().IsPlaying = isPlaying; }
bool IsDebugBuild() {
#ifdef NDEBUG
    return false;
#else
    return true;
#endif
}
const HostSetup& Setup() { return State().Setup; }

}  // namespace Application
}  // namespace Engine
