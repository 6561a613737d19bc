#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/core/Math.h"
#include "engine/core/Time.h"
#include "engine/physics/BoxCollider.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/Ribbon.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "framework/core/game/KelmarGame.h"
#include "game/playback/aim/ProjectileSurfaces.h"
#include "game/playback/characters/Hitbox.h"
#include "game/playback/weapons/ProjectileController.h"
#include "game/playback/weapons/ProjectilePools.h"
#include "tests/game/playback/Targets.h"
#include "tests/support/Allocations.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Kelmar;
using namespace Kelmar::Items::Weapons::Runtime;

namespace {

struct ProjectileTest : testing::Test {
    ProjectileTest() {
        RegisterType<DummyTarget>();
        SceneObject::Make("Game").Add<KelmarGame>();
        Pools = Orvik::Core::AGame::Service<ProjectilePools>();
        Pool = &Pools->GetPoolByTemplate(Content::Load<ProjectileController>("Weapons/PistolBullet"));
        World.RunFrame();
    }
    ProjectileController& Shoot(Vec2 direction = {1, 0}, int pierceCount = 1) {
        ProjectileController& shot = Pool->SpawnProjectile(Vec3(0), Math::LookRotation(Vec3(direction, 0)));
        shot.Fire({}, pierceCount, -1, true, {});
        return shot;
    }

    TestWorld World{TestWorld::Content::Shipped};
    ProjectilePools* Pools;
    ProjectilePool* Pool;
};

}  // namespace

TEST_F(ProjectileTest, HitsWhoStandsInItsWayUntilItsPierceIsSpent) {
    DummyTarget &first = AddDummy("First", {4, 0}), &second = AddDummy("Second", {8, 0}), &third = AddDummy("Third", {12, 0});
    second.CostsPierce = false;
    ProjectileController& shot = Shoot({1, 0}, 2);
    World.RunFrame();
    World.RunFrame();  // all who stand ahead are claimed before it arrives
    EXPECT_EQ(first.Hits + second.Hits + third.Hits, 0);
    EXPECT_TRUE(first.IsMarked && second.IsMarked && third.IsMarked);
    World.RunFor(1);
    EXPECT_EQ(first.Hits, 1);
    EXPECT_EQ(second.Hits, 1);
    EXPECT_EQ(third.Hits, 1);
    EXPECT_FALSE(shot.GetSceneObject().IsActive());

    Shoot();
    World.RunFor(1);
    EXPECT_EQ(first.Hits, 2);
    EXPECT_EQ(second.Hits, 1);
    EXPECT_EQ(first.Last.FxType, HitType::Bullet);
    EXPECT_NEAR(first.Last.Direction.x, 1, 1e-5f);
    EXPECT_FALSE(first.Last.IsHeadshot);
}

TEST_F(ProjectileTest, HitsAManOnceThoughItGoesThroughHeadAndBody) {
    DummyTarget &body = AddDummy("Body", {4, 0}), &head = AddDummy("Head", {6, 0});
    SetField(*head.Get<Hitbox>(), "owner", Ref<Component>(&body));
    Shoot({1, 0}, 5);
    World.RunFor(1);
    EXPECT_EQ(body.Hits, 1);
}

TEST_F(ProjectileTest, AWallStopsItAndAPlateTurnsIt) {
    DummyTarget &behind = AddDummy("Behind", {9, 0}), &above = AddDummy("Above", {6.5f, 6.5f});
    AddWall("Wall", {7, 0}, {1, 2});
    Shoot({1, 0}, 100);
    World.RunFor(1);
    EXPECT_EQ(behind.Hits, 0);

    AddPlate("Plate", {3.5f, -3.5f}, {8, 1});
    ProjectileController& shot = Shoot({1, -1}, 100);  // down to the plate's top at (3, -3), then up
    World.RunFor(0.2);
    EXPECT_GT(shot.GetTransform().Forward().y, 0.7f);
    EXPECT_NEAR(shot.GetTransform().Position().x - shot.GetTransform().Position().y, 6, 1e-3f);
    EXPECT_EQ(above.Hits, 0);
}

TEST_F(ProjectileTest, WhatItKnocksOffAWallFliesBack) {
    AddWall("Wall", {7, 0}, {1, 2});
    Shoot();
    World.RunFor(0.2);
    std::vector<ParticleSystem*> parts;
    Scenes::FindObject("WallHit(Clone)")->GetAllInTree(parts);
    int flying = 0;
    for (const ParticleSystem* part : parts)
        for (const Particle& each : part->Particles())
            if (each.Velocity != Vec3(0)) {
                EXPECT_LT(each.Velocity.x, 0);
                ++flying;
            }
    EXPECT_GT(flying, 0);
}

TEST_F(ProjectileTest, HangsInTheAirWhileTimeStandsAndAllocatesNothing) {
    ProjectileController& shot = Shoot();
    World.RunFrame();
    World.RunFrame();
    const float x = shot.GetTransform().Position().x;
    EXPECT_NEAR(x, 2 * 50 / 60.f, 1e-3f);
    Time::SetScale(0);
    World.RunFrame();
    World.RunFrame();
    EXPECT_EQ(shot.GetTransform().Position().x, x);
    Time::SetScale(1);
    World.RunFrame();
    const Allocations allocations;
    World.RunFrame();
    EXPECT_EQ(allocations.Count(), 0);
    EXPECT_GT(shot.GetTransform().Position().x, x);
}

// A flight without collisions, as enemies start it; its trail fades behind it. Taken back early, the trail is whole at the next shot.
TEST_F(ProjectileTest, ATrailFadesBeforeItComesBack) {
    DummyTarget& passed = AddDummy("Passed", {4, 0});
    ProjectileController& shot = Pool->SpawnProjectile(Vec3(0), Math::LookRotation({1, 0, 0}));
    auto& trail = *shot.GetTransform().Child(1).GetSceneObject().Get<TrailRenderer>();
    int arrivals = 0;
    shot.StartRoutine(shot.FlightRoutine(
        10, 50, true, [&] { ++arrivals; }, -1));
    World.RunFor(0.22);
    EXPECT_EQ(passed.Hits, 0);
    EXPECT_EQ(arrivals, 1);
    EXPECT_TRUE(shot.GetSceneObject().IsActive());
    EXPECT_LT(trail.Time(), 0.12f);

    Pools->DespawnAll();
    EXPECT_FALSE(shot.GetSceneObject().IsActive());
    EXPECT_EQ(&Shoot(), &shot);
    EXPECT_FLOAT_EQ(trail.Time(), 0.12f);
    EXPECT_EQ(trail.GetTransform().LocalPosition(), Vec3(0));
}

TEST_F(ProjectileTest, ThePoolGrowsAndKeepsItsName) {
    EXPECT_EQ(&Pools->GetPoolByTemplate(Content::Load<ProjectileController>("Weapons/PistolBullet")), Pool);
    for (int i = 0; i < 40; ++i) Shoot();
    World.RunFor(1);
    for (const Transform& shot : Pools->GetTransform().Child(0).Children()) EXPECT_FALSE(shot.GetSceneObject().IsActive());
}
