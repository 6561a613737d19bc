#pragma once
#include <string>

#include "engine/core/Signal.h"
#include "engine/platform/Host.h"

namespace Engine {

// What the Host and the operations of Application share. Only these two include it.
struct ApplicationState {
    static ApplicationState& Shared();

    HostSetup Setup{.Display = HostDisplay::None};  // without a Host
    Signal<bool> Paused;
    Signal<> Quitting, LowMemory;
    Signal<const std::string&> Typed;
    int TargetFrameRate = 60;
    bool RunsInBackground = false, IsPlaying = true;
    bool IsQuitAsked = false, IsHurried = false;
    bool IsBackKeyPressed = false, IsBackKeyReleased = false;
    bool IsKeptAwake = false, IsTyping = false;  // wishes that the Host hands to the window
};

}  // namespace Engine
