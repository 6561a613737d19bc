#include <gtest/gtest.h>

#include "BuildSettings.h"
#include "engine/content/Content.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/AGame.h"
#include "framework/sequencing/timers/ConsumeTimerListeners.h"
#include "framework/sequencing/timers/TimerViews.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik;
using namespace Orvik::Timer;

namespace {

DateTime Clock;

class TestTimers : public LocalTimerManager {
public:
    static void Describe(TypeBuilder<TestTimers>& type) { type.Base<LocalTimerManager>(); }
    DateTime GetCurrentLocalDateTime() const override { return Clock; }
};
void Pass(double seconds) { Clock = Clock + TimeSpan{static_cast<std::int64_t>(seconds * TicksPerSecond)}; }

struct TimerTest : testing::Test {
    TimerTest() {
        RegisterType<TestTimers>();
        Clock = DateTime::Of(2026, 3, 1, 12);
        SceneObject::Make("Game").Add<Core::DefaultGame>();
        StartService();
    }
    void StartService() {
        Service = &SceneObject::Make("Timers").Add<TestTimers>();
        Service->OnRefreshSignal.AddListener([this](TimerRefreshEvent event, const ITimerInfo& timer) {
            constexpr std::string_view signs = " +*!-";
            Log += (timer ? timer->ID : "") + signs[static_cast<std::size_t>(event)];
        });
    }
    std::string TakeLog() { return std::exchange(Log, {}); }
    TemporaryDataFolder Folder;
    std::string Log;  // the world still tells what ends
    TestWorld World;
    TestTimers* Service = nullptr;
};

std::string Consumed;
class OpenChest : public AConsumeSpecificTimerListener {
public:
    static void Describe(TypeBuilder<OpenChest>& type) { type.Base<AConsumeSpecificTimerListener>(); }

protected:
    void OnConsume(const ITimerInfo& timer) override {
        Consumed += timer->ID + " ";
        TimerManager()->RemoveExpiredTimer(timer->ID);
    }
};
class CountAll : public AConsumeTimersListener {
public:
    static void Describe(TypeBuilder<CountAll>& type) { type.Base<AConsumeTimersListener>(); }

protected:
    void OnConsume(const ITimerInfo& timer) override { Consumed += "(" + timer->ID + ") "; }
};

}  // namespace

TEST_F(TimerTest, RunOutInOrderAndOnceInAPass) {
    Service->CreateTimer("b", 20);
    Service->CreateTimer("a", 10);
    Service->CreateTimer("c", 20);
    Service->AddExpiredTimerListener("a", [this](const ITimerInfo&) { Service->CreateTimer("a", 0.f); });
    TakeLog();
    Pass(5);
    World.RunFor(1);
    EXPECT_EQ(TakeLog(), "");
    Pass(15);  // the end itself counts
    EXPECT_LT(*Service->GetRemainingTicks("a"), 0);
    for (int i = 0; i < 10; ++i) World.RunFrame();
    EXPECT_EQ(TakeLog(), "a!a+b!c! ") << "what starts again without time waits for the next pass";
    EXPECT_TRUE(Service->IsTimerExpired("b"));
    EXPECT_FALSE(Service->GetRemainingTicks("b"));
    EXPECT_TRUE(Service->RemoveTimer("b"));
    EXPECT_FALSE(Service->IsTimerDefined("b"));
}

TEST_F(TimerTest, AClockThatWasWrongOnceLeavesNoTimerWrong) {
    constexpr double day = 24 * 3600, lifetime = 60 * 365 * day;
    for (const double error : {2 * day, lifetime, -day, -lifetime}) {
        for (const bool isRestarted : {false, true}) {
            Pass(error);  // the clock is wrong, and a timer begins
            Service->CreateTimer("offer", 3600);
            World.RunFrame();
            Pass(-error);
            if (isRestarted) {
                DestroyNow(&Service->GetSceneObject());
                StartService();
            }
            for (int i = 0; i < 10; ++i) World.RunFrame();
            EXPECT_TRUE(Service->IsTimerExpired("offer") || *Service->GetRemainingTicks("offer") <= 3600 * TicksPerSecond) << error;
            Pass(3600);
            EXPECT_TRUE(Service->IsTimerExpired("offer")) << error;
        }
    }
}

