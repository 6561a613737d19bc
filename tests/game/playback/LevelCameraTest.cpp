#include "engine/core/Time.h"
#include "engine/render/Camera.h"
#include "engine/render/CameraRig.h"
#include "framework/core/game/KelmarGame.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/flow/states/GameState.h"
#include "game/playback/camera/LastHitAccent.h"
#include "game/playback/camera/LevelCameraController.h"
#include "game/playback/characters/BossCharacterController.h"
#include "game/playback/characters/HostageCharacterController.h"
#include "game/playback/waypoints/LevelSegment.h"
#include "game/playback/waypoints/Waypoint.h"
#include "tests/game/playback/Fight.h"
#include "tests/support/AuthoredField.h"

using namespace Engine;
using namespace Kelmar;

namespace {

struct LevelCameraTest : Fight {
    LevelCameraTest() {
        SceneObject& camera = SceneObject::Make("Camera");
        Group = &camera.Add<TargetGroup>();
        Group->Add(&SceneObject::Make("Runner").GetTransform(), 1, 1);
        SetField(camera.Add<LevelCameraController>(), "cameraTargetGroup", Ref<TargetGroup>(Group));
        World.RunFrame();
    }
    void Enter(std::vector<Ref<BaseNonPlayerCharacterController>> linked) {
        auto& end = SceneObject::Make("End").Add<Level::Waypoint>();
        end.SetIsAimingSequenceEnabled(true);
        SetField(end.AimingSequence(), "linkedEnemies", linked);
        Level::LevelSegment segment;
        segment.EndWaypoint = &end;
        KelmarGame::EventAggregator().Trigger(Events::EventLevelSegmentEntered{.Segment = &segment});
    }
    float RightEdge() {
        World.RunFor(0.5);
        TargetGroup::Box box;
        EXPECT_TRUE(Group->TryGetBounds({1, 0, 0, 0}, box));
        return box.Max.x;
    }
    TargetGroup* Group;
};

}  // namespace

TEST_F(LevelCameraTest, FramesWhomTheStretchIsAbout) {
    auto& enemy = Put<EnemyCharacterController>("Characters/Enemy", {8, 0, 0});
    auto& boss = Put<BossCharacterController>("Characters/Boss", {5, 0, 0});
    Enter({&enemy, &boss});
    EXPECT_FLOAT_EQ(RightEdge(), 9);
    KelmarGame::EventAggregator().Trigger(Events::EventEnemyKilled{.Enemy = &enemy});
    KelmarGame::EventAggregator().Trigger(Events::EventEnemyKilled{.Enemy = &boss});
    EXPECT_FLOAT_EQ(RightEdge(), 6);
    Enter({&enemy});
    EXPECT_FLOAT_EQ(RightEdge(), 9);
    Gameplay::GameState::SetState(Gameplay::GameState::Failed());
    Enter({});
    EXPECT_FLOAT_EQ(RightEdge(), 9) << "nothing moves any more";
    Gameplay::GameState::SetState(Gameplay::GameState::Playing());
    Enter({});
    EXPECT_FLOAT_EQ(RightEdge(), 6) << "the boss stays";
}

TEST_F(LevelCameraTest, SlowMotionDelaysNobodysEntry) {
    auto& enemy = Put<EnemyCharacterController>("Characters/Enemy", {8, 0, 0});
    Time::SetScale(0.05f);
    Enter({&enemy});
    EXPECT_FLOAT_EQ(RightEdge(), 9);
    Enter({});
    EXPECT_GT(RightEdge(), 7) << "he leaves as slowly as he falls";
    Time::SetScale(1);
}

TEST_F(LevelCameraTest, WhoeverShootsTheHeroIsSeenHoweverFarAwayHeStands) {
    auto& lens = SceneObject::Make("Lens").Add<Camera>();
    lens.GetSceneObject().Add<CameraRig>();
    lens.SetAspect(9 / 16.f);
    Group->GetSceneObject().Add<VirtualCamera>().SetGroup(Group);
    auto& enemy = Put<EnemyCharacterController>("Characters/Enemy", {12, 0, 0});
    const auto isSeen = [&] { return lens.WorldToViewport(enemy.GetTransform().Position()).x < 0.95f; };
    Enter({&enemy});
    World.RunFor(2);
    EXPECT_FALSE(isSeen());
    KelmarGame::EventAggregator().Trigger(Events::EventLevelFailed());
    World.RunFor(0.5);
    EXPECT_TRUE(isSeen());
    auto& sniper = Put<EnemyCharacterController>("Characters/Enemy", {0, 20, 0});
    Enter({&sniper});
    World.RunFor(1);
    EXPECT_LT(lens.WorldToViewport(sniper.GetTransform().Position()).y, 0.8f) << "nor how high";
}

