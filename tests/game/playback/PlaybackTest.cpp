#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/core/Time.h"
#include "engine/motion/Animator.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "framework/core/game/KelmarGame.h"
#include "game/flow/events/GameplayEvents.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/flow/states/GameState.h"
#include "game/flow/time/PauseSemaphore.h"
#include "game/flow/time/TimeScaleManager.h"
#include "game/playback/aim/AimLaser.h"
#include "game/playback/characters/EnemyCharacterController.h"
#include "game/playback/hero/HeroAnimFx.h"
#include "game/playback/hero/HeroAnimator.h"
#include "game/playback/hero/HeroCharacterController.h"
#include "game/playback/waypoints/AnimatorParameterSetters.h"
#include "game/playback/waypoints/LevelSequencePlayback.h"
#include "game/playback/waypoints/WaypointAnimatorPreset.h"
#include "game/playback/weapons/WeaponController.h"
#include "tests/game/playback/Path.h"
#include "tests/support/Allocations.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Kelmar;
using namespace Kelmar::Level;
using Gameplay::GameState;

namespace {

class TestEnemy : public EnemyCharacterController {  // works without a weapon and a skin
public:
    static void Describe(TypeBuilder<TestEnemy>& type) { type.Base<EnemyCharacterController>(); }
    bool IsAwake() const override { return HasWoken; }
    void WakeUp() override { HasWoken = true; }
    void OnWake() override { BaseCharacterController::OnWake(); }
    void OnFrame() override {}
    bool HasWoken = false;
};

// The hero runs to the right. He aims on the way to waypoint 2 and jumps with a flip on the way to waypoint 4.
struct PlaybackTest : testing::Test {
    PlaybackTest() {
        RegisterType<TestEnemy>();
        SetAim(HeroPath[2], 45, -5, {Ref<BaseNonPlayerCharacterController>(&Enemy)});
        SetField(HeroPath[2], "_speedMult", 0.75f);
        SetField(HeroPath[4], "_jumpHeight", 2.5f);
        SetField(HeroPath[4], "_numFrontFlips", 1);
        World.RunFrame();
        GameState::SetState(GameState::Playing());
        StartPlayback();
    }
    void StartPlayback() { Current = std::make_unique<LevelSequencePlayback>(Hero, HeroPath[0]); }
    LevelSequencePlayback& Playback() { return *Current; }
    void RunPlayback(float seconds) {
        constexpr float Tolerance = 1e-3f;
        const float endTime = Playback().CurrentTime() + seconds - Tolerance;
        while (Playback().CurrentTime() < endTime && Playback().TryUpdate(FrameDuration)) {}
    }
    Vec3 HeroPosition() const { return Hero.GetTransform().Position(); }

    static constexpr float FrameDuration = 1.0f / 120;
    TestWorld World{TestWorld::Content::Shipped};
    SceneObject& Game = SceneObject::Make("Game");
    KelmarGame& Root = Game.Add<KelmarGame>();
    Gameplay::GameplayManager& Manager = SceneObject::Make("Gameplay").Add<Gameplay::GameplayManager>();
    Characters::Hero::HeroCharacterController& Hero = AddHero();
    TestEnemy& Enemy = (RegisterType<TestEnemy>(), SceneObject::Make("Enemy").Add<TestEnemy>());
    Path HeroPath{{0, 0}, {4, 0}, {14, 0}, {20.5f, 0}, {26, 0}, {32, 0}};
    std::unique_ptr<LevelSequencePlayback> Current;
};

}  // namespace

