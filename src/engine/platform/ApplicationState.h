#pragma once
#include <string>

#include "engine/core/Signal.h"
#include "engine/platform/Host.h"

namespace Engine {
class Window;

// What the Host and the operations of Application share. Only these two include it.
struct ApplicationState {
    static ApplicationState& Shared();

    HostSetup Setup;
    Signal<bool> Paused;
    Signal<> Quitting, LowMemory;
    Signal<const std::string&> Typed;
    int TargetFrameRate = 60;
    bool RunsInBackground = false, IsPlaying = true;
    bool IsQuitAsked = false;
    bool IsBackKeyPressed = false, IsBackKeyReleased = false;
    Window* Display = nullptr;  // none: no graphics
};

}  // namespace Engine
