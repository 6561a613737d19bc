#include "framework/rewards/offers/OfferManager.h"
#include "game/items/rewards/GlobalRewardClaimer.h"
#include "game/meta/kit/ViewExtensions.h"
#include "services/ads/OfferWall.h"
#include "tests/game/items/OffersWorld.h"

using namespace Engine;
using namespace Kelmar;

struct CurrencyShop : OffersWorld {
    void OpenShop() { KelmarGame::RequiredService<ViewExtensions>().OpenCurrencyShopWindow(); }
    void CloseWindow(std::string_view id) {
        KelmarGame::WindowMgr()->CloseWindow(id);
        World->RunFor(1);
    }
};

TEST_F(CurrencyShop, CoinsAreBoughtWithGems) {
    CurrencyManager()->AddCurrency(*Amount("Gems", 20));
    OpenShop();
    OpenShop();
    EXPECT_EQ(KelmarGame::WindowMgr()->OpenedWindows().size(), 1u);
    const Window shop = FindOpenWindow("CurrencyShop");
    ASSERT_TRUE(shop);
    TapButton(shop, "Card/Medium/Buy");
    EXPECT_EQ(WalletText(), "Coins:1350, Gems:5");
    ASSERT_TRUE(FindOpenWindow("Claimed"));
    World->RunFor(3);
    EXPECT_EQ(CurrencyManager()->GetCurrencyPocket<int>(Amount("Coins", 0)->CurrencyDefinition())->DisplayValue(), 1350)
        << "all coins have reached the currency bar";
    CloseWindow("Claimed");

    TapButton(shop, "Card/Large/Buy");
    EXPECT_EQ(WalletText(), "Coins:1350, Gems:5");
    const Window offer = FindOpenWindow("SingleOffer");
    ASSERT_TRUE(offer) << "a player with too few gems is offered a bundle that contains gems";
    TapButton(offer, "Card/Bundle/Take");
    EXPECT_EQ(WalletText(), "Coins:1350, Gems:25");
    World->RunFor(1);
    EXPECT_FALSE(FindOpenWindow("SingleOffer"));
    TapButton(shop, "Card/Large/Buy");
    EXPECT_FALSE(FindOpenWindow("SingleOffer")) << "the bundle can be bought only once";
    TapButton(shop, "Card/Medium/Buy");
    EXPECT_EQ(WalletText(), "Coins:2700, Gems:10") << "gems can be spent while they still fly to the currency bar";
    EXPECT_TRUE(World->ConsumeWarnings().empty());
}

TEST_F(CurrencyShop, APlayerWithTooFewCoinsIsOfferedAnExchange) {
    CurrencyManager()->AddCurrency(*Amount("Gems", 17));
    const auto buyOfferedExchange = [&](int missingCoins) {
        EXPECT_TRUE(KelmarGame::RequiredService<Orvik::Offers::IOfferManager>().DisplayOffer({Amount("Coins", missingCoins)}));
        const Window offer = FindOpenWindow("SingleOffer");
        TapButton(offer, "Card/Exchange/Buy");
        World->RunFor(1);
        return WalletText();
    };
    EXPECT_EQ(buyOfferedExchange(1000), "Coins:1350, Gems:2") << "the smallest exchange that gives enough coins is offered";
    EXPECT_FALSE(FindOpenWindow("SingleOffer"));
    ASSERT_TRUE(FindOpenWindow("Claimed"));
    CloseWindow("Claimed");

    EXPECT_EQ(buyOfferedExchange(300), "Coins:1350, Gems:2") << "the player has too few gems";
    const Window bundle = FindOpenWindow("SingleOffer");
    ASSERT_TRUE(bundle);
    EXPECT_EQ(KelmarGame::WindowMgr()->OpenedWindows().size(), 2u) << "the offer with gems is shown above the exchange";
    EXPECT_TRUE(World->ConsumeWarnings().empty());
}

TEST_F(CurrencyShop, RewardsOfTheOfferWallAreShownEvenIfTheirWindowFails) {
    const auto reward = std::make_shared<Orvik::Rewards::CurrencyRewards::CurrencyIntRewardInstance>(
        Content::Load<Orvik::CurrencySystem::Definitions::CurrencyDefinitionInt>("Currencies/Gems"), 5);
    Rewards::IGlobalRewardClaimer::DisplayUpdates updates;
    KelmarGame::RequiredService<Rewards::IGlobalRewardClaimer>().TryClaimSilently(reward.get(), Rewards::RewardSource::Offer, {}, {}, true,
                                                                                  updates);
    EXPECT_FALSE(CurrencyManager()->HasEnoughCurrencyDisplayValue(*Amount("Gems", 5)));
    Orvik::Adverts::OfferWallUtils::OfferWallManager::ShowClaimedReward(reward, &Content::Make<Orvik::View::Window::WindowDefinition>());
    World->RunFor(3);
    EXPECT_TRUE(CurrencyManager()->HasEnoughCurrencyDisplayValue(*Amount("Gems", 5)));
}
