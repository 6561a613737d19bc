#pragma once
#include "engine/platform/Host.h"

struct SDL_Window;

// A host that draws in a hidden window. A program can create several of them, one after the other.
class HiddenHost {
public:
    HiddenHost(int width, int height);
    ~HiddenHost();  // quits the game unless it has already quit
    HiddenHost(const HiddenHost&) = delete;
    HiddenHost& operator=(const HiddenHost&) = delete;

    Engine::Host* operator->() { return _host.get(); }

    // Ends the game, so that the caller can load the first scene again. If `quits` is false, the game is not told that it
    // quits. The graphics device stays open.
    void Restart(bool quits = true);

    // Close and reopen the graphics device.
    void LoseGraphics();
    bool RestoreGraphics();

private:
    std::unique_ptr<Engine::Host> _host;
    SDL_Window* _window = nullptr;  // set by LoseGraphics() for RestoreGraphics()
};