TEST_F(LevelCameraTest, ANewTryShowsTheHeroWhereHeUsuallyStandsAtOnce) {
    auto& lens = SceneObject::Make("Lens").Add<Camera>();
    lens.GetSceneObject().Add<CameraRig>();
    Group->GetSceneObject().Add<VirtualCamera>().SetGroup(Group);
    auto& enemy = Put<EnemyCharacterController>("Characters/Enemy", {8, 0, 0});
    Enter({&enemy});
    World.RunFor(1);
    EXPECT_LT(lens.WorldToViewport({}).x, 0.3f);
    auto& elsewhere = SceneObject::Make("Elsewhere").Add<VirtualCamera>();
    elsewhere.GetTransform().SetPosition({20, 0, -10});
    elsewhere.SetPriority(50);
    World.RunFor(1);
    elsewhere.SetPriority(-1);
    DestroyNow(Ref<Object>(&enemy.GetSceneObject()));
    Orvik::Core::AGame::RequiredService<Gameplay::GameplayManager>().SignalNewLevelLoaded.Dispatch(
        SceneObject::Make("Start").Add<Level::Waypoint>());
    World.RunFrame();
    EXPECT_NEAR(lens.WorldToViewport({}).x, 0.5f, 0.01f);
}

TEST_F(LevelCameraTest, TheLastOneOfAStretchFallsWithWeightAndABossHasHisOwnEnd) {
    SceneObject& lens = SceneObject::Make("Lens");
    lens.Add<Camera>();
    lens.Add<CameraRig>();
    auto& view = SceneObject::Make("View").Add<VirtualCamera>();
    view.SetGroup(Group);
    SetField(view.GetSceneObject().Add<LastHitAccent>(), "_View", Ref<VirtualCamera>(&view));
    const auto kill = [&](EnemyCharacterController& enemy) {
        enemy.Die();
        KelmarGame::EventAggregator().Trigger(Events::EventEnemyKilled{.Enemy = &enemy});
        World.RunFor(0.1);
    };
    auto& boss = Put<BossCharacterController>("Characters/Boss", {5, 0, 0});
    auto& first = Put<EnemyCharacterController>("Characters/Enemy", {7, 0, 0});
    auto& last = Put<EnemyCharacterController>("Characters/Enemy", {8, 0, 0});
    Enter({&boss});
    kill(boss);
    EXPECT_EQ(Time::Scale(), 1);
    Enter({&first, &last});
    kill(first);
    EXPECT_EQ(Time::Scale(), 1);
    World.RunFor(2);
    const float distance = lens.GetTransform().Position().z;
    kill(last);
    EXPECT_EQ(Time::Scale(), 0);
    EXPECT_GT(lens.GetTransform().Position().z, distance + 0.5f);
    World.RunFor(0.15);
    EXPECT_EQ(Time::Scale(), 1);
}

TEST_F(LevelCameraTest, ABossIsShownWhenHeEntersAndTheHeroAgainBeforeTheEnd) {
    auto& alone = SceneObject::Make("BossView").Add<VirtualCamera>();
    auto& controller = *Group->Get<LevelCameraController>();
    SetField(controller, "_BossView", Ref<VirtualCamera>(&alone));
    SetField(controller, "_BossGroup", Ref<TargetGroup>(&alone.GetSceneObject().Add<TargetGroup>()));
    auto& boss = Put<BossCharacterController>("Characters/Boss", {5, 0, 0});
    World.RunFrame();
    KelmarGame::EventAggregator().Trigger(Events::EventBossFightStarted());
    World.RunFor(1);
    EXPECT_GT(alone.Priority(), 0);
    World.RunFor(1.5);
    EXPECT_LT(alone.Priority(), 0) << "the hero will have to aim";
    KelmarGame::EventAggregator().Trigger(Events::EventBossFightStarted());
    World.RunFor(1);
    Enter({&boss});
    World.RunFrame();
    EXPECT_LT(alone.Priority(), 0) << "in this arena he has to sooner";
    boss.Die();
    World.RunFor(1);
    EXPECT_GT(alone.Priority(), 0);
    World.RunFor(3);
    EXPECT_LT(alone.Priority(), 0) << "he cheers until the window comes";
    EXPECT_GT(RightEdge(), 7) << "the boss lies there from feet to crown";

    auto& hostage = Put<HostageCharacterController>("Characters/Hostage", {5, 0, 0});
    Manager->SignalHostageDown.Dispatch(hostage);
    EXPECT_LT(alone.Priority(), 0) << "nothing is lost any more";
    Gameplay::GameState::SetState(Gameplay::GameState::Failed());
    Manager->SignalHostageDown.Dispatch(hostage);
    EXPECT_GT(alone.Priority(), 0);
}
