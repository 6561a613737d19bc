// Tests of the desktop implementation of phone functions, and of the local substitutes for third-party services.
#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <limits>
#include <thread>

#include "engine/platform/Device.h"
#include "engine/platform/Host.h"
#include "engine/platform/LocalAdMediation.h"
#include "engine/platform/LocalAnalyticsSdk.h"
#include "engine/platform/NotificationCenter.h"
#include "engine/platform/Phone.h"
#include "engine/platform/Preferences.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using Names = std::vector<std::string>;

TEST(Phone, TheDesktopOnlyOpensWebAddresses) {
    TestWorld world;
    const TemporaryFolder folder;
    // Replaces the program that opens web addresses with a script that writes them to a file.
    const auto openedAddresses = folder.Path() / "opened";
    std::ofstream(folder.Path() / "xdg-open") << "#!/bin/sh\necho \"$1\" >>" << openedAddresses << "\n";
    std::filesystem::permissions(folder.Path() / "xdg-open", std::filesystem::perms::owner_all);
    if (access((folder.Path() / "xdg-open").c_str(), X_OK) != 0) GTEST_SKIP() << "programs in the temporary folder cannot be executed";
    const ScopedEnvironmentVariable path("PATH", folder.Path().string() + ":" + getenv("PATH"));

    for (const char* refused : {"file:///etc/passwd", "-version", "", "https:", "javascript://x", "https://a b", "https://a\n"})
        Phone::Current().OpenUrl(refused);
    EXPECT_EQ(world.ConsumeWarnings().size(), 7u);
    Phone::Current().OpenUrl("HTTPS://example.com/a?b=$(c)&d='e'");
    std::string line;
    for (int i = 0; i < 500 && line.empty(); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        std::ifstream file(openedAddresses);
        std::getline(file, line);
    }
    EXPECT_EQ(line, "HTTPS://example.com/a?b=$(c)&d='e'");
    EXPECT_TRUE(world.ConsumeWarnings().empty());
    EXPECT_FALSE(Phone::Current().CanVibrate());
    EXPECT_FALSE(Phone::Current().MoveToBackground());
}

TEST(Phone, CanBeReplacedUntilStaticStateIsReset) {
    struct VibratingPhone : Phone {
        bool CanVibrate() override { return true; }
    };
    TestWorld world;
    Phone::Use(std::make_unique<VibratingPhone>());
    EXPECT_TRUE(Phone::Current().CanVibrate());
    Phone::Use(nullptr);
    EXPECT_FALSE(Phone::Current().CanVibrate());
}

TEST(NotificationCenter, ReportsNotificationsWhenTheyBecomeDue) {
    TestWorld world;
    NotificationCenter& center = NotificationCenter::Current();
    Names arrived;
    center.SignalArrived.AddListener({&world, [&](int id, const std::string& channel, const Notification& notification) {
                                          arrived.push_back(std::to_string(id) + channel + notification.Title);
                                          if (id == 5) center.Cancel(6);
                                      }});
    const auto at = [](int minute) { return DateTime::Of(2021, 5, 4, 12, minute); };
    const auto step = [&](int minute) {
        center.Step(at(minute));
        return std::exchange(arrived, {});
    };
    center.Send(1, "a", {.Title = "old", .FireTime = at(10)});
    center.Send(1, "b", {.Title = "new", .FireTime = at(20)});
    center.Send(2, "a", {.Title = "gone", .FireTime = at(10)});
    center.Send(3, "a", {.Title = "again", .FireTime = at(10), .RepeatInterval = TimeSpan{10 * 600'000'000LL}});
    center.Cancel(2);
    EXPECT_EQ(step(9), Names{});
    EXPECT_EQ(step(10), Names{"3aagain"});
    EXPECT_EQ(step(19), Names{});
    EXPECT_EQ(step(45), (Names{"1bnew", "3aagain"})) << "repetitions that were missed are reported only once";
    EXPECT_EQ(step(49), Names{});
    EXPECT_EQ(step(50), Names{"3aagain"});
    center.Send(5, "a", {.Title = "first", .FireTime = at(51)});
    center.Send(6, "a", {.Title = "cancelled by it", .FireTime = at(51)});
    EXPECT_EQ(step(51), Names{"5afirst"});
    center.CancelAll();
    EXPECT_EQ(step(59), Names{});
}

