#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/core/Time.h"
#include "framework/core/GlobalData.h"
#include "framework/core/game/KelmarGame.h"
#include "game/flow/events/GameplayEvents.h"
#include "game/flow/states/GameState.h"
#include "game/flow/time/PauseSemaphore.h"
#include "game/flow/time/TimeScaleManager.h"
#include "game/playback/aim/TimeSmoothedValue.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Kelmar;
using namespace Kelmar::Entities::TimeScale;
using Gameplay::GameState;

namespace {

struct TimeScaleTest : testing::Test {
    TimeScaleTest() {
        auto& settings = Content::Make<TimeScaleGlobalData>();
        SetField(settings, "_TimeScaleInBulletTimeByLevelIndex", AnimationCurve({{0, 0.3f}}));
        SceneObject::Make("Game").Add<KelmarGame>();
        Orvik::Data::GlobalData::RegisterData<TimeScaleGlobalData>(&settings);
        Manager = &SceneObject::Make("Time").Add<TimeScaleManager>();
    }
    TestWorld World;
    TimeScaleManager* Manager;
};

}  // namespace

TEST_F(TimeScaleTest, TheSlowestInputWins) {
    Manager->SetBulletTimeIntensity(1, 0.5f);
    EXPECT_FLOAT_EQ(Time::Scale(), 0.15f);
    Manager->Pause();
    Manager->Pause();
    Manager->Unpause();
    EXPECT_EQ(Time::Scale(), 0) << "somebody still holds it";
    EXPECT_EQ(TimeScaleManager::DeltaTime(), 0);
    Manager->HitStop();
    Manager->Unpause();
    Manager->Unpause();
    EXPECT_EQ(Time::Scale(), 0) << "a hit freezes it for a moment";
    World.RunFor(0.05);
    EXPECT_EQ(Time::Scale(), 0);
    World.RunFor(0.05);
    EXPECT_FLOAT_EQ(Time::Scale(), 0.15f);
    EXPECT_GT(TimeScaleManager::PausableUnscaledDeltaTime(), 0.01f);

    KelmarGame::EventAggregator().Trigger(Events::EventDeathCamStart{});
    World.RunFor(4);
    EXPECT_FLOAT_EQ(Time::Scale(), 0.12f);
    Manager->Pause();
    GameState::SetState(GameState::Menu());
    EXPECT_EQ(Time::Scale(), 0) << "an open window goes on stopping time";
    Manager->Unpause();
    EXPECT_EQ(Time::Scale(), 1);
}

// The hero's clock is slowed down by what it ends: at 0 neither would ever go on.
TEST_F(TimeScaleTest, AimingNeverStopsTime) {
    SetField(*Orvik::Data::GlobalData::Get<TimeScaleGlobalData>(), "_TimeScaleInBulletTimeByLevelIndex", AnimationCurve({{0, 0}}));
    Manager->SetBulletTimeIntensity(1, 1);
    EXPECT_FLOAT_EQ(Time::Scale(), 0.05f);
    Manager->SetBulletTimeIntensity(0, -1);
    EXPECT_FLOAT_EQ(Time::Scale(), 0.05f) << "whatever the waypoint says";
}

TEST(PauseSemaphoreTest, TellsOnlyOfTheFirstPauseAndTheLastReturn) {
    TimeScale::PauseSemaphore semaphore;
    std::string heard;
    semaphore.RegisterListener([&](bool paused) { heard += paused ? "p" : "u"; });
    semaphore.Unpause();
    semaphore.Pause();
    semaphore.Pause();
    semaphore.Unpause();
    EXPECT_TRUE(semaphore.IsPaused());
    semaphore.Unpause();
    EXPECT_FALSE(semaphore.IsPaused());
    EXPECT_EQ(heard, "pu");
}

TEST(TimeSmoothedValueTest, RunsUpToItsSpeedAndStopsOnTheTarget) {
    TimeSmoothing::TimeSmoothedFloat value;
    value.TargetValue = 10;
    value.Update(0.01f);
    EXPECT_NEAR(value.CurrentValue, 0.0333f, 1e-3);
    float fastest = 0;
    for (int i = 0; i < 100; ++i) {
        const float before = value.CurrentValue;
        value.Update(0.01f);
        fastest = std::max(fastest, (value.CurrentValue - before) / 0.01f);
        EXPECT_LE(value.CurrentValue, 10);
    }
    EXPECT_NEAR(fastest, 20, 1e-2);
    EXPECT_NEAR(value.CurrentValue, 10, 1e-3);

    TimeSmoothing::TimeSmoothedQuaternion turn;
    turn.TargetValue = Math::FromEuler({0, 90, 0});
    for (int i = 0; i < 100; ++i) turn.Update(0.01f);
    EXPECT_NEAR(Math::Angle(turn.CurrentValue, turn.TargetValue), 70, 1);
}
