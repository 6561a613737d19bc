#include "tests/game/items/ItemsWorld.h"
#include "tests/support/AuthoredField.h"

using namespace Engine;
using namespace Kelmar;
using namespace Kelmar::Items;
using namespace Kelmar::Items::Outfits;
using namespace Kelmar::Items::Weapons;

struct ItemsTest : ItemsWorld {};

TEST_F(ItemsTest, APlayerBeginsWithTheDefaultItemsAndKeepsWhatHeTakes) {
    const OutfitItem* overlord = &Outfit("Overlord");
    EXPECT_EQ(Outfits->ActiveItem()->SaveID(), "kelmar");
    EXPECT_TRUE(_Common::ItemsCache<OutfitItem>::Find(Outfits->ActiveItem())->IsOwned());
    EXPECT_FALSE(overlord->IsOwned());
    EXPECT_FALSE(overlord->IsAvailableForUnlock()) << "he is not beaten";

    OutfitRewardClaimer claimer;
    OutfitRewardInstance reward(&overlord->Definition());
    EXPECT_TRUE(claimer.IsFullyClaimable(&reward));
    EXPECT_TRUE(claimer.TryClaim(&reward));
    EXPECT_FALSE(claimer.TryClaim(&reward)) << "once";
    EXPECT_EQ(Outfits->ActiveItem(), Ref(&overlord->Definition()));
    World->Frame();

    World.reset();  // the next run
    World = std::make_unique<TestWorld>(TestWorld::Content::Shipped);
    Start();
    EXPECT_EQ(Outfits->ActiveItem()->SaveID(), "overlord");
    EXPECT_TRUE(_Common::ItemsCache<OutfitItem>::Find(Outfits->ActiveItem())->IsOwned());
}

TEST_F(ItemsTest, ASkinBelongsToItsWeapon) {
    WeaponItem& pistol = *_Common::ItemsCache<WeaponItem>::Find(Weapons->ActiveItem());
    auto& golden = Content::Make<WeaponSkins::WeaponSkinDefinition>();
    WeaponSkinRewardInstance reward(&pistol.Definition(), &golden);
    WeaponSkinRewardClaimer claimer;
    EXPECT_TRUE(pistol.IsSkinOwned(pistol.Definition().DefaultSkin()));
    EXPECT_TRUE(claimer.IsFullyClaimable(&reward));
    EXPECT_TRUE(claimer.TryClaim(&reward));
    EXPECT_EQ(pistol.ActiveSkin(), WeaponItem::Skin(&golden));
    EXPECT_EQ(pistol.OwnedSkins().size(), 2u);
    pistol.SetActiveSkin({});
    EXPECT_EQ(pistol.ActiveSkin(), pistol.Definition().DefaultSkin());
}

TEST_F(ItemsTest, AConditionLooksAtAllOwnedOutfits) {
    Entities::Conditions::OutfitOwnedCondition condition;
    EXPECT_TRUE(condition.Evaluate()) << "nothing is forbidden";
    SetField(condition, "_Outfits", std::vector<Ref<OutfitDefinition>>{Outfits->ActiveItem()});
    EXPECT_FALSE(condition.Evaluate());
    SetField(condition, "_FilterType", Orvik::Utils::ListFilterType::Whitelist);
    EXPECT_TRUE(condition.Evaluate());
}
