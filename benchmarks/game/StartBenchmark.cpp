#include <utility>

#include "benchmarks/support/Comparison.h"
#include "engine/content/Content.h"
#include "engine/core/Type.h"
#include "engine/platform/Application.h"
#include "engine/platform/Host.h"
#include "engine/scene/Loop.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/view/screen/ScreenManager.h"
#include "game/RegisterGame.h"
#include "services/consent/ConsentManager.h"
#include "tests/support/TemporaryFolder.h"

using namespace Engine;
using Orvik::Consent::ConsentManager;

namespace {

// As a player's start, without a screen: frames come at their own pace, until the first screen begins to fade in.
void Start(benchmark::State& state) {
    const TemporaryDataFolder saves;
    Kelmar::RegisterGame();
    for (auto _ : state) {
        bool isHeard = false;
        Host host({.ProductName = "Benchmark", .Display = HostDisplay::Hidden}, [&](double realSeconds) {
            Loop::Step(realSeconds);
            auto* screens = Kelmar::KelmarGame::ScreenMgr();
            if (!screens || std::exchange(isHeard, true)) return;
            screens->OnScreenStartChangingSignal().AddListener([](const auto&) { Application::Quit(); });
        });
        ConsentManager::SetPPToSConsentReceived(true);  // nobody is there to answer
        ConsentManager::SetPersonalizedAdsConsentDisplayed(true);
        Loop::Start("Scenes/Start");
        host.Run();
    }
}

// No scene, no managers: only what has to be there for them.
void WindowAndContent(benchmark::State& state) {
    Kelmar::RegisterGame();
    for (auto _ : state) {
        Host host({.ProductName = "Benchmark", .Display = HostDisplay::Hidden}, [](double) {});
        Content::LoadAll<SceneObject>();
        Application::Quit();
        host.Step(0);
    }
}

const Comparison start("from the start to the first screen's fade", Start, "window and content alone", WindowAndContent, 1.5);

}  // namespace
