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

constexpr float FrameSeconds = 1.f / 60;

// ---- Tweens

void RunTweens(benchmark::State& state) {
    TestWorld world;
    SceneObject& owner = SceneObject::Make("Owner");
    std::vector<float> values(1000);
    constexpr float EndValue = 1, Duration = 1e9f;  // so long that no tween ends during the measurement
    for (float& value : values) {
        const auto getValue = [&value] { return value; };
        const auto setValue = [&value](float newValue) { value = newValue; };
        Tweens::To(owner, getValue, setValue, EndValue, Duration).SetEase(Ease::OutCubic);
    }
    for (auto _ : state) Tweens::Update(TweenUpdate::Frame, FrameSeconds, FrameSeconds);
}
void CallSetters(benchmark::State& state) {
    std::vector<float> values(1000);
    std::vector<std::function<void(float)>> setters;
    for (float& value : values) setters.emplace_back([&value](float newValue) { value = newValue; });
    float nextValue = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(setters.data());
        for (const auto& set : setters) {
            nextValue += 0.001f;
            set(nextValue);
        }
    }
}
const Comparison tweens("1,000 running tweens", RunTweens, "1,000 calls of a setter", CallSetters, 15);

// ---- Animators

void AnimateCharacters(benchmark::State& state) {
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
    // The time steps are tiny, so that the animation "Reload" does not end during the measurement.
    for (auto _ : state) Animator::UpdateAll(FrameSeconds / 1000, FrameSeconds);
}
void SampleClips(benchmark::State& state) {
    TestWorld world;
    const Ref<AnimationClip> clip = Content::Load<AnimationClip>("Animations/Run");
    std::vector<AnimatedProperty> properties;
    for (int i = 0; i < 20; ++i) {
        Transform& character = Instantiate(Content::Load<SceneObject>("Bodies/Rig"))->GetTransform();
        for (const ClipTrack& track : clip->Tracks()) properties.emplace_back(character, track.Object, track.Channel);
    }
    double time = 0;
    for (auto _ : state) {
        time += FrameSeconds;
        const float clipTime = clip->WrappedTime(time);
        const std::size_t trackCount = clip->Tracks().size();  // each character has one property for each track
        for (std::size_t i = 0; i < properties.size(); ++i) properties[i].Write(clip->Tracks()[i % trackCount].Evaluate(clipTime));
    }
}
const Comparison animators("20 animated characters, four layers each", AnimateCharacters, "sampling one clip per character", SampleClips,
                           10);

}  // namespace
