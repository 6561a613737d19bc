// Says what a frame of the game costs on a machine without a graphics chip, and which cameras and renderers it goes to: waiting for the
// first tap, below an open window, and in play. Processor time, so a busy machine changes little: first of the thread that has to do its
// part alone, then of all, which share the rest; wall time beside it. With eight free cores a frame takes about the first and an eighth of
// the second.
#include <time.h>

#include <algorithm>
#include <cstdio>
#include <map>
#include <string>
#include <thread>
#include <vector>

#include "engine/platform/Application.h"
#include "engine/platform/Host.h"
#include "engine/render/Camera.h"
#include "engine/render/Graphics.h"
#include "engine/render/Renderer.h"
#include "engine/render/Texture.h"
#include "engine/scene/Loop.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "engine/ui/Controls.h"
#include "framework/core/AGame.h"
#include "framework/view/window/WindowManager.h"
#include "game/RegisterGame.h"
#include "tests/support/AnyMachine.h"
#include "tests/support/Consent.h"

using namespace Engine;
using Orvik::Core::AGame;
using Orvik::View::Window::WindowManager;

namespace {

struct Cost {
    double Alone, Processor, Wall;  // milliseconds
};

double Read(clockid_t clock) {
    timespec time;
    clock_gettime(clock, &time);
    return 1000.0 * static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e6;
}

void DrawOnce() {
    static const Held<PixelTexture> pixel = PixelTexture::Make(1, 1);
    Graphics::DrawFrame(0, 0);
    pixel->ReadTarget(0, 0, 1, 1, 0, 0);  // draws, and waits for it
}

// The cheapest of several.
Cost OfFrame(int times = 6) {
    DrawOnce();
    Cost least{1e9, 1e9, 1e9};
    for (int i = 0; i < times; ++i) {
        const Cost start{Read(CLOCK_THREAD_CPUTIME_ID), Read(CLOCK_PROCESS_CPUTIME_ID), Read(CLOCK_MONOTONIC)};
        DrawOnce();
        least.Alone = std::min(least.Alone, Read(CLOCK_THREAD_CPUTIME_ID) - start.Alone);
        least.Processor = std::min(least.Processor, Read(CLOCK_PROCESS_CPUTIME_ID) - start.Processor);
        least.Wall = std::min(least.Wall, Read(CLOCK_MONOTONIC) - start.Wall);
    }
    return least;
}

void Print(const std::string& what, Cost cost) {
    std::printf("%7.2f %7.2f %7.2f ms  %s\n", cost.Alone, cost.Processor, cost.Wall, what.c_str());
}

// What a frame costs less without these.
template <class T> Cost Saved(const std::vector<Ref<T>>& parts, const Cost& all) {
    std::vector<Ref<T>> enabled;
    for (const Ref<T>& part : parts)
        if (part && part->IsEnabled()) enabled.push_back(part);
    for (const Ref<T>& part : enabled) part->SetEnabled(false);
    const Cost without = OfFrame();
    for (const Ref<T>& part : enabled) part->SetEnabled(true);
    return {all.Alone - without.Alone, all.Processor - without.Processor, all.Wall - without.Wall};
}

void PrintCosts(const std::string& when, bool withRenderers) {
    const Cost all = OfFrame(15);
    Print("--- " + when + ", " + std::to_string(Graphics::LastFrame().Draws) + " draws", all);
    for (const Ref<Camera>& camera : std::vector(Camera::All()))
        if (camera->IsActiveAndEnabled()) Print("camera " + camera->GetSceneObject().Name(), Saved<Camera>({camera}, all));
    if (!withRenderers) return;

    std::map<std::string, std::vector<Ref<Renderer>>> byName;
    for (SceneObject* root : Scenes::Roots()) {
        std::vector<Renderer*> renderers;
        root->GetBelow(renderers);
        for (Renderer* renderer : renderers) {
            const Transform* parent = renderer->GetTransform().Parent();
            byName[(parent ? parent->GetSceneObject().Name() + "/" : "") + renderer->GetSceneObject().Name()].emplace_back(renderer);
        }
    }
    std::vector<std::pair<Cost, std::string>> costs;
    for (const auto& [name, renderers] : byName) costs.emplace_back(Saved(renderers, all), name + " x" + std::to_string(renderers.size()));
    std::ranges::sort(costs, std::greater(), [](const auto& cost) { return cost.first.Processor; });
    for (std::size_t i = 0; i < std::min<std::size_t>(costs.size(), 16); ++i) Print(costs[i].second, costs[i].first);
}

}  // namespace

int main() {
    std::setvbuf(stdout, nullptr, _IOLBF, BUFSIZ);
    const AnyMachine machine;
    Kelmar::RegisterGame();
    Host host({.ProductName = "Costs", .Display = HostDisplay::Hidden, .Width = 720, .Height = 1280}, Loop::Step);
    AgreeToEverything();
    Loop::Start("Scenes/Start");
    const auto play = [&](double seconds) {
        for (double time = 0; time < seconds; time += 1 / 60.0) host.Step(1 / 60.0);
    };
    const auto tap = [](const char* name) {
        if (const SceneObject* object = Scenes::FindObject(name)) object->Get<Button>()->SignalClicked().Dispatch();
    };
    while (!Scenes::FindObject("TapToPlay")) {  // files are read on other threads
        host.Step(1 / 60.0);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    play(3);
    std::printf("one thread, all threads, wall\n");
    PrintCosts("waiting for the first tap", false);
    auto& windows = AGame::NeededService<WindowManager>();
    const auto window = windows.OpenWindowOnRoot(windows.GetWindowDefinitionFromID("Settings"));
    play(1.5);
    PrintCosts("below an open window", false);
    windows.CloseWindowImmediately(window);
    play(1);
    tap("TapToPlay");
    play(3.2);
    PrintCosts("in play", true);
    Application::Quit();
    while (!host.HasQuit()) host.Step(1 / 60.0);
}
