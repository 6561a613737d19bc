#include <algorithm>
#include <random>
#include <vector>

#include "benchmarks/support/Comparison.h"
#include "engine/core/Math.h"
#include "engine/render/Camera.h"
#include "engine/render/CameraDrawing.h"
#include "engine/render/MeshHolder.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shader.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

constexpr int RendererCount = 300;

// The camera sees all objects, which have different distances and share ten materials.
void CollectRenderers(benchmark::State& state) {
    TestWorld world;
    Camera& camera = SceneObject::Make("Camera").Add<Camera>();
    const StrongRef<Mesh> mesh = Mesh::Make("Triangle");
    mesh->SetPositions({{0, 0, 0}, {0, 1, 0}, {1, 1, 0}});
    mesh->SetTriangles(0, {0, 1, 2});
    std::vector<StrongRef<Material>> materials(10);
    for (StrongRef<Material>& material : materials) material = Material::Make(Shader::Find("Comic/Surface"));
    std::mt19937 random(1);
    for (int i = 0; i < RendererCount; ++i) {
        SceneObject& object = SceneObject::Make("Triangle");
        const float distance = 10 + static_cast<float>(random() % 10000) / 100;
        object.GetTransform().SetPosition({0, 0, distance});
        object.Add<MeshHolder>().SetMesh(mesh);
        object.Add<MeshRenderer>().SetMaterial(materials[static_cast<std::size_t>(i) % materials.size()]);
    }
    DrawList list;
    for (auto _ : state) {
        CameraDrawing::AddToDrawList(camera, list);
        benchmark::DoNotOptimize(list.Opaque().data());
    }
    if (list.Opaque().size() != RendererCount) state.SkipWithError("the camera does not see all renderers");
}

void SortKeys(benchmark::State& state) {
    std::mt19937_64 random(1);
    std::vector<std::uint64_t> keys(RendererCount), sorted;
    for (std::uint64_t& key : keys) key = random();
    for (auto _ : state) {
        sorted = keys;
        std::sort(sorted.begin(), sorted.end());
        benchmark::DoNotOptimize(sorted.data());
    }
}

const Comparison collecting("collecting and sorting 300 renderers", CollectRenderers, "sorting 300 numbers", SortKeys);

}  // namespace
