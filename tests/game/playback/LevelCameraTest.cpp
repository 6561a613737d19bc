#include "engine/core/Time.h"
#include "engine/render/Camera.h"
#include "engine/render/CameraRig.h"
#include "engine/render/Light.h"
#include "framework/core/game/KelmarGame.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/flow/states/GameState.h"
#include "game/playback/aim/AimLaser.h"
#include "game/playback/camera/AimFocus.h"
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
        Group->Add(&SceneObject::Make("Runner").GetTransform(), 1, 1.3f);
        SetField(camera.Add<LevelCameraController>(), "cameraTargetGroup", Ref<TargetGroup>(Group));
        World.RunFrame();
    }
    void EnterSegmentWith(std::vector<Ref<BaseNonPlayerCharacterController>> characters) {
        auto& end = SceneObject::Make("End").Add<Level::Waypoint>();
        end.SetIsAimingSequenceEnabled(true);
        SetField(end.AimingSequence(), "linkedEnemies", characters);
        Level::LevelSegment segment;
        segment.EndWaypoint = &end;
        KelmarGame::EventAggregator().Trigger(Events::EventLevelSegmentEntered{.Segment = &segment});
    }
    float RightEdgeOfGroup(double delay = 2) {
        World.RunFor(delay);
        return Group->FindBounds({1, 0, 0, 0}).value().Max.x;
    }
    static constexpr float EnemyRadius = 1;
    TargetGroup* Group;
};

}  // namespace

TEST_F(LevelCameraTest, FramesTheLivingEnemiesOfTheSegment) {
    auto& enemy = Spawn<EnemyCharacterController>("Characters/Enemy", {8, 0, 0});
    auto& boss = Spawn<BossCharacterController>("Characters/Boss", {5, 0, 0});
    EnterSegmentWith({&enemy, &boss});
    EXPECT_FLOAT_EQ(RightEdgeOfGroup(), 8 + EnemyRadius);
    KelmarGame::EventAggregator().Trigger(Events::EventEnemyKilled{.Enemy = &enemy});
    KelmarGame::EventAggregator().Trigger(Events::EventEnemyKilled{.Enemy = &boss});
    constexpr double FadeOutDuration = 0.35;
    EXPECT_FLOAT_EQ(RightEdgeOfGroup(FadeOutDuration), 5 + EnemyRadius);
    EnterSegmentWith({&enemy});
    EXPECT_FLOAT_EQ(RightEdgeOfGroup(), 8 + EnemyRadius);
    Gameplay::GameState::SetState(Gameplay::GameState::Failed());
    EnterSegmentWith({});
    EXPECT_FLOAT_EQ(RightEdgeOfGroup(), 8 + EnemyRadius) << "the group does not change after the level has failed";
    Gameplay::GameState::SetState(Gameplay::GameState::Playing());
    EnterSegmentWith({});
    EXPECT_FLOAT_EQ(RightEdgeOfGroup(), 5 + EnemyRadius) << "a boss stays in the group until the next level";
}

TEST_F(LevelCameraTest, EnemiesJoinTheGroupInRealTimeAndLeaveInScaledTime) {
    auto& enemy = Spawn<EnemyCharacterController>("Characters/Enemy", {8, 0, 0});
    Time::SetScale(0.05f);
    EnterSegmentWith({&enemy});
    EXPECT_FLOAT_EQ(RightEdgeOfGroup(), 8 + EnemyRadius);
    EnterSegmentWith({});
    EXPECT_GT(RightEdgeOfGroup(), 7) << "the enemy leaves the group slowly";
    Time::SetScale(1);
}

TEST_F(LevelCameraTest, AnEnemyWhoShootsTheHeroIsVisibleEvenIfHeIsFarAway) {
    auto& camera = SceneObject::Make("Lens").Add<Camera>();
    camera.GetSceneObject().Add<CameraRig>();
    camera.SetAspect(9 / 16.f);
    Group->GetSceneObject().Add<VirtualCamera>().SetGroup(Group);
    auto& enemy = Spawn<EnemyCharacterController>("Characters/Enemy", {12, 0, 0});
    const auto isEnemyVisible = [&] { return camera.WorldToViewport(enemy.GetTransform().Position()).x < 0.96f; };
    EnterSegmentWith({&enemy});
    World.RunFor(2);
    EXPECT_FALSE(isEnemyVisible());
    KelmarGame::EventAggregator().Trigger(Events::EventLevelFailed());
    World.RunFor(0.5);
    EXPECT_TRUE(isEnemyVisible());
    auto& sniper = Spawn<EnemyCharacterController>("Characters/Enemy", {0, 20, 0});
    EnterSegmentWith({&sniper});
    World.RunFor(1);
    EXPECT_LT(camera.WorldToViewport(sniper.GetTransform().Position()).y, 0.8f) << "an enemy far above the hero is visible, too";
}

