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
        ProjectileController& projectile = Pool->SpawnProjectile(Vec3(0), Math::LookRotation(Vec3(direction, 0)));
        projectile.Fire({}, pierceCount, -1, true, {});
        return projectile;
    }

    TestWorld World{TestWorld::Content::Shipped};
    ProjectilePools* Pools;
    ProjectilePool* Pool;
};

}  // namespace

TEST_F(ProjectileTest, HitsTargetsUntilItsPierceCountIsUsedUp) {
    DummyTarget &first = AddDummy("First", {4, 0}), &second = AddDummy("Second", {8, 0}), &third = AddDummy("Third", {12, 0});
    second.CostsPierce = false;
    ProjectileController& projectile = Shoot({1, 0}, 2);
    World.RunFrame();
    World.RunFrame();  // marks the targets ahead for death, before the projectile reaches them
    EXPECT_EQ(first.HitCount + second.HitCount + third.HitCount, 0);
    EXPECT_TRUE(first.IsMarked && second.IsMarked && third.IsMarked);
    World.RunFor(1);
    EXPECT_EQ(first.HitCount, 1);
    EXPECT_EQ(second.HitCount, 1);
    EXPECT_EQ(third.HitCount, 1);
    EXPECT_FALSE(projectile.GetSceneObject().IsActive());

    Shoot();
    World.RunFor(1);
    EXPECT_EQ(first.HitCount, 2);
    EXPECT_EQ(second.HitCount, 1);
    EXPECT_EQ(first.LastHit.FxType, HitType::Bullet);
    EXPECT_NEAR(first.LastHit.Direction.x, 1, 1e-5f);
    EXPECT_FALSE(first.LastHit.IsHeadshot);
}

TEST_F(ProjectileTest, HitsACharacterOnceEvenIfItPassesThroughHeadAndBody) {
    DummyTarget &body = AddDummy("Body", {4, 0}), &head = AddDummy("Head", {6, 0});
    SetField(*head.Get<Hitbox>(), "owner", Ref<Component>(&body));
    Shoot({1, 0}, 5);
    World.RunFor(1);
    EXPECT_EQ(body.HitCount, 1);
}

TEST_F(ProjectileTest, AWallStopsAProjectileAndAPlateReflectsIt) {
    DummyTarget &behind = AddDummy("Behind", {9, 0}), &above = AddDummy("Above", {6.5f, 6.5f});
    AddWall("Wall", {7, 0}, {1, 2});
    Shoot({1, 0}, 100);
    World.RunFor(1);
    EXPECT_EQ(behind.HitCount, 0);

    AddPlate("Plate", {3.5f, -3.5f}, {8, 1});
    ProjectileController& projectile = Shoot({1, -1}, 100);  // hits the top of the plate at (3, -3) and is reflected upwards
    World.RunFor(0.2);
    EXPECT_GT(projectile.GetTransform().Forward().y, 0.7f);
    EXPECT_NEAR(projectile.GetTransform().Position().x - projectile.GetTransform().Position().y, 6, 1e-3f);
    EXPECT_EQ(above.HitCount, 0);
}

TEST_F(ProjectileTest, ParticlesOfAWallHitFlyBackwards) {
    AddWall("Wall", {7, 0}, {1, 2});
    Shoot();
    World.RunFor(0.2);
    std::vector<ParticleSystem*> particleSystems;
    Scenes::FindObject("WallHit(Clone)")->GetAllInTree(particleSystems);
    int movingCount = 0;
    for (const ParticleSystem* particleSystem : particleSystems)
        for (const Particle& particle : particleSystem->Particles())
            if (particle.Velocity != Vec3(0)) {
                EXPECT_LT(particle.Velocity.x, 0);
                ++movingCount;
            }
    EXPECT_GT(movingCount, 0);
}

TEST_F(ProjectileTest, StopsWhileTimeIsStoppedAndAllocatesNothing) {
    ProjectileController& projectile = Shoot();
    World.RunFrame();
    World.RunFrame();
    const float x = projectile.GetTransform().Position().x;
    EXPECT_NEAR(x, 2 * 50 / 60.f, 1e-3f);
    Time::SetScale(0);
    World.RunFrame();
    World.RunFrame();
    EXPECT_EQ(projectile.GetTransform().Position().x, x);
    Time::SetScale(1);
    World.RunFrame();
    const Allocations allocations;
    World.RunFrame();
    EXPECT_EQ(allocations.Count(), 0);
    EXPECT_GT(projectile.GetTransform().Position().x, x);
}

// Enemies fire projectiles that ignore collisions. After the flight, the trail fades before the projectile returns to its pool. If the
// projectile returns earlier, its trail must be complete at the next shot.
TEST_F(ProjectileTest, ATrailFadesBeforeItsProjectileReturnsToThePool) {
    DummyTarget& passedTarget = AddDummy("Passed", {4, 0});
    ProjectileController& projectile = Pool->SpawnProjectile(Vec3(0), Math::LookRotation({1, 0, 0}));
    auto& trail = *projectile.GetTransform().Child(1).GetSceneObject().Get<TrailRenderer>();
    int arrivalCount = 0;
    projectile.StartRoutine(projectile.FlightRoutine(
        10, 50, true, [&] { ++arrivalCount; }, -1));
    World.RunFor(0.22);
    EXPECT_EQ(passedTarget.HitCount, 0);
    EXPECT_EQ(arrivalCount, 1);
    EXPECT_TRUE(projectile.GetSceneObject().IsActive());
    EXPECT_LT(trail.Time(), 0.12f);

    Pools->DespawnAll();
    EXPECT_FALSE(projectile.GetSceneObject().IsActive());
    EXPECT_EQ(&Shoot(), &projectile);
    EXPECT_FLOAT_EQ(trail.Time(), 0.12f);
    EXPECT_EQ(trail.GetTransform().LocalPosition(), Vec3(0));
}

TEST_F(ProjectileTest, ThePoolGrowsAndAllProjectilesReturnToIt) {
    EXPECT_EQ(&Pools->GetPoolByTemplate(Content::Load<ProjectileController>("Weapons/PistolBullet")), Pool);
    for (int i = 0; i < 40; ++i) Shoot();
    World.RunFor(1);
    for (const Transform& projectile : Pools->GetTransform().Child(0).Children()) EXPECT_FALSE(projectile.GetSceneObject().IsActive());
}
