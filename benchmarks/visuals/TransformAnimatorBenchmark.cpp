#include <vector>

#include "benchmarks/support/Comparison.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "tests/support/TestWorld.h"
#include "visuals/animation/TransformAnimatorUltimate.h"

using namespace Engine;
using Brindle::Framework::TransformAnimatorUltimate;

namespace {

constexpr int CloudCount = 100;

// Each animator moves and rotates its cloud.
void RunAnimators(benchmark::State& state) {
    TestWorld world;
    for (int i = 0; i < CloudCount; ++i) {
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
    for (int i = 0; i < CloudCount; ++i) clouds.push_back(&SceneObject::Make("Cloud").GetTransform());
    float x = 0;
    for (auto _ : state) {
        world.RunFrame();
        for (Transform* cloud : clouds) {
            x += 0.01f;
            cloud->SetLocalPosition({x, 0, 0});
            cloud->SetLocalRotation(Quat(1, 0, 0, 0));
        }
    }
}

const Comparison animators("one frame with 100 TransformAnimators", RunAnimators, "setting 100 transforms", SetTransforms);

}  // namespace
