#include <functional>

#include "benchmarks/support/Comparison.h"
#include "engine/content/Content.h"
#include "engine/motion/AnimatedProperty.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Tweens.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneObject.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

constexpr float Frame = 1.f / 60;

// ---- Tweens

void RunTweens(benchmark::State& state) {
    TestWorld world;
    SceneObject& owner = SceneObject::Make("Owner");
    std::vector<float> values(1000);
    for (float& value : values)
        Tweens::To(
            owner, [&value] { return value; }, [&value](float now) { value = now; }, 1, 1e9f)
            .SetEase(Ease::OutCubic);
    for (auto _ : state) Tweens::Update(TweenUpdate::Frame, Frame, Frame);
}
void CallSetters(benchmark::State& state) {
    std::vector<float> values(1000);
    std::vector<std::function<void(float)>> setters;
    for (float& value : values) setters.emplace_back([&value](float now) { value = now; });
    float now = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(setters.data());
        for (const auto& set : setters) set(now += 0.001f);
    }
}
const Comparison tweens("1,000 running tweens", RunTweens, "1,000 bare setters", CallSetters, 15);

// ---- Animators

void AnimateFigures(benchmark::State& state) {
    TestWorld world;
    for (int i = 0; i < 20; ++i) {
        Animator& animator = *Instantiate(Content::Load<SceneObject>("Motion/Hero"))->Get<Animator>();
        animator.SetFloat("VelocityFwd", 6);
        animator.SetFloat("AimX", 0.8f);
        animator.SetFloat("AimY", 0.6f);
        animator.SetLayerWeight(1, 0.7f);
        animator.SetLayerWeight(2, 0.7f);
        animator.Play("Reload");
    }
    world.RunFrame(0.02);
    world.RunFrame(0.02);
    for (auto _ : state) Animator::UpdateAll(Frame / 1000, Frame);  // hardly any time passes: the reloading goes on
}
void SampleClips(benchmark::State& state) {
    TestWorld world;
    const Ref<AnimationClip> clip = Content::Load<AnimationClip>("Animations/Run");
    std::vector<AnimatedProperty> properties;
    for (int i = 0; i < 20; ++i) {
        Transform& figure = Instantiate(Content::Load<SceneObject>("Bodies/Rig"))->GetTransform();
        for (const ClipTrack& track : clip->Tracks()) properties.emplace_back(figure, track.Object, track.Channel);
    }
    double time = 0;
    for (auto _ : state) {
        time += Frame;
        const float at = clip->WrappedTime(time);
        const std::size_t count = clip->Tracks().size();
        for (std::size_t i = 0; i < properties.size(); ++i) properties[i].Write(clip->Tracks()[i % count].Evaluate(at));
    }
}
const Comparison animators("20 figures of four layers", AnimateFigures, "one clip sampled for each", SampleClips, 10);

}  // namespace
