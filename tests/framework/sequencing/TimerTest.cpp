/*
 * Runs the timer service, its controllers, consumers and views against a clock that the tests set
 * by hand. The fixture starts a game and a service, and writes the service's refresh events into a
 * log that the tests take and compare. Moving the clock and running frames are separate steps: the
 * first makes timers due, the second lets the service refresh and report them. To play a restart,
 * a test destroys the service's scene object and calls StartService, and the new service goes on
 * from the stored timers.
 */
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

// The time that TestTimerManager returns. It is global, so the fixture resets it to noon on 1
// March 2026 for each test.
DateTime Clock;

class TestTimerManager : public LocalTimerManager {
public:
    static void Describe(TypeBuilder<TestTimerManager>& type) { type.Base<LocalTimerManager>(); }
    DateTime GetCurrentLocalDateTime() const override { return Clock; }
};
// A negative value turns the clock back. No frame runs here, so a timer can be due before its
// expiration was reported.
void AdvanceClock(double seconds) { Clock = Clock + TimeSpan{static_cast<std::int64_t>(seconds * TicksPerSecond)}; }

struct TimerTest : testing::Test {
    TimerTest() {
        RegisterType<TestTimerManager>();
        Clock = DateTime::Of(2026, 3, 1, 12);
        SceneObject::Make("Game").Add<Core::DefaultGame>();
        StartService();
    }
    // Also called after a restart: the new service has a signal of its own, so the log listener
    // has to be added again.
    void StartService() {
        Service = &SceneObject::Make("Timers").Add<TestTimerManager>();
        Service->OnRefreshSignal.AddListener([this](TimerRefreshEvent event, const ITimerInfo& timer) {
            // An event without a timer writes its symbol alone, like the space at the end of
            // "a!a+b!c! ", which follows the expirations of one refresh.
            constexpr std::string_view eventSymbols = " +*!-";  // in the order of TimerRefreshEvent
            Log += (timer ? timer->ID : "") + eventSymbols[static_cast<std::size_t>(event)];
        });
    }
    std::string TakeLog() { return std::exchange(Log, {}); }
    TemporaryDataFolder Folder;
    std::string Log;  // e.g. "a+b!": timer a was added, b has expired; must outlive World, whose destructor still writes to the log
    TestWorld World;
    TestTimerManager* Service = nullptr;
};

