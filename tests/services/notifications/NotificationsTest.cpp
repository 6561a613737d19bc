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

std::string Log;
std::string TakeLog() { return std::exchange(Log, {}); }

struct LoggingCenter : NotificationCenter {
    void RegisterChannel(const std::string& id, const std::string& name, const std::string& description, int importance) override {
        Log += id + "|" + name + "|" + description + "|" + std::to_string(importance) + " ";
    }
    void Send(int id, const std::string& channel, Notification notification) override {
        const std::int64_t seconds = ((notification.FireTime - DateTime::Now()).Ticks + 5'000'000) / 10'000'000;
        Log += std::to_string(id) + "@" + channel + "+" + std::to_string(seconds) + notification.SmallIcon + " ";
    }
    void Cancel(int id) override { Log += "-" + std::to_string(id) + " "; }
    void CancelAll() override { Log += "none "; }
};

struct Notifications : testing::Test {
    Notifications() {
        Log.clear();
        SceneObject::Make("Game").Add<Orvik::Core::DefaultGame>();
        NotificationCenter::Use(std::make_unique<LoggingCenter>());
    }
    static NotificationProbability Entry(int id, int seconds, int room, float chanceToSkip = 0) {
        auto& preset = Content::Make<LocalAutoNotificationPreset>();
        preset.SetName("N" + std::to_string(id));
        preset.UniqueID = id;
        preset.ScheduleSetup = ScheduleSetup(seconds);
        return {&preset, room, chanceToSkip};
    }
    static NotificationsManager& Make() { return *Instantiate(Content::Load<NotificationsManager>("Managers/Notifications")); }

    TestWorld World{TestWorld::Content::Shipped};
};

TEST_F(Notifications, ThoseForTheAbsentAreTakenBackWhenHeReturns) {
    NotificationsManager& manager = Make();
    EXPECT_EQ(TakeLog(), "default|Default|General gameplay notifications|3 none ");
    EXPECT_EQ(manager.CheckIdDuplicity(), std::nullopt);
    Application::SignalPaused().Dispatch(true);
    EXPECT_EQ(TakeLog(), "1@default+86400icon_small 2@default+259200icon_small 3@default+604800icon_small ");
    Application::SignalPaused().Dispatch(false);
    EXPECT_EQ(TakeLog(), "-1 -2 -3 ");

    NotificationCenter::Current().SignalArrived.Dispatch(2, "default", Notification{.Title = "Title", .Text = "Text"});
    ASSERT_EQ(manager.ReceivedNotifications().size(), 1u);
    EXPECT_EQ(manager.ReceivedNotifications().front().UniqueID, 2);
    EXPECT_EQ(World.ConsumeWarnings(), std::vector<std::string>());
}

