#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/core/Error.h"
#include "engine/platform/Device.h"
#include "engine/platform/LocalAdMediation.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/AGame.h"
#include "services/ads/BannerUtil.h"
#include "services/ads/MockAds.h"
#include "services/ads/PriorityAdsManager.h"
#include "services/consent/ConsentManager.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::Adverts;

namespace {

std::string CallLog;  // the calls that the following components have received

class TestInterstitial : public Component, public virtual IInterstitialAds, public virtual IOnAdShownListener {
public:
    static void Describe(TypeBuilder<TestInterstitial>& type) { type.Base<Component>(); }
    void Load(const Placement&) override {}
    bool ShowIfReady(const Placement&) override {
        CallLog += Name() + " ";
        return true;
    }
    void LoadAndShow(const Placement&) override {}
    bool IsLoaded(const Placement&) const override {
        if (Throws) throw IoError("no line");
        return IsReady;
    }
    void OnAdShown(const Placement& placement) override { CallLog += "(" + Name() + " " + placement.value_or("") + ") "; }
    bool IsReady = true, Throws = false;
};

class TestBanner : public Component, public virtual IBannerAds {
public:
    static void Describe(TypeBuilder<TestBanner>& type) { type.Base<Component>(); }
    bool ShowIfReady(BannerPosition, BannerSize) override {
        CallLog += "shown ";
        return true;
    }
    void Hide(BannerPosition) override { CallLog += "hidden "; }
    void Preload(BannerPosition, BannerSize) override { CallLog += "loading "; }
    void DestroyBanner() override { CallLog += "destroyed "; }
    bool IsShown() const override { return true; }
    bool IsLoaded(BannerPosition, BannerSize) const override { return false; }
};

class TestManager : public Managers::PriorityAdsManager {
public:
    static void Describe(TypeBuilder<TestManager>& type) { type.Base<PriorityAdsManager>(); }
    bool IsMuted = false;

protected:
    void MuteSoundsAndMusic() override { IsMuted = true; }
    void UnmuteSoundsAndMusic() override { IsMuted = false; }
};

struct PriorityAdsTest : testing::Test {
    PriorityAdsTest() {
        CallLog.clear();
        RegisterType<TestInterstitial>();
        RegisterType<TestBanner>();
        SceneObject& holder = SceneObject::Make("Ads");
        holder.SetActive(false);
        Manager = &holder.Add<TestManager>();
        SetField(*Manager, "FirstPriority", std::vector{MakeBundle("first")});
        SetField(*Manager, "MiddleRoundRobin", std::vector{MakeBundle("left"), MakeBundle("middle"), Ref<AAdverts>(), MakeBundle("right")});
        SetField(*Manager, "BackFill", std::vector{MakeBundle("last")});
        holder.SetActive(true);
        World.RunFrame();
        Manager->OnBannerVisibilityChangSignal.AddListener([](bool visible) { CallLog += visible ? "visible " : "invisible "; });
    }
    Ref<AAdverts> MakeBundle(const std::string& name) {
        SceneObject& bundle = SceneObject::Make(name);
        Interstitials.push_back(&bundle.Add<TestInterstitial>());
        return &bundle.Add<TestBundle>();
    }
    class TestBundle : public AAdverts {
    public:
        static void Describe(TypeBuilder<TestBundle>& type) { type.Base<AAdverts>(); }
    };
    std::string ShowInterstitial() {  // returns the name of the bundle that showed it, or "none"
        CallLog.clear();
        return Manager->ShowInterstitialIfReady("here") ? CallLog.substr(0, CallLog.find(' ')) : "none";
    }
    TestWorld World;
    std::vector<TestInterstitial*> Interstitials;
    TestManager* Manager;
};

}  // namespace

TEST_F(PriorityAdsTest, TheFirstTierWithAReadyAdvertShowsIt) {
    EXPECT_EQ(ShowInterstitial(), "first");
    EXPECT_EQ(CallLog, "first (first here) (left here) (middle here) (right here) (last here) ")
        << "the listeners of all bundles are notified";
    Interstitials[0]->SetEnabled(false);
    for (const char* next : {"left", "middle", "right", "left"})
        EXPECT_EQ(ShowInterstitial(), next) << "the bundles of the middle tier take turns";
    for (const int i : {1, 2, 3}) Interstitials[i]->IsReady = false;
    EXPECT_EQ(ShowInterstitial(), "last");
    Interstitials[4]->IsReady = false;
    EXPECT_FALSE(Manager->IsInterstitialReady());
    EXPECT_EQ(ShowInterstitial(), "none");
}

