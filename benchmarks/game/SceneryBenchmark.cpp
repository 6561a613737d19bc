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

// The scenery of a section consists of many small meshes. The game merges them, so that a frame needs fewer draw calls.
class Scenery {
public:
    static void Unmerge() {
        std::vector<MeshMerger*> mergers;
        Scenes::FindAll(mergers);
        for (MeshMerger* merger : mergers) DestroyNow(Ref(&merger->GetSceneObject()));

        // Merging has disabled the renderers of the small meshes.
        std::vector<GameWorldTemplateSwitcher*> switchers;
        Scenes::FindAll(switchers);
        for (const GameWorldTemplateSwitcher* switcher : switchers) {
            std::vector<MeshRenderer*> renderers;
            switcher->GetSceneObject().GetAllInTree(renderers);
            for (MeshRenderer* renderer : renderers) renderer->SetEnabled(true);
        }
    }
    static void MergeAll() {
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
    Scenery::Unmerge();
    if (isMerged) Scenery::MergeAll();
    level.DrawFrame();
    for (auto _ : state) level.DrawFrame();
    state.counters["draws"] = Graphics::LastFrameCounts().Draws;
    state.counters["triangles"] = Graphics::LastFrameCounts().Triangles;
}
void DrawMerged(benchmark::State& state) { DrawFrames(state, /*isMerged=*/true); }
void DrawUnmerged(benchmark::State& state) { DrawFrames(state, /*isMerged=*/false); }

void MergeSection(benchmark::State& state) {
    const HeadlessGame level;
    std::vector<SectionController*> sections;
    Scenes::FindAll(sections);
    std::size_t sectionIndex = 0;
    for (auto _ : state) {
        state.PauseTiming();
        if (sectionIndex == 0) Scenery::Unmerge();
        state.ResumeTiming();
        Scenery::Merge(*sections[sectionIndex]);
        sectionIndex = (sectionIndex + 1) % sections.size();
    }
}

const Comparison frames("one frame of a level with merged scenery", DrawMerged, "the same frame without merging", DrawUnmerged);
const Comparison merging("merging the scenery of a section", MergeSection, "one frame without merging", DrawUnmerged);

}  // namespace
