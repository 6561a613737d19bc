#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/render/Camera.h"
#include "engine/render/CameraRig.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/Ribbon.h"
#include "engine/render/Sprite.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "tests/support/Allocations.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

TEST(SpriteRenderer, AMissingSpriteCausesAWarningUnlessItWasRemovedOnPurpose) {
    TestWorld world;
    Camera& camera = SceneObject::Make("Camera").Add<Camera>();
    SpriteRenderer& icon = SceneObject::Make("Icon").Add<SpriteRenderer>();
    camera.Render();
    camera.Render();
    ASSERT_EQ(world.ConsumeWarnings(), std::vector<std::string>{"'Icon' has no sprite"});
    EXPECT_GT(icon.LocalBounds().Size().x, 0);

    icon.SetSprite({});
    camera.Render();
    EXPECT_TRUE(world.ConsumeWarnings().empty());
    EXPECT_FALSE(icon.Sprite());
}

TEST(Effects, RunningEffectsAllocateNoMemory) {
    TestWorld world;
    SceneObject& cameraObject = SceneObject::Make("Camera");
    Camera& camera = cameraObject.Add<Camera>();
    cameraObject.Add<CameraRig>();
    TargetGroup& group = SceneObject::Make("Group").Add<TargetGroup>();
    SceneObject::Make("View").Add<VirtualCamera>().SetGroup(&group);

    SceneObject& hero = SceneObject::Make("Hero");
    group.Add(&hero.GetTransform(), 1, 1);
    hero.Add<SpriteRenderer>().SetSprite(Content::Load<Sprite>("Sprites/coin"));
    hero.Add<TrailRenderer>();
    hero.Add<LineRenderer>().SetPoints(std::vector<Vec3>{{0, 0, 0}, {1, 0, 0}, {1, 1, 0}});
    ParticleSystem& smoke = *Instantiate(Content::Load<ParticleSystem>("Render/Smoke"));
    smoke.Play();
    const auto runOneSecond = [&] {
        for (int i = 0; i < 60; ++i) {
            hero.GetTransform().SetPosition(hero.GetTransform().Position() + Vec3(0.1f, 0, 0));
            world.RunFrame();
            camera.Render();
        }
    };
    runOneSecond();
    runOneSecond();
    EXPECT_GT(smoke.Particles().size(), 10u);
    const Allocations allocations;
    runOneSecond();
    EXPECT_EQ(allocations.Count(), 0);
}

TEST(Effects, AllShippedEffectsPlayAndEndWithoutWarnings) {
    TestWorld world;
    int count = 0;
    for (const Ref<SceneObject>& effect : Content::LoadAll<SceneObject>("Effects")) {
        ParticleSystem* particles = Instantiate(effect)->Get<ParticleSystem>();
        if (!particles) continue;
        particles->Play();
        EXPECT_TRUE(particles->IsPlaying()) << effect->Name();
        world.RunFor(particles->LongestLifetime() + 0.1f);
        EXPECT_FALSE(particles->IsPlaying()) << effect->Name();
        ++count;
    }
    EXPECT_GT(count, 10);
    EXPECT_TRUE(world.ConsumeWarnings().empty());
}

}  // namespace