TEST_F(Notifications, ThoseOfTheStartStayWhenHeReturns) {
    NotificationsManager& manager = Make();
    manager.NotificationPresetsByPriority = {Entry(4, 60, 0)};
    manager.NotificationPresetsByPriority.front().Notification->ScheduleMode = ScheduleModes::OnGameStart;
    TakeLog();
    manager.OnInitialized();
    EXPECT_EQ(TakeLog(), "none 4@default+60icon_small ");
    Application::SignalPaused().Dispatch(true);
    Application::SignalPaused().Dispatch(false);
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(Notifications, EarlierOnesInTheListWin) {
    NotificationsManager& manager = Make();
    const struct {
        std::vector<NotificationProbability> List;
        std::string Planned;
    } cases[] = {
        {{Entry(1, 3600, 600), Entry(2, 3700, 600), Entry(3, 7200, 600)}, "1 3 "},
        {{Entry(1, 60, 0), Entry(2, 60, 0)}, "1 2 "},
        {{Entry(1, 60, 0, 1), Entry(2, 60, 100)}, "2 "},  // one that is skipped needs no room
        {{Entry(1, 100, 0), Entry(2, 200, 100)}, "1 2 "},
        {{{&Content::Make<LocalNotificationPreset>()}, {}, Entry(4, 5, 0)}, "4 "},
    };
    for (const auto& each : cases) {
        manager.NotificationPresetsByPriority = each.List;
        TakeLog();
        manager.RescheduleNotifications(ScheduleModes::OnSwitchToBackground);
        std::string planned;
        for (std::size_t at = 0; (at = Log.find('@', at)) != std::string::npos; ++at) planned += Log.substr(at - 1, 1) + " ";
        EXPECT_EQ(planned, each.Planned);
    }
}

TEST_F(Notifications, AuthorsAreToldOfEqualIds) {
    NotificationsManager& manager = Make();
    const auto check = [&](std::vector<NotificationProbability> list) {
        manager.NotificationPresetsByPriority = std::move(list);
        return manager.CheckIdDuplicity().value_or("fine");
    };
    EXPECT_EQ(check({}), "No notification presets! (Please use NotificationPresetsByPriority, NotificationPresets is obsolete.)");
    EXPECT_EQ(check({Entry(1, 0, 0), {}}), "Empty array element");
    auto a = Entry(1, 0, 0), b = Entry(1, 0, 0), c = Entry(1, 0, 0);
    b.Notification->SetName("B");
    c.Notification->SetName("C");
    EXPECT_EQ(check({a, {}, b, Entry(2, 0, 0), c}),
              "ID duplication found! This will cause notification override.\nduplicate ID 1: N1, B, C\nEmpty array element");
}

TEST_F(Notifications, TheOneThatOpenedTheGameIsToldOnce) {
    std::string clicked;
    NotificationsManager::RegisterOnClickedNotificationWhenReady([&](ALocalNotificationPreset& preset) { clicked += preset.Name() + " "; });
    NotificationsManager& manager = Make();
    manager.OnNotificationClicked({.UniqueID = 99});
    EXPECT_EQ(clicked, "");
    manager.OnNotificationClicked({.UniqueID = 1});
    manager.OnNotificationClicked({.UniqueID = 2});
    EXPECT_EQ(clicked, "NextDay ");
}

TEST_F(Notifications, EachGoesToItsChannel) {
    const auto channel = [](std::string id, std::string name, std::string icon) {
        MobileNotificationChannelPreset preset;
        preset.ID = std::move(id);
        preset.AndroidChannelName = std::move(name);
        preset.AndroidSmallIcon = std::move(icon);
        return preset;
    };
    auto& settings = Content::Make<MobileNotificationSettings>();
    SetField(settings, "_presets", std::vector{channel("Events", "", "star"), channel("", "", "dot")});
    const struct {
        const char *Asked, *Icon;
    } cases[] = {{"", "star"}, {"default", "star"}, {"events", "star"}, {"DEFAULT", nullptr}, {"News", nullptr}};
    for (const auto& each : cases) {
        const auto* found = settings.TryGetPresetByChannelId(each.Asked);
        EXPECT_EQ(found ? found->AndroidSmallIcon : "none", each.Icon ? each.Icon : "none") << each.Asked;
    }
    NotificationsManager& manager = Make();
    auto lost = Entry(1, 60, 0);
    lost.Notification->NotificationProfile = "News";
    manager.NotificationPresetsByPriority = {lost};
    TakeLog();
    manager.OnApplicationPause(true);
    EXPECT_EQ(TakeLog(), "");
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u) << "a warning names the channel";
}

TEST(ScheduleSetup, SaysWhen) {
    EXPECT_EQ(ScheduleSetup(86400 + 3600 + 60 + 1).PrintSchedule(), "trigger in 1d, 1h, 1m, 1s");
    EXPECT_EQ(ScheduleSetup(59.9).PrintSchedule(), "trigger in 0d, 0h, 0m, 59s");
    EXPECT_TRUE(ScheduleSetup(DateTime::Now() + TimeSpan{71'700'000'000}).PrintSchedule().starts_with("trigger in 0d, 1h, 59m"));
}

}  // namespace
