#include <set>

#include "engine/motion/Animator.h"
#include "engine/platform/LocalAnalyticsSdk.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "framework/rewards/currency/CurrencyRewards.h"
#include "framework/rewards/offers/OfferManager.h"
#include "framework/saving/game/AppDataSO.h"
#include "framework/saving/remote/RemoteConfigFetcher.h"
#include "framework/view/window/WindowDefinition.h"
#include "game/flow/events/GameplayEvents.h"
#include "game/flow/states/GameState.h"
#include "game/items/offers/Bundles.h"
#include "game/items/offers/PackOffers.h"
#include "game/meta/kit/slides/SlideIn.h"
#include "tests/game/items/OffersWorld.h"
#include "tests/support/AuthoredField.h"

using namespace Engine;
using namespace Kelmar::Entities::Bundles;
using namespace Kelmar::Entities::LimitedOffers;
using Kelmar::KelmarGame;
using Orvik::CurrencySystem::Definitions::CurrencyDefinitionInt;
using Orvik::Rewards::CurrencyRewards::CurrencyIntRewardDefinition;
using Orvik::Timer::ITimerManager;

namespace {

struct PackOffersTest : OffersWorld {
    static LimitedOfferDefinition::Ptr MakePack(const char* currency, int amount, float priority = 2) {
        const auto definition = Content::Load<CurrencyDefinitionInt>(std::string("Currencies/") + currency);
        auto pack = std::make_shared<LimitedOfferDefinition>(currency + std::to_string(amount),
                                                             std::make_shared<CurrencyIntRewardDefinition>(definition, amount));
        SetField(*pack, "_Priority", priority);
        return pack;
    }
    static void SetAuthoredOffers(const LimitedOfferGenerator::OfferList& offers) {
        SetField(*Content::Load<LimitedOfferGenerator>("Offers/LimitedOffers"), "_Offers", offers);
    }
};

}  // namespace

TEST_F(PackOffersTest, SelectsTheFirstOfferWithASuitableAmount) {
    SetAuthoredOffers({MakePack("Coins", 80), MakePack("Coins", 150), MakePack("Coins", 400), MakePack("Coins", 250)});
    const std::pair<int, const char*> cases[] = {{100, "Coins150"}, {200, "Coins400"}, {50, "Coins80"}, {20, "none"}, {400, "none"}};
    for (const auto& [missingAmount, expectedOffer] : cases) {
        const auto offer = LimitedOffers()->TryGetSuitableOffer(*Amount("Coins", missingAmount));
        EXPECT_EQ(offer ? offer->OfferID() : "none", expectedOffer) << missingAmount;
    }
    EXPECT_FALSE(LimitedOffers()->TryGetSuitableOffer(*Amount("Gems", 100)));
}

TEST_F(PackOffersTest, RemoteOffersReplaceTheAuthoredOffers) {
    const auto generator = Content::Load<LimitedOfferGenerator>("Offers/LimitedOffers");
    const std::string authoredOfferId = generator->Offers().front()->OfferID();
    const auto bundles = Content::Load<BundlesOfferGenerator>("Offers/Bundles");
    const BundleOfferDefinition::Ptr authoredBundle = bundles->BundleOffers().front();
    Orvik::RemoteData::RemoteConfigFetcher::Fetch();
    ASSERT_TRUE(World->RunUntil([] {
        AnalyticsSdk::Current().Step();
        return Orvik::RemoteData::RemoteConfigFetcher::IsFetchFinished();
    }));
    EXPECT_NE(generator->Offers().front()->OfferID(), authoredOfferId);
    for (const auto& offer : generator->Offers()) {
        const auto reward = std::dynamic_pointer_cast<CurrencyIntRewardDefinition>(offer->RewardDefinition());
        ASSERT_TRUE(reward) << offer->OfferID();
        EXPECT_TRUE(reward->CurrencyDefinition()) << offer->OfferID();
        EXPECT_GT(reward->Value(), 0) << offer->OfferID();
    }
    const BundleOfferDefinition::Ptr remoteBundle = bundles->BundleOffers().front();
    EXPECT_NE(remoteBundle, authoredBundle);
    EXPECT_TRUE(remoteBundle->Outfit() && remoteBundle->Weapon() && remoteBundle->RewardDefinition());
    EXPECT_EQ(remoteBundle->GlowColor().a, 1);
}

