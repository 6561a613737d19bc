#include "engine/scene/RectTransform.h"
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
    static std::size_t OwnedWeapons() {
        const auto weapons = Kelmar::Items::_Common::ItemsCache<WeaponItem>::GetAllItems();
        return static_cast<std::size_t>(std::ranges::count_if(weapons, [](const WeaponItem* weapon) { return weapon->IsOwned(); }));
    }
    static Window Open(const char* name, const Value& context = {}) {
        return KelmarGame::WindowMgr()->OpenWindowOnRoot(Content::Load<Orvik::View::Window::WindowDefinition>(name), context);
    }
};

TEST_F(VendorsTest, TheDealerComesAfterTheOfferThatHelps) {
    auto* dealer = KelmarGame::Service<WeaponsVendorManager>();
    int closed = 0;
    const Callback<void()> count = [&] { ++closed; };
    EXPECT_FALSE(dealer->TryOpenWeaponsVendorWindow(count)) << "no level is played";
    EXPECT_EQ(closed, 1);

    Kelmar::Gameplay::GameState::SetState(Kelmar::Gameplay::GameState::Playing());
    EXPECT_TRUE(dealer->TryOpenWeaponsVendorWindow(count));
    World->RunFor(0.5);
    EXPECT_FALSE(Opened("LimitedOffer")) << "first he is greeted";
    World->RunFor(0.5);
    const Window offer = Opened("LimitedOffer");
    ASSERT_TRUE(offer) << "he has no money";
    EXPECT_FALSE(Opened("WeaponsDealer"));
    Tap(offer, "Card/Take");
    World->RunFor(1);
    const Window shop = Opened("WeaponsDealer");
    ASSERT_TRUE(shop);
    Currencies()->AddCurrency(*Money("Coins", 2000));
    for (int i = 0; i < 2; ++i) Tap(shop, "Card/Offer1/Price/Money");  // the second time it is his already
    EXPECT_TRUE(Weapon("Poppers").IsOwned() || Weapon("Cannon").IsOwned());
    EXPECT_FALSE(Weapon("Poppers").IsOwned() && Weapon("Cannon").IsOwned());
    EXPECT_EQ(Content::Load<Kelmar::Rewards::IncrementalPrice>("Vendors/Dealer/PriceList")->CurrentLevel(), 1) << "the next costs more";
    Tap(shop, "Card/Leave");
    World->RunFor(1);
    EXPECT_EQ(closed, 2);
    EXPECT_TRUE(dealer->TryOpenWeaponsVendorWindow(count));
    EXPECT_TRUE(Opened("WeaponsDealer")) << "one offer at a time";
    SetField(*dealer, "_WeaponsVendorWindowDefinition", Ref<Orvik::View::Window::WindowDefinition>());
    dealer->TryOpenWeaponsVendorWindow(count);
    EXPECT_EQ(closed, 3) << "nobody waits for a window that cannot open";
}

TEST_F(VendorsTest, WhoeverPaysGetsItAlsoWhenTheShopIsHiddenAtOnce) {
    using Orvik::View::Window::WindowOccludingView;
    std::vector<Kelmar::Entities::LimitedOffers::LimitedOfferWindowController*> offers;
    Scenes::FindObject("MainUI")->GetAllInTree(offers, true);
    SetField(*offers.at(0), "WindowOccludesView", WindowOccludingView::SinceOpening);
    Kelmar::Gameplay::GameState::SetState(Kelmar::Gameplay::GameState::Playing());
    Currencies()->AddCurrency(*Money("Coins", 5000));
    Currencies()->AddCurrency(*Money("Gems", 25));
    KelmarGame::Service<WeaponsVendorManager>()->TryOpenWeaponsVendorWindow();
    const Window shop = Opened("WeaponsDealer");
    ASSERT_TRUE(shop);
    const std::size_t owned = OwnedWeapons();
    Tap(shop, "Card/Offer2/Price/Money");
    EXPECT_EQ(Wallet(), "Coins:5000, Gems:0");
    EXPECT_TRUE(Opened("LimitedOffer")) << "he could not pay it again";
    EXPECT_EQ(OwnedWeapons(), owned + 1);
}

