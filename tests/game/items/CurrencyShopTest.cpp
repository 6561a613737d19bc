#include "game/meta/ViewExtensions.h"
#include "tests/game/items/OffersWorld.h"

using namespace Engine;
using namespace Kelmar;

struct CurrencyShop : OffersWorld {
    void Open() { KelmarGame::NeededService<ViewExtensions>().OpenCurrencyShopWindow(); }
    void Close(std::string_view id) {
        KelmarGame::WindowMgr()->CloseWindow(id);
        World->Step(1);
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
    World->Step(3);
    EXPECT_EQ(Currencies()->GetCurrencyPocket<int>(Money("Coins", 0)->CurrencyDefinition())->DisplayValue(), 1350) << "they have landed";
    Close("Claimed");

    Tap(shop, "Card/Large/Buy");
    EXPECT_EQ(Wallet(), "Coins:1350, Gems:5");
    const Window offer = Opened("SingleOffer");
    ASSERT_TRUE(offer) << "the bundle has gems in it";
    Tap(offer, "Card/Bundle/Take");
    EXPECT_EQ(Wallet(), "Coins:1350, Gems:25");
    World->Step(1);
    EXPECT_FALSE(Opened("SingleOffer"));
    Tap(shop, "Card/Large/Buy");
    EXPECT_FALSE(Opened("SingleOffer")) << "it can be taken once";
    EXPECT_TRUE(World->TakeFaults().empty());
}
