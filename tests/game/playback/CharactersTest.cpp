#include <algorithm>

#include "engine/audio/AudioManager.h"
#include "engine/content/Content.h"
#include "engine/core/Time.h"
#include "engine/motion/AnimatedProperty.h"
#include "engine/motion/Animator.h"
#include "engine/motion/TransformTweens.h"
#include "engine/physics/RigidBody.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/Scene.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/data/RandomHelper.h"
#include "game/flow/events/GameplayEvents.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/flow/states/GameState.h"
#include "game/items/kinds/WeaponDefinition.h"
#include "game/playback/aim/ProjectileSurfaces.h"
#include "game/playback/characters/BonusDrone.h"
#include "game/playback/characters/BossCharacterController.h"
#include "game/playback/characters/EnemyAimController.h"
#include "game/playback/characters/EnemySkinDefinition.h"
#include "game/playback/characters/HostageCharacterController.h"
#include "game/playback/hero/HeroCharacterController.h"
#include "game/playback/props/IndirectKillProps.h"
#include "game/playback/waypoints/EvaluatedFrame.h"
#include "game/playback/waypoints/Waypoint.h"
#include "tests/game/playback/Fight.h"
#include "tests/game/playback/Targets.h"
#include "tests/support/AuthoredField.h"

using namespace Engine;
using namespace Kelmar;
using namespace Kelmar::Entities::Props;

namespace {

struct CharactersTest : Fight {
    CharactersTest() {
        KelmarGame::EventAggregator().Register<Events::EventEnemyKilled>([this](const Events::EventEnemyKilled&) { ++KillCount; });
        Orvik::Utils::RandomHelper::SetGlobalRng(std::make_shared<Orvik::Utils::SystemRandom>(1));
    }
    EnemyCharacterController& SpawnAwakeEnemy(Vec3 position) {
        auto& enemy = Spawn<EnemyCharacterController>("Characters/Enemy", position);
        enemy.WakeUp();
        return enemy;
    }
    int KillCount = 0;
};

}  // namespace

TEST_F(CharactersTest, TheJesterStandsOnOneLegUnlessHeHangs) {
    const auto isRightFootRaised = [this](const char* character) {
        auto& enemy = *Instantiate(Content::Load<EnemyCharacterController>(character), {5, 0, 0}, Quat(1, 0, 0, 0));
        enemy.ApplySkin(*Content::Load<EnemySkinDefinition>("Enemies/Carnival/Jester"));
        World.RunFrame();
        const auto footHeight = [&enemy](const char* name) { return FindDescendant(enemy.GetTransform(), name)->Position().y; };
        return footHeight("FootR") > footHeight("FootL") + 0.2f;
    };
    EXPECT_TRUE(isRightFootRaised("Characters/Enemy"));
    EXPECT_FALSE(isRightFootRaised("Characters/HangingEnemy"));
}

TEST_F(CharactersTest, OneHitKillsAnEnemyOnlyIfHeIsAwake) {
    AddTarget("Floor", {5, -0.5f}, {40, 1}, "Ground");
    for (const float height : {0.9f, 1.65f}) {  // body and head
        auto& enemy = Spawn<EnemyCharacterController>("Characters/Enemy", {5, 0, 0});
        Shoot({5, height, 0});
        EXPECT_TRUE(enemy.IsAlive());
        EXPECT_FALSE(enemy.IsMarkedForDeath());
        enemy.WakeUp();
        Shoot({5, height, 0});
        EXPECT_FALSE(enemy.IsAlive());
        EXPECT_TRUE(enemy.IsMarkedForDeath());
        World.RunFor(2);
        const Transform& body = enemy.GetTransform().Child(0);
        EXPECT_LT(body.Up().y, 0.5f) << "the dead body lies on the ground";
        EXPECT_NEAR(body.Position().y, 0.2f, 0.3f);
        DestroyNow(Ref<Object>(&enemy.GetSceneObject()));
    }
    EXPECT_EQ(KillCount, 2);
}

// An enemy who is marked for death counts as beaten, so he must not escape the projectile by moving.
TEST_F(CharactersTest, AMarkedEnemyIsHitEvenIfHeMovesSlightly) {
    const auto isKilled = [&](float x, float height, Vec3 velocity) {
        auto& enemy = SpawnAwakeEnemy({x, 0, 0});
        Tweens::Move(enemy.GetTransform(), Vec3(x, 0, 0) + velocity, 1);
        Shoot({5, height, 0});
        const bool isDead = !enemy.IsAlive();
        DestroyNow(Ref<Object>(&enemy.GetSceneObject()));
        return isDead;
    };
    EXPECT_TRUE(isKilled(5, 0.02f, {0, 1.5f, 0})) << "the enemy moves out of the projectile's path";
    for (float x = 5; x < 5.85f; x += 0.05f)
        EXPECT_TRUE(isKilled(x, 0.9f, {-3, 0, 0})) << "the enemy passes the projectile between two frames";
    EXPECT_FALSE(isKilled(5, -0.1f, Vec3(0))) << "the shot misses and does not mark the enemy";
}

