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

// Starts the game in a hidden window, and quits when the change to the first screen begins.
void StartGame(benchmark::State& state) {
    const TemporaryDataFolder saves;
    Kelmar::RegisterGame();
    for (auto _ : state) {
        bool isListening = false;
        Host host({.ProductName = "Benchmark", .Display = HostDisplay::Hidden}, [&](double realSeconds) {
            Loop::Step(realSeconds);
            auto* screens = Kelmar::KelmarGame::ScreenMgr();
            if (!screens || isListening) return;
            isListening = true;
            screens->OnScreenStartChangingSignal().AddListener([](const auto&) { Application::Quit(); });
        });
        // Without these answers, the game would wait for the player.
        ConsentManager::SetPPToSConsentReceived(true);
        ConsentManager::SetPersonalizedAdsConsentDisplayed(true);
        Loop::Start("Scenes/Start");
        host.Run();
    }
}

// Only opens the hidden window and loads all templates.
void LoadTemplates(benchmark::State& state) {
    Kelmar::RegisterGame();
    for (auto _ : state) {
        Host host({.ProductName = "Benchmark", .Display = HostDisplay::Hidden}, [](double) {});
        Content::LoadAll<SceneObject>();
        Application::Quit();
        host.Step(0);
    }
}

const Comparison start("starting the game until the first screen appears", StartGame, "loading only the templates", LoadTemplates, 1.5);

}  // namespace