namespace {

// Runs the local adverts. Logs their signals and everything that they show on the screen.
struct Adverts : AdStage, RefTarget {
    explicit Adverts(TestWorld& world) {
        const auto logSignal = [&](Signal<>& signal, const char* name) {
            signal.AddListener({&world, [this, name] { Log.emplace_back(name); }});
        };
        logSignal(Ads.SignalBannerLoaded, "banner loaded");
        logSignal(Ads.SignalBannerLoadFailed, "no banner");
        logSignal(Ads.SignalInterstitialReady, "ready");
        logSignal(Ads.SignalInterstitialLoadFailed, "not ready");
        logSignal(Ads.SignalInterstitialShowFailed, "show failed");
        logSignal(Ads.SignalInterstitialClosed, "closed");
        logSignal(Ads.SignalVideoAvailabilityChanged, "video available");
        logSignal(Ads.SignalVideoRewarded, "rewarded");
        logSignal(Ads.SignalVideoShowFailed, "video failed");
        logSignal(Ads.SignalVideoClosed, "video closed");
        logSignal(Ads.SignalOfferWallOpened, "wall opened");
        logSignal(Ads.SignalOfferWallClosed, "wall closed");
        logSignal(Ads.SignalOfferWallShowFailed, "wall failed");
        Ads.SignalCreditsFailed.AddListener({&world, [this](const std::string&) { Log.emplace_back("no credits"); }});
        Ads.SignalCredited.AddListener({&world, [this](const std::map<std::string, std::string>& credits) {
                                            Log.push_back(credits.at("credits") + " of " + credits.at("totalCredits"));
                                        }});
        SetNetworkReachable(true);
    }
    void ShowFullScreenAd(AdUnit) override { Log.emplace_back("ad shown"); }
    void HideFullScreenAd() override { Log.emplace_back("ad hidden"); }
    void ShowBanner(AdBannerSize, bool top) override { Log.emplace_back(top ? "banner at top" : "banner at bottom"); }
    void HideBanner() override { Log.emplace_back("no banner"); }
    Names RunFor(double seconds) {  // returns what has been logged since the last call
        constexpr double StepSeconds = 0.25, RoundingTolerance = 0.01;
        for (double remaining = seconds; remaining > RoundingTolerance; remaining -= StepSeconds) Ads.Step(StepSeconds);
        return std::exchange(Log, {});
    }
    const TemporaryDataFolder Folder;
    LocalAdMediation Ads;
    Names Log;
};

}  // namespace

TEST(LocalAdMediation, RewardsThePlayerForWatchingAVideoToItsEnd) {
    TestWorld world;
    Adverts adverts(world);
    LocalAdMediation& ads = adverts.Ads;

    ads.ShowRewardedVideo({});
    EXPECT_EQ(adverts.Log, Names{}) << "signals are only dispatched in Step()";
    EXPECT_EQ(adverts.RunFor(0.25), (Names{"video failed", "video closed"}));
    ads.Initialize("key", AdUnit::RewardedVideo);
    EXPECT_EQ(adverts.RunFor(0.75), Names{});
    EXPECT_FALSE(ads.IsRewardedVideoAvailable());
    EXPECT_EQ(adverts.RunFor(0.25), Names{"video available"});

    ads.ShowRewardedVideo("level_end");
    EXPECT_FALSE(ads.IsRewardedVideoAvailable());
    EXPECT_EQ(adverts.RunFor(4.75), Names{});
    ads.SetPaused(true);
    EXPECT_EQ(adverts.RunFor(10), Names{});
    ads.SetPaused(false);
    EXPECT_EQ(adverts.RunFor(0.25), (Names{"rewarded", "video closed"}))
        << "without a stage, nobody can close the video, so it closes itself";
    EXPECT_EQ(adverts.RunFor(1), Names{"video available"});

    ads.SetStage(&adverts);
    ads.ShowRewardedVideo({});
    EXPECT_EQ(adverts.RunFor(2), Names{"ad shown"});
    ads.CloseFullScreenAd();
    EXPECT_EQ(adverts.Log, Names{});
    EXPECT_EQ(adverts.RunFor(0.25), (Names{"ad hidden", "video closed"})) << "the player has closed the video too early for a reward";
    EXPECT_EQ(adverts.RunFor(1), Names{"video available"});

    ads.ShowRewardedVideo({});
    EXPECT_EQ(adverts.RunFor(20), Names{"ad shown"}) << "the video stays until the player closes it";
    ads.CloseFullScreenAd();
    EXPECT_EQ(adverts.RunFor(0.25), (Names{"ad hidden", "rewarded", "video closed"}));
}

