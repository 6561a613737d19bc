#pragma once
#include <string>

#include "engine/core/Ref.h"
#include "engine/platform/Host.h"
#include "tests/support/TemporaryFolder.h"

namespace Engine {
class PixelTexture;
}

// The first level as a player sees it before he taps, on a phone's screen that nobody looks at. Frames are drawn by the processor where the
// machine has no graphics chip.
class HeadlessGame {
public:
    HeadlessGame();
    ~HeadlessGame();
    void ChangeScreen(const std::string& screen);
    void RunWithoutDrawing(double seconds);  // time passes, and nothing is drawn
    void DrawFrame();                        // until its last pixel is there

private:
    void WaitForScreen(const std::string& screen);

    const TemporaryDataFolder _saves;
    Engine::Host _host;
    const Engine::Held<Engine::PixelTexture> _readbackTexture;
};