TEST_F(CharactersTest, AShieldStopsShotsUntilItsOwnerIsMarkedForDeath) {
    auto& enemy = Spawn<EnemyCharacterController>("Characters/ShieldedEnemy", {5, 0, 0});
    enemy.GetTransform().SetLocalScale({-1, 1, 1});
    enemy.WakeUp();
    Shoot({3.5f, 0.9f, 0});
    EXPECT_TRUE(enemy.IsAlive());
    enemy.MarkForDeath();
    Shoot({3.5f, 0.9f, 0});
    EXPECT_FALSE(enemy.IsAlive());
    EXPECT_TRUE(Scenes::FindObject("Plate")) << "the shield falls, too";
}

TEST_F(CharactersTest, TheExplosionsOfADyingBossDoNotMoveHim) {
    AddTarget("Floor", {0, -0.5f}, {200, 1}, "Ground");
    std::vector<const Transform*> bosses;
    for (float x = -40; x < 40; x += 10) {
        auto& boss = Spawn<BossCharacterController>("Characters/Boss", {x, 0, 0});
        boss.WakeUp();
        boss.OnExplosionHit();
        bosses.push_back(&boss.GetTransform());
    }
    World.RunFor(5);
    for (float x = -40; const Transform* boss : bosses) {
        EXPECT_NEAR(glm::length(boss->Child(0).Position() - Vec3(x, 0, 0)), 0.3f, 0.02f);  // the center of a body that lies on its side
        x += 10;
    }
}

TEST_F(CharactersTest, ABossDiesWhenHisHitPointsAreUsedUp) {
    auto& boss = Spawn<BossCharacterController>("Characters/Boss", {5, 0, 0});
    int healthChangeCount = 0, diedCount = 0, finishedCount = 0;
    boss.SignalHPChanged.AddListener([&] { ++healthChangeCount; });
    Manager->SignalBossDied.RemoveAllListeners();
    Manager->SignalBossFinished.RemoveAllListeners();
    Manager->SignalBossDied.AddListener([&](BossCharacterController&) { ++diedCount; });
    Manager->SignalBossFinished.AddListener([&](BossCharacterController&) { ++finishedCount; });
    boss.WakeUp();
    for (int hits = 1; hits < 5; ++hits) {
        Shoot({5, 1, 0});
        EXPECT_EQ(boss.CurrentHP(), 50 - 10 * hits);
    }
    EXPECT_TRUE(boss.IsAlive());
    Shoot({5, 1, 0});
    EXPECT_FALSE(boss.IsAlive());
    EXPECT_EQ(healthChangeCount, 5);
    EXPECT_EQ(KillCount, 1);
    EXPECT_EQ(diedCount, 1);
    EXPECT_EQ(finishedCount, 0);
    World.RunFor(5.5);
    EXPECT_EQ(finishedCount, 1);

    Spawn<BossCharacterController>("Characters/Boss", {9, 0, 0}).OnExplosionHit();
    EXPECT_EQ(diedCount, 2) << "an explosion kills a boss immediately";
    EXPECT_EQ(KillCount, 2);
}

TEST_F(CharactersTest, ASavedHostageSurvivesShotsButNotExplosions) {
    int hostageDownCount = 0;
    Manager->SignalHostageDown.RemoveAllListeners();
    Manager->SignalHostageDown.AddListener([&](HostageCharacterController&) { ++hostageDownCount; });
    auto& savedHostage = Spawn<HostageCharacterController>("Characters/Hostage", {5, 0, 0});
    savedHostage.WakeUp();
    savedHostage.SaveHostage();
    Shoot({5, 1, 0});
    EXPECT_TRUE(savedHostage.IsAlive());
    auto& hostage = Spawn<HostageCharacterController>("Characters/Hostage", {7, 0, 0});
    hostage.WakeUp();
    Shoot({5, 1, 0});
    EXPECT_TRUE(savedHostage.IsAlive());
    EXPECT_FALSE(hostage.IsAlive());
    EXPECT_EQ(hostageDownCount, 1);
    savedHostage.OnExplosionHit();
    EXPECT_FALSE(savedHostage.IsAlive());
    EXPECT_EQ(hostageDownCount, 2);
}