TEST_F(TimerTest, AnHourTwiceInAutumnEndsNothingTooSoon) {
    Service->CreateTimer("midnight", 34200);
    Pass(20 * 60);
    Pass(-3600);
    World.RunFor(1);
    EXPECT_EQ(*Service->GetRemainingTicks("midnight"), (34200 + 2400) * TicksPerSecond);
}

TEST_F(TimerTest, OneMayLastForEver) {
    constexpr float most = std::numeric_limits<float>::max();
    Service->CreateTimer("long", most);
    Service->CreateTimer("span", TimeSpan{std::numeric_limits<std::int64_t>::max()});
    for (const char* id : {"longer", "changed"}) Service->CreateTimer(id, 60);
    for (int i = 0; i < 2; ++i) Service->IncreaseActiveTimer("longer", most);
    Service->ChangeActiveTimerDuration("changed", most);
    Service->PauseRunningTimer("long");
    Pass(3600);
    Service->UnpauseTimer("long");
    World.RunFor(1);
    for (const char* id : {"long", "span", "longer", "changed"}) EXPECT_TRUE(Service->IsTimerRunning(id)) << id;
}

TEST_F(TimerTest, APauseMovesTheEndAndSurvivesARestart) {
    Service->CreateTimer("chest", 60, "gold");
    Pass(10);
    Service->PauseRunningTimer("chest");
    Pass(1000);
    Service->RefreshAll();
    EXPECT_EQ(*Service->GetRemainingTicks("chest"), 50 * TicksPerSecond);

    DestroyNow(&Service->GetSceneObject());  // the next run
    StartService();
    EXPECT_TRUE(Service->IsTimerPaused("chest"));
    EXPECT_EQ(Service->UnpauseTimer("chest")->Param, "gold");
    Service->IncreaseActiveTimer("chest", 5);
    Pass(54);
    EXPECT_TRUE(Service->IsTimerRunning("chest"));
    Pass(1);
    EXPECT_FALSE(Service->IsTimerRunning("chest"));

    Service->CreateTimer("gone", 60);
    Service->PauseRunningTimer("gone");
    Pass(1000);
    Service->ChangeActiveTimerDuration("gone", 30);
    EXPECT_EQ(*Service->GetRemainingTicks("gone"), 30 * TicksPerSecond);
    EXPECT_TRUE(Service->ExpireActiveTimer("gone", false, true));
    EXPECT_TRUE(Service->GetTimerInfo("gone")->IsPaused()) << "without time, and still paused";
    EXPECT_TRUE(Service->ExpireActiveTimer("gone", true, true));
    EXPECT_TRUE(Service->GetExpiredTimerInfo("gone"));
}

TEST_F(TimerTest, AStrangersTimersAreWhatTheirListsSay) {
    DestroyNow(&Service->GetSceneObject());
    Saving::Dirty::JsonDataStorageDirty<TimeManagerSO> file("casy", BuildSettings::TimersKeyPiece, false);
    const std::int64_t end = Clock.Ticks + 60 * TicksPerSecond;
    file.Data().RunningTimers = {std::make_shared<TimerInfoSO>(TimerInfoSO{"running", {}, 60, end, end, true, false})};
    file.Data().PausedTimers = {std::make_shared<TimerInfoSO>(TimerInfoSO{"paused", {}, 60, end, 0, true, false})};
    file.Data().ExpiredTimers = {std::make_shared<TimerInfoSO>(TimerInfoSO{"expired", {}, 60, end, end, false, false})};
    file.Save();
    StartService();
    EXPECT_TRUE(Service->IncreaseActiveTimer("running", 0));
    EXPECT_TRUE(Service->IncreaseActiveTimer("paused", 0));
    Pass(60);
    EXPECT_TRUE(Service->IsTimerExpired("running"));
    EXPECT_EQ(Service->GetRemainingTicks("paused"), 60 * TicksPerSecond);
    EXPECT_TRUE(Service->GetTimerInfo("expired")->IsExpired);
}

