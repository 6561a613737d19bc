#include <chrono>
#include <thread>
#include <vector>

#include "benchmarks/support/Compare.h"
#include "engine/platform/Application.h"
#include "engine/platform/Host.h"
#include "engine/render/Graphics.h"
#include "engine/render/MeshHolder.h"
#include "engine/render/Renderer.h"
#include "engine/render/Texture.h"
#include "engine/scene/Loop.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/view/screen/ScreenManager.h"
#include "game/RegisterGame.h"
#include "game/flow/levels/SectionController.h"
#include "game/flow/worlds/Batcher.h"
#include "game/flow/worlds/GameWorldElementSwitchers.h"
#include "services/consent/ConsentManager.h"
#include "tests/support/TemporaryFolder.h"
#include "visuals/render/MeshMerger.h"

using namespace Engine;
using Kelmar::Definitions::World::Skin::GameWorldTemplateSwitcher;
using Kelmar::Section::SectionController;
using Orvik::Consent::ConsentManager;
using Orvik::Render::MeshMerge::MeshMerger;

namespace {

// The first level as a player sees it before he taps, drawn without a screen.
class ShownLevel {
public:
    ShownLevel() : _host({.ProductName = "Benchmark", .Display = HostDisplay::Hidden, .Width = 720, .Height = 1280}, Step) {
        ConsentManager::SetPPToSConsentReceived(true);
        ConsentManager::SetPersonalizedAdsConsentDisplayed(true);
        Loop::Start("Scenes/Start");
        const auto isShown = [] {
            const auto* screens = Kelmar::KelmarGame::ScreenMgr();
            return screens && screens->CurrentScreenID() == "Level" && !screens->IsChanging();
        };
        while (!isShown()) {  // at the clock's pace, for what workers do
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            _host.Step(0.01);
        }
        Graphics::SetDrawing(DrawingMode::Always);
        for (int i = 0; i < 30; ++i) _host.Step(0.01);  // whatever the level does in its first frames
    }
    ~ShownLevel() {
        Application::Quit();
        while (!_host.HasQuit()) _host.Step(0.01);
    }
    void Frame() {
        _host.Step(0.001);
        _pixel->ReadTarget(0, 0, 1, 1, 0, 0);  // the device has to be done for that
    }

    static void TakeApart() {
        std::vector<MeshMerger*> mergers;
        Scenes::FindAll(mergers);
        for (MeshMerger* merger : mergers) DestroyNow(Ref(&merger->GetSceneObject()));
        std::vector<GameWorldTemplateSwitcher*> switchers;
        Scenes::FindAll(switchers);
        for (const GameWorldTemplateSwitcher* switcher : switchers) {
            std::vector<MeshRenderer*> renderers;
            switcher->GetSceneObject().GetBelow(renderers);
            for (MeshRenderer* renderer : renderers) renderer->SetEnabled(true);
        }
    }
    static void Merge() {
        std::vector<SectionController*> sections;
        Scenes::FindAll(sections);
        for (SectionController* section : sections) Merge(*section);
    }
    static void Merge(const SectionController& section) {
        std::vector<GameWorldTemplateSwitcher*> switchers;
        section.GetSceneObject().GetBelow(switchers);
        Kelmar::Batcher::BatchNow({switchers.begin(), switchers.end()}, section.GetSceneObject());
    }

private:
    static void Step(double realSeconds) { Loop::Step(realSeconds); }

    const TemporaryDataFolder _saves;
    Host _host;
    const Held<PixelTexture> _pixel = PixelTexture::Make(1, 1, TextureFormat::Rgb24);
};

void DrawFrames(benchmark::State& state, bool isMerged) {
    Kelmar::RegisterGame();
    ShownLevel level;
    ShownLevel::TakeApart();
    if (isMerged) ShownLevel::Merge();
    level.Frame();
    for (auto _ : state) level.Frame();
    state.counters["draws"] = Graphics::LastFrame().Draws;
    state.counters["triangles"] = Graphics::LastFrame().Triangles;
}
void Merged(benchmark::State& state) { DrawFrames(state, true); }
void PieceByPiece(benchmark::State& state) { DrawFrames(state, false); }

void MergeASection(benchmark::State& state) {
    Kelmar::RegisterGame();
    const ShownLevel level;
    std::vector<SectionController*> sections;
    Scenes::FindAll(sections);
    std::size_t next = 0;
    for (auto _ : state) {
        state.PauseTiming();
        if (next == 0) ShownLevel::TakeApart();
        state.ResumeTiming();
        ShownLevel::Merge(*sections[next]);
        next = (next + 1) % sections.size();
    }
}

const Compare frames("a frame of a level, its scenery merged", Merged, "piece by piece", PieceByPiece);
const Compare merging("the scenery of a section merged", MergeASection, "a frame of a level", PieceByPiece);

}  // namespace
