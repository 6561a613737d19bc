#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/motion/AnimationClip.h"
#include "engine/motion/Animator.h"
#include "engine/motion/ClipAnimation.h"
#include "engine/motion/InverseKinematics.h"
#include "engine/motion/SoftBoneChain.h"
#include "engine/motion/Tweens.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneObject.h"
#include "tests/support/Allocations.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

TEST(SteadyFrameTest, AnimationsAllocateNoMemory) {
    TestWorld world;
    Animator& hero = *Instantiate(Content::Load<SceneObject>("Motion/Hero"))->Get<Animator>();
    hero.SetFloat("AimX", 1);
    hero.SetLayerWeight(1, 1);
    const auto setGoals = [&](int) {
        hero.SetHandGoal(Side::Right, {{0, 1.5f, 0.5f}, Quat(1, 0, 0, 0), {1, 0, 0}, 1});
        hero.SetLookGoal({{0, 1, 5}, 1, 0.2f, 0.5f, 0.5f});
    };
    hero.SignalInverseKinematics().AddListener(setGoals);
    SceneObject* figure = Instantiate(Content::Load<SceneObject>("Bodies/Rig"));
    figure->Add<ClipAnimation>().SetClip(Content::Load<AnimationClip>("Animations/Idle"));
    figure->Get<ClipAnimation>()->Play();
    figure->Add<SoftBoneChain>();
    float value = 0;
    TweenSequence sequence = Tweens::Sequence(*figure);
    sequence.Append(Tweens::To(
        *figure, [&] { return value; }, [&](float newValue) { value = newValue; }, 1, 0.01f));
    sequence.AppendCallback([&] { value = 2; });
    sequence.SetLoops(-1);
    world.RunFor(0.2);

    const Allocations allocations;
    world.RunFor(0.5);
    hero.SetTrigger("Shoot");
    world.RunFor(0.5);
    EXPECT_EQ(allocations.Count(), 0);
}
