// Measures how long a frame takes on a machine without a GPU, and how much of that each camera and renderer causes: while the game waits
// for the first tap, below an open window, and in play. Prints the CPU time of the main thread, the CPU time of all threads and the wall
// time. The CPU times hardly depend on how busy the machine is. With eight free cores, a frame takes about the first time plus an eighth
// of the second one.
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
#include "tests/support/Consent.h"
#include "tests/support/IsolatedEnvironment.h"

using namespace Engine;
using Orvik::Core::AGame;
using Orvik::View::Window::WindowManager;

namespace {

struct Cost {
    double MainThread, AllThreads, Wall;  // milliseconds
};

double ReadMilliseconds(clockid_t clock) {
    timespec time;
    clock_gettime(clock, &time);
    return 1000.0 * static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e6;
}

void DrawOnce() {
    static const Held<PixelTexture> pixel = PixelTexture::Make(1, 1);
    Graphics::DrawFrame(0, 0);
    pixel->ReadTarget(0, 0, 1, 1, 0, 0);  // reading a pixel executes the draw calls and waits for the result
}

// Returns the lowest times of several frames.
Cost MeasureFrame(int frames = 6) {
    DrawOnce();
    Cost lowest{1e9, 1e9, 1e9};
    for (int i = 0; i < frames; ++i) {
        const Cost start{ReadMilliseconds(CLOCK_THREAD_CPUTIME_ID), ReadMilliseconds(CLOCK_PROCESS_CPUTIME_ID),
                         ReadMilliseconds(CLOCK_MONOTONIC)};
        DrawOnce();
        lowest.MainThread = std::min(lowest.MainThread, ReadMilliseconds(CLOCK_THREAD_CPUTIME_ID) - start.MainThread);
        lowest.AllThreads = std::min(lowest.AllThreads, ReadMilliseconds(CLOCK_PROCESS_CPUTIME_ID) - start.AllThreads);
        lowest.Wall = std::min(lowest.Wall, ReadMilliseconds(CLOCK_MONOTONIC) - start.Wall);
    }
    return lowest;
}

void Print(const std::string& what, Cost cost) {
    std::printf("%7.2f %7.2f %7.2f ms  %s\n", cost.MainThread, cost.AllThreads, cost.Wall, what.c_str());
}

// Returns how much these components add to a frame: the difference to a frame in which they are disabled.
template <class T> Cost CostOf(const std::vector<Ref<T>>& components, const Cost& total) {
    std::vector<Ref<T>> enabled;
    for (const Ref<T>& component : components)
        if (component && component->IsEnabled()) enabled.push_back(component);
    for (const Ref<T>& component : enabled) component->SetEnabled(false);
    const Cost without = MeasureFrame();
    for (const Ref<T>& component : enabled) component->SetEnabled(true);
    return {total.MainThread - without.MainThread, total.AllThreads - without.AllThreads, total.Wall - without.Wall};
}

void PrintCosts(const std::string& when, bool withRenderers) {
    const Cost total = MeasureFrame(15);
    Print("--- " + when + ", " + std::to_string(Graphics::LastFrameCounts().Draws) + " draws", total);
    for (const Ref<Camera>& camera : std::vector(Camera::All()))
        if (camera->IsActiveAndEnabled()) Print("camera " + camera->GetSceneObject().Name(), CostOf<Camera>({camera}, total));
    if (!withRenderers) return;

    std::map<std::string, std::vector<Ref<Renderer>>> byName;
    for (SceneObject* root : Scenes::Roots()) {
        std::vector<Renderer*> renderers;
        root->GetAllInTree(renderers);
        for (Renderer* renderer : renderers) {
            const Transform* parent = renderer->GetTransform().Parent();
            byName[(parent ? parent->GetSceneObject().Name() + "/" : "") + renderer->GetSceneObject().Name()].emplace_back(renderer);
        }
    }
    std::vector<std::pair<Cost, std::string>> costs;
    for (const auto& [name, renderers] : byName)
        costs.emplace_back(CostOf(renderers, total), name + " x" + std::to_string(renderers.size()));
    std::ranges::sort(costs, std::greater(), [](const auto& cost) { return cost.first.AllThreads; });
    for (std::size_t i = 0; i < std::min<std::size_t>(costs.size(), 16); ++i) Print(costs[i].second, costs[i].first);
}

}  // namespace

int main() {
    std::setvbuf(stdout, nullptr, _IOLBF, BUFSIZ);
    const IsolatedEnvironment machine;
    Kelmar::RegisterGame();
    Host host({.ProductName = "Costs", .Display = HostDisplay::Hidden, .Width = 720, .Height = 1280}, Loop::Step);
    GrantAllConsents();
    Loop::Start("Scenes/Start");
    const auto play = [&](double seconds) {
        for (double time = 0; time < seconds; time += 1 / 60.0) host.Step(1 / 60.0);
    };
    const auto tap = [](const char* name) {
        if (const SceneObject* object = Scenes::FindObject(name)) object->Get<Button>()->SignalClicked().Dispatch();
    };
    while (!Scenes::FindObject("TapToPlay")) {  // files are loaded on other threads, which need real time
        host.Step(1 / 60.0);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    play(3);
    std::printf("one thread, all threads, wall\n");
    PrintCosts("waiting for the first tap", false);
    auto& windows = AGame::RequiredService<WindowManager>();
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
