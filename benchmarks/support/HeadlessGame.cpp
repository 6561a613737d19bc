#include "benchmarks/support/HeadlessGame.h"

#include <chrono>
#include <thread>

#include "engine/platform/Application.h"
#include "engine/render/Graphics.h"
#include "engine/render/Texture.h"
#include "engine/scene/Loop.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/view/screen/ScreenManager.h"
#include "game/RegisterGame.h"
#include "tests/support/Consent.h"

using namespace Engine;

static Engine::HostSetup RegisterGameAndGetSetup() {
    Kelmar::RegisterGame();  // must precede the construction of the host
    return {.ProductName = "Benchmark", .Display = HostDisplay::Hidden, .Width = 720, .Height = 1280};
}

HeadlessGame::HeadlessGame()
    : _host(RegisterGameAndGetSetup(), Loop::Step), _readbackTexture(PixelTexture::Make(1, 1, TextureFormat::Rgb24)) {
    GrantAllConsents();
    Loop::Start("Scenes/Start");
    WaitForScreen("Level");
    RunWithoutDrawing(0.3);  // the first frames of a level do additional work
}

HeadlessGame::~HeadlessGame() {
    Application::Quit();
    while (!_host.HasQuit()) _host.Step(0.01);
}

void HeadlessGame::WaitForScreen(const std::string& screen) {
    const auto isShown = [&] {
        const auto* screens = Kelmar::KelmarGame::ScreenMgr();
        return screens && screens->CurrentScreenID() == screen && !screens->IsChanging();
    };
    while (!isShown()) {  // files are loaded on other threads, which need real time
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        _host.Step(0.01);
    }
}
void HeadlessGame::ChangeScreen(const std::string& screen) {
    Kelmar::KelmarGame::ScreenMgr()->ChangeScreen(screen);
    WaitForScreen(screen);
}

void HeadlessGame::RunWithoutDrawing(double seconds) {
    Graphics::SetDrawingMode(DrawingMode::OnDemand);
    for (double time = 0; time < seconds; time += 0.01) _host.Step(0.01);
}

void HeadlessGame::DrawFrame() {
    _host.Step(0.001);
    _readbackTexture->ReadRenderTarget(0, 0, 1, 1, 0, 0);  // reading a pixel executes the draw calls and waits for the result
}