TEST_F(PackOffersTest, ARemoteBundleIgnoresAnInvalidCurrencyReward) {
    auto sdk = std::make_unique<LocalAnalyticsSdk>();
    sdk->FixedValues = {{"bundle_offers", R"([
        { "ID": "less", "RewDef": { "$type": "crcIRewDef", "UID": "Gems", "V": -20 }, "outfit": "sirshine" },
        { "ID": "unknown", "RewDef": { "$type": "crcIRewDef", "UID": "Gem", "V": 20 }, "outfit": "trueno" }])"}};
    AnalyticsSdk::Use(std::move(sdk));
    const auto bundles = Content::Load<BundlesOfferGenerator>("Offers/Bundles");
    Orvik::RemoteData::RemoteConfigFetcher::Fetch();
    ASSERT_TRUE(World->RunUntil([&] {
        AnalyticsSdk::Current().Step();
        return bundles->BundleOffers().size() == 2;
    }));
    for (const auto& bundle : bundles->BundleOffers()) {
        EXPECT_FALSE(bundle->RewardDefinition()) << bundle->OfferID() << " shows a reward that is not given";
        EXPECT_TRUE(Kelmar::Entities::Offers::TryClaimPack(*bundle, *LimitedOffers()));
    }
    EXPECT_TRUE(Outfit("SirShine").IsOwned() && Outfit("Trueno").IsOwned());
    EXPECT_EQ(WalletText(), "Coins:0, Gems:0");
}

TEST_F(PackOffersTest, OnlyOneOfferIsActiveAndItCanBeTakenOnce) {
    SetAuthoredOffers({MakePack("Coins", 1000), MakePack("Gems", 100, 1)});
    std::string log;
    LimitedOffers()->OfferStateChangedSignal.AddListener([&](bool hasBegun) { log += hasBegun ? "began " : "ended "; });
    CurrencyManager()->AddCurrency(*Amount("Coins", 100));
    CurrencyManager()->AddCurrency(*Amount("Gems", 10));
    EXPECT_FALSE(LimitedOffers()->TryCreateOffer({Amount("Coins", 100), Amount("", 0)}, true)) << "the player has enough coins";
    EXPECT_TRUE(LimitedOffers()->TryCreateOffer({Amount("Coins", 500), Amount("Coins", 300), Amount("Gems", 50)}, false));
    EXPECT_EQ(LimitedOffers()->CurrentLimitedOffer()->OfferID(), "Gems100") << "offers with gems come first";
    EXPECT_FALSE(LimitedOffers()->TryCreateOffer(Amount("Coins", 500), false));
    EXPECT_TRUE(LimitedOffers()->TryTakeCurrentOffer(*LimitedOffers()));
    EXPECT_EQ(WalletText(), "Coins:100, Gems:110");

    RestartGame();
    SetAuthoredOffers({MakePack("Coins", 1000), MakePack("Gems", 100, 1)});
    ASSERT_TRUE(LimitedOffers()->HasCurrentOffer()) << "the offer continues after a restart";
    EXPECT_FALSE(LimitedOffers()->TryTakeCurrentOffer(*LimitedOffers()));
    EXPECT_EQ(WalletText(), "Coins:100, Gems:110");
    LimitedOffers()->OfferStateChangedSignal.AddListener([&](bool hasBegun) { log += hasBegun ? "began " : "ended "; });
    KelmarGame::Service<ITimerManager>()->ExpireActiveTimer(LimitedOffers()->DurationTimerID(), true, true);
    EXPECT_FALSE(LimitedOffers()->HasCurrentOffer());
    EXPECT_FALSE(LimitedOffers()->CanCreateOffer()) << "the cooldown has begun";
    EXPECT_TRUE(LimitedOffers()->TryCreateOffer(Amount("Coins", 500), false))
        << "a player who lacks money gets an offer despite the cooldown";
    EXPECT_FALSE(LimitedOffers()->IsCurrentOfferTaken());
    LimitedOffers()->ClearCurrentOffer();
    EXPECT_TRUE(LimitedOffers()->CanCreateOffer());
    EXPECT_TRUE(log.starts_with("began ended began ended ")) << log;
}

