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

class Villain : public EnemyCharacterController {  // without weapon and looks
public:
    static void Describe(TypeBuilder<Villain>& type) { type.Base<EnemyCharacterController>(); }
    bool IsAwake() const override { return HasWoken; }
    void WakeUp() override { HasWoken = true; }
    void OnWake() override { BaseCharacterController::OnWake(); }
    void OnFrame() override {}
    bool HasWoken = false;
};

// He runs to the right, aims on the way to waypoint 2, jumps to waypoint 4 and runs out.
struct PlaybackTest : testing::Test {
    PlaybackTest() {
        RegisterType<Villain>();
        SetAim(Way[2], 45, -5, {Ref<BaseNonPlayerCharacterController>(&Enemy)});
        SetField(Way[2], "_speedMult", 0.75f);
        SetField(Way[4], "_jumpHeight", 2.5f);
        SetField(Way[4], "_numFrontFlips", 1);
        World.RunFrame();
        GameState::SetState(GameState::Playing());
        Begin();
    }
    void Begin() { Current = std::make_unique<LevelSequencePlayback>(Hero, Way[0]); }
    LevelSequencePlayback& Playback() { return *Current; }
    void Run(float seconds) {
        for (float end = Playback().CurrentTime() + seconds - 1e-3f; Playback().CurrentTime() < end && Playback().TryUpdate(Delta);) {}
    }
    Vec3 Place() const { return Hero.GetTransform().Position(); }

    static constexpr float Delta = 1.0f / 120;
    TestWorld World{TestWorld::Content::Shipped};
    SceneObject& Game = SceneObject::Make("Game");
    KelmarGame& Root = Game.Add<KelmarGame>();
    Gameplay::GameplayManager& Manager = SceneObject::Make("Gameplay").Add<Gameplay::GameplayManager>();
    Characters::Hero::HeroCharacterController& Hero = AddHero();
    Villain& Enemy = (RegisterType<Villain>(), SceneObject::Make("Enemy").Add<Villain>());
    Path Way{{0, 0}, {4, 0}, {14, 0}, {20.5f, 0}, {26, 0}, {32, 0}};
    std::unique_ptr<LevelSequencePlayback> Current;
};

}  // namespace

TEST_F(PlaybackTest, TheHeroRunsAimsAndJumpsInTime) {
    Enemy.MarkForDeath();
    std::vector<float> passed;
    for (Waypoint* waypoint : Way.Waypoints)
        waypoint->SignalOnWaypointPassed.AddListener([&] { passed.push_back(Playback().CurrentTime()); });
    const struct {
        float Time, X, Y;
    } places[] = {{0.333f, 1.333f, 0}, {0.6f, 3.47f, 0},          {1.5f, 9, 0},           {2.333f, 14, 0},
                  {3.146f, 20.5f, 0},  {3.396f, 21.875f, 1.875f}, {3.646f, 23.25f, 2.5f}, {4.52f, 29, 0}};
    for (const auto& each : places) {
        Run(each.Time - Playback().CurrentTime());
        EXPECT_NEAR(Place().x, each.X, 0.1f) << each.Time;
        EXPECT_NEAR(Place().y, each.Y, 0.05f) << each.Time;
    }
    Run(9);
    EXPECT_TRUE(Playback().IsFinished());
    EXPECT_EQ(GameState::Current(), &GameState::Won());
    EXPECT_EQ(Place(), Vec3(32, 0, 0));
    ASSERT_EQ(passed.size(), 4u) << "the first one is not passed, the last one never left";
    const float arrivals[] = {0.667f, 2.333f, 3.146f, 4.146f};
    for (int i = 0; i < 4; ++i) EXPECT_NEAR(passed[static_cast<std::size_t>(i)], arrivals[i], 2.1f * Delta) << i;
}

TEST_F(PlaybackTest, AimingAsksForNoMemory) {
    const auto play = [&](float seconds) {
        for (; seconds > 0; seconds -= Delta) {
            Playback().TryUpdate(Delta);
            World.RunFrame(Delta);
        }
    };
    Hero.HeroAnimator().HeroAnimFx().TrailEnabled = false;
    play(1.1f);  // once a second the saves look whether their files are still there
    const Allocations allocations;
    play(0.8f);
    EXPECT_EQ(allocations.Count(), 0);
    EXPECT_GT(Hero.AimLaser().CurrentOpacity(), 0);
}

TEST_F(PlaybackTest, WhoIsLeftStandingShootsTheHero) {
    EnemyCharacterController* shooter = nullptr;
    GameState::SignalLevelFailed().RemoveAllListeners();  // there is no level that could be lost
    GameState::SignalLevelFailed().AddListener([&](EnemyCharacterController& enemy) { shooter = &enemy; });
    Run(0.6f);
    EXPECT_FALSE(Enemy.HasWoken);
    Run(0.5f);
    EXPECT_TRUE(Enemy.HasWoken);
    EXPECT_GT(Hero.AimLaser().CurrentOpacity(), 0);
    Run(1.2f);
    EXPECT_EQ(shooter, nullptr);
    Run(0.1f);
    EXPECT_EQ(shooter, &Enemy);
}

