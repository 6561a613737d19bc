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

// A CanvasMeshRenderer draws a 3D character on a canvas. Each iteration creates all its quads again.
void CreateQuads(benchmark::State& state) {
    const TestWorld world;
    SceneObject& character = *Instantiate(Content::Load<SceneObject>("Bodies/Hero"));
    auto& renderer = SceneObject::Make("CanvasMesh", {}, true).Add<CanvasMeshRenderer>();
    renderer.SetRootTransform(&character.GetTransform());
    renderer.MeshProviders().front()->InkWidth = 5;
    for (auto _ : state) {
        renderer.MarkVerticesDirty();
        benchmark::DoNotOptimize(renderer.Shape().QuadCount());
    }
    state.counters["quads"] = renderer.Shape().QuadCount();
}
void BakePose(benchmark::State& state) {
    const TestWorld world;
    const auto* body = Instantiate(Content::Load<SceneObject>("Bodies/Hero"))->Get<SkinnedRenderer>();
    const StrongRef<Mesh> pose = Mesh::Make("Pose");
    for (auto _ : state) body->Bake(*pose);
}

const Comparison figures("a moving 3D character on a canvas", CreateQuads, "baking the mesh of its pose", BakePose);

}  // namespace
