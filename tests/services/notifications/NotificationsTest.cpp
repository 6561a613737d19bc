#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/platform/Application.h"
#include "engine/platform/NotificationCenter.h"
#include "engine/scene/Instantiate.h"
#include "framework/core/AGame.h"
#include "services/notifications/MobileNotifications.h"
#include "services/notifications/NotificationsManager.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::Notifications;
using namespace Orvik::Notifications::MobileNotifications;

namespace {

std::string CallLog;
std::string ConsumeCallLog() { return std::exchange(CallLog, {}); }

// Logs its calls. For example, "4@default+60star" means that notification 4 is sent to the channel "default" in 60 seconds, with the icon
// "star", and "-4" that it is cancelled.
struct LoggingCenter : NotificationCenter {
    void RegisterChannel(const std::string& id, const std::string& name, const std::string& description, int importance) override {
        CallLog += id + "|" + name + "|" + description + "|" + std::to_string(importance) + " ";
    }
    void Send(int id, const std::string& channel, Notification notification) override {
        constexpr std::int64_t TicksPerSecond = 10'000'000;
        const std::int64_t ticks = (notification.FireTime - DateTime::Now()).Ticks;
        const std::int64_t seconds = (ticks + TicksPerSecond / 2) / TicksPerSecond;  // rounded
        CallLog += std::to_string(id) + "@" + channel + "+" + std::to_string(seconds) + notification.SmallIcon + " ";
    }
    void Cancel(int id) override { CallLog += "-" + std::to_string(id) + " "; }
    void CancelAll() override { CallLog += "cancelAll "; }
};

struct Notifications : testing::Test {
    Notifications() {
        CallLog.clear();
        SceneObject::Make("Game").Add<Orvik::Core::DefaultGame>();
        NotificationCenter::Use(std::make_unique<LoggingCenter>());
    }
    static NotificationProbability MakeEntry(int id, int seconds, int minSecondsFromOthers, float chanceToSkip = 0) {
        auto& preset = Content::Make<LocalAutoNotificationPreset>();
        preset.SetName("N" + std::to_string(id));
        preset.UniqueID = id;
        preset.ScheduleSetup = ScheduleSetup(seconds);
        return {&preset, minSecondsFromOthers, chanceToSkip};
    }
    static NotificationsManager& MakeManager() { return *Instantiate(Content::Load<NotificationsManager>("Managers/Notifications")); }

