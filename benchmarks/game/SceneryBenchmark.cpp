#include <vector>

#include "benchmarks/support/Comparison.h"
#include "benchmarks/support/HeadlessGame.h"
#include "engine/render/Graphics.h"
#include "engine/render/MeshHolder.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "game/flow/levels/SectionController.h"
#include "game/flow/worlds/Batcher.h"
#include "game/flow/worlds/GameWorldElementSwitchers.h"
#include "visuals/render/MeshMerger.h"

using namespace Engine;
using Kelmar::Definitions::World::Skin::GameWorldTemplateSwitcher;
using Kelmar::Section::SectionController;
using Orvik::Render::MeshMerge::MeshMerger;

namespace {

class Scenery {
public:
    static void TakeApart() {
        std::vector<MeshMerger*> mergers;
        Scenes::FindAll(mergers);
        for (MeshMerger* merger : mergers) DestroyNow(Ref(&merger->GetSceneObject()));
        std::vector<GameWorldTemplateSwitcher*> switchers;
        Scenes::FindAll(switchers);
        for (const GameWorldTemplateSwitcher* switcher : switchers) {
            std::vector<MeshRenderer*> renderers;
            switcher->GetSceneObject().GetAllInTree(renderers);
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
        section.GetSceneObject().GetAllInTree(switchers);
        Kelmar::Batcher::BatchNow({switchers.begin(), switchers.end()}, section.GetSceneObject());
    }
};

void DrawFrames(benchmark::State& state, bool isMerged) {
    HeadlessGame level;
    Scenery::TakeApart();
    if (isMerged) Scenery::Merge();
    level.DrawFrame();
    for (auto _ : state) level.DrawFrame();
    state.counters["draws"] = Graphics::LastFrameCounts().Draws;
    state.counters["triangles"] = Graphics::LastFrameCounts().Triangles;
}
void Merged(benchmark::State& state) { DrawFrames(state, true); }
void PieceByPiece(benchmark::State& state) { DrawFrames(state, false); }

void MergeASection(benchmark::State& state) {
    const HeadlessGame level;
    std::vector<SectionController*> sections;
    Scenes::FindAll(sections);
    std::size_t next = 0;
    for (auto _ : state) {
        state.PauseTiming();
        if (next == 0) Scenery::TakeApart();
        state.ResumeTiming();
        Scenery::Merge(*sections[next]);
        next = (next + 1) % sections.size();
    }
}

const Comparison frames("a frame of a level, its scenery merged", Merged, "piece by piece", PieceByPiece);
const Comparison merging("the scenery of a section merged", MergeASection, "a frame of a level", PieceByPiece);

}  // namespace
