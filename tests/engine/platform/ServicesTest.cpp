// The desktop in place of a phone, and the stand-ins for outside parties.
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

TEST(Phone, TheDesktopOpensOnlyAddresses) {
    TestWorld world;
    const TemporaryFolder folder;
    const auto opened = folder.Path() / "opened";
    std::ofstream(folder.Path() / "xdg-open") << "#!/bin/sh\necho \"$1\" >>" << opened << "\n";
    std::filesystem::permissions(folder.Path() / "xdg-open", std::filesystem::perms::owner_all);
    if (access((folder.Path() / "xdg-open").c_str(), X_OK) != 0) GTEST_SKIP() << "nothing can be run from the temporary folder";
    const ScopedEnvironmentVariable path("PATH", folder.Path().string() + ":" + getenv("PATH"));

    for (const char* refused : {"file:///etc/passwd", "-version", "", "https:", "javascript://x", "https://a b", "https://a\n"})
        Phone::Current().OpenAddress(refused);
    EXPECT_EQ(world.ConsumeWarnings().size(), 7u);
    Phone::Current().OpenAddress("HTTPS://example.com/a?b=$(c)&d='e'");
    std::string line;
    for (int i = 0; i < 500 && line.empty(); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        std::ifstream file(opened);
        std::getline(file, line);
    }
    EXPECT_EQ(line, "HTTPS://example.com/a?b=$(c)&d='e'");
    EXPECT_TRUE(world.ConsumeWarnings().empty());
    EXPECT_FALSE(Phone::Current().CanVibrate());
    EXPECT_FALSE(Phone::Current().MoveToBackground());
}

TEST(Phone, AnotherOneTakesItsPlaceUntilTheReset) {
    struct Shaker : Phone {
        bool CanVibrate() override { return true; }
    };
    TestWorld world;
    Phone::Use(std::make_unique<Shaker>());
    EXPECT_TRUE(Phone::Current().CanVibrate());
    Phone::Use(nullptr);
    EXPECT_FALSE(Phone::Current().CanVibrate());
}

