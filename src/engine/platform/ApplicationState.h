#pragma once
#include <string>

#include "engine/core/Signal.h"
#include "engine/platform/Host.h"

namespace Engine {

// The state that Host and the functions of Application share. Apart from these, only tests include this header.
struct ApplicationState {
    static ApplicationState& Instance();

    HostSetup Setup{.Display = HostDisplay::None};  // until a Host sets its own
    Signal<bool> Paused;
    Signal<> Quitting, LowMemory;
    Signal<const std::string&> TextInput;
    int TargetFrameRate = 60;
    bool RunsInBackground = false, IsPlaying = true;
    bool IsQuitRequested = false, IsWaitForNextFrameSkipped = false;
    bool IsBackKeyPressed = false, IsBackKeyReleased = false;
    bool IsScreenKeptOn = false, IsTextInputActive = false;  // requested by the game; Host passes them on to the window
};

}  // namespace Engine
