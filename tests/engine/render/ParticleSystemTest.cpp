#include "engine/render/ParticleSystem.h"

#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/core/Time.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

// Render/Burst: 5 at once, 10 a second for 0.5 s, living 0.4 to 0.6 s; below it "Child" with a burst of 2 living 1 s.
ParticleSystem& MakeBurst() { return *Instantiate(Content::Load<ParticleSystem>("Render/Burst")); }

TEST(ParticleSystem, EmitsBurstThenRateAndPlaysToItsEnd) {
    TestWorld world;
    ParticleSystem& burst = MakeBurst();
    EXPECT_FALSE(burst.IsPlaying());
    EXPECT_FLOAT_EQ(burst.LongestLifetime(), 0.6f);

    burst.Play();
    EXPECT_EQ(burst.Particles().size(), 5u);
    burst.Play();  // while it emits: nothing
    EXPECT_EQ(burst.Particles().size(), 5u);
    world.RunFor(0.35);
    EXPECT_EQ(burst.Particles().size(), 8u);
    world.RunFor(0.35);
    EXPECT_TRUE(burst.IsPlaying());
    world.RunFor(0.6);
    EXPECT_FALSE(burst.IsPlaying());
    EXPECT_TRUE(burst.Particles().empty());
    burst.Play(false);
    EXPECT_EQ(burst.Particles().size(), 5u);
}

TEST(ParticleSystem, StopLetsTheLivingFinishAndPlayBeginsAnew) {
    TestWorld world;
    ParticleSystem& burst = MakeBurst();
    burst.Play();
    world.RunFor(0.2);
    const std::size_t living = burst.Particles().size();
    burst.Stop();
    world.RunFor(0.1);
    EXPECT_EQ(burst.Particles().size(), living);
    burst.Play();
    EXPECT_EQ(burst.Particles().size(), living + 5);
}

TEST(ParticleSystem, ChildrenPlayAlongWhileActive) {
    TestWorld world;
    ParticleSystem& burst = MakeBurst();
    ParticleSystem& child = *burst.GetTransform().Child(0).Get<ParticleSystem>();
    burst.Play();
    EXPECT_EQ(child.Particles().size(), 2u);
    child.GetSceneObject().SetActive(false);
    EXPECT_TRUE(child.Particles().empty());  // a pooled effect shows nothing of its last life
    burst.Stop();
    burst.Play();
    child.Play();
    EXPECT_FALSE(child.IsPlaying());
}

TEST(ParticleSystem, EmitWorksInAnyStateUpToTheMaximum) {
    TestWorld world;
    ParticleSystem& burst = MakeBurst();
    burst.GetTransform().SetPosition({3, 2, 0});
    burst.GetTransform().SetLocalScale(Vec3(2));
    burst.Emit(1);
    EXPECT_EQ(burst.Particles()[0].Position, Vec3(3, 2, 0));
    EXPECT_FLOAT_EQ(burst.Particles()[0].StartSize, 2);
    burst.Emit({.Position = Vec3(9, 9, 0), .StartColor = Color(0, 1, 0)}, 1);
    EXPECT_EQ(burst.Particles()[1].Position, Vec3(9, 9, 0));
    EXPECT_EQ(burst.Particles()[1].StartColor, Rgba8(Color(0, 1, 0)));
    burst.SetMaximumCount(4);
    burst.Emit(100);
    EXPECT_EQ(burst.Particles().size(), 4u);
}

TEST(ParticleSystem, FollowsScaledTimeAndLeavesTheGlobalGeneratorAlone) {
    TestWorld world;
    const RandomState before = GlobalRandom().State;
    ParticleSystem& burst = MakeBurst();
    burst.Play();
    Time::SetScale(0);
    world.RunFor(2);
    EXPECT_EQ(burst.Particles().size(), 5u);
    Time::SetScale(1);
    world.RunFor(2);
    EXPECT_FALSE(burst.IsPlaying());
    EXPECT_EQ(GlobalRandom().State, before);
}

TEST(ParticleSystem, AFlashShorterThanAFrameIsSeen) {
    TestWorld world;
    ParticleSystem& burst = MakeBurst();
    Particle flash = {};
    flash.Lifetime = 0.07f;
    flash.StartSize = 1;
    burst.SetParticles({&flash, 1});
    world.RunFrame(0.1);
    EXPECT_EQ(burst.Particles().size(), 1u);
    world.RunFrame(0.1);
    EXPECT_TRUE(burst.Particles().empty());
}

}  // namespace
