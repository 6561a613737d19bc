#include "engine/scene/RectTransform.h"
#include "engine/text/Label.h"
#include "engine/ui/Image.h"
#include "framework/core/EventAggregator.h"
#include "framework/rewards/currency/CurrencyRewards.h"
#include "game/flow/states/GameState.h"
#include "game/items/luckydraw/LuckyDraw.h"
#include "game/items/luckydraw/LuckyWheel.h"
#include "game/items/offers/LimitedOfferViews.h"
#include "game/items/rewards/GlobalRewardClaimer.h"
#include "game/items/rewards/PurchasePrice.h"
#include "game/items/rewards/SpendButtons.h"
#include "game/items/vendors/LuckyDrawEvents.h"
#include "game/items/vendors/WeaponsVendor.h"
#include "tests/game/items/OffersWorld.h"
#include "tests/support/AuthoredField.h"

using namespace Engine;
using namespace Entities::LuckyDraw;
using namespace Kelmar::Rewards::WeaponSkinsLuckyWheel;
using Kelmar::KelmarGame;
using Kelmar::Items::Weapons::WeaponItem;
using Kelmar::Items::Weapons::WeaponSkinRewardInstance;
using Kelmar::Rewards::WeaponsVendor::WeaponsVendorManager;

struct VendorsTest : OffersWorld {
    static std::size_t CountOwnedWeapons() {
        const auto weapons = Kelmar::Items::_Common::ItemsCache<WeaponItem>::GetAllItems();
        return static_cast<std::size_t>(std::ranges::count_if(weapons, [](const WeaponItem* weapon) { return weapon->IsOwned(); }));
    }
    static Window OpenWindow(const char* name, const Value& context = {}) {
        return KelmarGame::WindowMgr()->OpenWindowOnRoot(Content::Load<Orvik::View::Window::WindowDefinition>(name), context);
    }
};

TEST_F(VendorsTest, TheDealersWindowOpensAfterALimitedOffer) {
    auto* dealer = KelmarGame::Service<WeaponsVendorManager>();
    int closedCount = 0;
    const Callback<void()> onClosed = [&] { ++closedCount; };
    EXPECT_FALSE(dealer->TryOpenWeaponsVendorWindow(onClosed)) << "no level is being played";
    EXPECT_EQ(closedCount, 1);

    Kelmar::Gameplay::GameState::SetState(Kelmar::Gameplay::GameState::Playing());
    EXPECT_TRUE(dealer->TryOpenWeaponsVendorWindow(onClosed));
    const Window offer = FindOpenWindow("LimitedOffer");
    ASSERT_TRUE(offer) << "a player without money gets an offer";
    TapButton(offer, "Card/Take");
    EXPECT_FALSE(FindOpenWindow("WeaponsDealer")) << "the window of the offer is still closing";
    World->RunFor(1);
    const Window shop = FindOpenWindow("WeaponsDealer");
    ASSERT_TRUE(shop);
    CurrencyManager()->AddCurrency(*Amount("Coins", 2000));
    for (int i = 0; i < 2; ++i) TapButton(shop, "Card/Offer1/Price/Money");  // the second tap must not buy anything
    EXPECT_TRUE(Weapon("Poppers").IsOwned() || Weapon("Cannon").IsOwned());
    EXPECT_FALSE(Weapon("Poppers").IsOwned() && Weapon("Cannon").IsOwned());
    EXPECT_EQ(Content::Load<Kelmar::Rewards::IncrementalPrice>("Vendors/Dealer/PriceList")->CurrentLevel(), 1)
        << "the price increases once per purchase";
    TapButton(shop, "Card/Leave");
    World->RunFor(1);
    EXPECT_EQ(closedCount, 2);
    EXPECT_TRUE(dealer->TryOpenWeaponsVendorWindow(onClosed));
    EXPECT_TRUE(FindOpenWindow("WeaponsDealer")) << "no other limited offer opens while one is active";
    SetField(*dealer, "_WeaponsVendorWindowDefinition", Ref<Orvik::View::Window::WindowDefinition>());
    dealer->TryOpenWeaponsVendorWindow(onClosed);
    EXPECT_EQ(closedCount, 3) << "the callback is called even if the window cannot open";
}