TEST_F(LevelCameraTest, ANewLevelImmediatelyShowsTheHeroAtHisUsualPosition) {
    auto& camera = SceneObject::Make("Lens").Add<Camera>();
    camera.GetSceneObject().Add<CameraRig>();
    Group->GetSceneObject().Add<VirtualCamera>().SetGroup(Group);
    auto& enemy = Spawn<EnemyCharacterController>("Characters/Enemy", {8, 0, 0});
    EnterSegmentWith({&enemy});
    World.RunFor(1);
    EXPECT_LT(camera.WorldToViewport({}).x, 0.3f);
    auto& otherView = SceneObject::Make("Elsewhere").Add<VirtualCamera>();
    otherView.GetTransform().SetPosition({20, 0, -10});
    otherView.SetPriority(50);
    World.RunFor(1);
    otherView.SetPriority(-1);
    DestroyNow(Ref<Object>(&enemy.GetSceneObject()));
    Orvik::Core::AGame::RequiredService<Gameplay::GameplayManager>().SignalNewLevelLoaded.Dispatch(
        SceneObject::Make("Start").Add<Level::Waypoint>());
    World.RunFrame();
    EXPECT_NEAR(camera.WorldToViewport({}).x, 0.5f, 0.01f);
}

TEST_F(LevelCameraTest, TheDeathOfTheLastEnemyIsEmphasisedExceptForBosses) {
    SceneObject& camera = SceneObject::Make("Lens");
    camera.Add<Camera>();
    camera.Add<CameraRig>();
    auto& view = SceneObject::Make("View").Add<VirtualCamera>();
    view.SetGroup(Group);
    SetField(view.GetSceneObject().Add<LastHitAccent>(), "_View", Ref<VirtualCamera>(&view));
    const auto killAndGetZoom = [&](EnemyCharacterController& enemy) {  // returns how far the camera has moved towards the enemies
        World.RunFor(2);
        const float previousZ = camera.GetTransform().Position().z;
        enemy.Die();
        KelmarGame::EventAggregator().Trigger(Events::EventEnemyKilled{.Enemy = &enemy});
        World.RunFor(0.1);
        return camera.GetTransform().Position().z - previousZ;
    };
    auto& boss = Spawn<BossCharacterController>("Characters/Boss", {5, 0, 0});
    auto& first = Spawn<EnemyCharacterController>("Characters/Enemy", {7, 0, 0});
    auto& last = Spawn<EnemyCharacterController>("Characters/Enemy", {8, 0, 0});
    EnterSegmentWith({&boss});
    EXPECT_LT(killAndGetZoom(boss), 0.5f);
    EnterSegmentWith({&first, &last});
    EXPECT_LT(killAndGetZoom(first), 0.5f);
    EXPECT_GT(killAndGetZoom(last), 1);
}

TEST_F(LevelCameraTest, ABossIsShownAloneWhenHisFightStartsAndWhenHeDies) {
    auto& bossView = SceneObject::Make("BossView").Add<VirtualCamera>();
    auto& controller = *Group->Get<LevelCameraController>();
    SetField(controller, "_BossView", Ref<VirtualCamera>(&bossView));
    SetField(controller, "_BossGroup", Ref<TargetGroup>(&bossView.GetSceneObject().Add<TargetGroup>()));
    auto& boss = Spawn<BossCharacterController>("Characters/Boss", {5, 0, 0});
    World.RunFrame();
    KelmarGame::EventAggregator().Trigger(Events::EventBossFightStarted());
    World.RunFor(1);
    EXPECT_GT(bossView.Priority(), 0);
    World.RunFor(1.5);
    EXPECT_LT(bossView.Priority(), 0) << "the hero must be visible before he aims";
    KelmarGame::EventAggregator().Trigger(Events::EventBossFightStarted());
    World.RunFor(1);
    EnterSegmentWith({&boss});
    World.RunFrame();
    EXPECT_LT(bossView.Priority(), 0) << "the first aiming segment ends the entrance early";
    boss.Die();
    World.RunFor(1);
    EXPECT_GT(bossView.Priority(), 0);
    World.RunFor(3);
    EXPECT_LT(bossView.Priority(), 0) << "the hero is visible when he celebrates";
    EXPECT_GT(RightEdgeOfGroup(), 7) << "the group contains the whole body of the boss";

    auto& hostage = Spawn<HostageCharacterController>("Characters/Hostage", {5, 0, 0});
    Manager->SignalHostageDown.Dispatch(hostage);
    EXPECT_LT(bossView.Priority(), 0) << "a hostage who is hit after the victory does not matter";
    Gameplay::GameState::SetState(Gameplay::GameState::Failed());
    Manager->SignalHostageDown.Dispatch(hostage);
    EXPECT_GT(bossView.Priority(), 0);
}

TEST_F(LevelCameraTest, FogCoversTheSceneryWhileTheHeroAims) {
    const Color& fog = CurrentRenderSettings().FocusFog;
    auto& focus = SceneObject::Make("Background").Add<AimFocus>();
    const Color fogColor{0.2f, 0.4f, 0.6f, 0.8f};
    SetField(focus, "_FogColor", fogColor);
    World.RunFor(0.5);
    EXPECT_EQ(fog.a, 0);

    Time::SetScale(0.05f);
    Laser->SetOpacity(1);
    World.RunFor(0.5);
    EXPECT_EQ(fog, fogColor);

    Laser->SetOpacity(0);
    World.RunFor(0.5);
    EXPECT_EQ(fog.a, 0);
    Time::SetScale(1);

    Laser->SetOpacity(1);
    World.RunFor(0.5);
    DestroyNow(&focus.GetSceneObject());
    EXPECT_EQ(fog.a, 0) << "the next level begins without this fog";
}