TEST_F(CharactersTest, NoHostageIsSavedAfterTheLevelHasFailed) {
    auto& hostage = Spawn<HostageCharacterController>("Characters/Hostage", {5, 0, 0});
    auto& end = SceneObject::Make("End").Add<Level::Waypoint>();
    SetField(end.AimingSequence(), "linkedEnemies", std::vector<Ref<BaseNonPlayerCharacterController>>{&hostage});
    Gameplay::GameState::SetState(Gameplay::GameState::Failed());
    end.OnExitSegment();
    EXPECT_FALSE(hostage.IsSaved());
    Gameplay::GameState::SetState(Gameplay::GameState::Playing());
    end.OnExitSegment();
    EXPECT_TRUE(hostage.IsSaved());
}

TEST_F(CharactersTest, ADeadEnemyDoesNotStayOnTopOfAHostage) {
    Spawn<HostageCharacterController>("Characters/Hostage", {5, 0, 0});
    std::vector<RigidBody*> bodies;
    SpawnAwakeEnemy({5.1f, 2.5f, 0}).GetSceneObject().GetAllInTree(bodies);
    const auto body = std::ranges::find(bodies, "Body", [](const RigidBody* rigidBody) { return rigidBody->Name(); });
    ASSERT_NE(body, bodies.end());
    (*body)->SetKinematic(false);  // lets the body fall without the impulse of a shot
    (*body)->SetUseGravity(true);
    const auto bodyCenter = [&] { return (*body)->GetTransform().Position() + (*body)->GetTransform().Up(); };
    ASSERT_TRUE(World.RunUntil([&] { return bodyCenter().y < 1; }));
    EXPECT_GT(std::abs(bodyCenter().x - 5), 0.3f);
}

TEST_F(CharactersTest, TheMoneyOfADroneFliesToTheHeroOnce) {
    auto& drone = Spawn<BonusDrone>("Characters/BonusDrone", {6, 3, 0});
    Shoot({6, 3, 0});
    EXPECT_TRUE(drone.IsAlive());
    EXPECT_FALSE(Scenes::FindObject("BonusReward(Clone)"));
    drone.WakeUp();
    Shoot({6, 3, 0});
    EXPECT_FALSE(drone.IsAlive());
    const Ref<SceneObject> money = Scenes::FindObject("BonusReward(Clone)");
    ASSERT_TRUE(money);
    EXPECT_TRUE(World.RunUntil([&] { return !money->IsActive(); }));
    EXPECT_NEAR(glm::distance(money->GetTransform().Position(), Hero->PitchRollRotationTransform()->Position()), 0, 1e-3f);
    Shoot({6, 3, 0});
    EXPECT_FALSE(money->IsActive());
}

// A barrel that is hit marks nearby enemies for death immediately. They die when it explodes, a moment of game time later.
TEST_F(CharactersTest, AnExplosionKillsNearbyEnemies) {
    auto& barrel = Spawn<ExplosivePropController>("Props/Barrel", {5, 0, 0});
    EnemyCharacterController &near = SpawnAwakeEnemy({6, 0, 0}), &far = SpawnAwakeEnemy({9, 0, 0});
    int explosionCount = 0;
    KelmarGame::EventAggregator().Register<EventPropExploded>([&](const EventPropExploded&) { ++explosionCount; });
    std::vector<Ref<EnemyCharacterController>> targets;
    barrel.GetTargetEnemies(targets);
    EXPECT_FALSE(targets.empty());
    for (const Ref<EnemyCharacterController>& target : targets) EXPECT_EQ(target.Get(), &near);

    Items::Weapons::Runtime::ProjectileHitInfo hit;
    bool usesPierce = false, stopsProjectile = false;
    barrel.OnProjectileHit(hit, usesPierce, stopsProjectile);
    EXPECT_TRUE(usesPierce);
    EXPECT_TRUE(stopsProjectile);
    barrel.OnProjectileHit(hit, usesPierce, stopsProjectile);
    EXPECT_FALSE(usesPierce);
    EXPECT_TRUE(stopsProjectile);
    EXPECT_EQ(explosionCount, 1);
    EXPECT_TRUE(near.IsMarkedForDeath() && near.IsAlive());
    Time::SetScale(0);
    World.RunFor(0.3);
    EXPECT_TRUE(near.IsAlive());
    Time::SetScale(0.1f);
    const Ref<Object> barrelObject = &barrel.GetSceneObject();
    World.RunFor(0.2);
    EXPECT_FALSE(barrelObject);
    EXPECT_FALSE(near.IsAlive());
    EXPECT_TRUE(far.IsAlive() && !far.IsMarkedForDeath());
    EXPECT_EQ(KillCount, 1);
}

TEST_F(CharactersTest, ACrateKillsTheEnemyBelow) {
    AddTarget("Floor", {5, -0.5f}, {40, 1}, "Ground");
    auto& crate = Spawn<DroppablePropController>("Props/Crate", {5, 5, 0});
    EnemyCharacterController& enemy = SpawnAwakeEnemy({5, 0, 0});
    auto& behind = AddDummy("Behind", {8, 5});
    Shoot({5, 5, 0}, 2);
    EXPECT_TRUE(crate.IsUsed() && enemy.IsMarkedForDeath());
    EXPECT_EQ(behind.HitCount, 1);
    World.RunFor(1);
    EXPECT_FALSE(enemy.IsAlive());
    EXPECT_EQ(KillCount, 0);
}