TEST_F(PriorityAdsTest, ABundleThatThrowsIsSkipped) {
    Interstitials[0]->Throws = true;
    EXPECT_EQ(ShowInterstitial(), "left");
    EXPECT_TRUE(World.HasLogged("no line"));
}

TEST_F(PriorityAdsTest, TheGameIsUnmutedWhenAnInterstitialIsClosedOrFails) {
    for (const auto endSignal : {&IInterstitialAds::OnInterstitialClosedSignal, &IInterstitialAds::OnInterstitialFailedSignal}) {
        ShowInterstitial();
        EXPECT_TRUE(Manager->IsMuted);
        (Interstitials[0]->*endSignal).Dispatch();
        EXPECT_FALSE(Manager->IsMuted);
    }
}

TEST_F(PriorityAdsTest, LaterBannersComeFromTheSameBundleAsTheFirstOne) {
    EXPECT_FALSE(Manager->PreloadBanner(BannerPosition::Top, BannerSize::Normal));
    Interstitials[3]->GetSceneObject().Add<TestBanner>();
    EXPECT_FALSE(Manager->ShowBannerIfReady(BannerPosition::Top, BannerSize::Normal)) << "no banner is loaded";
    EXPECT_TRUE(Manager->PreloadBanner(BannerPosition::Top, BannerSize::Normal));
    EXPECT_TRUE(Manager->ShowBannerIfReady(BannerPosition::Top, BannerSize::Normal));
    Manager->HideBanner(BannerPosition::Top);
    Manager->DestroyBanner();
    EXPECT_TRUE(Manager->ShowBannerIfReady(BannerPosition::Top, BannerSize::Normal));
    EXPECT_EQ(CallLog, "loading shown visible hidden invisible destroyed invisible shown visible ");
}

TEST_F(PriorityAdsTest, WithoutAnOfferWallRequestsForCreditsFail) {
    std::string error;
    Manager->GetOfferWallCurrencyUpdate()->OnFail([&](const std::string& text) { error = text; });
    EXPECT_EQ(error, "OfferWall not available");
}

TEST(MockAds, AreNotUsedAndDestroyThemselves) {
    TestWorld world;
    SceneObject& bundle = SceneObject::Make("Mock");
    auto& interstitial = bundle.Add<MockAds::MockInterstitialAds>();
    const Ref<MockAds::MockAdverts> adverts = &bundle.Add<MockAds::MockAdverts>();
    EXPECT_FALSE(adverts->Interstitial());
    EXPECT_THROW(interstitial.Load({}), NotImplementedError);
    world.RunFrame();
    EXPECT_FALSE(adverts);
}

TEST(BannerUtil, WideScreensHaveHigherBanners) {
    TestWorld world;
    struct Case {
        int ScreenWidth, ScreenHeight;
        float Dpi;
        BannerSize Size;
        float ExpectedBannerHeight;
    };
    for (const Case& testCase : std::initializer_list<Case>{{1440, 2560, 320, BannerSize::Normal, 50},
                                                            {2560, 1442, 320, BannerSize::Smart, 90},
                                                            {2560, 1442, 320, BannerSize::Undefined, 50},
                                                            {320, 480, 160, BannerSize::Large, 90}}) {
        SetScreen({.Width = testCase.ScreenWidth, .Height = testCase.ScreenHeight, .Dpi = testCase.Dpi});
        EXPECT_EQ(BannerUtil::GetBannerHeightInDensityPixels(testCase.Size), testCase.ExpectedBannerHeight)
            << testCase.ScreenWidth << " " << int(testCase.Size);
    }
    const auto unknownSize = static_cast<BannerSize>(9);
    EXPECT_THROW(BannerUtil::GetBannerHeightInDensityPixels(unknownSize), ArgumentRangeError);
}

TEST(Mediation, ReceivesThePlayersConsentBeforeItIsInitialized) {
    struct Recorder : LocalAdMediation {
        explicit Recorder(std::string& calls) : Calls(calls) {}
        void SetConsent(bool consent) override { Calls += consent ? "yes " : "no "; }
        void Initialize(const std::string&, AdUnit) override { Calls += "initialize "; }
        std::string& Calls;
    };
    for (const bool agrees : {true, false}) {
        const TemporaryDataFolder folder;
        std::string calls;
        TestWorld world;
        AdMediation::Use(std::make_unique<Recorder>(calls));
        Orvik::Consent::ConsentManager::SetPersonalizedAdsConsentReceived(agrees);
        Instantiate(Content::Load<SceneObject>("Managers/Ads"));
        world.RunFrame();
        EXPECT_EQ(calls, std::string(agrees ? "yes " : "no ") + "initialize initialize initialize initialize ");
    }
}