std::string Consumed;
class OpenChest : public AConsumeSpecificTimerListener {
public:
    static void Describe(TypeBuilder<OpenChest>& type) { type.Base<AConsumeSpecificTimerListener>(); }

protected:
    // Removes the timer while its expiration is being handled. A CountAll listener still gets it
    // in the same round, but one that is added later does not find it any more.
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

TEST_F(TimerTest, TimersExpireInOrderAndOncePerRefresh) {
    Service->CreateTimer("b", 20);
    Service->CreateTimer("a", 10);
    Service->CreateTimer("c", 20);
    // This creates a timer in the middle of a refresh, while b and c are still waiting to expire.
    // The new a must not be handled in the same pass, otherwise it would restart and expire
    // without end.
    Service->AddExpiredTimerListener("a", [this](const ITimerInfo&) { Service->CreateTimer("a", 0.f); });
    TakeLog();
    AdvanceClock(5);
    World.RunFor(1);
    EXPECT_EQ(TakeLog(), "");
    AdvanceClock(15);  // exactly to the end of b and c
    // a ended at 10 s and the clock stands at 20 s: an overdue timer has a negative remaining time
    // until a refresh expires it.
    EXPECT_LT(*Service->GetRemainingTicks("a"), 0);
    for (int i = 0; i < 10; ++i) World.RunFrame();
    EXPECT_EQ(TakeLog(), "a!a+b!c! ") << "a timer that restarts with a duration of zero must expire in the next refresh";
    EXPECT_TRUE(Service->IsTimerExpired("b"));
    EXPECT_FALSE(Service->GetRemainingTicks("b"));
    EXPECT_TRUE(Service->RemoveTimer("b"));
    EXPECT_FALSE(Service->IsTimerDefined("b"));
}

// A timer that started under a wrong clock must not run longer than its duration once the clock is
// right again. With the clock two days ahead, the end is 49 hours away after the correction, and
// the service has to cut this to one hour. With the clock behind, the end already lies in the past
// and the timer may expire at once, so both outcomes are accepted.
TEST_F(TimerTest, TimersAreCorrectedAfterTheClockWasWrong) {
    constexpr double day = 24 * 3600, lifetime = 60 * 365 * day;
    for (const double error : {2 * day, lifetime, -day, -lifetime}) {
        for (const bool isRestarted : {false, true}) {
            AdvanceClock(error);  // the clock is wrong when the timer starts
            Service->CreateTimer("offer", 3600);
            World.RunFrame();
            AdvanceClock(-error);
            if (isRestarted) {
                DestroyNow(&Service->GetSceneObject());
                StartService();
            }
            for (int i = 0; i < 10; ++i) World.RunFrame();
            EXPECT_TRUE(Service->IsTimerExpired("offer") || *Service->GetRemainingTicks("offer") <= 3600 * TicksPerSecond) << error;
            // No frame follows, so IsTimerExpired has to notice the end by itself. The next round
            // creates "offer" again over the expired one.
            AdvanceClock(3600);
            EXPECT_TRUE(Service->IsTimerExpired("offer")) << error;
        }
    }
}

TEST_F(TimerTest, TheEndOfSummerTimeDoesNotShortenTimers) {
    Service->CreateTimer("midnight", 34200);
    AdvanceClock(20 * 60);
    // 20 minutes forward and one hour back leave the clock 2400 s before the start, so more than
    // the full duration remains. The correction of wrong clocks must leave this small shift alone,
    // or the timer would end too early on the local clock.
    AdvanceClock(-3600);
    World.RunFor(1);
    EXPECT_EQ(*Service->GetRemainingTicks("midnight"), (34200 + 2400) * TicksPerSecond);
}

// Each timer reaches its huge end in another way: from seconds and a pause, from ticks, by adding
// time twice, and by a changed duration. If a sum wrapped around, the end would lie in the past
// and the timer would not be running.
TEST_F(TimerTest, VeryLongDurationsDoNotOverflow) {
    constexpr float maxDuration = std::numeric_limits<float>::max();
    Service->CreateTimer("long", maxDuration);
    Service->CreateTimer("span", TimeSpan{std::numeric_limits<std::int64_t>::max()});
    for (const char* id : {"longer", "changed"}) Service->CreateTimer(id, 60);
    for (int i = 0; i < 2; ++i) Service->IncreaseActiveTimer("longer", maxDuration);
    Service->ChangeActiveTimerDuration("changed", maxDuration);
    Service->PauseRunningTimer("long");
    AdvanceClock(3600);
    Service->UnpauseTimer("long");
    World.RunFor(1);
    for (const char* id : {"long", "span", "longer", "changed"}) EXPECT_TRUE(Service->IsTimerRunning(id)) << id;
}

TEST_F(TimerTest, APausedTimerKeepsItsRemainingTimeAfterARestart) {
    Service->CreateTimer("chest", 60, "gold");
    AdvanceClock(10);
    Service->PauseRunningTimer("chest");
    AdvanceClock(1000);
    Service->RefreshAll();
    EXPECT_EQ(*Service->GetRemainingTicks("chest"), 50 * TicksPerSecond);

    DestroyNow(&Service->GetSceneObject());  // as when the game is started again
    StartService();
    EXPECT_TRUE(Service->IsTimerPaused("chest"));
    EXPECT_EQ(Service->UnpauseTimer("chest")->Param, "gold");
    // 50 s were left and 5 are added. After 54 s one second remains, and reaching the end exactly
    // already counts as expired.
    Service->IncreaseActiveTimer("chest", 5);
    AdvanceClock(54);
    EXPECT_TRUE(Service->IsTimerRunning("chest"));
    AdvanceClock(1);
    EXPECT_FALSE(Service->IsTimerRunning("chest"));

    Service->CreateTimer("gone", 60);
    Service->PauseRunningTimer("gone");
    AdvanceClock(1000);
    Service->ChangeActiveTimerDuration("gone", 30);
    EXPECT_EQ(*Service->GetRemainingTicks("gone"), 30 * TicksPerSecond);
    EXPECT_TRUE(Service->ExpireActiveTimer("gone", false, true));
    EXPECT_TRUE(Service->GetTimerInfo("gone")->IsPaused()) << "the timer must stay paused, with no time left";
    EXPECT_TRUE(Service->ExpireActiveTimer("gone", true, true));
    EXPECT_TRUE(Service->GetExpiredTimerInfo("gone"));
}

TEST_F(TimerTest, TheListOfALoadedTimerDeterminesItsState) {
    DestroyNow(&Service->GetSceneObject());
    // The other members of these timers contradict the lists, as in a manipulated file.
    Saving::Dirty::JsonDataStorageDirty<TimeManagerSO> file("casy", BuildSettings::TimersKeyPiece, false);
    const std::int64_t end = Clock.Ticks + 60 * TicksPerSecond;
    file.Data().RunningTimers = {std::make_shared<TimerInfoSO>(TimerInfoSO{"running", {}, 60, end, end, true, false})};
    file.Data().PausedTimers = {std::make_shared<TimerInfoSO>(TimerInfoSO{"paused", {}, 60, end, 0, true, false})};
    file.Data().ExpiredTimers = {std::make_shared<TimerInfoSO>(TimerInfoSO{"expired", {}, 60, end, end, false, false})};
    file.Save();
    StartService();
    // Adding zero seconds changes no end, but its success shows that the timer was loaded as an
    // active one.
    EXPECT_TRUE(Service->IncreaseActiveTimer("running", 0));
    EXPECT_TRUE(Service->IncreaseActiveTimer("paused", 0));
    AdvanceClock(60);
    EXPECT_TRUE(Service->IsTimerExpired("running"));
    EXPECT_EQ(Service->GetRemainingTicks("paused"), 60 * TicksPerSecond);
    EXPECT_TRUE(Service->GetTimerInfo("expired")->IsExpired);
}

TEST_F(TimerTest, ASaveIdCannotPlaceTheFileOutsideTheDataFolder) {
    DestroyNow(&Service->GetSceneObject());
    SceneObject& object = SceneObject::Make("Timers");
    // The object is inactive while the ID is set, so that the service has the ID when it is
    // activated. "../victim" would lead out of the data folder, so the service has to log it and
    // use the file "casy" instead.
    object.SetActive(false);
    TestTimerManager& service = object.Add<TestTimerManager>();
    SetField(service, "UniqueSaveID", std::string("../victim"));
    object.SetActive(true);
    service.CreateTimer("chest", 60);
    World.RunFor(1.2);
    EXPECT_FALSE(std::filesystem::exists(Folder.Path() / "../victim.dat"));
    EXPECT_TRUE(std::filesystem::exists(Folder.Path() / "casy.dat"));
    EXPECT_TRUE(World.HasLogged("'../victim'"));
}

TEST_F(TimerTest, AControllerReportsTheStateOfItsTimer) {
    auto& controller = SceneObject::Make("Chest").Add<BaseTimerController>();
    controller.SignalOnTimerStateChange.AddListener([&](TimerState state) { Log += std::to_string(static_cast<int>(state)); });
    controller.SetTimerID("chest");
    EXPECT_EQ(TakeLog(), "") << "a controller must not report a state before its first frame";
    World.RunFrame();
    EXPECT_EQ(TakeLog().back(), '1');
    controller.StartTimer(30);
    // TogglePause returns whether the timer is paused now. The clock stands still meanwhile, so 30
    // s and the added 10 make exactly 40.
    EXPECT_TRUE(controller.TogglePause());
    EXPECT_FALSE(controller.TogglePause());
    controller.AddTime(10);
    EXPECT_EQ(controller.GetRemainingTime(), 40);
    controller.ExpireTimer(false, true);
    controller.RemoveTimer();
    // The service's entry comes first and the controller's state follows it: +2 started, *3
    // paused, *2 resumed, *2 time added, !4 expired, -1 removed.
    EXPECT_EQ(TakeLog(), "chest+2chest*3chest*2chest*2chest!4chest-1");
    EXPECT_EQ(controller.GetRemainingTime(), std::numeric_limits<double>::max());

    controller.StartTimer(30);
    controller.SetEnabled(false);
    TakeLog();
    controller.SetEnabled(true);
    EXPECT_EQ(TakeLog(), "22")
        << "enabling the controller must report the state twice, so that listeners added by the first signal get the second";

    auto& preset = Content::Make<TimerPreset>();
    preset.TimerID = "box";
    preset.Duration = 20;
    SceneObject& box = SceneObject::Make("Box");
    box.SetActive(false);
    auto& presetController = box.Add<PresetTimerController>();
    SetField(presetController, "_timerPreset", Ref<TimerPreset>(&preset));
    box.SetActive(true);
    EXPECT_TRUE(presetController.StartTimerFromPreset());
    EXPECT_EQ(presetController.GetRemainingTime(), 20);
}

TEST_F(TimerTest, AControllerThatIsDeactivatedDuringASignalStaysDisabled) {
    auto& first = SceneObject::Make("Hides").Add<BaseTimerController>();
    auto& second = SceneObject::Make("Hidden").Add<BaseTimerController>();
    for (BaseTimerController* controller : {&first, &second}) controller->SetTimerID("chest");
    World.RunFrame();
    // Both controllers follow the same timer, and this listener switches off the second one while
    // the service is still reporting the new timer. The second must end as Undefined.
    first.SignalOnTimerStateChange.AddListener([&](TimerState state) {
        if (state == TimerState::Running) second.GetSceneObject().SetActive(false);
    });
    Service->CreateTimer("chest", 10);
    EXPECT_EQ(second.State(), TimerState::Undefined);
    second.SignalOnTimerStateChange.AddListener([](TimerState) { ADD_FAILURE() << "the controller is inactive"; });
    AdvanceClock(10);
    World.RunFor(1);
}

TEST_F(TimerTest, ExpiredTimersAreConsumedOnce) {
    const auto consumedAfter = [this](double seconds) {
        AdvanceClock(seconds);
        for (int i = 0; i < 11; ++i) World.RunFrame();
        return std::exchange(Consumed, {});
    };
    Service->CreateTimer("chest", 10);
    Service->CreateTimer("box", 10);
    AdvanceClock(10);  // the timers are due, but were not refreshed yet
    auto& chest = SceneObject::Make("Chest").Add<OpenChest>();
    chest.SetTimerID("chest");
    EXPECT_EQ(consumedAfter(0), "chest ");
    auto& all = SceneObject::Make("All").Add<CountAll>();
    // The box timer was due before CountAll existed and is still consumed, as nobody has removed
    // it. The chest timer is missing because OpenChest removed it.
    EXPECT_EQ(consumedAfter(0), "(box) ");

    Service->CreateTimer("chest", 10);
    EXPECT_EQ(consumedAfter(9), "");
    // The listener for one timer comes before the listener for all, and both get the timer
    // although the first one removes it.
    EXPECT_EQ(consumedAfter(1), "chest (chest) ");
    DestroyNow(&all);
    chest.SetEnabled(false);
    Service->CreateTimer("chest", 10);
    EXPECT_EQ(consumedAfter(10), "");
}

TEST_F(TimerTest, AViewShowsTheRemainingTime) {
    SceneObject& object = SceneObject::Make("Offer", {}, true);
    auto& text = object.Add<RichTextLabel>();
    auto& controller = object.Add<BaseTimerController>();
    auto& view = object.Add<Timer::View::TimerView>();
    SetField(view, "TimeText", Ref<RichTextLabel>(&text));
    controller.SetTimerID("offer");
    // 26 hours and 3 minutes: the view shows the two largest units, so the minutes are dropped.
    // Later, 180 - 135 = 45 s are left.
    controller.StartTimer(26 * 3600 + 180);
    view.SetBaseTimerController(&controller);
    view.OnShowView(nullptr);
    EXPECT_EQ(text.Text(), "1d02h");
    AdvanceClock(26 * 3600 + 135);
    World.RunFor(0.3);
    EXPECT_EQ(text.Text(), "45s");
    view.OnHideView(nullptr);
    EXPECT_EQ(text.Text(), "0s");

    auto& simple = object.Add<Timer::View::SimpleTimerView>();
    SetField(simple, "TimeText", Ref<RichTextLabel>(&text));
    text.SetText("soon");
    simple.OnShowView(nullptr);
    simple.OnHideView(nullptr);
    World.RunFrame();
    EXPECT_EQ(text.Text(), "soon") << "the view was hidden before the end of the frame, so its text must not change";
}

TEST(TimerUtils, FindTheNextTimeOfDay) {
    const DateTime sunday = DateTime::Of(2026, 3, 1, 10);
    // It is Sunday, 10:00. 9:30 has passed, so the next one is 23.5 hours away, while 10:00 itself
    // gives 0 and not a full day. Hour 30 ends up at midnight, in 14 hours. The leading 2 in the
    // last case is a weekday counted from Sunday as 0: Tuesday 9:30 is 47.5 hours away.
    const struct {
        TimeSpan Duration;
        double ExpectedHours;
    } cases[] = {{TimerUtils::GetExpirationDurationForTimeOfDay(sunday, 9, 30, 0), 23.5},
                 {TimerUtils::GetExpirationDurationForTimeOfDay(sunday, 10, 0, 0), 0},
                 {TimerUtils::GetExpirationDurationForTimeOfDay(sunday, 10, 30, 0), 0.5},
                 {TimerUtils::GetExpirationDurationForHour(sunday, 30), 14},
                 {TimerUtils::GetExpirationDurationForTimeOfDay(sunday, 2, 9, 30, 0), 47.5}};
    for (const auto& [duration, expectedHours] : cases)
        EXPECT_EQ(duration.Ticks, static_cast<std::int64_t>(expectedHours * 3600) * TicksPerSecond) << expectedHours;

    EXPECT_EQ(TimerUtils::DateTimeFromTimestampInSeconds(1772359200), sunday);
    EXPECT_EQ(TimerUtils::DateTimeFromTimestampInMilliseconds(1772359200000), sunday);
    EXPECT_GT(TimerUtils::DateTimeFromTimestampInSeconds(std::numeric_limits<std::int64_t>::max()), sunday)
        << "a timestamp that is too large must give the last possible date";
    EXPECT_GE(DateTime::UtcNow(), TimerUtils::DateTimeFromTimestampInSeconds(TimerUtils::GetTimeStampUTCForNow()));
}

TEST_F(TimerTest, TheNextTimeOfDayUsesTheClockOfTheTimerService) {
    // The fixture's clock says Sunday 12:00, so 13:00 is one hour away, and 13:00 on weekday 1,
    // Monday, is 25. The fixture does not fix the UTC time, so that result is merely limited to
    // one day.
    EXPECT_EQ(TimerUtils::GetExpirationDurationForLocalTimeOfDay(13, 0, 0).Ticks, 3600 * TicksPerSecond);
    EXPECT_EQ(TimerUtils::GetExpirationDurationForLocalTimeOfDay(1, 13, 0, 0).Ticks, 25 * 3600 * TicksPerSecond);
    EXPECT_LE(TimerUtils::GetExpirationDurationForUtcTimeOfDay(13, 0, 0).Ticks, 24 * 3600 * TicksPerSecond);
}
