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

constexpr int Count = 300;

// Things all over the view of a camera, ten materials.
void CollectRenderers(benchmark::State& state) {
    TestWorld world;
    Camera& camera = SceneObject::Make("Camera").Add<Camera>();
    const Held<Mesh> mesh = Mesh::Make("Triangle");
    mesh->SetPositions({{0, 0, 0}, {0, 1, 0}, {1, 1, 0}});
    mesh->SetTriangles(0, {0, 1, 2});
    std::vector<Held<Material>> looks(10);
    for (Held<Material>& look : looks) look = Material::Make(Shader::Find("Comic/Surface"));
    std::mt19937 random(1);
    for (int i = 0; i < Count; ++i) {
        SceneObject& object = SceneObject::Make("Thing");
        object.GetTransform().SetPosition({0, 0, 10 + static_cast<float>(random() % 10000) / 100});
        object.Add<MeshHolder>().SetMesh(mesh);
        object.Add<MeshRenderer>().SetMaterial(looks[static_cast<std::size_t>(i) % looks.size()]);
    }
    DrawList list;
    for (auto _ : state) {
        CameraDrawing::Collect(camera, list);
        benchmark::DoNotOptimize(list.Opaque().data());
    }
    if (list.Opaque().size() != Count) state.SkipWithError("not all of them are seen");
}

void SortKeys(benchmark::State& state) {
    std::mt19937_64 random(1);
    std::vector<std::uint64_t> keys(Count), sorted;
    for (std::uint64_t& key : keys) key = random();
    for (auto _ : state) {
        sorted = keys;
        std::sort(sorted.begin(), sorted.end());
        benchmark::DoNotOptimize(sorted.data());
    }
}

const Comparison collecting("300 renderers collected and sorted", CollectRenderers, "300 ready keys sorted", SortKeys);

}  // namespace
