#include <gtest/gtest.h>

#include "engine/audio/AudioDevice.h"
#include "engine/audio/AudioManager.h"
#include "engine/content/Content.h"
#include "engine/core/Error.h"
#include "engine/platform/Device.h"
#include "engine/platform/LocalAdMediation.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Controls.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/currency/manager/CurrencyManager.h"
#include "framework/saving/game/AppDataSO.h"
#include "framework/saving/game/SaveData.h"
#include "framework/saving/game/WorldProgressSO.h"
#include "framework/sequencing/sequencer/Sequencer.h"
#include "services/ads/VideoButton.h"
#include "services/ads/game/KelmarAds.h"
#include "tests/support/CoinsAndGems.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Kelmar;
using namespace Kelmar::Mobile;
using Orvik::Adverts::IAds;

namespace {

struct AdsTest : testing::Test {
    AdsTest() {
        SetNetworkReachable(true);
        auto& game = SceneObject::Make("Game").Add<KelmarGame>();
        game.RegisterGameService<Orvik::SequenceActions::ISequencer>(std::make_shared<Orvik::SequenceActions::Sequencer>());
        game.StartRoutine(Kelmar::Data::SaveData::LoadAsync());
        World.RunUntil(&Kelmar::Data::SaveData::IsLoaded, 0.001);
        Instantiate(Content::Load<SceneObject>("Managers/Currencies"));
        Instantiate(Content::Load<SceneObject>("Managers/Ads"));
        Ads = KelmarGame::Service<IAds>();
        Interstitials = KelmarGame::Service<InterstitialDisplayManager>();
        Ads->OnRewardedVideoResultSignal.AddListener([this](const std::string& id, bool completed) {
            SignalLog += id + (completed ? "+ " : "- ") + (Ads->IsVideoPlaying() ? "playing " : "");
        });
        Ads->OnRewardedVideoPlayingChangeSignal.AddListener([this](bool playing) { SignalLog += playing ? "starts " : "ends "; });
        RunFor(2);
    }
    void RunFor(double seconds) {  // runs frames and updates the adverts, as the host does
        for (double elapsed = 0; elapsed < seconds; elapsed += 0.1) {
            AdMediation::Current().Step(0.1);
            World.RunFrame(0.1);
        }
    }
    void CloseAdvert() {
        LocalAdMediation::Instance()->CloseFullScreenAd();
        RunFor(0.2);
    }
    TemporaryDataFolder Folder;
    std::string SignalLog;  // the signals of rewarded videos; "skip+" is a watched video with the id "skip", "skip-" a cancelled one
    TestWorld World{TestWorld::Content::Shipped};
    IAds* Ads;
    InterstitialDisplayManager* Interstitials;
};

}  // namespace

TEST_F(AdsTest, TheResultOfAVideoIsReportedWhenItIsClosed) {
    EXPECT_TRUE(Ads->IsRewardedVideoReady());
    EXPECT_TRUE(Ads->ShowRewardedVideoIfReady("skip"));
    EXPECT_FALSE(Ads->ShowRewardedVideoIfReady("other")) << "another video is playing";
    RunFor(10);
    EXPECT_EQ(SignalLog, "starts ");
    CloseAdvert();
    EXPECT_EQ(SignalLog, "starts skip+ ends ");
    RunFor(2);
    Ads->ShowRewardedVideoIfReady("skip");
    RunFor(2);
    CloseAdvert();
    EXPECT_EQ(SignalLog, "starts skip+ ends starts skip- ends ") << "a video that is closed too early is not rewarded";
    RunFor(2);
    EXPECT_TRUE(Ads->ShowRewardedVideoIfReady("skip"));
    AdMediation::Current().SignalVideoShowFailed.Dispatch();
    RunFor(0.1);
    EXPECT_FALSE(Ads->IsVideoPlaying()) << "a video that could not be shown must not count as playing, because no further signal follows";
    EXPECT_EQ(Kelmar::Data::SaveData::AppData().RewardedAdsWatchedCount(), 1);
}

TEST_F(AdsTest, TheGameIsMutedWhileAnAdvertIsShown) {
    Instantiate(Content::Load<SceneObject>("Audio/AudioManager"));
    AudioManager::Play("game");
    RunFor(6);  // until the interstitial is loaded
    const auto isAudible = [this] {
        RunFor(0.3);
        return std::ranges::any_of(AudioDevice::Instance().RenderedSamples(), [](float sample) { return sample != 0; });
    };
    EXPECT_TRUE(isAudible());
    EXPECT_TRUE(Ads->ShowInterstitialIfReady("test"));
    EXPECT_FALSE(isAudible());
    RunFor(3);
    CloseAdvert();
    EXPECT_TRUE(isAudible());
}

