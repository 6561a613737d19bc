#pragma once
#include "engine/platform/Host.h"

struct SDL_Window;

// Runs the game in a hidden window. A program can create several hosts one after the other, but not at the same time.
class HiddenHost {
public:
    HiddenHost(int width, int height);
    ~HiddenHost();  // quits the game unless it has already quit
    HiddenHost(const HiddenHost&) = delete;
    HiddenHost& operator=(const HiddenHost&) = delete;

    Engine::Host* operator->() { return _host.get(); }

    // Ends the game, so that the caller can load the first scene again. If `quitsNormally` is false, the game ends as in a crash, without
    // saving first. The graphics device stays open.
    void Restart(bool quitsNormally = true);

    // These functions close and reopen the graphics device.
    void LoseGraphics();
    bool RestoreGraphics();

private:
    std::unique_ptr<Engine::Host> _host;
    SDL_Window* _window = nullptr;  // set by LoseGraphics() for RestoreGraphics()
};