TEST_F(VendorsTest, ReportsNameWhatWasPaidThoughTheListHasGoneUp) {
    using namespace Kelmar::Rewards;
    const auto price = std::make_shared<PurchasePriceVirtualCurrencyIncremental>();
    SetField(*price, "_IncrementalPrice", Content::Load<IncrementalPrice>("Vendors/Dealer/PriceList"));
    const auto visit = std::make_shared<WeaponsVendor::WeaponsVendorContext>();
    for (const char* weapon : {"Poppers", "Cannon"})
        visit->Offers.push_back({std::make_shared<Kelmar::Items::Weapons::WeaponRewardInstance>(&Weapon(weapon).Definition()), price});
    int reported = 0;
    KelmarGame::RequiredService<IGlobalRewardClaimer>().SignalItemGained.AddListener(
        [&](const Kelmar::Analytics::ItemGainedContext& gain) { reported += gain.PurchasePrice->PriceAmountForAnalytics(); });
    Currencies()->AddCurrency(*Money("Coins", 5000));
    Open("Windows/WeaponsDealer", Value(visit));
    const Window shop = Opened("WeaponsDealer");
    for (const char* offer : {"Card/Offer1/Price/Money", "Card/Offer2/Price/Money"}) Tap(shop, offer);
    EXPECT_EQ(Wallet(), "Coins:4500, Gems:0");
    EXPECT_EQ(reported, 500);
}

TEST_F(VendorsTest, WhoeverPaysGetsItAlsoWhenADisplayFails) {
    LuckyWheelController::SetNumTimesWeaponSkinsLuckyWheelUsed(1);
    Currencies()->AddCurrency(*Money("Gems", 10));
    Open("Windows/LuckyWheel");
    const Window wheel = Opened("LuckyWheel");
    ASSERT_TRUE(wheel);
    const auto mistake = [](auto&&...) { throw Error("a mistake"); };
    Currencies()->SignalOnCurrencyChange().AddListener(mistake);
    Limited()->OfferStateChangedSignal.AddListener(mistake);
    const std::size_t skins = Weapon("Pistol").OwnedSkins().size();
    Tap(wheel, "Spin/Money");
    EXPECT_EQ(Wallet(), "Coins:0, Gems:0");
    EXPECT_EQ(Weapon("Pistol").OwnedSkins().size(), skins + 1);
    EXPECT_EQ(World->ConsumeWarnings().size(), 2u) << "both are told";
    World->RunFor(8);
    EXPECT_TRUE(Opened("LimitedOffer"));
}

TEST_F(VendorsTest, TheLuckyDrawsOrderFollowsItsChances) {
    const auto* draw = Content::Load<LuckyDrawContextDefinition>("Vendors/Draw").Get();
    int orders[3][3] = {};  // what came first and second
    for (int i = 0; i < 2000; ++i) {
        const bool isNew = i < 1000;
        draw->SetHasWonOnFirstRoll(!isNew);
        const auto order = draw->GenerateOrder();
        EXPECT_EQ(order[0] + order[1] + order[2], 3);
        EXPECT_EQ(isNew && order[0] == 2, isNew && draw->HasWonOnFirstRoll());
        if (!isNew) ++orders[order[0]][order[1]];
    }
    EXPECT_EQ(orders[2][0] + orders[2][1], 0) << "once in a life";
    EXPECT_NEAR(orders[1][0] + orders[1][2], 300, 70);
    EXPECT_NEAR(orders[0][2] + orders[1][2], 200, 60);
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
    const Window window = Open("Windows/LuckyDraw", Value(Content::Load<LuckyDrawContextDefinition>("Vendors/Draw")));
    ASSERT_TRUE(Opened("LuckyDraw"));
    EXPECT_FALSE(In<Button>(window, "Card/Leave/Close").IsActiveAndEnabled()) << "not before he has tried";
    window->WindowController()->HandleBackKeyPress();
    Tap(window, "Card/Box3/Price/Money");
    ASSERT_EQ(claimed.size(), 1u);
    EXPECT_TRUE(claimed[0]->IsClaimed());
    EXPECT_FALSE(In<Image>(window, "Card/Box3/Shut").IsEnabled());
    EXPECT_TRUE(In<Button>(window, "Card/Leave/Close").IsActiveAndEnabled());
    for (const std::string box : {"Card/Box1", "Card/Box2", "Card/Box3"}) {
        Tap(window, box + "/Price/Money");
        EXPECT_EQ(In<Button>(window, box + "/Price/Video").IsActiveAndEnabled(), box != "Card/Box3");
    }
    EXPECT_EQ(claimed.size(), 1u);
    window->WindowController()->HandleBackKeyPress();
    World->RunFor(1);
    EXPECT_FALSE(Opened("LuckyDraw")) << "the back key does what the cross does";
    EXPECT_EQ(World->ConsumeWarnings(), std::vector<std::string>());
}

TEST_F(VendorsTest, NobodyLeavesTheWheelBeforeHeSeesIt) {
    const Window wheel = Open("Windows/LuckyWheel");
    World->RunFor(1);
    Tap(wheel, "Shade/Leave");
    wheel->WindowController()->HandleBackKeyPress();
    World->RunFor(2);
    ASSERT_TRUE(Opened("LuckyWheel"));
    Tap(wheel, "Shade/Leave");
    World->RunFor(1);
    EXPECT_FALSE(Opened("LuckyWheel"));
}