TEST_F(PlaybackTest, AnAimWithoutSpeedDoesNotStopTime) {
    SetField(Way[2].AimingSequence(), "_AimingSpeedMultiplier", 0.f);
    for (float waited = 0; waited < 10 && Playback().CurrentTime() < 2; waited += Delta) {
        Playback().TryUpdate(Kelmar::Entities::TimeScale::TimeScaleManager::DeltaTime());
        World.RunFrame(Delta);
    }
    EXPECT_GE(Playback().CurrentTime(), 2);
}

TEST_F(PlaybackTest, ALongFrameLeavesNothingOut) {
    Enemy.MarkForDeath();
    std::string events;
    auto& bus = KelmarGame::EventAggregator();
    bus.Register<Events::EventLevelSegmentEntered>([&](const auto& event) { events += "+" + event.Segment->EndWaypoint->Name() + " "; });
    bus.Register<Events::EventLevelSegmentWillExit>([&](const auto& event) { events += "-" + event.Segment->EndWaypoint->Name() + " "; });
    Run(0.7f);
    EXPECT_EQ(events, "-W1 +W2 ") << "nobody enters the first one";
    Playback().TryUpdate(3.1f);
    EXPECT_EQ(events, "-W1 +W2 -W2 +W3 -W3 +W4 ");
    EXPECT_NEAR(Place().x, 20.5f + 5.5f * (Playback().CurrentTime() - 3.146f), 0.05f);
}

TEST_F(PlaybackTest, APauseStopsTheClock) {
    Run(0.3f);
    const float time = Playback().CurrentTime();
    GameState::LevelPlaybackPauseSemaphore().Pause();
    EXPECT_TRUE(Playback().TryUpdate(1));
    EXPECT_EQ(Playback().CurrentTime(), time);
    GameState::LevelPlaybackPauseSemaphore().Unpause();
    EXPECT_TRUE(Playback().TryUpdate(Delta));
    EXPECT_GT(Playback().CurrentTime(), time);
}

TEST_F(PlaybackTest, TheFutureIsKnownAsFarAsThePathIs) {
    Run(0.5f);
    EXPECT_NEAR(Playback().PredictStateInSeconds(0.1f).WorldPosition.x, 3.47f, 0.1f);
    EXPECT_NEAR(Playback().PredictStateInSeconds(1).WorldPosition.x, 9, 0.1f);
    EXPECT_NEAR(Playback().PredictStateInSeconds(3.146f).WorldPosition.y, 2.5f, 0.05f);
    EXPECT_NEAR(Playback().PredictStateInSeconds(100).WorldPosition.x, 32, 0.01f);
}

TEST_F(PlaybackTest, AnimationsComeAtTheirMomentAndTheWeaponReloadsWhereItShall) {
    std::vector<float> times;
    Characters::Hero::HeroAnimator::SignalAnimatorParameter().AddListener(
        [&](const Animations::IAnimatorParameterSetter&) { times.push_back(Playback().CurrentTime()); });
    const auto setter = [](float offset) {
        auto made = std::make_shared<Animations::AnimatorTriggerParameterSetter>();
        SetField(*made, "_animatorParameter", Orvik::DataStructures::AnimatorParameter("Land"));
        SetField(*made, "_timeOffset", offset);
        return made;
    };
    SetField(AddPreset(Way[3]), "_AnimatorEvents", WaypointAnimatorPreset::Setters{setter(0.2f), setter(-0.5f)});
    for (const int place : {2, 4}) SetField(Way[place], "_reload", true);
    Begin();
    Hero.WeaponController->SetAmmoRemaining(1);
    int reloads = 0;
    Hero.WeaponController->SignalAmmoChanged.AddListener([&] { ++reloads; });
    Enemy.MarkForDeath();
    Run(9);
    ASSERT_EQ(times.size(), 2u);
    EXPECT_NEAR(times[0], 3.146f - 0.5f, 2 * Delta);
    EXPECT_NEAR(times[1], 3.146f + 0.2f, 2 * Delta);
    EXPECT_EQ(reloads, 2) << "once at each place";
    EXPECT_EQ(Hero.WeaponController->AmmoRemaining(), Hero.WeaponController->MagazineCapacity());
}

TEST_F(PlaybackTest, HeStopsWhereHeStandsFirmly) {
    auto& triumph = Content::Make<WaypointAnimatorPreset>();
    Enemy.MarkForDeath();
    Run(3.6f);
    Playback().StopAndPlayAnimOnceGrounded(triumph, false);
    EXPECT_FALSE(Playback().IsFinished()) << "he is in the air";
    Run(9);
    EXPECT_NEAR(Place().x, 26, 1e-3);
    EXPECT_EQ(GameState::Current(), &GameState::Won());

    Begin();
    Run(0.5f);
    const Vec3 place = Place();
    Playback().StopAndPlayAnimOnceGrounded(triumph, true);
    EXPECT_FALSE(Playback().TryUpdate(Delta));
    EXPECT_EQ(Place(), place);
    EXPECT_LT(Hero.YawRotationTransform()->Forward().z, -0.8f) << "he looks at the player";
}