TEST_F(PlaybackTest, TheHeroRunsAimsAndJumpsInTime) {
    Enemy.MarkForDeath();
    std::vector<float> passingTimes;
    for (Waypoint* waypoint : HeroPath.Waypoints)
        waypoint->SignalOnWaypointPassed.AddListener([&] { passingTimes.push_back(Playback().CurrentTime()); });
    const struct {
        float Time, X, Y;
    } expectedPositions[] = {{0.333f, 1.333f, 0}, {0.6f, 3.47f, 0},          {1.5f, 9, 0},           {2.333f, 14, 0},
                             {3.146f, 20.5f, 0},  {3.396f, 21.875f, 1.875f}, {3.646f, 23.25f, 2.5f}, {4.52f, 29, 0}};
    for (const auto& expected : expectedPositions) {
        RunPlayback(expected.Time - Playback().CurrentTime());
        EXPECT_NEAR(HeroPosition().x, expected.X, 0.1f) << expected.Time;
        EXPECT_NEAR(HeroPosition().y, expected.Y, 0.05f) << expected.Time;
    }
    RunPlayback(9);
    EXPECT_TRUE(Playback().IsFinished());
    EXPECT_EQ(GameState::Current(), &GameState::Won());
    EXPECT_EQ(HeroPosition(), Vec3(32, 0, 0));
    ASSERT_EQ(passingTimes.size(), 4u) << "the first and the last waypoint are never passed";
    const float expectedTimes[] = {0.667f, 2.333f, 3.146f, 4.146f};
    for (int i = 0; i < 4; ++i) EXPECT_NEAR(passingTimes[static_cast<std::size_t>(i)], expectedTimes[i], 2.1f * FrameDuration) << i;
}

TEST_F(PlaybackTest, AimingAllocatesNoMemory) {
    const auto play = [&](float seconds) {
        for (; seconds > 0; seconds -= FrameDuration) {
            Playback().TryUpdate(FrameDuration);
            World.RunFrame(FrameDuration);
        }
    };
    Hero.HeroAnimator().HeroAnimFx().TrailEnabled = false;
    play(1.1f);  // skips the moment at which the saving manager checks its files, which happens once a second
    const Allocations allocations;
    play(0.8f);
    EXPECT_EQ(allocations.Count(), 0);
    EXPECT_GT(Hero.AimLaser().CurrentOpacity(), 0);
}

TEST_F(PlaybackTest, AMissedEnemyFailsTheLevel) {
    EnemyCharacterController* shooter = nullptr;
    GameState::SignalLevelFailed().RemoveAllListeners();  // this test has no level that could fail
    GameState::SignalLevelFailed().AddListener([&](EnemyCharacterController& enemy) { shooter = &enemy; });
    RunPlayback(0.6f);
    EXPECT_FALSE(Enemy.HasWoken);
    RunPlayback(0.5f);
    EXPECT_TRUE(Enemy.HasWoken);
    EXPECT_GT(Hero.AimLaser().CurrentOpacity(), 0);
    RunPlayback(1.2f);
    EXPECT_EQ(shooter, nullptr);
    RunPlayback(0.1f);
    EXPECT_EQ(shooter, &Enemy);
}

TEST_F(PlaybackTest, AnAimingSpeedOfZeroDoesNotStopTime) {
    SetField(HeroPath[2].AimingSequence(), "_AimingSpeedMultiplier", 0.f);
    for (float elapsedSeconds = 0; elapsedSeconds < 10 && Playback().CurrentTime() < 2; elapsedSeconds += FrameDuration) {
        Playback().TryUpdate(Kelmar::Entities::TimeScale::TimeScaleManager::DeltaTime());
        World.RunFrame(FrameDuration);
    }
    EXPECT_GE(Playback().CurrentTime(), 2);
}

TEST_F(PlaybackTest, ALongFrameSkipsNoSegment) {
    Enemy.MarkForDeath();
    std::string events;
    auto& bus = KelmarGame::EventAggregator();
    bus.Register<Events::EventLevelSegmentEntered>([&](const auto& event) { events += "+" + event.Segment->EndWaypoint->Name() + " "; });
    bus.Register<Events::EventLevelSegmentWillExit>([&](const auto& event) { events += "-" + event.Segment->EndWaypoint->Name() + " "; });
    RunPlayback(0.7f);
    EXPECT_EQ(events, "-W1 +W2 ") << "entering the first segment is not reported";
    Playback().TryUpdate(3.1f);
    EXPECT_EQ(events, "-W1 +W2 -W2 +W3 -W3 +W4 ");
    EXPECT_NEAR(HeroPosition().x, 20.5f + 5.5f * (Playback().CurrentTime() - 3.146f), 0.05f);
}

