#include <algorithm>

#include "engine/audio/AudioManager.h"
#include "engine/core/Time.h"
#include "engine/motion/Animator.h"
#include "engine/motion/TransformTweens.h"
#include "engine/physics/RigidBody.h"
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
        KelmarGame::EventAggregator().Register<Events::EventEnemyKilled>([this](const Events::EventEnemyKilled&) { ++Kills; });
        Orvik::Utils::RandomHelper::SetGlobalRng(std::make_shared<Orvik::Utils::SystemRandom>(1));
    }
    EnemyCharacterController& PutEnemy(Vec3 position) {
        auto& enemy = Put<EnemyCharacterController>("Characters/Enemy", position);
        enemy.WakeUp();
        return enemy;
    }
    int Kills = 0;
};

}  // namespace

TEST_F(CharactersTest, OneHitKillsWhoIsAwakeAndHeFalls) {
    AddTarget("Floor", {5, -0.5f}, {40, 1}, "Ground");
    for (const float height : {0.9f, 1.65f}) {  // body and head
        auto& enemy = Put<EnemyCharacterController>("Characters/Enemy", {5, 0, 0});
        Shoot({5, height, 0});
        EXPECT_TRUE(enemy.IsAlive());
        EXPECT_FALSE(enemy.IsMarkedForDeath());
        enemy.WakeUp();
        Shoot({5, height, 0});
        EXPECT_FALSE(enemy.IsAlive());
        EXPECT_TRUE(enemy.IsMarkedForDeath());
        World.RunFor(2);
        const Transform& body = enemy.GetTransform().Child(0);
        EXPECT_LT(body.Up().y, 0.5f) << "he lies";
        EXPECT_NEAR(body.Position().y, 0.2f, 0.3f);
        DestroyNow(Ref<Object>(&enemy.GetSceneObject()));
    }
    EXPECT_EQ(Kills, 2);
}

// He counts as beaten from the moment of the shot.
TEST_F(CharactersTest, WhoIsClaimedFallsThoughHeMovesByAHair) {
    const auto falls = [&](float x, float height, Vec3 velocity) {
        auto& enemy = PutEnemy({x, 0, 0});
        Tweens::Move(enemy.GetTransform(), Vec3(x, 0, 0) + velocity, 1);
        Shoot({5, height, 0});
        const bool isDown = !enemy.IsAlive();
        DestroyNow(Ref<Object>(&enemy.GetSceneObject()));
        return isDown;
    };
    EXPECT_TRUE(falls(5, 0.02f, {0, 1.5f, 0})) << "out of its way";
    for (float x = 5; x < 5.85f; x += 0.05f) EXPECT_TRUE(falls(x, 0.9f, {-3, 0, 0})) << "into it, between two of its steps";
    EXPECT_FALSE(falls(5, -0.1f, Vec3(0))) << "nobody has claimed him";
}

TEST_F(CharactersTest, AShieldHoldsUntilItsOwnerIsMarked) {
    auto& enemy = Put<EnemyCharacterController>("Characters/ShieldedEnemy", {5, 0, 0});
    enemy.GetTransform().SetLocalScale({-1, 1, 1});
    enemy.WakeUp();
    Shoot({3.5f, 0.9f, 0});
    EXPECT_TRUE(enemy.IsAlive());
    enemy.MarkForDeath();
    Shoot({3.5f, 0.9f, 0});
    EXPECT_FALSE(enemy.IsAlive());
    EXPECT_TRUE(Scenes::FindObject("Plate")) << "it falls, too";
}

TEST_F(CharactersTest, ABossFallsWhereHeStoodHoweverTheBlastsShakeHim) {
    AddTarget("Floor", {0, -0.5f}, {200, 1}, "Ground");
    std::vector<const Transform*> bosses;
    for (float x = -40; x < 40; x += 10) {
        auto& boss = Put<BossCharacterController>("Characters/Boss", {x, 0, 0});
        boss.WakeUp();
        boss.OnExplosionHit();
        bosses.push_back(&boss.GetTransform());
    }
    World.RunFor(5);
    for (float x = -40; const Transform* boss : bosses) {
        EXPECT_NEAR(glm::length(boss->Child(0).Position() - Vec3(x, 0, 0)), 0.3f, 0.02f);  // he lies on his side
        x += 10;
    }
}

TEST_F(CharactersTest, ABossFlinchesUntilHisHitPointsAreUsedUp) {
    auto& boss = Put<BossCharacterController>("Characters/Boss", {5, 0, 0});
    int changes = 0, died = 0, finished = 0;
    boss.SignalHPChanged.AddListener([&] { ++changes; });
    Manager->SignalBossDied.RemoveAllListeners();
    Manager->SignalBossFinished.RemoveAllListeners();
    Manager->SignalBossDied.AddListener([&](BossCharacterController&) { ++died; });
    Manager->SignalBossFinished.AddListener([&](BossCharacterController&) { ++finished; });
    boss.WakeUp();
    for (int hits = 1; hits < 5; ++hits) {
        Shoot({5, 1, 0});
        EXPECT_EQ(boss.CurrentHP(), 50 - 10 * hits);
    }
    EXPECT_TRUE(boss.IsAlive());
    Shoot({5, 1, 0});
    EXPECT_FALSE(boss.IsAlive());
    EXPECT_EQ(changes, 5);
    EXPECT_EQ(Kills, 1);
    EXPECT_EQ(died, 1);
    EXPECT_EQ(finished, 0);
    World.RunFor(5.5);
    EXPECT_EQ(finished, 1);

    Put<BossCharacterController>("Characters/Boss", {9, 0, 0}).OnExplosionHit();
    EXPECT_EQ(died, 2) << "whatever killed him";
    EXPECT_EQ(Kills, 2);
}

