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

void Measure(benchmark::State& state, HeadlessGame& level) {
    level.DrawFrame();
    for (auto _ : state) level.DrawFrame();
    state.counters["draws"] = Graphics::LastFrameCounts().Draws;
}

void BehindTheMenu(benchmark::State& state) {
    HeadlessGame level;
    Measure(state, level);
}

void OnThePageOfOutfits(benchmark::State& state) {
    HeadlessGame level;
    level.ChangeScreen("Outfits");
    level.RunWithoutDrawing(1);
    Measure(state, level);
}

void InPlay(benchmark::State& state) {
    HeadlessGame level;
    Scenes::FindObject("TapToPlay")->Get<Button>()->SignalClicked().Dispatch();
    level.RunWithoutDrawing(3);
    Measure(state, level);
}

void BelowAWindow(benchmark::State& state) {
    HeadlessGame level;
    auto& windows = Orvik::Core::AGame::RequiredService<WindowManager>();
    windows.OpenWindowOnRoot(windows.GetWindowDefinitionFromID("Settings"));
    level.RunWithoutDrawing(1);
    level.DrawFrame();  // the first one blurs the level
    Measure(state, level);
}

// What the pixels need: sky, town and people as if each were one finished picture.
void ThreePictures(benchmark::State& state) {
    Host host({.ProductName = "Benchmark", .Display = HostDisplay::Hidden, .Width = 720, .Height = 1280}, [](double) {});
    {
        const Held<PixelTexture> picture = PixelTexture::Make(720, 1280), pixel = PixelTexture::Make(1, 1, TextureFormat::Rgb24);
        for (auto _ : state) {
            for (int layer = 0; layer < 3; ++layer) Graphics::Copy(picture, {});
            pixel->ReadTarget(0, 0, 1, 1, 0, 0);
        }
    }
    Application::Quit();
    while (!host.HasQuit()) host.Step(0.01);
}

const Comparison play("a frame in play", InPlay, "three plain layers over the screen", ThreePictures, 0,
                      Comparison::TimeSource::ProcessCpu);
const Comparison window("a frame with a window open", BelowAWindow, "three plain layers over the screen", ThreePictures, 0,
                        Comparison::TimeSource::ProcessCpu);
const Comparison outfits("a frame of the page of outfits", OnThePageOfOutfits, "one of the level behind the menu", BehindTheMenu, 1.5,
                         Comparison::TimeSource::MainThreadCpu);

}  // namespace