TEST_F(PlaybackTest, APauseStopsTheClock) {
    RunPlayback(0.3f);
    const float time = Playback().CurrentTime();
    GameState::LevelPlaybackPauseSemaphore().Pause();
    EXPECT_TRUE(Playback().TryUpdate(1));
    EXPECT_EQ(Playback().CurrentTime(), time);
    GameState::LevelPlaybackPauseSemaphore().Unpause();
    EXPECT_TRUE(Playback().TryUpdate(FrameDuration));
    EXPECT_GT(Playback().CurrentTime(), time);
}

TEST_F(PlaybackTest, PredictsTheHerosPositionUpToTheEndOfThePath) {
    RunPlayback(0.5f);
    EXPECT_NEAR(Playback().PredictStateInSeconds(0.1f).WorldPosition.x, 3.47f, 0.1f);
    EXPECT_NEAR(Playback().PredictStateInSeconds(1).WorldPosition.x, 9, 0.1f);
    EXPECT_NEAR(Playback().PredictStateInSeconds(3.146f).WorldPosition.y, 2.5f, 0.05f);
    EXPECT_NEAR(Playback().PredictStateInSeconds(100).WorldPosition.x, 32, 0.01f);
}

TEST_F(PlaybackTest, WaypointsTriggerAnimationsAndReloads) {
    std::vector<float> times;
    Characters::Hero::HeroAnimator::SignalAnimatorParameter().AddListener(
        [&](const Animations::IAnimatorParameterSetter&) { times.push_back(Playback().CurrentTime()); });
    const auto makeTrigger = [](float timeOffset) {
        auto trigger = std::make_shared<Animations::AnimatorTriggerParameterSetter>();
        SetField(*trigger, "_animatorParameter", Orvik::DataStructures::AnimatorParameter("Land"));
        SetField(*trigger, "_timeOffset", timeOffset);
        return trigger;
    };
    SetField(AddPreset(HeroPath[3]), "_AnimatorEvents", WaypointAnimatorPreset::Setters{makeTrigger(0.2f), makeTrigger(-0.5f)});
    for (const int index : {2, 4}) SetField(HeroPath[index], "_reload", true);
    StartPlayback();
    Hero.WeaponController->SetAmmoRemaining(1);
    int ammoChangeCount = 0;
    Hero.WeaponController->SignalAmmoChanged.AddListener([&] { ++ammoChangeCount; });
    Enemy.MarkForDeath();
    RunPlayback(9);
    ASSERT_EQ(times.size(), 2u);
    EXPECT_NEAR(times[0], 3.146f - 0.5f, 2 * FrameDuration);
    EXPECT_NEAR(times[1], 3.146f + 0.2f, 2 * FrameDuration);
    EXPECT_EQ(ammoChangeCount, 2) << "one reload at each of the two waypoints";
    EXPECT_EQ(Hero.WeaponController->AmmoRemaining(), Hero.WeaponController->MagazineCapacity());
}

TEST_F(PlaybackTest, TheHeroStopsAtTheNextStablePoint) {
    auto& triumph = Content::Make<WaypointAnimatorPreset>();
    Enemy.MarkForDeath();
    RunPlayback(3.6f);
    Playback().StopAndPlayAnimOnceGrounded(triumph, false);
    EXPECT_FALSE(Playback().IsFinished()) << "the hero is in the air";
    RunPlayback(9);
    EXPECT_NEAR(HeroPosition().x, 26, 1e-3);
    EXPECT_EQ(GameState::Current(), &GameState::Won());

    StartPlayback();
    RunPlayback(0.5f);
    const Vec3 stopPosition = HeroPosition();
    Playback().StopAndPlayAnimOnceGrounded(triumph, true);
    EXPECT_FALSE(Playback().TryUpdate(FrameDuration));
    EXPECT_EQ(HeroPosition(), stopPosition);
    EXPECT_LT(Hero.YawRotationTransform()->Forward().z, -0.8f) << "the hero looks at the player";
}
