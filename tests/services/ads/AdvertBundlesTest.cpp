// Several bundles behind one service, and what the mediation hears first.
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

std::string Told;  // what the components below were asked to show, and heard

class TestInterstitial : public Component, public virtual IInterstitialAds, public virtual IOnAdShownListener {
public:
    static void Describe(TypeBuilder<TestInterstitial>& type) { type.Base<Component>(); }
    void Load(const Placement&) override {}
    bool ShowIfReady(const Placement&) override { return Told += Name() + " ", true; }
    void LoadAndShow(const Placement&) override {}
    bool IsLoaded(const Placement&) const override {
        if (IsBroken) throw IoError("no line");
        return IsReady;
    }
    void OnAdShown(const Placement& placement) override { Told += "(" + Name() + " " + placement.value_or("") + ") "; }
    bool IsReady = true, IsBroken = false;
};

class TestBanner : public Component, public virtual IBannerAds {
public:
    static void Describe(TypeBuilder<TestBanner>& type) { type.Base<Component>(); }
    bool ShowIfReady(BannerPosition, BannerSize) override { return Told += "shown ", true; }
    void Hide(BannerPosition) override { Told += "hidden "; }
    void Preload(BannerPosition, BannerSize) override { Told += "loading "; }
    void DestroyBanner() override { Told += "gone "; }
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
        Told.clear();
        RegisterType<TestInterstitial>();
        RegisterType<TestBanner>();
        SceneObject& holder = SceneObject::Make("Ads");
        holder.SetActive(false);
        Manager = &holder.Add<TestManager>();
        SetField(*Manager, "FirstPriority", std::vector{Make("first")});
        SetField(*Manager, "MiddleRoundRobin", std::vector{Make("left"), Make("middle"), Ref<AAdverts>(), Make("right")});
        SetField(*Manager, "BackFill", std::vector{Make("last")});
        holder.SetActive(true);
        World.RunFrame();
        Manager->OnBannerVisibilityChangSignal.AddListener([](bool visible) { Told += visible ? "visible " : "invisible "; });
    }
    Ref<AAdverts> Make(const std::string& name) {
        SceneObject& bundle = SceneObject::Make(name);
        Interstitials.push_back(&bundle.Add<TestInterstitial>());
        return &bundle.Add<TestBundle>();
    }
    class TestBundle : public AAdverts {
    public:
        static void Describe(TypeBuilder<TestBundle>& type) { type.Base<AAdverts>(); }
    };
    std::string Show() {
        Told.clear();
        return Manager->ShowInterstitialIfReady("here") ? Told.substr(0, Told.find(' ')) : "nobody";
    }
    TestWorld World;
    std::vector<TestInterstitial*> Interstitials;
    TestManager* Manager;
};

}  // namespace

TEST_F(PriorityAdsTest, TheFirstTierThatHasOneShowsIt) {
    EXPECT_EQ(Show(), "first");
    EXPECT_EQ(Told, "first (first here) (left here) (middle here) (right here) (last here) ") << "all of the kind hear of it";
    Interstitials[0]->SetEnabled(false);
    for (const char* next : {"left", "middle", "right", "left"}) EXPECT_EQ(Show(), next) << "these take turns";
    for (const int i : {1, 2, 3}) Interstitials[i]->IsReady = false;
    EXPECT_EQ(Show(), "last");
    Interstitials[4]->IsReady = false;
    EXPECT_FALSE(Manager->IsInterstitialReady());
    EXPECT_EQ(Show(), "nobody");
}

TEST_F(PriorityAdsTest, OneThatFailsLeavesItsTurnToTheNext) {
    Interstitials[0]->IsBroken = true;
    EXPECT_EQ(Show(), "left");
    EXPECT_TRUE(World.HasLogged("no line"));
}

TEST_F(PriorityAdsTest, TheGameIsHeardAgainHoweverAnInterstitialEnds) {
    for (const auto end : {&IInterstitialAds::OnInterstitialClosedSignal, &IInterstitialAds::OnInterstitialFailedSignal}) {
        Show();
        EXPECT_TRUE(Manager->IsMuted);
        (Interstitials[0]->*end).Dispatch();
        EXPECT_FALSE(Manager->IsMuted);
    }
}

TEST_F(PriorityAdsTest, TheBannerStaysWithWhoeverHadItFirst) {
    EXPECT_FALSE(Manager->PreloadBanner(BannerPosition::Top, BannerSize::Normal));
    Interstitials[3]->GetSceneObject().Add<TestBanner>();
    EXPECT_FALSE(Manager->ShowBannerIfReady(BannerPosition::Top, BannerSize::Normal)) << "none is loaded";
    EXPECT_TRUE(Manager->PreloadBanner(BannerPosition::Top, BannerSize::Normal));
    EXPECT_TRUE(Manager->ShowBannerIfReady(BannerPosition::Top, BannerSize::Normal));
    Manager->HideBanner(BannerPosition::Top);
    Manager->DestroyBanner();
    EXPECT_TRUE(Manager->ShowBannerIfReady(BannerPosition::Top, BannerSize::Normal));
    EXPECT_EQ(Told, "loading shown visible hidden invisible gone invisible shown visible ");
}

TEST_F(PriorityAdsTest, WithoutAWallARequestForCreditsFails) {
    std::string error;
    Manager->GetOfferWallCurrencyUpdate()->OnFail([&](const std::string& text) { error = text; });
    EXPECT_EQ(error, "OfferWall not available");
}

TEST(MockAds, NobodyFindsThem) {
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
        int Width, Height;
        float Dpi;
        BannerSize Size;
        float Height_;
    };
    for (const Case& each : std::initializer_list<Case>{{1440, 2560, 320, BannerSize::Normal, 50},
                                                        {2560, 1442, 320, BannerSize::Smart, 90},
                                                        {2560, 1442, 320, BannerSize::Undefined, 50},
                                                        {320, 480, 160, BannerSize::Large, 90}}) {
        SetScreen({.Width = each.Width, .Height = each.Height, .Dpi = each.Dpi});
        EXPECT_EQ(BannerUtil::GetBannerHeightInDensityPixels(each.Size), each.Height_) << each.Width << " " << int(each.Size);
    }
    EXPECT_THROW(BannerUtil::GetBannerHeightInDensityPixels(BannerSize(9)), ArgumentRangeError);
}

TEST(Mediation, KnowsThePlayersAnswerBeforeItIsAskedForAnything) {
    struct Recorder : LocalAdMediation {
        explicit Recorder(std::string& calls) : Calls(calls) {}
        void SetConsent(bool consent) override { Calls += consent ? "yes " : "no "; }
        void Initialize(const std::string&, AdUnit) override { Calls += "ask "; }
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
        EXPECT_EQ(calls, agrees ? "yes ask ask ask ask " : "no ask ask ask ask ");
    }
}