// The enemy aims at the position where the hero will be. The hero dies when the shot arrives.
TEST_F(CharactersTest, AnEnemyShootsTheHero) {
    Instantiate(Content::Load<SceneObject>("Audio/AudioManager"));
    EnemyCharacterController& enemy = SpawnAwakeEnemy({5, 0, 0});
    World.RunFor(0.5);
    int interruptedCount = 0, deathCamCount = 0;
    KelmarGame::EventAggregator().Register<Events::EventDeathCamStart>([&](const Events::EventDeathCamStart&) { ++deathCamCount; });
    const auto predict = [](float) { return Level::EvaluatedFrame{.WorldPosition = {1, 0, 0}, .DirectionSign = 1}; };
    const RoutineHandle shot = enemy.StartRoutine(enemy.ShootPlayer(predict, [&] { ++interruptedCount; }));
    EXPECT_EQ(deathCamCount, 1);
    World.RunFor(0.1);
    EXPECT_EQ(enemy.Get<EnemyAimController>()->CurrentTargetPoint(), Vec3(1, 1, 0)) << "the enemy aims at the hero's chest";
    EXPECT_LT(Scenes::FindObject("Muzzle")->GetTransform().Forward().y, 0.1f) << "the weapon points above the hero";
    EXPECT_TRUE(Hero->IsAlive());
    EXPECT_TRUE(AudioManager::IsPlaying("shot"));
    EXPECT_TRUE(World.RunUntil([&] { return !shot.IsRunning(); }));
    EXPECT_FALSE(Hero->IsAlive());
    EXPECT_EQ(interruptedCount, 1);
}

TEST_F(CharactersTest, AShieldedEnemyDrawsAWeaponToShootTheHero) {
    auto& enemy = Spawn<EnemyCharacterController>("Characters/ShieldedEnemy", {5, 0, 0});
    const auto hasWeapon = [] {
        return std::ranges::any_of(std::array{"Rifle", "Revolver", "Crossbow", "LaserGun"},
                                   [](auto name) { return Scenes::FindObject(name); });
    };
    EXPECT_FALSE(hasWeapon());
    enemy.StartRoutine(enemy.ShootPlayer([](float) { return Level::EvaluatedFrame{}; }, {}));
    EXPECT_TRUE(hasWeapon());
}

TEST_F(CharactersTest, AnEnemyWithoutAnAnimatorStillShootsTheHero) {
    EnemyCharacterController& enemy = SpawnAwakeEnemy({5, 0, 0});
    SetField(*enemy.Get<EnemyAimController>(), "_myAnimator", Ref<Animator>());
    const auto predict = [](float) { return Level::EvaluatedFrame{.WorldPosition = {1, 0, 0}, .DirectionSign = 1}; };
    const RoutineHandle shot = enemy.StartRoutine(enemy.ShootPlayer(predict, {}));
    EXPECT_TRUE(World.RunUntil([&] { return !shot.IsRunning(); }));
    EXPECT_FALSE(Hero->IsAlive());
}

// After a restart from a checkpoint, the enemies before the checkpoint are killed again while they are inactive.
TEST_F(CharactersTest, AnInactiveEnemyDropsNothingWhenHeDies) {
    EnemyCharacterController& enemy = SpawnAwakeEnemy({5, 0, 0});
    enemy.GetSceneObject().SetActive(false);
    enemy.Die();
    std::vector<RigidBody*> bodies;
    Scenes::FindAll(bodies);
    EXPECT_TRUE(std::ranges::all_of(bodies, &RigidBody::IsKinematic));
}

TEST_F(CharactersTest, AShotThroughHeadAndBodyShowsOneHitBubble) {
    auto& boss = Spawn<BossCharacterController>("Characters/Boss", {5, 0, 0});
    boss.WakeUp();
    const auto countHitBubbles = [] {
        std::vector<Transform*> transforms;
        Scenes::FindAll(transforms);
        return std::ranges::count_if(transforms, [](const Transform* transform) { return transform->Name() == "HitBubble(Clone)"; });
    };
    Items::Weapons::Runtime::ProjectileHitInfo hit;
    hit.OriginWeapon = Pistol;
    bool usesPierce = false, stopsProjectile = false;
    for (const auto& [shotId, expectedCount] : {std::pair(7, 1), std::pair(7, 1), std::pair(8, 2)}) {
        hit.ShotId = shotId;
        boss.OnProjectileHit(hit, usesPierce, stopsProjectile);
        EXPECT_EQ(countHitBubbles(), expectedCount);
    }
}