TEST_F(VendorsTest, AWeaponIsGivenEvenIfAnOfferHidesTheShopImmediately) {
    using Orvik::View::Window::WindowOccludingView;
    std::vector<Kelmar::Entities::LimitedOffers::LimitedOfferWindowController*> offers;
    Scenes::FindObject("MainUI")->GetAllInTree(offers, true);
    SetField(*offers.at(0), "WindowOccludesView", WindowOccludingView::SinceOpening);
    Kelmar::Gameplay::GameState::SetState(Kelmar::Gameplay::GameState::Playing());
    CurrencyManager()->AddCurrency(*Amount("Coins", 5000));
    CurrencyManager()->AddCurrency(*Amount("Gems", 25));
    KelmarGame::Service<WeaponsVendorManager>()->TryOpenWeaponsVendorWindow();
    const Window shop = FindOpenWindow("WeaponsDealer");
    ASSERT_TRUE(shop);
    const std::size_t previousCount = CountOwnedWeapons();
    TapButton(shop, "Card/Offer2/Price/Money");
    EXPECT_EQ(WalletText(), "Coins:5000, Gems:0");
    EXPECT_TRUE(FindOpenWindow("LimitedOffer")) << "the player has too few gems for another purchase";
    EXPECT_EQ(CountOwnedWeapons(), previousCount + 1);
}

TEST_F(VendorsTest, AnalyticsReportsThePaidPriceAlthoughTheNextPriceIsHigher) {
    using namespace Kelmar::Rewards;
    const auto price = std::make_shared<PurchasePriceVirtualCurrencyIncremental>();
    SetField(*price, "_IncrementalPrice", Content::Load<IncrementalPrice>("Vendors/Dealer/PriceList"));
    const auto visit = std::make_shared<WeaponsVendor::WeaponsVendorContext>();
    for (const char* weapon : {"Poppers", "Cannon"})
        visit->Offers.push_back({std::make_shared<Kelmar::Items::Weapons::WeaponRewardInstance>(&Weapon(weapon).Definition()), price});
    int reportedAmount = 0;
    KelmarGame::RequiredService<IGlobalRewardClaimer>().SignalItemGained.AddListener(
        [&](const Kelmar::Analytics::ItemGainedContext& gain) { reportedAmount += gain.PurchasePrice->PriceAmountForAnalytics(); });
    CurrencyManager()->AddCurrency(*Amount("Coins", 5000));
    OpenWindow("Windows/WeaponsDealer", Value(visit));
    const Window shop = FindOpenWindow("WeaponsDealer");
    for (const char* offer : {"Card/Offer1/Price/Money", "Card/Offer2/Price/Money"}) TapButton(shop, offer);
    EXPECT_EQ(WalletText(), "Coins:4500, Gems:0");
    EXPECT_EQ(reportedAmount, 500);
}

TEST_F(VendorsTest, APaidSkinIsGivenEvenIfListenersThrow) {
    LuckyWheelController::SetNumTimesWeaponSkinsLuckyWheelUsed(1);
    CurrencyManager()->AddCurrency(*Amount("Gems", 10));
    OpenWindow("Windows/LuckyWheel");
    const Window wheel = FindOpenWindow("LuckyWheel");
    ASSERT_TRUE(wheel);
    const auto throwError = [](auto&&...) { throw Error("a mistake"); };
    CurrencyManager()->SignalOnCurrencyChange().AddListener(throwError);
    LimitedOffers()->OfferStateChangedSignal.AddListener(throwError);
    const std::size_t previousSkinCount = Weapon("Pistol").OwnedSkins().size();
    TapButton(wheel, "Spin/Money");
    EXPECT_EQ(WalletText(), "Coins:0, Gems:0");
    EXPECT_EQ(Weapon("Pistol").OwnedSkins().size(), previousSkinCount + 1);
    EXPECT_EQ(World->ConsumeWarnings().size(), 2u) << "both errors are logged";
    EXPECT_TRUE(FindOpenWindow("LimitedOffer"));
}

