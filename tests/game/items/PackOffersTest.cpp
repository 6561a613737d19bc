#include "engine/platform/LocalAnalyticsSdk.h"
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
    static LimitedOfferDefinition::Ptr Pack(const char* currency, int amount, float priority = 2) {
        const auto definition = Content::Load<CurrencyDefinitionInt>(std::string("Currencies/") + currency);
        auto pack = std::make_shared<LimitedOfferDefinition>(currency + std::to_string(amount),
                                                             std::make_shared<CurrencyIntRewardDefinition>(definition, amount));
        SetField(*pack, "_Priority", priority);
        return pack;
    }
    static void Offer(const LimitedOfferGenerator::OfferList& offers) {
        SetField(*Content::Load<LimitedOfferGenerator>("Offers/LimitedOffers"), "_Offers", offers);
    }
};

}  // namespace

TEST_F(PackOffersTest, TheFirstThatIsEnoughAndNotTooMuch) {
    Offer({Pack("Coins", 80), Pack("Coins", 150), Pack("Coins", 400), Pack("Coins", 250)});
    const std::pair<int, const char*> missing[] = {{100, "Coins150"}, {200, "Coins400"}, {50, "Coins80"}, {20, "none"}, {400, "none"}};
    for (const auto& [amount, expected] : missing) {
        const auto offer = Limited()->TryGetSuitableOffer(*Money("Coins", amount));
        EXPECT_EQ(offer ? offer->OfferID() : "none", expected) << amount;
    }
    EXPECT_FALSE(Limited()->TryGetSuitableOffer(*Money("Gems", 100)));
}

TEST_F(PackOffersTest, TheRemoteListTakesTheAuthoredOnesPlace) {
    const auto generator = Content::Load<LimitedOfferGenerator>("Offers/LimitedOffers");
    const std::string authored = generator->Offers().front()->OfferID();
    const auto bundles = Content::Load<BundlesOfferGenerator>("Offers/Bundles");
    const BundleOfferDefinition::Ptr knight = bundles->BundleOffers().front();
    Orvik::RemoteData::RemoteConfigFetcher::Fetch();
    ASSERT_TRUE(World->RunUntil([] {
        AnalyticsSdk::Current().Step();
        return Orvik::RemoteData::RemoteConfigFetcher::IsFetchFinished();
    }));
    EXPECT_NE(generator->Offers().front()->OfferID(), authored);
    for (const auto& offer : generator->Offers()) {
        const auto reward = std::dynamic_pointer_cast<CurrencyIntRewardDefinition>(offer->RewardDefinition());
        EXPECT_TRUE(reward && reward->CurrencyDefinition() && reward->Value() > 0) << offer->OfferID();
    }
    const BundleOfferDefinition::Ptr remote = bundles->BundleOffers().front();
    EXPECT_NE(remote, knight);
    EXPECT_TRUE(remote->Outfit() && remote->Weapon() && remote->RewardDefinition());
    EXPECT_EQ(remote->GlowColor().a, 1);
}

TEST_F(PackOffersTest, ASlipInARemoteBundleCostsThePlayerNothing) {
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
        EXPECT_FALSE(bundle->RewardDefinition()) << bundle->OfferID() << " shows money that is not given";
        EXPECT_TRUE(Kelmar::Entities::Offers::TryClaimPack(*bundle, *Limited()));
    }
    EXPECT_TRUE(Outfit("SirShine").IsOwned() && Outfit("Trueno").IsOwned());
    EXPECT_EQ(Wallet(), "Coins:0, Gems:0");
}