TEST(NotificationCenter, RaisesWhatComesDueOnce) {
    TestWorld world;
    NotificationCenter& center = NotificationCenter::Current();
    Names arrived;
    center.SignalArrived.AddListener({&world, [&](int id, const std::string& channel, const Notification& what) {
                                          arrived.push_back(std::to_string(id) + channel + what.Title);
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
    center.Send(3, "a", {.Title = "again", .FireTime = at(10), .RepeatEvery = TimeSpan{10 * 600'000'000LL}});
    center.Cancel(2);
    EXPECT_EQ(step(9), Names{});
    EXPECT_EQ(step(10), Names{"3aagain"});
    EXPECT_EQ(step(19), Names{});
    EXPECT_EQ(step(45), (Names{"1bnew", "3aagain"})) << "missed ones come once";
    EXPECT_EQ(step(49), Names{});
    EXPECT_EQ(step(50), Names{"3aagain"});
    center.Send(5, "a", {.Title = "first", .FireTime = at(51)});
    center.Send(6, "a", {.Title = "cancelled by it", .FireTime = at(51)});
    EXPECT_EQ(step(51), Names{"5afirst"});
    center.CancelAll();
    EXPECT_EQ(step(59), Names{});
}

namespace {

// The local adverts, with every signal and picture written down.
struct Adverts : AdStage, RefTarget {
    explicit Adverts(TestWorld& world) {
        const auto write = [&](Signal<>& signal, const char* name) {
            signal.AddListener({&world, [this, name] { Heard.emplace_back(name); }});
        };
        write(Ads.SignalBannerLoaded, "banner loaded");
        write(Ads.SignalBannerLoadFailed, "no banner");
        write(Ads.SignalInterstitialReady, "ready");
        write(Ads.SignalInterstitialLoadFailed, "not ready");
        write(Ads.SignalInterstitialShowFailed, "show failed");
        write(Ads.SignalInterstitialClosed, "closed");
        write(Ads.SignalVideoAvailabilityChanged, "video available");
        write(Ads.SignalVideoRewarded, "rewarded");
        write(Ads.SignalVideoShowFailed, "video failed");
        write(Ads.SignalVideoClosed, "video closed");
        write(Ads.SignalOfferWallOpened, "wall opened");
        write(Ads.SignalOfferWallClosed, "wall closed");
        write(Ads.SignalOfferWallShowFailed, "wall failed");
        Ads.SignalCreditsFailed.AddListener({&world, [this](const std::string&) { Heard.emplace_back("no credits"); }});
        Ads.SignalCredited.AddListener({&world, [this](const std::map<std::string, std::string>& credits) {
                                            Heard.push_back(credits.at("credits") + " of " + credits.at("totalCredits"));
                                        }});
        SetNetworkReachable(true);
    }
    void ShowFullScreenAd(AdUnit) override { Heard.emplace_back("covered"); }
    void HideFullScreenAd() override { Heard.emplace_back("free"); }
    void ShowBanner(AdBannerSize, bool top) override { Heard.emplace_back(top ? "banner above" : "banner below"); }
    void HideBanner() override { Heard.emplace_back("no banner"); }
    Names After(double seconds) {
        for (double left = seconds; left > 0.01; left -= 0.25) Ads.Step(0.25);
        return std::exchange(Heard, {});
    }
    const TemporaryDataFolder Folder;
    LocalAdMediation Ads;
    Names Heard;
};

}  // namespace

TEST(LocalAdMediation, RewardsAVideoThatIsWatchedToItsEnd) {
    TestWorld world;
    Adverts adverts(world);
    LocalAdMediation& ads = adverts.Ads;

    ads.ShowRewardedVideo({});
    EXPECT_EQ(adverts.Heard, Names{}) << "nothing is told inside the call";
    EXPECT_EQ(adverts.After(0.25), (Names{"video failed", "video closed"}));
    ads.Initialize("key", AdUnit::RewardedVideo);
    EXPECT_EQ(adverts.After(0.75), Names{});
    EXPECT_FALSE(ads.IsRewardedVideoAvailable());
    EXPECT_EQ(adverts.After(0.25), Names{"video available"});

    ads.ShowRewardedVideo("level_end");
    EXPECT_FALSE(ads.IsRewardedVideoAvailable());
    EXPECT_EQ(adverts.After(4.75), Names{});
    ads.SetPaused(true);
    EXPECT_EQ(adverts.After(10), Names{});
    ads.SetPaused(false);
    EXPECT_EQ(adverts.After(0.25), (Names{"rewarded", "video closed"})) << "nobody draws it, so nobody can close it";
    EXPECT_EQ(adverts.After(1), Names{"video available"});

    ads.SetStage(&adverts);
    ads.ShowRewardedVideo({});
    EXPECT_EQ(adverts.After(2), Names{"covered"});
    ads.CloseFullScreenAd();
    EXPECT_EQ(adverts.Heard, Names{});
    EXPECT_EQ(adverts.After(0.25), (Names{"free", "video closed"})) << "too early";
    EXPECT_EQ(adverts.After(1), Names{"video available"});

    ads.ShowRewardedVideo({});
    EXPECT_EQ(adverts.After(20), Names{"covered"}) << "it stays until it is closed";
    ads.CloseFullScreenAd();
    EXPECT_EQ(adverts.After(0.25), (Names{"free", "rewarded", "video closed"}));
}

TEST(LocalAdMediation, AnInterstitialIsClosedWhenItsTimeIsOver) {
    TestWorld world;
    Adverts adverts(world);
    LocalAdMediation& ads = adverts.Ads;
    for (const char* state : {"none", "one already"}) {
        ads.LoadInterstitial();
        EXPECT_EQ(adverts.After(1), Names{"ready"}) << state;
    }
    ads.ShowInterstitial();
    EXPECT_FALSE(ads.IsInterstitialReady());
    EXPECT_EQ(adverts.After(3), Names{"closed"});
    ads.ShowInterstitial();
    EXPECT_EQ(adverts.After(5), Names{"show failed"}) << "each show needs a load";

    ads.SetStage(&adverts);
    ads.LoadInterstitial();
    adverts.After(1);
    ads.ShowInterstitial();
    ads.CloseFullScreenAd();
    EXPECT_EQ(adverts.After(3), Names{"covered"});
    ads.CloseFullScreenAd();
    EXPECT_EQ(adverts.After(0.25), (Names{"free", "closed"}));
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
    EXPECT_EQ(adverts.After(5), (Names{"no banner", "no credits", "no banner", "not ready"}));
    SetNetworkReachable(true);
    EXPECT_EQ(adverts.After(1), Names{"video available"});
    EXPECT_TRUE(ads.IsOfferWallAvailable());
    ads.LoadBanner(AdBannerSize::Smart, true);
    EXPECT_EQ(adverts.After(1), (Names{"no banner", "banner above", "banner loaded"}));
    SetNetworkReachable(false);
    EXPECT_FALSE(ads.IsRewardedVideoAvailable());
    EXPECT_FALSE(ads.IsOfferWallAvailable());
    EXPECT_EQ(adverts.After(3), Names{"video available"}) << "that it is not any more";
}

TEST(LocalAdMediation, TheWallTellsWhatWasEarnedAlsoAfterARestart) {
    TestWorld world;
    Adverts adverts(world);
    const auto open = [&](LocalAdMediation& ads) {
        ads.SetStage(&adverts);
        ads.SetClientSideCallbacks(true);
        ads.Initialize("key", AdUnit::OfferWall);
    };
    LocalAdMediation& ads = adverts.Ads;
    open(ads);
    EXPECT_EQ(adverts.After(20), Names{}) << "nothing was earned";
    ads.ShowOfferWall({});
    EXPECT_EQ(adverts.After(1), (Names{"covered", "wall opened"}));
    ads.CompleteOffer();
    EXPECT_EQ(adverts.After(5), Names{}) << "it is credited when the player can see it";
    ads.CloseFullScreenAd();
    EXPECT_EQ(adverts.After(0.25), (Names{"free", "wall closed"}));
    EXPECT_EQ(adverts.After(1), Names{"10 of 10"});

    LocalAdMediation next;
    int credits = 0;
    next.SignalCredited.AddListener(
        {&world, [&](const std::map<std::string, std::string>& told) { credits += std::stoi(told.at("totalCredits")); }});
    open(next);
    for (int i = 0; i < 100; ++i) next.Step(0.25);
    EXPECT_EQ(credits, 10) << "once";
    constexpr int most = std::numeric_limits<int>::max();
    Preferences::SetInt("LocalOffersEarned", most);
    next.ShowOfferWall({});
    next.CompleteOffer();
    EXPECT_EQ(Preferences::Int("LocalOffersEarned"), most);
}

TEST(LocalAnalyticsSdk, AnswersInTheNextStepAndFetchesAsAGoodConnectionDoes) {
    TestWorld world(TestWorld::Content::Shipped);
    LocalAnalyticsSdk sdk;
    Names heard;
    sdk.CheckDependencies([&](bool available) {
        heard.emplace_back(available ? "available" : "missing");
        throw std::runtime_error("of its own");
    });
    sdk.FetchSeconds = 0.15;
    sdk.Fetch({}, [&](TaskResult end) {
        heard.emplace_back(end == TaskResult::Completed ? "fetched" : "failed");
        sdk.Activate([&](TaskResult) { heard.emplace_back("activated"); });
    });
    EXPECT_EQ(heard, Names{});
    sdk.Step();
    EXPECT_EQ(heard, Names{"available"});
    world.RunFor(sdk.FetchSeconds);
    sdk.Step();
    EXPECT_EQ(heard, (Names{"available", "fetched"}));
    sdk.Step();
    EXPECT_EQ(heard.back(), "activated");
    EXPECT_EQ(sdk.Values().front().first, "feature_unlocks") << "of the content";
    sdk.FixedValues = {{"own", "1"}};
    EXPECT_EQ(sdk.Values(), sdk.FixedValues);

    AnalyticsParameters sent;
    sdk.OnEvent = [&](const std::string&, const AnalyticsParameters& parameters) { sent = parameters; };
    sdk.LogEvent("level_done", {{"level", std::int64_t(3)}, {"time", 1.5}, {"name", std::string("Yard")}});
    EXPECT_EQ(sent.size(), 3u);
    EXPECT_TRUE(world.HasLogged(R"(event level_done level=3 time=1.5 name="Yard")"));
}

TEST(Services, TheHostStepsThemBeforeItsFrame) {
    TestWorld world;
    Names heard;
    Host host({.Display = HostDisplay::None}, [&](double) { heard.emplace_back("frame"); });
    AnalyticsSdk::Current().CheckDependencies([&](bool) { heard.emplace_back("analytics"); });
    AdMediation::Current().SignalOfferWallShowFailed.AddListener({&world, [&] { heard.emplace_back("adverts"); }});
    AdMediation::Current().ShowOfferWall({});
    NotificationCenter::Current().SignalArrived.AddListener(
        {&world, [&](int, const std::string&, const Notification&) { heard.emplace_back("notification"); }});
    NotificationCenter::Current().Send(1, "", {.FireTime = DateTime::UtcNow()});
    host.Step(0.1);
    EXPECT_EQ(heard, (Names{"notification", "adverts", "analytics", "frame"}));
}