TEST_F(CharactersTest, AHostageMustNotBeHitUntilSheIsSaved) {
    int down = 0;
    Manager->SignalHostageDown.RemoveAllListeners();
    Manager->SignalHostageDown.AddListener([&](HostageCharacterController&) { ++down; });
    auto& saved = Put<HostageCharacterController>("Characters/Hostage", {5, 0, 0});
    saved.WakeUp();
    saved.SaveHostage();
    Shoot({5, 1, 0});
    saved.OnExplosionHit();
    EXPECT_TRUE(saved.IsAlive());
    auto& hostage = Put<HostageCharacterController>("Characters/Hostage", {7, 0, 0});
    hostage.WakeUp();
    Shoot({5, 1, 0});
    EXPECT_TRUE(saved.IsAlive());
    EXPECT_FALSE(hostage.IsAlive());
    EXPECT_EQ(down, 1);
}

TEST_F(CharactersTest, NoHostageIsSavedByAHeroWhoIsBeingShot) {
    auto& hostage = Put<HostageCharacterController>("Characters/Hostage", {5, 0, 0});
    auto& end = SceneObject::Make("End").Add<Level::Waypoint>();
    SetField(end.AimingSequence(), "linkedEnemies", std::vector<Ref<BaseNonPlayerCharacterController>>{&hostage});
    Gameplay::GameState::SetState(Gameplay::GameState::Failed());
    end.OnExitSegment();
    EXPECT_FALSE(hostage.IsSaved());
    Gameplay::GameState::SetState(Gameplay::GameState::Playing());
    end.OnExitSegment();
    EXPECT_TRUE(hostage.IsSaved());
}

TEST_F(CharactersTest, WhoFallsOnAHostageSlidesOffHer) {
    Put<HostageCharacterController>("Characters/Hostage", {5, 0, 0});
    std::vector<RigidBody*> bodies;
    PutEnemy({5.1f, 2.5f, 0}).GetSceneObject().GetAllInTree(bodies);
    const auto body = std::ranges::find(bodies, "Body", [](const RigidBody* each) { return each->Name(); });
    ASSERT_NE(body, bodies.end());
    (*body)->SetKinematic(false);  // without the push of a death
    (*body)->SetUseGravity(true);
    const auto middle = [&] { return (*body)->GetTransform().Position() + (*body)->GetTransform().Up(); };
    ASSERT_TRUE(World.RunUntil([&] { return middle().y < 1; }));
    EXPECT_GT(std::abs(middle().x - 5), 0.3f);
}