TEST_F(PackOffersTest, OneRunsAtATimeAndIsTakenOnce) {
    Offer({Pack("Coins", 1000), Pack("Gems", 100, 1)});
    std::string log;
    Limited()->OfferStateChangedSignal.AddListener([&](bool began) { log += began ? "began " : "ended "; });
    Currencies()->AddCurrency(*Money("Coins", 100));
    Currencies()->AddCurrency(*Money("Gems", 10));
    EXPECT_FALSE(Limited()->TryCreateOffer({Money("Coins", 100), Money("", 0)}, true)) << "he has enough";
    EXPECT_TRUE(Limited()->TryCreateOffer({Money("Coins", 500), Money("Coins", 300), Money("Gems", 50)}, false));
    EXPECT_EQ(Limited()->CurrentLimitedOffer()->OfferID(), "Gems100") << "before the coins";
    EXPECT_FALSE(Limited()->TryCreateOffer(Money("Coins", 500), false));
    EXPECT_TRUE(Limited()->TryTakeCurrentOffer(*Limited()));
    EXPECT_EQ(Wallet(), "Coins:100, Gems:110");

    StartAgain();
    Offer({Pack("Coins", 1000), Pack("Gems", 100, 1)});
    ASSERT_TRUE(Limited()->HasCurrentOffer()) << "it runs on";
    EXPECT_FALSE(Limited()->TryTakeCurrentOffer(*Limited()));
    EXPECT_EQ(Wallet(), "Coins:100, Gems:110");
    Limited()->OfferStateChangedSignal.AddListener([&](bool began) { log += began ? "began " : "ended "; });
    KelmarGame::Service<ITimerManager>()->ExpireActiveTimer(Limited()->DurationTimerID(), true, true);
    EXPECT_FALSE(Limited()->HasCurrentOffer());
    EXPECT_FALSE(Limited()->CanCreateOffer()) << "for a while";
    EXPECT_TRUE(Limited()->TryCreateOffer(Money("Coins", 500), false)) << "who lacks money is helped all the same";
    EXPECT_FALSE(Limited()->IsCurrentOfferTaken());
    Limited()->ClearCurrentOffer();
    EXPECT_TRUE(Limited()->CanCreateOffer());
    EXPECT_TRUE(log.starts_with("began ended began ended ")) << log;
}

TEST_F(PackOffersTest, TheWindowGivesWhatItShows) {
    Limited()->OpenOfferWindow();
    World->RunFor(1);
    EXPECT_FALSE(KelmarGame::WindowMgr()->GetOpenedWindow("LimitedOffer")) << "there is nothing to offer";
    EXPECT_TRUE(Limited()->TryCreateOffer(Money("Coins", 200), true));
    const Window window = Opened("LimitedOffer");
    ASSERT_TRUE(window);
    Tap(window, "Card/Take");
    EXPECT_EQ(Wallet(), "Coins:250, Gems:0");
    World->RunFor(1);
    EXPECT_FALSE(KelmarGame::WindowMgr()->GetOpenedWindow("LimitedOffer"));
    EXPECT_EQ(World->ConsumeWarnings(), std::vector<std::string>());
}

TEST_F(PackOffersTest, TheWindowClosesWithItsOffer) {
    for (const bool isStillOpening : {false, true}) {
        EXPECT_TRUE(Limited()->TryCreateOffer(Money("Coins", 200), true));
        if (!isStillOpening) {
            ASSERT_TRUE(Opened("LimitedOffer"));
        }
        Limited()->ClearCurrentOffer();
        World->RunFor(1);
        EXPECT_FALSE(KelmarGame::WindowMgr()->GetOpenedWindow("LimitedOffer")) << isStillOpening;
    }
}

TEST_F(PackOffersTest, ThePanelGoesOnceTheOfferIsTaken) {
    SceneObject& canvas = SceneObject::Make("Canvas", {}, true);
    canvas.Add<Canvas>();
    Kelmar::Gameplay::GameState::SetState(Kelmar::Gameplay::GameState::Menu());
    const auto& panel = *Instantiate(Content::Load<Kelmar::UI::SlideIn>("Hud/LimitedOffer"), &canvas.GetTransform());
    World->RunFrame();
    EXPECT_EQ(panel.CurrentTargetState(), Kelmar::UI::SlideTargetState::Out) << "there is none yet";
    EXPECT_TRUE(Limited()->TryCreateOffer(Money("Coins", 200), false));
    EXPECT_EQ(panel.CurrentTargetState(), Kelmar::UI::SlideTargetState::In);
    EXPECT_TRUE(Limited()->TryTakeCurrentOffer(*Limited()));
    EXPECT_EQ(panel.CurrentTargetState(), Kelmar::UI::SlideTargetState::Out);
}

TEST_F(PackOffersTest, TheGiftGoesWithTheLastBundle) {
    SceneObject& canvas = SceneObject::Make("Canvas", {}, true);
    canvas.Add<Canvas>();
    Kelmar::Gameplay::GameState::SetState(Kelmar::Gameplay::GameState::Menu());
    const auto& gift = *Instantiate(Content::Load<Kelmar::UI::SlideIn>("Hud/OpenBundles"), &canvas.GetTransform());
    World->RunFrame();
    EXPECT_EQ(gift.CurrentTargetState(), Kelmar::UI::SlideTargetState::In);
    KelmarGame::WindowMgr()->OpenWindowOnRoot(Content::Load<Orvik::View::Window::WindowDefinition>("Windows/Bundles"));
    Tap(Opened("Bundles"), "Card/List/Bundles/BundleCard(Clone)/Take");
    EXPECT_EQ(gift.CurrentTargetState(), Kelmar::UI::SlideTargetState::Out);
}