    TestWorld World{TestWorld::Content::Shipped};
};

TEST_F(Notifications, NotificationsScheduledOnPauseAreCancelledOnResume) {
    NotificationsManager& manager = MakeManager();
    EXPECT_EQ(ConsumeCallLog(), "default|Default|General gameplay notifications|3 cancelAll ");
    EXPECT_EQ(manager.CheckIdDuplicity(), std::nullopt);
    Application::SignalPaused().Dispatch(true);
    EXPECT_EQ(ConsumeCallLog(), "1@default+86400icon_small 2@default+259200icon_small 3@default+604800icon_small ");
    Application::SignalPaused().Dispatch(false);
    EXPECT_EQ(ConsumeCallLog(), "-1 -2 -3 ");

    NotificationCenter::Current().SignalArrived.Dispatch(2, "default", Notification{.Title = "Title", .Text = "Text"});
    ASSERT_EQ(manager.ReceivedNotifications().size(), 1u);
    EXPECT_EQ(manager.ReceivedNotifications().front().UniqueID, 2);
    EXPECT_EQ(World.ConsumeWarnings(), std::vector<std::string>());
}

TEST_F(Notifications, NotificationsScheduledAtTheStartAreKeptOnResume) {
    NotificationsManager& manager = MakeManager();
    manager.NotificationPresetsByPriority = {MakeEntry(4, 60, 0)};
    manager.NotificationPresetsByPriority.front().Notification->ScheduleMode = ScheduleModes::OnGameStart;
    ConsumeCallLog();
    manager.OnInitialized();
    EXPECT_EQ(ConsumeCallLog(), "cancelAll 4@default+60icon_small ");
    Application::SignalPaused().Dispatch(true);
    Application::SignalPaused().Dispatch(false);
    EXPECT_EQ(ConsumeCallLog(), "");
}

TEST_F(Notifications, NotificationsEarlierInTheListHavePriority) {
    NotificationsManager& manager = MakeManager();
    const struct {
        std::vector<NotificationProbability> Presets;
        std::string ExpectedIds;
    } cases[] = {
        {{MakeEntry(1, 3600, 600), MakeEntry(2, 3700, 600), MakeEntry(3, 7200, 600)}, "1 3 "},
        {{MakeEntry(1, 60, 0), MakeEntry(2, 60, 0)}, "1 2 "},
        // The first notification is skipped, so the second one may have the same time.
        {{MakeEntry(1, 60, 0, 1), MakeEntry(2, 60, 100)}, "2 "},
        {{MakeEntry(1, 100, 0), MakeEntry(2, 200, 100)}, "1 2 "},
        {{{&Content::Make<LocalNotificationPreset>()}, {}, MakeEntry(4, 5, 0)}, "4 "},
    };
    for (const auto& testCase : cases) {
        manager.NotificationPresetsByPriority = testCase.Presets;
        ConsumeCallLog();
        manager.RescheduleNotifications(ScheduleModes::OnSwitchToBackground);
        std::string scheduledIds;
        for (std::size_t i = 1; i < CallLog.size(); ++i)
            if (CallLog[i] == '@') scheduledIds += CallLog.substr(i - 1, 1) + " ";  // in the log, the id is in front of each '@'
        EXPECT_EQ(scheduledIds, testCase.ExpectedIds);
    }
}

TEST_F(Notifications, ErrorsInTheListOfPresetsAreDescribed) {
    NotificationsManager& manager = MakeManager();
    const auto describeErrors = [&](std::vector<NotificationProbability> presets) {
        manager.NotificationPresetsByPriority = std::move(presets);
        return manager.CheckIdDuplicity().value_or("no errors");
    };
    EXPECT_EQ(describeErrors({}), "No notification presets! (Please use NotificationPresetsByPriority, NotificationPresets is obsolete.)");
    EXPECT_EQ(describeErrors({MakeEntry(1, 0, 0), {}}), "Empty array element");
    auto first = MakeEntry(1, 0, 0), second = MakeEntry(1, 0, 0), third = MakeEntry(1, 0, 0);
    second.Notification->SetName("B");
    third.Notification->SetName("C");
    EXPECT_EQ(describeErrors({first, {}, second, MakeEntry(2, 0, 0), third}),
              "ID duplication found! This will cause notification override.\nduplicate ID 1: N1, B, C\nEmpty array element");
}

TEST_F(Notifications, TheNotificationThatOpenedTheGameIsReportedOnce) {
    std::string clicked;
    NotificationsManager::RegisterOnClickedNotificationWhenReady([&](ALocalNotificationPreset& preset) { clicked += preset.Name() + " "; });
    NotificationsManager& manager = MakeManager();
    manager.OnNotificationClicked({.UniqueID = 99});  // there is no preset with this id
    EXPECT_EQ(clicked, "");
    manager.OnNotificationClicked({.UniqueID = 1});
    manager.OnNotificationClicked({.UniqueID = 2});
    EXPECT_EQ(clicked, "NextDay ");
}

TEST_F(Notifications, NotificationsUseThePresetOfTheirChannel) {
    const auto makeChannel = [](std::string id, std::string name, std::string icon) {
        MobileNotificationChannelPreset preset;
        preset.ID = std::move(id);
        preset.AndroidChannelName = std::move(name);
        preset.AndroidSmallIcon = std::move(icon);
        return preset;
    };
    auto& settings = Content::Make<MobileNotificationSettings>();
    SetField(settings, "_presets", std::vector{makeChannel("Events", "", "star"), makeChannel("", "", "dot")});
    const struct {
        const char *ChannelId, *ExpectedIcon;  // the icon is null if there is no such channel
    } cases[] = {{"", "star"}, {"default", "star"}, {"events", "star"}, {"DEFAULT", nullptr}, {"News", nullptr}};
    for (const auto& [channelId, expectedIcon] : cases) {
        const auto* preset = settings.TryGetPresetByChannelId(channelId);
        EXPECT_EQ(preset ? preset->AndroidSmallIcon : "none", expectedIcon ? expectedIcon : "none") << channelId;
    }
    NotificationsManager& manager = MakeManager();
    auto entry = MakeEntry(1, 60, 0);
    entry.Notification->NotificationProfile = "News";
    manager.NotificationPresetsByPriority = {entry};
    ConsumeCallLog();
    manager.OnApplicationPause(true);
    EXPECT_EQ(ConsumeCallLog(), "");
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u) << "the unknown channel is reported";
}

TEST(ScheduleSetup, PrintsTheRemainingTime) {
    EXPECT_EQ(ScheduleSetup(86400 + 3600 + 60 + 1).PrintSchedule(), "trigger in 1d, 1h, 1m, 1s");
    EXPECT_EQ(ScheduleSetup(59.9).PrintSchedule(), "trigger in 0d, 0h, 0m, 59s");
    EXPECT_TRUE(ScheduleSetup(DateTime::Now() + TimeSpan{71'700'000'000}).PrintSchedule().starts_with("trigger in 0d, 1h, 59m"));
}

}  // namespace
