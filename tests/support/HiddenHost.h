#pragma once
#include "engine/platform/Host.h"

struct SDL_Window;

// A host that draws without a screen, one after the other as often as needed.
class HiddenHost {
public:
    HiddenHost(int width, int height);
    ~HiddenHost();  // quits: scenes, process state and device are gone afterwards
    HiddenHost(const HiddenHost&) = delete;
    HiddenHost& operator=(const HiddenHost&) = delete;

    Engine::Host* operator->() { return _host.get(); }
    void Restart(bool quits = true);  // as if quit or killed and opened again, but the device stays, which takes long to open

    // As on a phone that goes to the background and comes back.
    void LoseGraphics();
    bool RestoreGraphics();

private:
    std::unique_ptr<Engine::Host> _host;
    SDL_Window* _window = nullptr;  // while its graphics are lost
};