TEST(LocalAdMediation, AnInterstitialCanOnlyBeClosedAfterSomeSeconds) {
    TestWorld world;
    Adverts adverts(world);
    LocalAdMediation& ads = adverts.Ads;
    for (const char* state : {"not loaded yet", "already loaded"}) {
        ads.LoadInterstitial();
        EXPECT_EQ(adverts.RunFor(1), Names{"ready"}) << state;
    }
    ads.ShowInterstitial();
    EXPECT_FALSE(ads.IsInterstitialReady());
    EXPECT_EQ(adverts.RunFor(3), Names{"closed"});
    ads.ShowInterstitial();
    EXPECT_EQ(adverts.RunFor(5), Names{"show failed"}) << "an interstitial must be loaded again each time";

    ads.SetStage(&adverts);
    ads.LoadInterstitial();
    adverts.RunFor(1);
    ads.ShowInterstitial();
    ads.CloseFullScreenAd();
    EXPECT_EQ(adverts.RunFor(3), Names{"ad shown"});
    ads.CloseFullScreenAd();
    EXPECT_EQ(adverts.RunFor(0.25), (Names{"ad hidden", "closed"}));
}

TEST(LocalAdMediation, WithoutANetworkThereAreNoAdverts) {
    TestWorld world;
    Adverts adverts(world);
    LocalAdMediation& ads = adverts.Ads;
    ads.SetStage(&adverts);
    SetNetworkReachable(false);
    ads.Initialize("key", AdUnit::RewardedVideo);
    ads.Initialize("key", AdUnit::OfferWall);
    ads.LoadInterstitial();
    ads.LoadBanner(AdBannerSize::Smart, true);
    ads.RequestCredits();
    EXPECT_EQ(adverts.RunFor(5), (Names{"no banner", "no credits", "no banner", "not ready"}));
    SetNetworkReachable(true);
    EXPECT_EQ(adverts.RunFor(1), Names{"video available"});
    EXPECT_TRUE(ads.IsOfferWallAvailable());
    ads.LoadBanner(AdBannerSize::Smart, true);
    EXPECT_EQ(adverts.RunFor(1), (Names{"no banner", "banner at top", "banner loaded"}));
    SetNetworkReachable(false);
    EXPECT_FALSE(ads.IsRewardedVideoAvailable());
    EXPECT_FALSE(ads.IsOfferWallAvailable());
    EXPECT_EQ(adverts.RunFor(3), Names{"video available"}) << "the signal also reports that no video is available any more";
}