TEST_F(AdsTest, InterstitialsAreShownAfterTheFirstLevelsAndWithACooldown) {
    RunFor(6);  // until the interstitial is loaded
    EXPECT_TRUE(Ads->IsInterstitialReady());
    Interstitials->ShowInterstitialIfReady("LevelFail");
    EXPECT_FALSE(Interstitials->IsShowingInterstitial()) << "the first levels have no interstitials";
    Kelmar::Data::SaveData::WorldProgress().MainFlowProgress().SetCurrentLevelIndex(4);
    Interstitials->ShowInterstitialIfReady("LevelFail");
    EXPECT_TRUE(Interstitials->IsShowingInterstitial());
    const auto* sequencer = KelmarGame::Service<Orvik::SequenceActions::ISequencer>();
    RunFor(5);
    EXPECT_TRUE(sequencer->IsPlaying());
    CloseAdvert();
    EXPECT_FALSE(Interstitials->IsShowingInterstitial());
    EXPECT_FALSE(sequencer->IsPlaying());
    Interstitials->ShowInterstitialIfReady("LevelFail");
    EXPECT_FALSE(Interstitials->IsShowingInterstitial()) << "the cooldown after the last interstitial is running";
    EXPECT_EQ(Kelmar::Data::SaveData::AppData().InterstitialsShownCount(), 1);
}

TEST_F(AdsTest, AMediationThatThrowsHasNoVideo) {
    struct BrokenMediation : LocalAdMediation {
        bool IsRewardedVideoAvailable() override { throw IoError("no line"); }
    };
    AdMediation::Use(std::make_unique<BrokenMediation>());
    EXPECT_FALSE(Ads->IsRewardedVideoReady());
    EXPECT_TRUE(World.HasLogged("no line"));
}

TEST_F(AdsTest, ARequestThatFailedIsRepeated) {
    struct FailingOnceMediation : LocalAdMediation {
        void LoadInterstitial() override { CountAndFailOnce(InterstitialRequests); }
        void ShowRewardedVideo(const std::optional<std::string>&) override { CountAndFailOnce(VideoRequests); }
        bool IsRewardedVideoAvailable() override { return true; }
        static void CountAndFailOnce(int& requestCount) {
            ++requestCount;
            if (requestCount == 1) throw IoError("no line");
        }
        int InterstitialRequests = 0, VideoRequests = 0;
    };
    auto newMediation = std::make_unique<FailingOnceMediation>();
    const FailingOnceMediation& mediation = *newMediation;
    AdMediation::Use(std::move(newMediation));
    for (int i = 0; i < 3; ++i) EXPECT_FALSE(Ads->ShowInterstitialIfReady("test"));
    EXPECT_EQ(mediation.InterstitialRequests, 2) << "the second request has no answer yet, so there is no third one";
    EXPECT_FALSE(Ads->ShowRewardedVideoIfReady("test"));
    EXPECT_TRUE(Ads->ShowRewardedVideoIfReady("test"));
}

TEST_F(AdsTest, AVideoDelaysTheNextInterstitial) {
    CooldownTimer& cooldown = Interstitials->Cooldown;
    cooldown.SetUnlessAlreadyLonger(20);
    cooldown.SetUnlessAlreadyLonger(5);
    Ads->ShowRewardedVideoIfReady("skip");
    RunFor(10);
    CloseAdvert();
    EXPECT_NEAR(*cooldown.GetSecondsRemaining(), 50, 1) << "the cooldown starts at the end of the video";
    cooldown.Pause();
    RunFor(10);
    cooldown.Unpause();
    cooldown.Unpause();
    EXPECT_NEAR(*cooldown.GetSecondsRemaining(), 50, 1);
    cooldown.Pause();
    EXPECT_FALSE(cooldown.IsRunning()) << "an additional Unpause() is ignored";
    cooldown.Unpause();
    // If one video follows another, the signal comes twice with `true`.
    for (const bool isPlaying : {true, true, false}) Ads->OnRewardedVideoPlayingChangeSignal.Dispatch(isPlaying);
    EXPECT_TRUE(cooldown.IsRunning());
}

