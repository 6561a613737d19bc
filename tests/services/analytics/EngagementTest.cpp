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

struct Tracker : Kelmar::Analytics::EngagementTimeTracker {  // by a clock that can be set
    static void Describe(TypeBuilder<Tracker>& type) { type.Base<EngagementTimeTracker>(); }
    std::int64_t GetCurrentTimestamp() const override { return Begin + static_cast<std::int64_t>(Time::UnscaledNow()); }
    bool IsUserEligibleForTracking() const override { return IsEligible; }
    std::int64_t Begin = 1'700'000'000;
    bool IsEligible = true;
};

struct Diary : Component, IAnalytics {
    static void Describe(TypeBuilder<Diary>& type) { type.Base<Component>(); }
    void LogEvent(const std::string& name, const Orvik::Analytics::AnalyticsParameters&) override { Text += name + " "; }
    void SetUserProperty(const std::string&, const std::string&) override {}
    void SetCurrentScreen(const std::string&, const std::string&) override {}
    std::string Text;
};

struct EngagementTest : testing::Test {
    EngagementTest() {
        RegisterType<Tracker>();
        RegisterType<Diary>();
        auto& game = SceneObject::Make("Game").Add<Kelmar::KelmarGame>();
        Clock = &SceneObject::Make("Tracker").Add<Tracker>();
        Log = &SceneObject::Make("Diary").Add<Diary>();
        game.StartRoutine(SaveData::LoadAsync());
    }
    void Load() { ASSERT_TRUE(World.RunUntil(&SaveData::IsLoaded, 0.001)); }
    std::int64_t Total() const { return Clock->TotalUserEngagement().value_or(-1); }
    static std::int64_t Stored() { return SaveData::AppData().EngagementTimeSO().RecordedTimeSeconds(); }

    TemporaryDataFolder Folder;
    TestWorld World;
    Tracker* Clock;
    Diary* Log;
};

}  // namespace

TEST_F(EngagementTest, OnlyTimeInFrontCounts) {
    EXPECT_EQ(Total(), -1) << "nobody knows what was stored";
    Load();
    World.RunFor(10);
    EXPECT_NEAR(Total(), 10, 1);
    EXPECT_EQ(Log->Text, "");
    AGame::RegisterService<IAnalytics>(Value(Log));
    EXPECT_EQ(Log->Text, "new_user ") << "told as soon as somebody listens";

    Clock->OnApplicationPause(true);
    EXPECT_NEAR(Stored(), 10, 1);
    World.RunFor(50);
    Clock->OnApplicationPause(true);
    Clock->OnApplicationPause(false);
    World.RunFor(35);
    EXPECT_NEAR(Total(), 45, 1);
    EXPECT_NEAR(Stored(), 40, 1) << "whoever is killed loses half a minute at most";
    EXPECT_EQ(Log->Text, "new_user ");

    Clock->Begin += 1'000'000;
    EXPECT_LE(Total(), 105) << "a clock that was set";
    Clock->Begin -= 2'000'000;
    EXPECT_NEAR(Total(), 40, 1);
}

TEST_F(EngagementTest, WhoIsNotMeasuredLeavesNoTrace) {
    Clock->IsEligible = false;
    AGame::RegisterService<IAnalytics>(Value(Log));
    Load();
    World.RunFor(40);
    Clock->OnApplicationPause(true);
    Clock->OnApplicationPause(false);
    EXPECT_EQ(Total(), -1);
    EXPECT_EQ(Stored(), 0);
    EXPECT_EQ(Clock->TrackingStartTimestamp(), 0);
    EXPECT_EQ(Log->Text, "");
}
