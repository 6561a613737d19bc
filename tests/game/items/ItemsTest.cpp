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
    World->RunFrame();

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

TEST_F(ItemsTest, ASavedSkinThatExistsNoMoreIsNotWorn) {
    WeaponItem& pistol = *_Common::ItemsCache<WeaponItem>::Find(Weapons->ActiveItem());
    auto& gone = Content::Make<WeaponSkins::WeaponSkinDefinition>();
    gone.Invalidate("gone");
    pistol.SetSkinOwned(&gone, true);
    pistol.SetActiveSkin(&gone);
    EXPECT_EQ(pistol.ActiveSkin(), pistol.Definition().DefaultSkin());
    EXPECT_EQ(pistol.OwnedSkins(), std::vector{pistol.Definition().DefaultSkin()});
    EXPECT_TRUE(pistol.StateData().IsSkinOwned(&gone)) << "the save keeps it";
}

TEST_F(ItemsTest, AnActiveItemIsFoundByItsNameElseByItsSaveId) {
    Kelmar::Data::SaveData::ItemsData().SetActiveItem(TypeOf<OutfitDefinition>(), "overlord");
    World->RunFrame();
    World.reset();
    World = std::make_unique<TestWorld>(TestWorld::Content::Shipped);
    Start();
    EXPECT_EQ(Outfits->ActiveItem()->SaveID(), "overlord");
}

TEST_F(ItemsTest, OneFaceServesTheItemsOfAllKinds) {
    _Common::AItemDefinition* found = nullptr;
    for (_Common::IItemDefinitionsManager* manager :
         {static_cast<_Common::IItemDefinitionsManager*>(Outfits), static_cast<_Common::IItemDefinitionsManager*>(Weapons)}) {
        const std::vector<_Common::AItemDefinition*> all = manager->ItemDefinitions();
        EXPECT_TRUE(manager->TryGetItemDefinitionByID(all.back()->SaveID(), found));
        EXPECT_EQ(found, all.back());
        manager->SetActiveItemDefinition(found);
        EXPECT_EQ(manager->ActiveItemDefinition(), all.back());
    }
    Outfits->SetActiveItemDefinition(found);
    EXPECT_NE(Outfits->ActiveItemDefinition(), found) << "a weapon is no outfit";
    EXPECT_FALSE(Outfits->TryGetItemDefinitionByID("nobody", found));
    EXPECT_EQ(found, nullptr);
    const auto bosses =
        Outfits->GetItemsByCondition([](const OutfitDefinition& outfit) { return outfit.UnlockType() == OutfitUnlockType::BossFight; });
    EXPECT_TRUE(!bosses.empty() && bosses.size() < Outfits->GetAllItemDefinitions().size());
}

TEST_F(ItemsTest, AConditionLooksAtAllOwnedOutfits) {
    Entities::Conditions::OutfitOwnedCondition condition;
    EXPECT_TRUE(condition.Evaluate()) << "nothing is forbidden";
    SetField(condition, "_Outfits", std::vector<Ref<OutfitDefinition>>{Outfits->ActiveItem()});
    EXPECT_FALSE(condition.Evaluate());
    SetField(condition, "_FilterType", Orvik::Utils::ListFilterType::Whitelist);
    EXPECT_TRUE(condition.Evaluate());
}