TEST_F(VendorsTest, TheWheelHasSkinsThatThePlayersWeaponsLack) {
    const auto skins = [](int count) {
        std::vector<std::string> ids;
        for (const auto& reward : WeaponSkinsPool::Build(count, {}))
            if (const auto* skin = dynamic_cast<WeaponSkinRewardInstance*>(reward.get())) ids.push_back(skin->ItemID());
        std::sort(ids.begin(), ids.end());
        return ids;
    };
    WeaponItem& pistol = Weapon("Pistol");
    const auto all = Content::LoadAll<Kelmar::Items::Weapons::WeaponSkins::WeaponSkinDefinition>();
    for (const auto& skin : all)
        if (skin->Name() != "Gold") pistol.SetSkinOwned(skin, true);
    EXPECT_EQ(skins(2), (std::vector<std::string>{"pistol_gold", "pistol_gold"})) << "nothing else is left";
    WeaponItem& cannon = Weapon("Cannon");
    cannon.StateData().SetIsOwned(true);
    for (const auto& skin : all)
        if (skin->Name() != "Gold") cannon.SetSkinOwned(skin, true);
    EXPECT_EQ(skins(2), (std::vector<std::string>{"cannon_gold", "pistol_gold"})) << "one for each weapon";
    for (WeaponItem* weapon : {&pistol, &cannon})
        weapon->SetSkinOwned(Content::Load<Kelmar::Items::Weapons::WeaponSkins::WeaponSkinDefinition>("Weapons/Skins/Gold"), true);
    EXPECT_TRUE(skins(3).empty());
    EXPECT_EQ(WeaponSkinsPool::Build(3, {}).size(), 3u);
}

TEST_F(VendorsTest, TheWheelTurnsToWhatWasWonAndANewOneComes) {
    const Window window = Open("Windows/LuckyWheel");
    ASSERT_TRUE(window);
    World->RunFor(4);
    auto& price = In<Kelmar::Rewards::PriceDisplays::CurrencySpendButton>(window, "Spin/Money");
    EXPECT_TRUE(price.CurrentPrice()->IsFree()) << "the first one ever";
    const std::size_t skins = Weapon("Pistol").OwnedSkins().size();
    for (int i = 0; i < 2; ++i) Tap(window, "Spin/Money");
    EXPECT_EQ(Weapon("Pistol").OwnedSkins().size(), skins + 1) << "one spin at a time";
    EXPECT_EQ(LuckyWheelController::NumTimesWeaponSkinsLuckyWheelUsed(), 1);
    World->RunFor(4);
    std::vector<LuckyWheelSegment*> slices;
    window->RootSceneObject()->GetAllInTree(slices);
    const auto top = std::max_element(slices.begin(), slices.end(), [](const auto* a, const auto* b) {
        return a->GetTransform().Position().y < b->GetTransform().Position().y;
    });
    EXPECT_TRUE((*top)->CurrentReward()->IsClaimed()) << "the pointer shows another one";
    const SceneObject& prize = In<LuckyWheelPrize>(window, "Wheel/Won").GetSceneObject();
    EXPECT_TRUE(prize.IsActive()) << "it is shown";
    World->RunFor(4);
    EXPECT_FALSE(prize.IsActive());
    EXPECT_FALSE(price.CurrentPrice()->IsFree());
    EXPECT_TRUE(In<Button>(window, "Spin/Money").IsInteractable());
    EXPECT_NEAR(In<RectTransform>(window, "Wheel").LocalScale().x, 1, 1e-4);

    Currencies()->AddCurrency(*Money("Gems", 15));
    Tap(window, "Spin/Money");
    EXPECT_TRUE(Limited()->HasCurrentOffer()) << "what he has left is not enough for another one";
    World->RunFor(5);
    EXPECT_TRUE(prize.IsActive());
    EXPECT_FALSE(Opened("LimitedOffer")) << "it would hide what he has won";
    World->RunFor(2);
    ASSERT_TRUE(Opened("LimitedOffer"));
    KelmarGame::WindowMgr()->CloseWindow("LimitedOffer");
    World->RunFor(1);

    Limited()->ClearCurrentOffer();
    Currencies()->AddCurrency(*Money("Gems", 10));
    Tap(window, "Spin/Money");
    World->RunFor(1);
    Tap(window, "Shade/Leave");  // in the middle of it
    World->RunFor(1);
    EXPECT_TRUE(Opened("LimitedOffer")) << "nothing is left to see";
    World->RunFor(10);
    EXPECT_EQ(Weapon("Pistol").OwnedSkins().size(), skins + 3);
    EXPECT_EQ(World->ConsumeWarnings(), std::vector<std::string>());
}
