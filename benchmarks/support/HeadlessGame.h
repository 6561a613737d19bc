#pragma once
#include <string>

#include "engine/core/Ref.h"
#include "engine/platform/Host.h"
#include "tests/support/TemporaryFolder.h"

namespace Engine {
class PixelTexture;
}

// The game in a hidden window. At first, it shows the first level, which waits for the player's first tap.
class HeadlessGame {
public:
    HeadlessGame();
    ~HeadlessGame();
    void ChangeScreen(const std::string& screen);
    void RunWithoutDrawing(double seconds);
    void DrawFrame();  // runs one frame and waits until it has been drawn completely

private:
    void WaitForScreen(const std::string& screen);

    const TemporaryDataFolder _saves;
    Engine::Host _host;
    const Engine::StrongRef<Engine::PixelTexture> _readbackTexture;
};