TEST_F(VendorsTest, TheOrderOfLuckyDrawRewardsFollowsTheirChances) {
    const auto* draw = Content::Load<LuckyDrawContextDefinition>("Vendors/Draw").Get();
    constexpr int Best = 2;  // index of the best reward
    for (int i = 0; i < 1000; ++i) {
        draw->SetHasWonOnFirstRoll(false);
        const auto order = draw->GenerateOrder();
        EXPECT_EQ(order[0] + order[1] + order[2], 3);
        EXPECT_EQ(order[0] == Best, draw->HasWonOnFirstRoll());
    }

    int orderCounts[3][3] = {};  // indexed by the first and the second reward
    for (int i = 0; i < 1000; ++i) {
        draw->SetHasWonOnFirstRoll(true);
        const auto order = draw->GenerateOrder();
        EXPECT_EQ(order[0] + order[1] + order[2], 3);
        ++orderCounts[order[0]][order[1]];
    }
    EXPECT_EQ(orderCounts[Best][0] + orderCounts[Best][1], 0) << "the best reward can come first only once";
    EXPECT_NEAR(orderCounts[1][0] + orderCounts[1][Best], 300, 70);
    EXPECT_NEAR(orderCounts[0][Best] + orderCounts[1][Best], 200, 60);

    for (int i = 0; i < 20; ++i) {
        const auto rewards = draw->GenerateRewards();
        using Coins = Orvik::Rewards::CurrencyRewards::CurrencyIntRewardInstance;
        EXPECT_LE(dynamic_cast<Coins&>(*rewards[0]).Value(), dynamic_cast<Coins&>(*rewards[1]).Value());
    }
}

TEST_F(VendorsTest, TheFirstBoxIsFreeAndTheOthersCostAVideo) {
    std::vector<RewardPtr> claimed;
    KelmarGame::EventAggregator().Register<EventLuckyDrawClaimed>(
        [&](const EventLuckyDrawClaimed& event) { claimed.push_back(event.Reward); });
    const Window window = OpenWindow("Windows/LuckyDraw", Value(Content::Load<LuckyDrawContextDefinition>("Vendors/Draw")));
    ASSERT_TRUE(FindOpenWindow("LuckyDraw"));
    EXPECT_FALSE(ComponentAt<Button>(window, "Card/Leave/Close").IsActiveAndEnabled()) << "the player has to open a box first";
    window->WindowController()->HandleBackKeyPress();
    TapButton(window, "Card/Box3/Price/Money");
    ASSERT_EQ(claimed.size(), 1u);
    EXPECT_TRUE(claimed[0]->IsClaimed());
    EXPECT_FALSE(ComponentAt<Image>(window, "Card/Box3/Shut").IsEnabled());
    EXPECT_TRUE(ComponentAt<Button>(window, "Card/Leave/Close").IsActiveAndEnabled());
    for (const std::string box : {"Card/Box1", "Card/Box2", "Card/Box3"}) {
        TapButton(window, box + "/Price/Money");
        EXPECT_EQ(ComponentAt<Button>(window, box + "/Price/Video").IsActiveAndEnabled(), box != "Card/Box3");
    }
    EXPECT_EQ(claimed.size(), 1u);
    window->WindowController()->HandleBackKeyPress();
    World->RunFor(1);
    EXPECT_FALSE(FindOpenWindow("LuckyDraw")) << "the back key closes the window like its close button";
    EXPECT_EQ(World->ConsumeWarnings(), std::vector<std::string>());
}

TEST_F(VendorsTest, NoClosedBoxPromisesTheBestPrizeOnceItIsFound) {
    const auto draw = Content::Load<LuckyDrawContextDefinition>("Vendors/Draw");
    SetField(*draw, "_FirstRollBestRewardChanceIfNeverWon", 1.0f);
    OpenWindow("Windows/LuckyDraw", Value(draw));
    const Window window = FindOpenWindow("LuckyDraw");
    EXPECT_TRUE(ComponentAt<RichTextLabel>(window, "Card/Text").IsActiveAndEnabled());
    TapButton(window, "Card/Box1/Price/Money");
    EXPECT_FALSE(ComponentAt<RichTextLabel>(window, "Card/Text").IsActiveAndEnabled());
}

TEST_F(VendorsTest, TheWheelCannotBeClosedBeforeItIsVisible) {
    const Window wheel = OpenWindow("Windows/LuckyWheel");
    World->RunFor(1);
    TapButton(wheel, "Shade/Leave");
    wheel->WindowController()->HandleBackKeyPress();
    World->RunFor(2);
    ASSERT_TRUE(FindOpenWindow("LuckyWheel"));
    TapButton(wheel, "Shade/Leave");
    World->RunFor(1);
    EXPECT_FALSE(FindOpenWindow("LuckyWheel"));
}