TEST_F(PackOffersTest, TheOfferWindowGivesTheOfferedCoins) {
    LimitedOffers()->OpenOfferWindow();
    World->RunFor(1);
    EXPECT_FALSE(KelmarGame::WindowMgr()->GetOpenedWindow("LimitedOffer")) << "there is nothing to offer";
    EXPECT_TRUE(LimitedOffers()->TryCreateOffer(Amount("Coins", 200), true));
    const Window window = FindOpenWindow("LimitedOffer");
    ASSERT_TRUE(window);
    TapButton(window, "Card/Take");
    EXPECT_EQ(WalletText(), "Coins:250, Gems:0");
    World->RunFor(1);
    EXPECT_FALSE(KelmarGame::WindowMgr()->GetOpenedWindow("LimitedOffer"));
    EXPECT_EQ(World->ConsumeWarnings(), std::vector<std::string>());
}

TEST_F(PackOffersTest, TheOfferWindowClosesWhenTheOfferEnds) {
    for (const bool isStillOpening : {false, true}) {
        EXPECT_TRUE(LimitedOffers()->TryCreateOffer(Amount("Coins", 200), true));
        if (!isStillOpening) {
            ASSERT_TRUE(FindOpenWindow("LimitedOffer"));
        }
        LimitedOffers()->ClearCurrentOffer();
        World->RunFor(1);
        EXPECT_FALSE(KelmarGame::WindowMgr()->GetOpenedWindow("LimitedOffer")) << isStillOpening;
    }
}

TEST_F(PackOffersTest, TheOfferPanelSlidesOutOnceTheOfferIsTaken) {
    SceneObject& canvas = SceneObject::Make("Canvas", {}, true);
    canvas.Add<Canvas>();
    Kelmar::Gameplay::GameState::SetState(Kelmar::Gameplay::GameState::Menu());
    const auto& panel = *Instantiate(Content::Load<Kelmar::UI::SlideIn>("Hud/LimitedOffer"), &canvas.GetTransform());
    World->RunFrame();
    EXPECT_EQ(panel.CurrentTargetState(), Kelmar::UI::SlideTargetState::Out) << "no offer is active";
    EXPECT_TRUE(LimitedOffers()->TryCreateOffer(Amount("Coins", 200), false));
    EXPECT_EQ(panel.CurrentTargetState(), Kelmar::UI::SlideTargetState::In);
    EXPECT_TRUE(LimitedOffers()->TryTakeCurrentOffer(*LimitedOffers()));
    EXPECT_EQ(panel.CurrentTargetState(), Kelmar::UI::SlideTargetState::Out);
}

TEST_F(PackOffersTest, TheBundlesButtonSlidesOutOnceAllBundlesAreBought) {
    SceneObject& canvas = SceneObject::Make("Canvas", {}, true);
    canvas.Add<Canvas>();
    Kelmar::Gameplay::GameState::SetState(Kelmar::Gameplay::GameState::Menu());
    const auto& bundlesButton = *Instantiate(Content::Load<Kelmar::UI::SlideIn>("Hud/OpenBundles"), &canvas.GetTransform());
    World->RunFrame();
    EXPECT_EQ(bundlesButton.CurrentTargetState(), Kelmar::UI::SlideTargetState::In);
    KelmarGame::WindowMgr()->OpenWindowOnRoot(Content::Load<Orvik::View::Window::WindowDefinition>("Windows/Bundles"));
    TapButton(FindOpenWindow("Bundles"), "Card/List/Bundles/BundleCard(Clone)/Take");
    EXPECT_EQ(bundlesButton.CurrentTargetState(), Kelmar::UI::SlideTargetState::Out);
}

TEST_F(PackOffersTest, ABundleIsAvailableUntilThePlayerOwnsItsOutfit) {
    const auto* bundles = KelmarGame::Service<BundlesManager>();
    const BundleOfferDefinition::Ptr authoredBundle = bundles->TryGetOffer("knight");
    ASSERT_TRUE(authoredBundle);
    EXPECT_TRUE(bundles->HasAnyAvailableOffers());
    const auto countRewards = [](BundleOfferDefinition& offer) {
        return Orvik::Rewards::RewardUtils::FlattenRewardInstanceToList(offer.CreateReward()).size();
    };
    EXPECT_EQ(countRewards(*authoredBundle), 3u);
    authoredBundle->SetRewardDefinition(nullptr);
    SetField(*authoredBundle, "_WeaponDefinition", Ref<Kelmar::Items::Weapons::WeaponDefinition>());
    EXPECT_EQ(countRewards(*authoredBundle), 1u) << "only the outfit remains";
    Outfit("SirShine").StateData().SetIsTempOwned(true);
    EXPECT_FALSE(bundles->HasAnyAvailableOffers());
}