// What it carries flies to the hero, once.
TEST_F(CharactersTest, ADroneLosesItsMoney) {
    auto& drone = Put<BonusDrone>("Characters/BonusDrone", {6, 3, 0});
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

// The barrel stops the shot. Its neighbours are dealt with at once, and die when it bursts; time that stands still holds it.
TEST_F(CharactersTest, AnExplosionTakesItsNeighbours) {
    auto& barrel = Put<ExplosivePropController>("Props/Barrel", {5, 0, 0});
    EnemyCharacterController &near = PutEnemy({6, 0, 0}), &far = PutEnemy({9, 0, 0});
    int exploded = 0;
    KelmarGame::EventAggregator().Register<EventPropExploded>([&](const EventPropExploded&) { ++exploded; });
    std::vector<Ref<EnemyCharacterController>> reached;
    barrel.GetTargetEnemies(reached);
    EXPECT_FALSE(reached.empty());
    EXPECT_TRUE(std::ranges::all_of(reached, [&](const Ref<EnemyCharacterController>& each) { return each.Get() == &near; }));

    Items::Weapons::Runtime::ProjectileHitInfo hit;
    bool decrement = false, stop = false;
    barrel.OnProjectileHit(hit, decrement, stop);
    EXPECT_TRUE(decrement && stop);
    barrel.OnProjectileHit(hit, decrement, stop);
    EXPECT_TRUE(!decrement && stop);
    EXPECT_EQ(exploded, 1);
    EXPECT_TRUE(near.IsMarkedForDeath() && near.IsAlive());
    Time::SetScale(0);
    World.RunFor(0.3);
    EXPECT_TRUE(near.IsAlive());
    Time::SetScale(0.1f);
    const Ref<Object> object = &barrel.GetSceneObject();
    World.RunFor(0.2);
    EXPECT_FALSE(object);
    EXPECT_FALSE(near.IsAlive());
    EXPECT_TRUE(far.IsAlive() && !far.IsMarkedForDeath());
    EXPECT_EQ(Kills, 1);
}

TEST_F(CharactersTest, ACrateFallsOnWhoStandsBelow) {
    AddTarget("Floor", {5, -0.5f}, {40, 1}, "Ground");
    auto& crate = Put<DroppablePropController>("Props/Crate", {5, 5, 0});
    EnemyCharacterController& enemy = PutEnemy({5, 0, 0});
    auto& behind = AddDummy("Behind", {8, 5});
    Shoot({5, 5, 0}, 2);
    EXPECT_TRUE(crate.IsUsed() && enemy.IsMarkedForDeath());
    EXPECT_EQ(behind.Hits, 1);
    World.RunFor(1);
    EXPECT_FALSE(enemy.IsAlive());
    EXPECT_EQ(Kills, 0);
}

// The death cam: he aims where the hero will be, and the hero dies when the shot arrives.
TEST_F(CharactersTest, WhoIsMissedShootsTheHero) {
    Instantiate(Content::Load<SceneObject>("Audio/AudioManager"));
    EnemyCharacterController& enemy = PutEnemy({5, 0, 0});
    World.RunFor(0.5);
    int interrupted = 0, deathCams = 0;
    KelmarGame::EventAggregator().Register<Events::EventDeathCamStart>([&](const Events::EventDeathCamStart&) { ++deathCams; });
    const auto predict = [](float) { return Level::EvaluatedFrame{.WorldPosition = {1, 0, 0}, .DirectionSign = 1}; };
    const RoutineHandle shot = enemy.StartRoutine(enemy.ShootPlayer(predict, [&] { ++interrupted; }));
    EXPECT_EQ(deathCams, 1);
    World.RunFor(0.1);
    EXPECT_LT(Scenes::FindObject("Muzzle")->GetTransform().Forward().y, 0.1f) << "over his head";
    EXPECT_TRUE(Hero->IsAlive());
    EXPECT_TRUE(AudioManager::IsPlaying("shot"));
    EXPECT_TRUE(World.RunUntil([&] { return !shot.IsRunning(); }));
    EXPECT_FALSE(Hero->IsAlive());
    EXPECT_EQ(interrupted, 1);
}

TEST_F(CharactersTest, WhoHoldsAShieldTakesAWeaponToShootTheHero) {
    auto& enemy = Put<EnemyCharacterController>("Characters/ShieldedEnemy", {5, 0, 0});
    const auto hasWeapon = [] {
        return std::ranges::any_of(std::array{"Rifle", "Revolver", "Crossbow", "LaserGun"},
                                   [](auto name) { return Scenes::FindObject(name); });
    };
    EXPECT_FALSE(hasWeapon());
    enemy.StartRoutine(enemy.ShootPlayer([](float) { return Level::EvaluatedFrame{}; }, {}));
    EXPECT_TRUE(hasWeapon());
}

// The level would be lost without an end.
TEST_F(CharactersTest, WhoCannotAimShootsTheHeroToo) {
    EnemyCharacterController& enemy = PutEnemy({5, 0, 0});
    SetField(*enemy.Get<EnemyAimController>(), "_myAnimator", Ref<Animator>());
    const auto predict = [](float) { return Level::EvaluatedFrame{.WorldPosition = {1, 0, 0}, .DirectionSign = 1}; };
    const RoutineHandle shot = enemy.StartRoutine(enemy.ShootPlayer(predict, {}));
    EXPECT_TRUE(World.RunUntil([&] { return !shot.IsRunning(); }));
    EXPECT_FALSE(Hero->IsAlive());
}

// Restarted levels bring back who was killed before, asleep.
TEST_F(CharactersTest, WhoDiesUnseenDropsNothing) {
    EnemyCharacterController& enemy = PutEnemy({5, 0, 0});
    enemy.GetSceneObject().SetActive(false);
    enemy.Die();
    std::vector<RigidBody*> bodies;
    Scenes::FindAll(bodies);
    EXPECT_TRUE(std::ranges::all_of(bodies, &RigidBody::IsKinematic));
}

TEST_F(CharactersTest, OneShotThroughHeadAndBodyIsSeenOnce) {
    auto& boss = Put<BossCharacterController>("Characters/Boss", {5, 0, 0});
    boss.WakeUp();
    const auto bubbles = [] {
        std::vector<Transform*> all;
        Scenes::FindAll(all);
        return std::ranges::count_if(all, [](const Transform* each) { return each->Name() == "HitBubble(Clone)"; });
    };
    Items::Weapons::Runtime::ProjectileHitInfo hit;
    hit.OriginWeapon = Pistol;
    bool decrementPierce = false, forceStopProjectile = false;
    for (const auto& [shot, expected] : {std::pair(7, 1), std::pair(7, 1), std::pair(8, 2)}) {
        hit.ShotId = shot;
        boss.OnProjectileHit(hit, decrementPierce, forceStopProjectile);
        EXPECT_EQ(bubbles(), expected);
    }
}
