#include <gtest/gtest.h>

#include "engine/core/Time.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/saving/game/AppDataSO.h"
#include "framework/saving/game/SaveData.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/game/EngagementTracking.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using Kelmar::Data::SaveData;
using Orvik::Analytics::IAnalytics;
using Orvik::Core::AGame;

namespace {

struct Tracker : Kelmar::Analytics::EngagementTimeTracker {  // uses a clock that the tests can change
    static void Describe(TypeBuilder<Tracker>& type) { type.Base<EngagementTimeTracker>(); }
    std::int64_t GetCurrentTimestamp() const override { return StartTimestamp + static_cast<std::int64_t>(Time::UnscaledNow()); }
    bool IsUserEligibleForTracking() const override { return IsEligible; }
    std::int64_t StartTimestamp = 1'700'000'000;
    bool IsEligible = true;
};

struct RecordingAnalytics : Component, IAnalytics {
    static void Describe(TypeBuilder<RecordingAnalytics>& type) { type.Base<Component>(); }
    void LogEvent(const std::string& name, const Orvik::Analytics::AnalyticsParameters&) override { EventNames += name + " "; }
    void SetUserProperty(const std::string&, const std::string&) override {}
    void SetCurrentScreen(const std::string&, const std::string&) override {}
    std::string EventNames;
};

struct EngagementTest : testing::Test {
    EngagementTest() {
        RegisterType<Tracker>();
        RegisterType<RecordingAnalytics>();
        auto& game = SceneObject::Make("Game").Add<Kelmar::KelmarGame>();
        TimeTracker = &SceneObject::Make("Tracker").Add<Tracker>();
        Analytics = &SceneObject::Make("Analytics").Add<RecordingAnalytics>();
        game.StartRoutine(SaveData::LoadAsync());
    }
    void LoadSaves() { ASSERT_TRUE(World.RunUntil(&SaveData::IsLoaded, 0.001)); }
    std::int64_t TotalSeconds() const { return TimeTracker->TotalUserEngagement().value_or(-1); }
    static std::int64_t SavedSeconds() { return SaveData::AppData().EngagementTimeSO().RecordedTimeSeconds(); }

    TemporaryDataFolder Folder;
    TestWorld World;
    Tracker* TimeTracker;
    RecordingAnalytics* Analytics;
};

}  // namespace

TEST_F(EngagementTest, OnlyTimeInTheForegroundCounts) {
    EXPECT_EQ(TotalSeconds(), -1) << "the saved time is not loaded yet";
    LoadSaves();
    World.RunFor(10);
    EXPECT_NEAR(TotalSeconds(), 10, 1);
    EXPECT_EQ(Analytics->EventNames, "");
    AGame::RegisterService<IAnalytics>(Value(Analytics));
    EXPECT_EQ(Analytics->EventNames, "new_user ") << "the event is logged as soon as there is an analytics service";

    TimeTracker->OnApplicationPause(true);
    EXPECT_NEAR(SavedSeconds(), 10, 1);
    World.RunFor(50);
    TimeTracker->OnApplicationPause(true);
    TimeTracker->OnApplicationPause(false);
    World.RunFor(35);
    EXPECT_NEAR(TotalSeconds(), 45, 1);
    EXPECT_NEAR(SavedSeconds(), 40, 1) << "the time is saved every 30 seconds";
    EXPECT_EQ(Analytics->EventNames, "new_user ");

    TimeTracker->StartTimestamp += 1'000'000;
    EXPECT_LE(TotalSeconds(), 105) << "a clock that was set forwards adds at most a minute";
    TimeTracker->StartTimestamp -= 2'000'000;
    EXPECT_NEAR(TotalSeconds(), 40, 1) << "a clock that was set back subtracts no saved time";
}

TEST_F(EngagementTest, NothingIsSavedOrLoggedForPlayersWhoAreNotTracked) {
    TimeTracker->IsEligible = false;
    AGame::RegisterService<IAnalytics>(Value(Analytics));
    LoadSaves();
    World.RunFor(40);
    TimeTracker->OnApplicationPause(true);
    TimeTracker->OnApplicationPause(false);
    EXPECT_EQ(TotalSeconds(), -1);
    EXPECT_EQ(SavedSeconds(), 0);
    EXPECT_EQ(TimeTracker->TrackingStartTimestamp(), 0);
    EXPECT_EQ(Analytics->EventNames, "");
}
