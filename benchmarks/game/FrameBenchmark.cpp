#include "benchmarks/support/Comparison.h"
#include "benchmarks/support/HeadlessGame.h"
#include "engine/platform/Application.h"
#include "engine/render/Graphics.h"
#include "engine/render/Texture.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Controls.h"
#include "framework/core/AGame.h"
#include "framework/view/window/WindowManager.h"

using namespace Engine;
using Orvik::View::Window::WindowManager;

namespace {

// The first frame is not measured, because it creates textures and buffers.
void MeasureFrames(benchmark::State& state, HeadlessGame& game) {
    game.DrawFrame();
    for (auto _ : state) game.DrawFrame();
    state.counters["draws"] = Graphics::LastFrameCounts().Draws;
}

void DrawScreen(benchmark::State& state, const std::string& screen) {
    HeadlessGame game;
    game.ChangeScreen(screen);
    game.RunWithoutDrawing(1);
    MeasureFrames(state, game);
}
// The cards of outfits show moving figures, and the cards of weapons show images. Neither screen shows the level, so the level's camera
// does not affect the times.
void DrawOutfits(benchmark::State& state) { DrawScreen(state, "Outfits"); }
void DrawWeapons(benchmark::State& state) { DrawScreen(state, "Weapons"); }

void DrawPlay(benchmark::State& state) {
    HeadlessGame game;
    Scenes::FindObject("TapToPlay")->Get<Button>()->SignalClicked().Dispatch();
    game.RunWithoutDrawing(3);
    MeasureFrames(state, game);
}

void DrawOpenWindow(benchmark::State& state) {
    HeadlessGame game;
    auto& windows = Orvik::Core::AGame::RequiredService<WindowManager>();
    windows.OpenWindowOnRoot(windows.GetWindowDefinitionFromID("Settings"));
    game.RunWithoutDrawing(1);
    game.DrawFrame();  // an additional frame that is not measured
    MeasureFrames(state, game);
}

// Only copies three textures that fill the screen.
void CopyThreeTextures(benchmark::State& state) {
    Host host({.ProductName = "Benchmark", .Display = HostDisplay::Hidden, .Width = 720, .Height = 1280}, [](double) {});
    {  // the textures must be destroyed before the host quits
        const StrongRef<PixelTexture> layerTexture = PixelTexture::Make(720, 1280), pixel = PixelTexture::Make(1, 1, TextureFormat::Rgb24);
        for (auto _ : state) {
            for (int layer = 0; layer < 3; ++layer) Graphics::Copy(layerTexture, {});
            pixel->ReadRenderTarget(0, 0, 1, 1, 0, 0);  // waits until the copies have been drawn
        }
    }
    Application::Quit();
    while (!host.HasQuit()) host.Step(0.01);
}

const char* const ThreeTextures = "three textures that fill the screen";
const Comparison play("one frame in play", DrawPlay, ThreeTextures, CopyThreeTextures, 0, Comparison::TimeSource::ProcessCpu);
const Comparison window("one frame with an open window", DrawOpenWindow, ThreeTextures, CopyThreeTextures, 0,
                        Comparison::TimeSource::ProcessCpu);
const Comparison outfits("one frame of the screen \"Outfits\"", DrawOutfits, "one frame of the screen \"Weapons\"", DrawWeapons, 5.5,
                         Comparison::TimeSource::MainThreadCpu);

}  // namespace