TEST_F(TimerTest, NoAuthoredNameLeadsItsFileOutOfTheDataFolder) {
    DestroyNow(&Service->GetSceneObject());
    SceneObject& place = SceneObject::Make("Timers");
    place.SetActive(false);
    TestTimers& service = place.Add<TestTimers>();
    SetField(service, "UniqueSaveID", std::string("../victim"));
    place.SetActive(true);
    service.CreateTimer("chest", 60);
    World.RunFor(1.2);
    EXPECT_FALSE(std::filesystem::exists(Folder.Path() / "../victim.dat"));
    EXPECT_TRUE(std::filesystem::exists(Folder.Path() / "casy.dat"));
    EXPECT_TRUE(World.HasLogged("'../victim'"));
}

TEST_F(TimerTest, AControllerTellsWhatBecomesOfItsTimer) {
    auto& controller = SceneObject::Make("Chest").Add<BaseTimerController>();
    controller.SignalOnTimerStateChange.AddListener([&](TimerState state) { Log += std::to_string(static_cast<int>(state)); });
    controller.SetTimerID("chest");
    EXPECT_EQ(TakeLog(), "") << "not before its first frame";
    World.RunFrame();
    EXPECT_EQ(TakeLog().back(), '1');
    controller.StartTimer(30);
    EXPECT_TRUE(controller.TogglePause());
    EXPECT_FALSE(controller.TogglePause());
    controller.AddTime(10);
    EXPECT_EQ(controller.GetRemainingTime(), 40);
    controller.ExpireTimer(false, true);
    controller.RemoveTimer();
    EXPECT_EQ(TakeLog(), "chest+2chest*3chest*2chest*2chest!4chest-1");
    EXPECT_EQ(controller.GetRemainingTime(), std::numeric_limits<double>::max());

    controller.StartTimer(30);
    controller.SetEnabled(false);
    TakeLog();
    controller.SetEnabled(true);
    EXPECT_EQ(TakeLog(), "22") << "whoever subscribes at the first notice hears the second";

    auto& preset = Content::Make<TimerPreset>();
    preset.TimerID = "box";
    preset.Duration = 20;
    SceneObject& box = SceneObject::Make("Box");
    box.SetActive(false);
    auto& authored = box.Add<PresetTimerController>();
    SetField(authored, "_timerPreset", Ref<TimerPreset>(&preset));
    box.SetActive(true);
    EXPECT_TRUE(authored.StartTimerFromPreset());
    EXPECT_EQ(authored.GetRemainingTime(), 20);
}

TEST_F(TimerTest, AControllerThatIsHiddenAtTheNewsSleepsOn) {
    auto& first = SceneObject::Make("Hides").Add<BaseTimerController>();
    auto& second = SceneObject::Make("Hidden").Add<BaseTimerController>();
    for (BaseTimerController* controller : {&first, &second}) controller->SetTimerID("chest");
    World.RunFrame();
    first.SignalOnTimerStateChange.AddListener([&](TimerState state) {
        if (state == TimerState::Running) second.GetSceneObject().SetActive(false);
    });
    Service->CreateTimer("chest", 10);
    EXPECT_EQ(second.State(), TimerState::Undefined);
    second.SignalOnTimerStateChange.AddListener([](TimerState) { ADD_FAILURE() << "it is hidden"; });
    Pass(10);
    World.RunFor(1);
}

