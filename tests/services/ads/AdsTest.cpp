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
            Log += id + (completed ? "+ " : "- ") + (Ads->IsVideoPlaying() ? "playing " : "");
        });
        Ads->OnRewardedVideoPlayingChangeSignal.AddListener([this](bool playing) { Log += playing ? "starts " : "ends "; });
        Step(2);
    }
    void Step(double seconds) {  // what the host does beside the frame
        for (double passed = 0; passed < seconds; passed += 0.1) {
            AdMediation::Current().Step(0.1);
            World.RunFrame(0.1);
        }
    }
    void CloseAdvert() {
        LocalAdMediation::Instance()->CloseFullScreenAd();
        Step(0.2);
    }
    TemporaryDataFolder Folder;
    std::string Log;
    TestWorld World{TestWorld::Content::Shipped};
    IAds* Ads;
    InterstitialDisplayManager* Interstitials;
};

}  // namespace

TEST_F(AdsTest, AVideoIsToldOnceItIsClosed) {
    EXPECT_TRUE(Ads->IsRewardedVideoReady());
    EXPECT_TRUE(Ads->ShowRewardedVideoIfReady("skip"));
    EXPECT_FALSE(Ads->ShowRewardedVideoIfReady("other")) << "one at a time";
    Step(10);
    EXPECT_EQ(Log, "starts ");
    CloseAdvert();
    EXPECT_EQ(Log, "starts skip+ ends ");
    Step(2);
    Ads->ShowRewardedVideoIfReady("skip");
    Step(2);
    CloseAdvert();
    EXPECT_EQ(Log, "starts skip+ ends starts skip- ends ") << "too early";
    Step(2);
    EXPECT_TRUE(Ads->ShowRewardedVideoIfReady("skip"));
    AdMediation::Current().SignalVideoShowFailed.Dispatch();
    Step(0.1);
    EXPECT_FALSE(Ads->IsVideoPlaying()) << "nobody may tell more of it";
    EXPECT_EQ(Kelmar::Data::SaveData::AppData().RewardedAdsWatchedCount(), 1);
}

TEST_F(AdsTest, BelowAnAdvertTheGameIsSilent) {
    Instantiate(Content::Load<SceneObject>("Audio/AudioManager"));
    AudioManager::Play("game");
    Step(6);  // loaded
    const auto isHeard = [this] {
        Step(0.3);
        return std::ranges::any_of(AudioDevice::Instance().RenderedSamples(), [](float each) { return each != 0; });
    };
    EXPECT_TRUE(isHeard());
    EXPECT_TRUE(Ads->ShowInterstitialIfReady("test"));
    EXPECT_FALSE(isHeard());
    Step(3);
    CloseAdvert();
    EXPECT_TRUE(isHeard());
}

TEST_F(AdsTest, AnInterstitialWaitsForItsTurn) {
    Step(6);  // loaded
    EXPECT_TRUE(Ads->IsInterstitialReady());
    Interstitials->ShowInterstitialIfReady("LevelFail");
    EXPECT_FALSE(Interstitials->IsShowingInterstitial()) << "not in the first levels";
    Kelmar::Data::SaveData::WorldProgress().MainFlowProgress().SetCurrentLevelIndex(4);
    Interstitials->ShowInterstitialIfReady("LevelFail");
    EXPECT_TRUE(Interstitials->IsShowingInterstitial());
    const auto* sequencer = KelmarGame::Service<Orvik::SequenceActions::ISequencer>();
    Step(5);
    EXPECT_TRUE(sequencer->IsPlaying());
    CloseAdvert();
    EXPECT_FALSE(Interstitials->IsShowingInterstitial());
    EXPECT_FALSE(sequencer->IsPlaying());
    Interstitials->ShowInterstitialIfReady("LevelFail");
    EXPECT_FALSE(Interstitials->IsShowingInterstitial()) << "too soon";
    EXPECT_EQ(Kelmar::Data::SaveData::AppData().InterstitialsShownCount(), 1);
}