TEST(LocalAdMediation, TheOfferWallReportsEarnedCreditsEvenAfterARestart) {
    TestWorld world;
    Adverts adverts(world);
    const auto initialize = [&](LocalAdMediation& ads) {
        ads.SetStage(&adverts);
        ads.SetClientSideCallbacks(true);
        ads.Initialize("key", AdUnit::OfferWall);
    };
    LocalAdMediation& ads = adverts.Ads;
    initialize(ads);
    EXPECT_EQ(adverts.RunFor(20), Names{}) << "no credits have been earned";
    ads.ShowOfferWall({});
    EXPECT_EQ(adverts.RunFor(1), (Names{"ad shown", "wall opened"}));
    ads.CompleteOffer();
    EXPECT_EQ(adverts.RunFor(5), Names{}) << "credits are reported after the offer wall has closed";
    ads.CloseFullScreenAd();
    EXPECT_EQ(adverts.RunFor(0.25), (Names{"ad hidden", "wall closed"}));
    EXPECT_EQ(adverts.RunFor(1), Names{"10 of 10"});

    LocalAdMediation afterRestart;
    int credits = 0;
    afterRestart.SignalCredited.AddListener(
        {&world, [&](const std::map<std::string, std::string>& report) { credits += std::stoi(report.at("totalCredits")); }});
    initialize(afterRestart);
    for (int i = 0; i < 100; ++i) afterRestart.Step(0.25);
    EXPECT_EQ(credits, 10) << "credits are reported only once after a start";
    constexpr int maxCredits = std::numeric_limits<int>::max();
    Preferences::SetInt("LocalOffersEarned", maxCredits);
    afterRestart.ShowOfferWall({});
    afterRestart.CompleteOffer();
    EXPECT_EQ(Preferences::Int("LocalOffersEarned"), maxCredits);
}

TEST(LocalAnalyticsSdk, CallsBackInTheNextStepAndSimulatesTheTimeOfAFetch) {
    TestWorld world(TestWorld::Content::Shipped);
    LocalAnalyticsSdk sdk;
    Names log;
    sdk.CheckDependencies([&](bool available) {
        log.emplace_back(available ? "available" : "missing");
        throw std::runtime_error("an exception in a callback must not stop the others");
    });
    sdk.FetchSeconds = 0.15;
    sdk.Fetch({}, [&](TaskResult end) {
        log.emplace_back(end == TaskResult::Completed ? "fetched" : "failed");
        sdk.Activate([&](TaskResult) { log.emplace_back("activated"); });
    });
    EXPECT_EQ(log, Names{});
    sdk.Step();
    EXPECT_EQ(log, Names{"available"});
    world.RunFor(sdk.FetchSeconds);
    sdk.Step();
    EXPECT_EQ(log, (Names{"available", "fetched"}));
    sdk.Step();
    EXPECT_EQ(log.back(), "activated");
    EXPECT_EQ(sdk.Values().front().first, "feature_unlocks") << "values come from content/ unless FixedValues is set";
    sdk.FixedValues = {{"own", "1"}};
    EXPECT_EQ(sdk.Values(), sdk.FixedValues);

    AnalyticsParameters sent;
    sdk.OnEvent = [&](const std::string&, const AnalyticsParameters& parameters) { sent = parameters; };
    sdk.LogEvent("level_done", {{"level", std::int64_t(3)}, {"time", 1.5}, {"name", std::string("Yard")}});
    EXPECT_EQ(sent.size(), 3u);
    EXPECT_TRUE(world.HasLogged(R"(event level_done level=3 time=1.5 name="Yard")"));
}

TEST(Services, TheHostUpdatesServicesBeforeEachFrame) {
    TestWorld world;
    Names log;
    Host host({.Display = HostDisplay::None}, [&](double) { log.emplace_back("frame"); });
    AnalyticsSdk::Current().CheckDependencies([&](bool) { log.emplace_back("analytics"); });
    AdMediation::Current().SignalOfferWallShowFailed.AddListener({&world, [&] { log.emplace_back("adverts"); }});
    AdMediation::Current().ShowOfferWall({});
    NotificationCenter::Current().SignalArrived.AddListener(
        {&world, [&](int, const std::string&, const Notification&) { log.emplace_back("notification"); }});
    NotificationCenter::Current().Send(1, "", {.FireTime = DateTime::UtcNow()});
    host.Step(0.1);
    EXPECT_EQ(log, (Names{"notification", "adverts", "analytics", "frame"}));
}
