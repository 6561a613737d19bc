#pragma once
#include <string>

#include "engine/core/Signal.h"
#include "engine/platform/Host.h"

namespace Engine {

// The state behind the functions of Application, for Application.cpp, Host.cpp and tests.
struct ApplicationState {
    static ApplicationState& Instance();

    HostSetup Setup{.Display = HostDisplay::None};  // replaced when a Host is constructed
    Signal<bool> Paused;
    Signal<> Quitting, LowMemory;
    Signal<const std::string&> TextInput;
    int TargetFrameRate = 60;
    bool RunsInBackground = false, IsPlaying = true;
    bool IsQuitRequested = false, IsWaitForNextFrameSkipped = false;
    bool IsBackKeyPressed = false, IsBackKeyReleased = false;
    bool IsScreenKeptOn = false, IsTextInputActive = false;  // requested values; Host applies them to the window
};

}  // namespace Engine