TEST_F(AdsTest, AnOutsidePartyThatFailsHasNoVideo) {
    struct Broken : LocalAdMediation {
        bool IsRewardedVideoAvailable() override { throw IoError("no line"); }
    };
    AdMediation::Use(std::make_unique<Broken>());
    EXPECT_FALSE(Ads->IsRewardedVideoReady());
    EXPECT_TRUE(World.HasLogged("no line"));
}

TEST_F(AdsTest, AnAdvertThatCouldNotBeAskedForIsAskedForAgain) {
    struct Broken : LocalAdMediation {
        void LoadInterstitial() override { FailAtFirst(Interstitials); }
        void ShowRewardedVideo(const std::optional<std::string>&) override { FailAtFirst(Videos); }
        bool IsRewardedVideoAvailable() override { return true; }
        static void FailAtFirst(int& requests) {
            if (++requests == 1) throw IoError("no line");
        }
        int Interstitials = 0, Videos = 0;
    };
    auto made = std::make_unique<Broken>();
    const Broken& party = *made;
    AdMediation::Use(std::move(made));
    for (int tries = 0; tries < 3; ++tries) EXPECT_FALSE(Ads->ShowInterstitialIfReady("test"));
    EXPECT_EQ(party.Interstitials, 2) << "the second is under way";
    EXPECT_FALSE(Ads->ShowRewardedVideoIfReady("test"));
    EXPECT_TRUE(Ads->ShowRewardedVideoIfReady("test"));
}

TEST_F(AdsTest, AVideoPutsTheNextInterstitialOff) {
    CooldownTimer& cooldown = Interstitials->Cooldown;
    cooldown.SetUnlessAlreadyLonger(20);
    cooldown.SetUnlessAlreadyLonger(5);
    Ads->ShowRewardedVideoIfReady("skip");
    Step(10);
    CloseAdvert();
    EXPECT_NEAR(*cooldown.GetSecondsRemaining(), 50, 1) << "counted from the end of the video";
    cooldown.Pause();
    Step(10);
    cooldown.Unpause();
    cooldown.Unpause();
    EXPECT_NEAR(*cooldown.GetSecondsRemaining(), 50, 1);
    cooldown.Pause();
    EXPECT_FALSE(cooldown.IsRunning()) << "one unpause too many does no harm";
    cooldown.Unpause();
    for (const bool isPlaying : {true, true, false}) Ads->OnRewardedVideoPlayingChangeSignal.Dispatch(isPlaying);
    EXPECT_TRUE(cooldown.IsRunning()) << "the second video began as the first one ended";
}

TEST_F(AdsTest, AVideoButtonHearsOnlyOfItsOwnVideo) {
    using Orvik::Adverts::View::VideoButton;
    std::string heard;
    const auto make = [&](const std::string& name) -> VideoButton& {
        SceneObject& object = SceneObject::Make(name);
        object.Add<Button>();
        auto& button = object.Add<VideoButton>();
        button.SignalVideoWatched.AddListener([&heard, name] { heard += name + " watched "; });
        button.SignalVideoCanceled.AddListener([&heard, name] { heard += name + " cancelled "; });
        button.SignalVideoNotAvailable.AddListener([&heard, name] { heard += name + " refused "; });
        button.OnShowView(nullptr);
        return button;
    };
    VideoButton &left = make("left"), &right = make("right");
    EXPECT_NE(left.LocationID(), right.LocationID()) << "nobody named them";
    const auto tap = [](VideoButton& button) { button.Get<Button>()->SignalClicked().Dispatch(); };
    tap(left);
    tap(right);
    EXPECT_EQ(heard, "right refused ") << "one at a time";
    left.OnHideView(nullptr);
    Step(6);
    CloseAdvert();
    EXPECT_EQ(heard, "right refused left watched ") << "also while it is hidden";
    Step(2);
    tap(right);
    CloseAdvert();
    EXPECT_EQ(heard, "right refused left watched right cancelled ");
    Step(2);
    SetNetworkReachable(false);
    tap(right);
    EXPECT_EQ(heard, "right refused left watched right cancelled right refused ");
}

