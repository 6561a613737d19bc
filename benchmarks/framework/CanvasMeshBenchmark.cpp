#include "benchmarks/support/Comparison.h"
#include "engine/content/Content.h"
#include "engine/render/Mesh.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneObject.h"
#include "framework/ui/widgets/CanvasMeshRendering.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using Orvik::CustomUI::CanvasMeshRendering::CanvasMeshRenderer;

namespace {

void FillAFigure(benchmark::State& state) {
    const TestWorld world;
    SceneObject& figure = *Instantiate(Content::Load<SceneObject>("Bodies/Hero"));
    auto& picture = SceneObject::Make("Picture", {}, true).Add<CanvasMeshRenderer>();
    picture.SetRootTransform(&figure.GetTransform());
    picture.MeshProviders().front()->InkWidth = 5;
    for (auto _ : state) {
        picture.MarkVerticesDirty();
        benchmark::DoNotOptimize(picture.Shape().QuadCount());
    }
    state.counters["quads"] = picture.Shape().QuadCount();
}
void BakeItsPose(benchmark::State& state) {
    const TestWorld world;
    const auto* body = Instantiate(Content::Load<SceneObject>("Bodies/Hero"))->Get<SkinnedRenderer>();
    const Held<Mesh> pose = Mesh::Make("Pose");
    for (auto _ : state) body->Bake(*pose);
}

const Comparison figures("a figure in a canvas, filled anew", FillAFigure, "its pose alone", BakeItsPose);

}  // namespace
