#include "framework/rewards/offers/OfferManager.h"
#include "game/items/rewards/GlobalRewardClaimer.h"
#include "game/meta/kit/ViewExtensions.h"
#include "services/ads/OfferWall.h"
#include "tests/game/items/OffersWorld.h"

using namespace Engine;
using namespace Kelmar;

struct CurrencyShop : OffersWorld {
    void Open() { KelmarGame::RequiredService<ViewExtensions>().OpenCurrencyShopWindow(); }
    void Close(std::string_view id) {
        KelmarGame::WindowMgr()->CloseWindow(id);
        World->RunFor(1);
    }
};

TEST_F(CurrencyShop, GemsBecomeCoins) {
    Currencies()->AddCurrency(*Money("Gems", 20));
    Open();
    Open();
    EXPECT_EQ(KelmarGame::WindowMgr()->OpenedWindows().size(), 1u);
    const Window shop = Opened("CurrencyShop");
    ASSERT_TRUE(shop);
    Tap(shop, "Card/Medium/Buy");
    EXPECT_EQ(Wallet(), "Coins:1350, Gems:5");
    ASSERT_TRUE(Opened("Claimed"));
    World->RunFor(3);
    EXPECT_EQ(Currencies()->GetCurrencyPocket<int>(Money("Coins", 0)->CurrencyDefinition())->DisplayValue(), 1350) << "they have landed";
    Close("Claimed");

    Tap(shop, "Card/Large/Buy");
    EXPECT_EQ(Wallet(), "Coins:1350, Gems:5");
    const Window offer = Opened("SingleOffer");
    ASSERT_TRUE(offer) << "the bundle has gems in it";
    Tap(offer, "Card/Bundle/Take");
    EXPECT_EQ(Wallet(), "Coins:1350, Gems:25");
    World->RunFor(1);
    EXPECT_FALSE(Opened("SingleOffer"));
    Tap(shop, "Card/Large/Buy");
    EXPECT_FALSE(Opened("SingleOffer")) << "it can be taken once";
    Tap(shop, "Card/Medium/Buy");
    EXPECT_EQ(Wallet(), "Coins:2700, Gems:10") << "also while gems still fly to their bar";
    EXPECT_TRUE(World->ConsumeWarnings().empty());
}

TEST_F(CurrencyShop, WhoLacksCoinsIsOfferedAnExchange) {
    Currencies()->AddCurrency(*Money("Gems", 17));
    const auto buy = [&](int missing) {
        EXPECT_TRUE(KelmarGame::RequiredService<Orvik::Offers::IOfferManager>().DisplayOffer({Money("Coins", missing)}));
        const Window offer = Opened("SingleOffer");
        Tap(offer, "Card/Exchange/Buy");
        World->RunFor(1);
        return Wallet();
    };
    EXPECT_EQ(buy(1000), "Coins:1350, Gems:2") << "the smallest that is enough";
    EXPECT_FALSE(Opened("SingleOffer"));
    ASSERT_TRUE(Opened("Claimed"));
    Close("Claimed");

    EXPECT_EQ(buy(300), "Coins:1350, Gems:2") << "he has too few gems";
    const Window bundle = Opened("SingleOffer");
    ASSERT_TRUE(bundle);
    EXPECT_EQ(KelmarGame::WindowMgr()->OpenedWindows().size(), 2u) << "what has gems in it stands before the exchange";
    EXPECT_TRUE(World->ConsumeWarnings().empty());
}

TEST_F(CurrencyShop, WhatTheWallGivesArrivesAlsoWhenItsWindowFails) {
    const auto reward = std::make_shared<Orvik::Rewards::CurrencyRewards::CurrencyIntRewardInstance>(
        Content::Load<Orvik::CurrencySystem::Definitions::CurrencyDefinitionInt>("Currencies/Gems"), 5);
    Rewards::IGlobalRewardClaimer::Updates updates;
    KelmarGame::RequiredService<Rewards::IGlobalRewardClaimer>().TryClaimSilently(reward.get(), Rewards::RewardSource::Offer, {}, {}, true,
                                                                                  updates);
    EXPECT_FALSE(Currencies()->HasEnoughCurrencyDisplayValue(*Money("Gems", 5)));
    Orvik::Adverts::OfferWallUtils::OfferWallManager::ShowClaimedReward(reward, &Content::Make<Orvik::View::Window::WindowDefinition>());
    World->RunFor(3);
    EXPECT_TRUE(Currencies()->HasEnoughCurrencyDisplayValue(*Money("Gems", 5)));
}