TEST_F(PackOffersTest, ABundleIsGivenCompletelyEvenIfAListenerThrows) {
    const BundleOfferDefinition::Ptr authoredBundle = KelmarGame::Service<BundlesManager>()->TryGetOffer("knight");
    Outfit("SirShine").StateData().SignalOwnedStateChanged().AddListener([] { throw Error("a mistake"); });
    EXPECT_TRUE(Kelmar::Entities::Offers::TryClaimPack(*authoredBundle, *LimitedOffers()));
    EXPECT_TRUE(Outfit("SirShine").IsOwned());
    EXPECT_TRUE(authoredBundle->Weapon() && Weapon(authoredBundle->Weapon()->Name()).IsOwned());
    EXPECT_NE(WalletText(), "Coins:0, Gems:0");
    EXPECT_EQ(World->ConsumeWarnings().size(), 1u);
}

TEST_F(PackOffersTest, ABundleWithAnUnknownWeaponGivesItsOtherRewards) {
    using namespace Kelmar::Items::Weapons;
    const BundleOfferDefinition::Ptr authoredBundle = KelmarGame::Service<BundlesManager>()->TryGetOffer("knight");
    const Ref<WeaponDefinition> unknown = Content::Load<WeaponDefinitionsTranslator>("Settings/Weapons")->GetDefinition("trebuchet");
    SetField(*authoredBundle, "_WeaponDefinition", unknown);
    EXPECT_TRUE(Kelmar::Entities::Offers::TryClaimPack(*authoredBundle, *LimitedOffers())) << "otherwise the bundle would stay on sale";
    EXPECT_TRUE(Outfit("SirShine").IsOwned());
}

TEST_F(PackOffersTest, TheBundlesWindowClosesOnceABundleIsBought) {
    using Kelmar::Events::EventOfferBought;
    KelmarGame::WindowMgr()->OpenWindowOnRoot(Content::Load<Orvik::View::Window::WindowDefinition>("Windows/Bundles"));
    ASSERT_TRUE(FindOpenWindow("Bundles"));
    KelmarGame::EventAggregator().Trigger(EventOfferBought{.Offer = MakePack("Coins", 80)});
    World->RunFor(1);
    EXPECT_TRUE(KelmarGame::WindowMgr()->GetOpenedWindow("Bundles")) << "the bought offer was no bundle";
    KelmarGame::EventAggregator().Trigger(EventOfferBought{.Offer = KelmarGame::Service<BundlesManager>()->TryGetOffer("knight")});
    World->RunFor(1);
    EXPECT_FALSE(KelmarGame::WindowMgr()->GetOpenedWindow("Bundles"));
}

TEST_F(PackOffersTest, TheFigureOnABundleHasSevenDances) {
    Instantiate(Content::Load<SceneObject>("Offers/BundleCard"));
    World->RunFrame();  // starts a random dance
    auto& animator = *Scenes::FindObject("Body")->Get<Animator>();
    std::set<float> handHeights;
    constexpr int NoDance = -1, DanceCount = 7;
    for (int dance = NoDance; dance < DanceCount; ++dance) {
        animator.Reset();
        animator.SetInteger("RandomDance", dance);
        World->RunFor(1);
        const float height = Scenes::FindObject("HandL")->GetTransform().Position().y;
        EXPECT_TRUE(handHeights.insert(height).second) << "dance " << dance << " looks like another one, or like standing";
    }
}

TEST_F(PackOffersTest, AnOfferEndsWhileTheGameIsClosed) {
    SetAuthoredOffers({MakePack("Coins", 1000)});
    EXPECT_TRUE(LimitedOffers()->TryCreateOffer(Amount("Coins", 500), false));
    KelmarGame::Service<ITimerManager>()->ChangeActiveTimerDuration(LimitedOffers()->DurationTimerID(), 0.5f);
    RestartGame(std::chrono::milliseconds(600));
    SetAuthoredOffers({MakePack("Coins", 1000)});
    EXPECT_FALSE(LimitedOffers()->HasCurrentOffer());
    EXPECT_FALSE(Kelmar::Data::SaveData::AppData().CurrentLimitedOfferID());
}
