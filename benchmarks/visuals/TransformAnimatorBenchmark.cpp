#include <vector>

#include "benchmarks/support/Comparison.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "tests/support/TestWorld.h"
#include "visuals/animation/TransformAnimatorUltimate.h"

using namespace Engine;
using Brindle::Framework::TransformAnimatorUltimate;

namespace {

constexpr int Count = 100;

// As many as no background has: each drifts and turns.
void StepAnimators(benchmark::State& state) {
    TestWorld world;
    for (int i = 0; i < Count; ++i) {
        auto& animator = SceneObject::Make("Cloud").Add<TransformAnimatorUltimate>();
        animator.Position = animator.Rotation = true;
        animator.PositionSettings.Range = {4, 1};
    }
    world.RunFrame();
    for (auto _ : state) world.RunFrame();
}
void SetTransforms(benchmark::State& state) {
    TestWorld world;
    std::vector<Transform*> clouds;
    for (int i = 0; i < Count; ++i) clouds.push_back(&SceneObject::Make("Cloud").GetTransform());
    float x = 0;
    for (auto _ : state) {
        world.RunFrame();
        for (Transform* cloud : clouds) {
            cloud->SetLocalPosition({x += 0.01f, 0, 0});
            cloud->SetLocalRotation(Quat(1, 0, 0, 0));
        }
    }
}

const Comparison animators("100 transform animators, a frame", StepAnimators, "100 transforms set", SetTransforms);

}  // namespace
