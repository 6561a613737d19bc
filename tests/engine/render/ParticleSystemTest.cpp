#include "engine/render/ParticleSystem.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/content/Content.h"
#include "engine/core/Time.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

// Emits 5 particles at the start and then 10 per second for half a second. Each lives 0.4 to 0.6 seconds. A child object emits 2 particles,
// which live one second.
ParticleSystem& MakeBurst() { return *Instantiate(Content::Load<ParticleSystem>("Render/Burst")); }

TEST(ParticleSystem, EmitsABurstAndThenAtItsRateUntilItEnds) {
    TestWorld world;
    ParticleSystem& burst = MakeBurst();
    EXPECT_FALSE(burst.IsPlaying());
    EXPECT_FLOAT_EQ(burst.LongestLifetime(), 0.6f);

    burst.Play();
    EXPECT_EQ(burst.Particles().size(), 5u);
    burst.Play();  // has no effect while the system emits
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

TEST(ParticleSystem, StopKeepsLivingParticlesAndPlayStartsAgain) {
    TestWorld world;
    ParticleSystem& burst = MakeBurst();
    burst.Play();
    world.RunFor(0.2);
    const std::size_t livingCount = burst.Particles().size();
    burst.Stop();
    world.RunFor(0.1);
    EXPECT_EQ(burst.Particles().size(), livingCount);
    burst.Play();
    EXPECT_EQ(burst.Particles().size(), livingCount + 5);
}

TEST(ParticleSystem, ActiveChildrenPlayTogetherWithTheirParent) {
    TestWorld world;
    ParticleSystem& burst = MakeBurst();
    ParticleSystem& child = *burst.GetTransform().Child(0).Get<ParticleSystem>();
    burst.Play();
    EXPECT_EQ(child.Particles().size(), 2u);
    child.GetSceneObject().SetActive(false);
    EXPECT_TRUE(child.Particles().empty());  // so that a pooled effect does not show old particles when it is reused
    burst.Stop();
    burst.Play();
    child.Play();
    EXPECT_FALSE(child.IsPlaying());
}

TEST(ParticleSystem, EmitAddsParticlesUpToTheMaximum) {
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

TEST(ParticleSystem, TheOffsetMovesAllParticlesExceptThoseWithAnExactPosition) {
    TestWorld world;
    ParticleSystem& burst = MakeBurst();
    SetField(burst, "_Offset", Vec3(1, 2, 0));
    burst.GetTransform().SetPosition({3, 2, 0});
    burst.Emit(1);
    burst.Emit({.Position = Vec3(9, 9, 0), .ApplyShape = true}, 1);
    burst.Emit({.Position = Vec3(9, 9, 0)}, 1);
    EXPECT_EQ(burst.Particles()[0].Position, Vec3(4, 4, 0));
    EXPECT_EQ(burst.Particles()[1].Position, Vec3(10, 11, 0));
    EXPECT_EQ(burst.Particles()[2].Position, Vec3(9, 9, 0));
}

TEST(ParticleSystem, ARingLeavesItsCenterFreeAndHasNoWideGap) {
    TestWorld world;
    ParticleSystem& ring = *Instantiate(Content::Load<ParticleSystem>("Render/Ring"));
    ring.Play();
    world.RunFor(0.2);
    std::vector<float> angles;
    for (const Particle& particle : ring.Particles()) {
        EXPECT_GT(glm::length(particle.Position), 1.3f);
        angles.push_back(std::atan2(particle.Position.y, particle.Position.x));
    }
    std::ranges::sort(angles);
    ASSERT_EQ(angles.size(), 12u);
    for (std::size_t i = 1; i < angles.size(); ++i) EXPECT_LT(angles[i] - angles[i - 1], 1.3f);
}

TEST(ParticleSystem, UsesScaledTimeAndItsOwnRandomNumbers) {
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

TEST(ParticleSystem, AParticleWithAShorterLifetimeThanAFrameIsDrawnOnce) {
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