TEST_F(PackOffersTest, ABundleIsThereUntilThePlayerHasItsOutfit) {
    const auto* bundles = KelmarGame::Service<BundlesManager>();
    const BundleOfferDefinition::Ptr knight = bundles->TryGetOffer("knight");
    ASSERT_TRUE(knight);
    EXPECT_TRUE(bundles->HasAnyAvailableOffers());
    const auto content = [](BundleOfferDefinition& offer) {
        return Orvik::Rewards::RewardUtils::FlattenRewardInstanceToList(offer.CreateReward()).size();
    };
    EXPECT_EQ(content(*knight), 3u);
    knight->SetRewardDefinition(nullptr);
    SetField(*knight, "_WeaponDefinition", Ref<Kelmar::Items::Weapons::WeaponDefinition>());
    EXPECT_EQ(content(*knight), 1u) << "the outfit alone";
    Outfit("SirShine").StateData().SetIsTempOwned(true);
    EXPECT_FALSE(bundles->HasAnyAvailableOffers());
}

TEST_F(PackOffersTest, ABundleIsGivenWholeAlsoWhenADisplayFails) {
    const BundleOfferDefinition::Ptr knight = KelmarGame::Service<BundlesManager>()->TryGetOffer("knight");
    Outfit("SirShine").StateData().SignalOwnedStateChanged().AddListener([] { throw Error("a mistake"); });
    EXPECT_TRUE(Kelmar::Entities::Offers::TryClaimPack(*knight, *Limited()));
    EXPECT_TRUE(Outfit("SirShine").IsOwned());
    EXPECT_TRUE(knight->Weapon() && Weapon(knight->Weapon()->Name()).IsOwned());
    EXPECT_NE(Wallet(), "Coins:0, Gems:0");
    EXPECT_EQ(World->ConsumeWarnings().size(), 1u);
}

TEST_F(PackOffersTest, ABundleWithAnUnknownWeaponGivesTheRest) {
    using namespace Kelmar::Items::Weapons;
    const BundleOfferDefinition::Ptr knight = KelmarGame::Service<BundlesManager>()->TryGetOffer("knight");
    const Ref<WeaponDefinition> unknown = Content::Load<WeaponDefinitionsTranslator>("Settings/Weapons")->GetDefinition("trebuchet");
    SetField(*knight, "_WeaponDefinition", unknown);
    EXPECT_TRUE(Kelmar::Entities::Offers::TryClaimPack(*knight, *Limited())) << "or its button stays";
    EXPECT_TRUE(Outfit("SirShine").IsOwned());
}

TEST_F(PackOffersTest, TheBundlesCloseOnceOneWasBought) {
    using Kelmar::Events::EventOfferBought;
    KelmarGame::WindowMgr()->OpenWindowOnRoot(Content::Load<Orvik::View::Window::WindowDefinition>("Windows/Bundles"));
    ASSERT_TRUE(Opened("Bundles"));
    KelmarGame::EventAggregator().Trigger(EventOfferBought{.Offer = Pack("Coins", 80)});
    World->RunFor(1);
    EXPECT_TRUE(KelmarGame::WindowMgr()->GetOpenedWindow("Bundles")) << "that was no bundle";
    KelmarGame::EventAggregator().Trigger(EventOfferBought{.Offer = KelmarGame::Service<BundlesManager>()->TryGetOffer("knight")});
    World->RunFor(1);
    EXPECT_FALSE(KelmarGame::WindowMgr()->GetOpenedWindow("Bundles"));
}

TEST_F(PackOffersTest, AnOfferEndsWhileTheGameIsClosed) {
    Offer({Pack("Coins", 1000)});
    EXPECT_TRUE(Limited()->TryCreateOffer(Money("Coins", 500), false));
    KelmarGame::Service<ITimerManager>()->ChangeActiveTimerDuration(Limited()->DurationTimerID(), 0.5f);
    StartAgain(std::chrono::milliseconds(600));
    Offer({Pack("Coins", 1000)});
    EXPECT_FALSE(Limited()->HasCurrentOffer());
    EXPECT_FALSE(Kelmar::Data::SaveData::AppData().CurrentLimitedOfferID());
}
