#include "tests/game/items/ItemsWorld.h"
#include "tests/support/AuthoredField.h"

using namespace Engine;
using namespace Kelmar;
using namespace Kelmar::Items;
using namespace Kelmar::Items::Outfits;
using namespace Kelmar::Items::Weapons;

struct ItemsTest : ItemsWorld {};

TEST_F(ItemsTest, APlayerStartsWithTheDefaultItemsAndKeepsClaimedItems) {
    const OutfitItem* overlord = &Outfit("Overlord");
    EXPECT_EQ(Outfits->ActiveItem()->SaveID(), "kelmar");
    EXPECT_TRUE(_Common::ItemsCache<OutfitItem>::Find(Outfits->ActiveItem())->IsOwned());
    EXPECT_FALSE(overlord->IsOwned());
    EXPECT_FALSE(overlord->IsAvailableForUnlock()) << "this boss has not been beaten";

    OutfitRewardClaimer claimer;
    OutfitRewardInstance reward(&overlord->Definition());
    EXPECT_TRUE(claimer.IsFullyClaimable(&reward));
    EXPECT_TRUE(claimer.TryClaim(&reward));
    EXPECT_FALSE(claimer.TryClaim(&reward)) << "an outfit can be claimed only once";
    EXPECT_EQ(Outfits->ActiveItem(), Ref(&overlord->Definition()));
    World->RunFrame();

    World.reset();  // restarts the game
    World = std::make_unique<TestWorld>(TestWorld::Content::Shipped);
    Start();
    EXPECT_EQ(Outfits->ActiveItem()->SaveID(), "overlord");
    EXPECT_TRUE(_Common::ItemsCache<OutfitItem>::Find(Outfits->ActiveItem())->IsOwned());
}

TEST_F(ItemsTest, ASkinBelongsToItsWeapon) {
    WeaponItem& pistol = *_Common::ItemsCache<WeaponItem>::Find(Weapons->ActiveItem());
    auto& goldSkin = Content::Make<WeaponSkins::WeaponSkinDefinition>();
    WeaponSkinRewardInstance reward(&pistol.Definition(), &goldSkin);
    WeaponSkinRewardClaimer claimer;
    EXPECT_TRUE(pistol.IsSkinOwned(pistol.Definition().DefaultSkin()));
    EXPECT_TRUE(claimer.IsFullyClaimable(&reward));
    EXPECT_TRUE(claimer.TryClaim(&reward));
    EXPECT_EQ(pistol.ActiveSkin(), WeaponItem::Skin(&goldSkin));
    EXPECT_EQ(pistol.OwnedSkins().size(), 2u);
    pistol.SetActiveSkin({});
    EXPECT_EQ(pistol.ActiveSkin(), pistol.Definition().DefaultSkin());
}

TEST_F(ItemsTest, ASavedSkinThatNoLongerExistsIsReplacedByTheDefaultSkin) {
    WeaponItem& pistol = *_Common::ItemsCache<WeaponItem>::Find(Weapons->ActiveItem());
    auto& removedSkin = Content::Make<WeaponSkins::WeaponSkinDefinition>();
    removedSkin.Invalidate("gone");
    pistol.SetSkinOwned(&removedSkin, true);
    pistol.SetActiveSkin(&removedSkin);
    EXPECT_EQ(pistol.ActiveSkin(), pistol.Definition().DefaultSkin());
    EXPECT_EQ(pistol.OwnedSkins(), std::vector{pistol.Definition().DefaultSkin()});
    EXPECT_TRUE(pistol.StateData().IsSkinOwned(&removedSkin)) << "the save still contains the removed skin";
}

TEST_F(ItemsTest, TheSavedActiveItemIsFoundByItsSaveId) {
    Kelmar::Data::SaveData::ItemsData().SetActiveItem(TypeOf<OutfitDefinition>(), "overlord");
    World->RunFrame();
    World.reset();
    World = std::make_unique<TestWorld>(TestWorld::Content::Shipped);
    Start();
    EXPECT_EQ(Outfits->ActiveItem()->SaveID(), "overlord");
}

TEST_F(ItemsTest, OneInterfaceManagesAllKindsOfItems) {
    _Common::AItemDefinition* found = nullptr;
    for (_Common::IItemDefinitionsManager* manager :
         {static_cast<_Common::IItemDefinitionsManager*>(Outfits), static_cast<_Common::IItemDefinitionsManager*>(Weapons)}) {
        _Common::AItemDefinition* lastItem = manager->ItemDefinitions().back();
        EXPECT_TRUE(manager->TryGetItemDefinitionByID(lastItem->SaveID(), found));
        EXPECT_EQ(found, lastItem);
        manager->SetActiveItemDefinition(found);
        EXPECT_EQ(manager->ActiveItemDefinition(), lastItem);
    }
    Outfits->SetActiveItemDefinition(found);
    EXPECT_NE(Outfits->ActiveItemDefinition(), found) << "a weapon cannot become the active outfit";
    EXPECT_FALSE(Outfits->TryGetItemDefinitionByID("nobody", found));
    EXPECT_EQ(found, nullptr);
    const auto bossOutfits =
        Outfits->GetItemsByCondition([](const OutfitDefinition& outfit) { return outfit.UnlockType() == OutfitUnlockType::BossFight; });
    EXPECT_FALSE(bossOutfits.empty());
    EXPECT_LT(bossOutfits.size(), Outfits->GetAllItemDefinitions().size());
}

TEST_F(ItemsTest, AnOutfitConditionChecksAllOwnedOutfits) {
    Entities::Conditions::OutfitOwnedCondition condition;
    EXPECT_TRUE(condition.Evaluate()) << "an empty blacklist accepts all outfits";
    SetField(condition, "_Outfits", std::vector<Ref<OutfitDefinition>>{Outfits->ActiveItem()});
    EXPECT_FALSE(condition.Evaluate());
    SetField(condition, "_FilterType", Orvik::Utils::ListFilterType::Whitelist);
    EXPECT_TRUE(condition.Evaluate());
}
