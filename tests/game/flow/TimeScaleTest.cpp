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

TEST_F(TimeScaleTest, TheLowestRequestedTimeScaleIsUsed) {
    Manager->SetBulletTimeIntensity(1, 0.5f);
    EXPECT_FLOAT_EQ(Time::Scale(), 0.15f);
    Manager->Pause();
    Manager->Pause();
    Manager->Unpause();
    EXPECT_EQ(Time::Scale(), 0) << "one of the two pauses has not ended";
    EXPECT_EQ(TimeScaleManager::DeltaTime(), 0);
    Manager->HitStop();
    Manager->Unpause();
    Manager->Unpause();
    EXPECT_EQ(Time::Scale(), 0) << "a hit stop freezes time for a moment";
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
    EXPECT_EQ(Time::Scale(), 0) << "a change of the game state does not end the pause of a window";
    Manager->Unpause();
    EXPECT_EQ(Time::Scale(), 1);
}

// Bullet time ends when the hero has moved on. If it stopped time completely, it would never end.
TEST_F(TimeScaleTest, BulletTimeNeverStopsTime) {
    SetField(*Orvik::Data::GlobalData::Get<TimeScaleGlobalData>(), "_TimeScaleInBulletTimeByLevelIndex", AnimationCurve({{0, 0}}));
    Manager->SetBulletTimeIntensity(1, 1);
    EXPECT_FLOAT_EQ(Time::Scale(), 0.05f);
    Manager->SetBulletTimeIntensity(0, -1);
    EXPECT_FLOAT_EQ(Time::Scale(), 0.05f) << "the minimum also applies to the multiplier of a waypoint";
}

TEST(PauseSemaphoreTest, ReportsOnlyTheFirstPauseAndTheLastUnpause) {
    TimeScale::PauseSemaphore semaphore;
    std::string reported;
    semaphore.RegisterListener([&](bool paused) { reported += paused ? "p" : "u"; });
    semaphore.Unpause();
    semaphore.Pause();
    semaphore.Pause();
    semaphore.Unpause();
    EXPECT_TRUE(semaphore.IsPaused());
    semaphore.Unpause();
    EXPECT_FALSE(semaphore.IsPaused());
    EXPECT_EQ(reported, "pu");
}

TEST(TimeSmoothedValueTest, AcceleratesToItsMaximumSpeedAndStopsAtTheTarget) {
    TimeSmoothing::TimeSmoothedFloat value;
    value.TargetValue = 10;
    value.Update(0.01f);
    EXPECT_NEAR(value.CurrentValue, 0.0333f, 1e-3);
    float maximumSpeed = 0;
    for (int i = 0; i < 100; ++i) {
        const float previousValue = value.CurrentValue;
        value.Update(0.01f);
        maximumSpeed = std::max(maximumSpeed, (value.CurrentValue - previousValue) / 0.01f);
        EXPECT_LE(value.CurrentValue, 10);
    }
    EXPECT_NEAR(maximumSpeed, 20, 1e-2);
    EXPECT_NEAR(value.CurrentValue, 10, 1e-3);

    TimeSmoothing::TimeSmoothedQuaternion rotation;
    rotation.TargetValue = Math::FromEuler({0, 90, 0});
    for (int i = 0; i < 100; ++i) rotation.Update(0.01f);
    EXPECT_NEAR(Math::Angle(rotation.CurrentValue, rotation.TargetValue), 70, 1);
}