TEST_F(TimerTest, WhatHasRunOutIsConsumedOnce) {
    const auto consumedIn = [this](double seconds) {
        Pass(seconds);
        for (int i = 0; i < 11; ++i) World.RunFrame();
        return std::exchange(Consumed, {});
    };
    Service->CreateTimer("chest", 10);
    Service->CreateTimer("box", 10);
    Pass(10);  // due, and nobody has looked yet
    auto& chest = SceneObject::Make("Chest").Add<OpenChest>();
    chest.SetTimerID("chest");
    EXPECT_EQ(consumedIn(0), "chest ");
    auto& all = SceneObject::Make("All").Add<CountAll>();
    EXPECT_EQ(consumedIn(0), "(box) ");

    Service->CreateTimer("chest", 10);
    EXPECT_EQ(consumedIn(9), "");
    EXPECT_EQ(consumedIn(1), "chest (chest) ");
    DestroyNow(&all);
    chest.SetEnabled(false);
    Service->CreateTimer("chest", 10);
    EXPECT_EQ(consumedIn(10), "");
}

TEST_F(TimerTest, AViewShowsTheTimeThatIsLeft) {
    SceneObject& place = SceneObject::Make("Offer", {}, true);
    auto& text = place.Add<RichTextLabel>();
    auto& controller = place.Add<BaseTimerController>();
    auto& view = place.Add<Timer::View::TimerView>();
    SetField(view, "TimeText", Ref<RichTextLabel>(&text));
    controller.SetTimerID("offer");
    controller.StartTimer(26 * 3600 + 180);
    view.SetBaseTimerController(&controller);
    view.OnShowView(nullptr);
    EXPECT_EQ(text.Text(), "1d02h");
    Pass(26 * 3600 + 135);
    World.RunFor(0.3);
    EXPECT_EQ(text.Text(), "45s");
    view.OnHideView(nullptr);
    EXPECT_EQ(text.Text(), "0s");

    auto& simple = place.Add<Timer::View::SimpleTimerView>();
    SetField(simple, "TimeText", Ref<RichTextLabel>(&text));
    text.SetText("soon");
    simple.OnShowView(nullptr);
    simple.OnHideView(nullptr);
    World.RunFrame();
    EXPECT_EQ(text.Text(), "soon") << "hidden again before the frame's end";
}

TEST(TimerUtils, FindTheNextTimeOfDay) {
    const DateTime sunday = DateTime::Of(2026, 3, 1, 10);
    const struct {
        TimeSpan Wait;
        double Hours;
    } cases[] = {{TimerUtils::GetExpirationDurationForTimeOfDay(sunday, 9, 30, 0), 23.5},
                 {TimerUtils::GetExpirationDurationForTimeOfDay(sunday, 10, 0, 0), 0},
                 {TimerUtils::GetExpirationDurationForTimeOfDay(sunday, 10, 30, 0), 0.5},
                 {TimerUtils::GetExpirationDurationForHour(sunday, 30), 14},
                 {TimerUtils::GetExpirationDurationForTimeOfDay(sunday, 2, 9, 30, 0), 47.5}};
    for (const auto& each : cases) EXPECT_EQ(each.Wait.Ticks, static_cast<std::int64_t>(each.Hours * 3600) * TicksPerSecond) << each.Hours;

    EXPECT_EQ(TimerUtils::DateTimeFromTimestampInSeconds(1772359200), sunday);
    EXPECT_EQ(TimerUtils::DateTimeFromTimestampInMilliseconds(1772359200000), sunday);
    EXPECT_GT(TimerUtils::DateTimeFromTimestampInSeconds(std::numeric_limits<std::int64_t>::max()), sunday) << "the last date there is";
    EXPECT_GE(DateTime::UtcNow(), TimerUtils::DateTimeFromTimestampInSeconds(TimerUtils::GetTimeStampUTCForNow()));
}
TEST_F(TimerTest, TheNextTimeOfDayFollowsTheServicesClock) {
    EXPECT_EQ(TimerUtils::GetExpirationDurationForLocalTimeOfDay(13, 0, 0).Ticks, 3600 * TicksPerSecond);
    EXPECT_EQ(TimerUtils::GetExpirationDurationForLocalTimeOfDay(1, 13, 0, 0).Ticks, 25 * 3600 * TicksPerSecond);
    EXPECT_LE(TimerUtils::GetExpirationDurationForUtcTimeOfDay(13, 0, 0).Ticks, 24 * 3600 * TicksPerSecond);
}