TEST_F(AdsTest, WhoHasSpentGemsIsLeftAloneForAWhile) {
    auto* currencies = KelmarGame::Service<Orvik::CurrencySystem::Global::ICurrencyManager>();
    Interstitials->Cooldown.Cancel();
    currencies->AddCurrency(Orvik::CurrencySystem::CurrencyAmountInt("Gems", 10));
    EXPECT_FALSE(Interstitials->Cooldown.IsRunning());
    currencies->SpendCurrency(Orvik::CurrencySystem::CurrencyAmountInt("Gems", 3));
    EXPECT_NEAR(Interstitials->Cooldown.GetSecondsRemaining().value_or(0), Interstitials->Config.CooldownAfterGemsSpent, 0.5);
}

TEST_F(AdsTest, TheServiceMayComeAfterWhoeverPacesIt) {
    Step(6);
    const Value service = KelmarGame::UnregisterService<IAds>();
    auto& early = SceneObject::Make("Early").Add<InterstitialDisplayManager>();
    World.RunFrame();
    KelmarGame::RegisterService<IAds>(service);
    early.ShowInterstitial("LevelFail");
    EXPECT_TRUE(early.IsShowingInterstitial());
    Step(5);
    CloseAdvert();
    EXPECT_FALSE(early.IsShowingInterstitial()) << "or no pop-up would come any more";
}

TEST_F(AdsTest, AnOfferOfTheWallPaysOnceHoweverOftenOneAsks) {
    Instantiate(Content::Load<SceneObject>("Managers/Offers"));
    const auto money = [] {
        return CoinsAndGems(*KelmarGame::RequiredService<Orvik::CurrencySystem::Global::ICurrencyManager>().GlobalWallet());
    };
    std::string answers;
    const auto ask = [&] {
        const auto answer = Ads->GetOfferWallCurrencyUpdate();
        answer->Then([&](const Orvik::Adverts::OfferWallCurrencyUpdates& news) { answers += std::to_string(news.front().Total) + "; "; });
        answer->OnFail([&](const std::string& error) { answers += error + "; "; });
        Step(0.2);
    };
    EXPECT_TRUE(Ads->ShowOfferWallIfReady("shop"));
    Step(0.2);
    EXPECT_TRUE(Ads->IsOfferWallOpen());
    LocalAdMediation::Instance()->CompleteOffer();
    CloseAdvert();
    EXPECT_FALSE(Ads->IsOfferWallOpen());
    Step(2);
    EXPECT_EQ(money(), "Coins:0, Gems:10");
    ask();
    SetNetworkReachable(false);
    ask();
    EXPECT_EQ(answers, "10; there is no network; ");
    EXPECT_EQ(money(), "Coins:0, Gems:10");
}

TEST_F(AdsTest, ABannerComesAndGoes) {
    using namespace Orvik::Adverts;
    const auto isSeen = [&](double after) {
        Step(after);
        return Scenes::FindObject("Banner(Clone)") != nullptr;
    };
    Ads->ShowBannerIfReady(BannerPosition::Bottom, BannerSize::Smart);
    EXPECT_TRUE(isSeen(2)) << "once it is loaded";
    Ads->HideBanner(BannerPosition::Bottom);
    EXPECT_FALSE(isSeen(0.2));
    Ads->ShowBannerIfReady(BannerPosition::Bottom, BannerSize::Smart);
    EXPECT_TRUE(isSeen(0.2));
    Ads->ShowBannerIfReady(BannerPosition::Top, BannerSize::Smart);
    Ads->HideBanner(BannerPosition::Top);
    EXPECT_FALSE(isSeen(2)) << "hidden while it was loaded";
}