TEST_F(VendorsTest, TheWheelOffersMissingSkinsOfOwnedWeapons) {
    const auto buildSkinIds = [](int count) {
        std::vector<std::string> ids;
        for (const auto& reward : WeaponSkinsPool::Build(count, {}))
            if (const auto* skin = dynamic_cast<WeaponSkinRewardInstance*>(reward.get())) ids.push_back(skin->ItemID());
        std::sort(ids.begin(), ids.end());
        return ids;
    };
    WeaponItem& pistol = Weapon("Pistol");
    const auto allSkins = Content::LoadAll<Kelmar::Items::Weapons::WeaponSkins::WeaponSkinDefinition>();
    for (const auto& skin : allSkins)
        if (skin->Name() != "Gold") pistol.SetSkinOwned(skin, true);
    EXPECT_EQ(buildSkinIds(2), (std::vector<std::string>{"pistol_gold", "pistol_gold"})) << "only one skin is missing";
    WeaponItem& cannon = Weapon("Cannon");
    cannon.StateData().SetIsOwned(true);
    for (const auto& skin : allSkins)
        if (skin->Name() != "Gold") cannon.SetSkinOwned(skin, true);
    EXPECT_EQ(buildSkinIds(2), (std::vector<std::string>{"cannon_gold", "pistol_gold"})) << "one skin for each weapon";
    for (WeaponItem* weapon : {&pistol, &cannon})
        weapon->SetSkinOwned(Content::Load<Kelmar::Items::Weapons::WeaponSkins::WeaponSkinDefinition>("Weapons/Skins/Gold"), true);
    EXPECT_TRUE(buildSkinIds(3).empty());
    EXPECT_EQ(WeaponSkinsPool::Build(3, {}).size(), 3u);
}

TEST_F(VendorsTest, TheWheelStopsAtTheWonRewardAndOffersAnotherSpin) {
    const Window window = OpenWindow("Windows/LuckyWheel");
    ASSERT_TRUE(window);
    World->RunFor(4);
    auto& price = ComponentAt<Kelmar::Rewards::PriceDisplays::CurrencySpendButton>(window, "Spin/Money");
    EXPECT_TRUE(price.CurrentPrice()->IsFree()) << "the player's first spin is free";
    const std::size_t previousSkinCount = Weapon("Pistol").OwnedSkins().size();
    for (int i = 0; i < 2; ++i) TapButton(window, "Spin/Money");
    EXPECT_EQ(Weapon("Pistol").OwnedSkins().size(), previousSkinCount + 1) << "a second tap during a spin is ignored";
    EXPECT_EQ(LuckyWheelController::NumTimesWeaponSkinsLuckyWheelUsed(), 1);
    World->RunFor(4);
    std::vector<LuckyWheelSegment*> segments;
    window->RootSceneObject()->GetAllInTree(segments);
    const auto topSegment =
        std::ranges::max_element(segments, {}, [](const auto* segment) { return segment->GetTransform().Position().y; });
    EXPECT_TRUE((*topSegment)->CurrentReward()->IsClaimed()) << "the pointer at the top must show the won reward";
    const SceneObject& prize = ComponentAt<LuckyWheelPrize>(window, "Wheel/Won").GetSceneObject();
    EXPECT_TRUE(prize.IsActive());
    World->RunFor(4);
    EXPECT_FALSE(prize.IsActive());
    EXPECT_FALSE(price.CurrentPrice()->IsFree());
    EXPECT_TRUE(ComponentAt<Button>(window, "Spin/Money").IsInteractable());
    EXPECT_NEAR(ComponentAt<RectTransform>(window, "Wheel").LocalScale().x, 1, 1e-4);

    CurrencyManager()->AddCurrency(*Amount("Gems", 15));
    TapButton(window, "Spin/Money");
    ASSERT_TRUE(FindOpenWindow("LimitedOffer")) << "the player cannot afford another spin";
    World->RunFor(8);
    KelmarGame::WindowMgr()->CloseWindow("LimitedOffer");
    World->RunFor(5);
    EXPECT_TRUE(prize.IsActive()) << "the wheel spins when the player sees it again";
    World->RunFor(4);

    CurrencyManager()->AddCurrency(*Amount("Gems", 10));
    TapButton(window, "Spin/Money");
    World->RunFor(1);
    TapButton(window, "Shade/Leave");  // closes the window during the spin
    World->RunFor(10);
    EXPECT_FALSE(FindOpenWindow("LuckyWheel"));
    EXPECT_EQ(Weapon("Pistol").OwnedSkins().size(), previousSkinCount + 3);
    EXPECT_EQ(World->ConsumeWarnings(), std::vector<std::string>());
}
