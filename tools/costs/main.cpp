// Measures how long a frame takes in three situations: while the game waits for the first tap, while a window is open, and during a level.
// Also prints how much of this time each camera causes and, during a level, which groups of renderers are the most expensive. The three
// columns are the CPU time of the main thread, the CPU time of all threads, and the wall time.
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

constexpr double FrameSeconds = 1 / 60.0;

struct Cost {
    double MainThread, AllThreads, Wall;  // milliseconds
};

double ReadMilliseconds(clockid_t clock) {
    timespec time;
    clock_gettime(clock, &time);
    return 1000.0 * static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e6;
}

void DrawFrameAndWait() {
    static const StrongRef<PixelTexture> pixel = PixelTexture::Make(1, 1);
    Graphics::DrawFrame(0, 0);
    pixel->ReadRenderTarget(0, 0, 1, 1, 0, 0);  // reading a pixel executes the draw calls and waits for the result
}

Cost ReadClocks() {
    return {ReadMilliseconds(CLOCK_THREAD_CPUTIME_ID), ReadMilliseconds(CLOCK_PROCESS_CPUTIME_ID), ReadMilliseconds(CLOCK_MONOTONIC)};
}

Cost Difference(const Cost& a, const Cost& b) { return {a.MainThread - b.MainThread, a.AllThreads - b.AllThreads, a.Wall - b.Wall}; }

// Draws several frames and returns their lowest times, because other programs can only make a frame slower.
Cost MeasureFrame(int frameCount = 6) {
    DrawFrameAndWait();
    Cost lowest{1e9, 1e9, 1e9};
    for (int i = 0; i < frameCount; ++i) {
        const Cost start = ReadClocks();
        DrawFrameAndWait();
        const Cost frame = Difference(ReadClocks(), start);
        lowest.MainThread = std::min(lowest.MainThread, frame.MainThread);
        lowest.AllThreads = std::min(lowest.AllThreads, frame.AllThreads);
        lowest.Wall = std::min(lowest.Wall, frame.Wall);
    }
    return lowest;
}

void PrintCost(const std::string& label, const Cost& cost) {
    std::printf("%7.2f %7.2f %7.2f ms  %s\n", cost.MainThread, cost.AllThreads, cost.Wall, label.c_str());
}

// Returns how much the components add to the cost of a frame, by measuring frames in which they are disabled.
template <class T> Cost CostOf(const std::vector<Ref<T>>& components, const Cost& frameCost) {
    std::vector<Ref<T>> enabled;
    for (const Ref<T>& component : components)
        if (component && component->IsEnabled()) enabled.push_back(component);

    for (const Ref<T>& component : enabled) component->SetEnabled(false);
    const Cost costWithoutThem = MeasureFrame();
    for (const Ref<T>& component : enabled) component->SetEnabled(true);
    return Difference(frameCost, costWithoutThem);
}

// Prints and returns the cost of a frame. Also prints how much each camera adds to it.
Cost PrintFrameCost(const std::string& situation) {
    const Cost frameCost = MeasureFrame(15);
    const auto counts = Graphics::LastFrameCounts();
    PrintCost("--- " + situation + ", " + std::to_string(counts.Draws) + " draws, " + std::to_string(counts.Triangles) + " triangles",
              frameCost);
    for (const Ref<Camera>& camera : std::vector(Camera::All()))
        if (camera->IsActiveAndEnabled()) PrintCost("camera " + camera->GetSceneObject().Name(), CostOf<Camera>({camera}, frameCost));
    return frameCost;
}

// Returns all active renderers, grouped by the names of their object and its parent: "Parent/Object".
std::map<std::string, std::vector<Ref<Renderer>>> GroupRenderers() {
    std::map<std::string, std::vector<Ref<Renderer>>> groups;
    for (SceneObject* root : Scenes::Roots()) {
        std::vector<Renderer*> renderers;
        root->GetAllInTree(renderers);
        for (Renderer* renderer : renderers) {
            const Transform* parent = renderer->GetTransform().Parent();
            const std::string parentPath = parent ? parent->GetSceneObject().Name() + "/" : "";
            groups[parentPath + renderer->GetSceneObject().Name()].emplace_back(renderer);
        }
    }
    return groups;
}

// Prints the costs of the most expensive groups of renderers.
void PrintRendererCosts(const Cost& frameCost) {
    struct GroupCost {
        std::string Label;
        Cost AddedCost;
    };
    std::vector<GroupCost> groupCosts;
    for (const auto& [groupName, renderers] : GroupRenderers())
        groupCosts.push_back({groupName + " x" + std::to_string(renderers.size()), CostOf(renderers, frameCost)});
    std::ranges::sort(groupCosts, std::greater(), [](const GroupCost& group) { return group.AddedCost.AllThreads; });

    constexpr std::size_t MaxPrintedGroups = 16;
    groupCosts.resize(std::min(groupCosts.size(), MaxPrintedGroups));
    for (const GroupCost& group : groupCosts) PrintCost(group.Label, group.AddedCost);
}

void RunFor(Host& host, double seconds) {
    for (double time = 0; time < seconds; time += FrameSeconds) host.Step(FrameSeconds);
}

void WaitForFirstLevel(Host& host) {
    while (!Scenes::FindObject("TapToPlay")) {
        host.Step(FrameSeconds);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));  // files are loaded on other threads, which need real time
    }
}

void MeasureBelowWindow(Host& host) {
    constexpr double OpeningSeconds = 1.5, ClosingSeconds = 1;
    auto& windows = AGame::RequiredService<WindowManager>();
    const auto window = windows.OpenWindowOnRoot(windows.GetWindowDefinitionFromID("Settings"));
    RunFor(host, OpeningSeconds);
    PrintFrameCost("below an open window");
    windows.CloseWindowImmediately(window);
    RunFor(host, ClosingSeconds);
}

void MeasureInPlay(Host& host) {
    constexpr double PlaySeconds = 3.2;
    if (const SceneObject* playButton = Scenes::FindObject("TapToPlay")) playButton->Get<Button>()->SignalClicked().Dispatch();
    RunFor(host, PlaySeconds);
    const Cost frameCost = PrintFrameCost("in play");
    PrintRendererCosts(frameCost);
}

}  // namespace

int main() {
    std::setvbuf(stdout, nullptr, _IOLBF, BUFSIZ);
    const IsolatedEnvironment environment;
    Kelmar::RegisterGame();
    Host host({.ProductName = "Costs", .Display = HostDisplay::Hidden, .Width = 720, .Height = 1280}, Loop::Step);
    GrantAllConsents();
    Loop::Start("Scenes/Start");
    WaitForFirstLevel(host);
    RunFor(host, 3);

    std::printf("main thread, all threads, wall time\n");
    PrintFrameCost("waiting for the first tap");
    MeasureBelowWindow(host);
    MeasureInPlay(host);

    Application::Quit();
    while (!host.HasQuit()) host.Step(FrameSeconds);
}