TEST_F(AdsTest, AVideoButtonReportsOnlyItsOwnVideo) {
    using Orvik::Adverts::View::VideoButton;
    std::string events;
    const auto makeButton = [&](const std::string& name) -> VideoButton& {
        SceneObject& object = SceneObject::Make(name);
        object.Add<Button>();
        auto& button = object.Add<VideoButton>();
        button.SignalVideoWatched.AddListener([&events, name] { events += name + " watched "; });
        button.SignalVideoCanceled.AddListener([&events, name] { events += name + " cancelled "; });
        button.SignalVideoNotAvailable.AddListener([&events, name] { events += name + " refused "; });
        button.OnShowView(nullptr);
        return button;
    };
    VideoButton &left = makeButton("left"), &right = makeButton("right");
    EXPECT_NE(left.LocationID(), right.LocationID()) << "buttons without a location get different ones";
    const auto tap = [](VideoButton& button) { button.Get<Button>()->SignalClicked().Dispatch(); };
    tap(left);
    tap(right);
    EXPECT_EQ(events, "right refused ") << "another video is playing";
    left.OnHideView(nullptr);
    RunFor(6);
    CloseAdvert();
    EXPECT_EQ(events, "right refused left watched ") << "the result is reported although the button is hidden";
    RunFor(2);
    tap(right);
    CloseAdvert();
    EXPECT_EQ(events, "right refused left watched right cancelled ");
    RunFor(2);
    SetNetworkReachable(false);
    tap(right);
    EXPECT_EQ(events, "right refused left watched right cancelled right refused ");
}

TEST_F(AdsTest, SpendingGemsStartsACooldown) {
    auto* currencies = KelmarGame::Service<Orvik::CurrencySystem::Global::ICurrencyManager>();
    Interstitials->Cooldown.Cancel();
    currencies->AddCurrency(Orvik::CurrencySystem::CurrencyAmountInt("Gems", 10));
    EXPECT_FALSE(Interstitials->Cooldown.IsRunning());
    currencies->SpendCurrency(Orvik::CurrencySystem::CurrencyAmountInt("Gems", 3));
    EXPECT_NEAR(Interstitials->Cooldown.GetSecondsRemaining().value_or(0), Interstitials->Config.CooldownAfterGemsSpent, 0.5);
}

TEST_F(AdsTest, TheAdsServiceMayBeRegisteredAfterTheDisplayManager) {
    RunFor(6);
    const Value service = KelmarGame::UnregisterService<IAds>();
    auto& displayManager = SceneObject::Make("DisplayManager").Add<InterstitialDisplayManager>();
    World.RunFrame();
    KelmarGame::RegisterService<IAds>(service);
    displayManager.ShowInterstitial("LevelFail");
    EXPECT_TRUE(displayManager.IsShowingInterstitial());
    RunFor(5);
    CloseAdvert();
    EXPECT_FALSE(displayManager.IsShowingInterstitial()) << "otherwise the sequencer would wait forever and show no pop-up";
}

TEST_F(AdsTest, ACompletedOfferIsPaidOnlyOnce) {
    Instantiate(Content::Load<SceneObject>("Managers/Offers"));
    const auto balance = [] {
        return CoinsAndGems(*KelmarGame::RequiredService<Orvik::CurrencySystem::Global::ICurrencyManager>().GlobalWallet());
    };
    std::string answers;
    const auto requestUpdate = [&] {
        const auto request = Ads->GetOfferWallCurrencyUpdate();
        request->Then(
            [&](const Orvik::Adverts::OfferWallCurrencyUpdates& updates) { answers += std::to_string(updates.front().Total) + "; "; });
        request->OnFail([&](const std::string& error) { answers += error + "; "; });
        RunFor(0.2);
    };
    EXPECT_TRUE(Ads->ShowOfferWallIfReady("shop"));
    RunFor(0.2);
    EXPECT_TRUE(Ads->IsOfferWallOpen());
    LocalAdMediation::Instance()->CompleteOffer();
    CloseAdvert();
    EXPECT_FALSE(Ads->IsOfferWallOpen());
    RunFor(2);
    EXPECT_EQ(balance(), "Coins:0, Gems:10");
    requestUpdate();
    SetNetworkReachable(false);
    requestUpdate();
    EXPECT_EQ(answers, "10; there is no network; ");
    EXPECT_EQ(balance(), "Coins:0, Gems:10");
}

TEST_F(AdsTest, BannersAreShownAndHidden) {
    using namespace Orvik::Adverts;
    const auto isBannerVisibleAfter = [&](double seconds) {
        RunFor(seconds);
        return Scenes::FindObject("Banner(Clone)") != nullptr;
    };
    Ads->ShowBannerIfReady(BannerPosition::Bottom, BannerSize::Smart);
    EXPECT_TRUE(isBannerVisibleAfter(2)) << "the banner appears when it is loaded";
    Ads->HideBanner(BannerPosition::Bottom);
    EXPECT_FALSE(isBannerVisibleAfter(0.2));
    Ads->ShowBannerIfReady(BannerPosition::Bottom, BannerSize::Smart);
    EXPECT_TRUE(isBannerVisibleAfter(0.2));
    Ads->ShowBannerIfReady(BannerPosition::Top, BannerSize::Smart);
    Ads->HideBanner(BannerPosition::Top);
    EXPECT_FALSE(isBannerVisibleAfter(2)) << "a banner that is hidden while it loads does not appear";
}
