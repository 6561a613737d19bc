#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/core/Routine.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/game/KelmarGame.h"
#include "game/items/kinds/OutfitDefinition.h"
#include "game/items/kinds/WeaponItem.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Kelmar;
using namespace Kelmar::Items;
using namespace Kelmar::Items::Outfits;
using namespace Kelmar::Items::Weapons;

namespace {

struct ItemsTest : testing::Test {
    ItemsTest() { Start(); }
    void Start() {  // as the game does
        auto& game = SceneObject::Make("Game").Add<KelmarGame>();
        game.StartRoutine(Kelmar::Data::SaveData::LoadAsync());
        EXPECT_TRUE(World->StepUntil(&Kelmar::Data::SaveData::IsLoaded, 0.001));
        SceneObject& items = *Instantiate(Content::Load<SceneObject>("Managers/Items"));
        Weapons = items.Get<WeaponItemsManager>();
        Outfits = items.Get<OutfitItemsManager>();
        game.StartRoutine(Weapons->LoadingRoutine());
        game.StartRoutine(Outfits->LoadingRoutine());
        World->Step(0.1);
    }
    TemporaryDataFolder Folder;
    std::unique_ptr<TestWorld> World = std::make_unique<TestWorld>(TestWorld::Content::Shipped);
    WeaponItemsManager* Weapons = nullptr;
    OutfitItemsManager* Outfits = nullptr;
};

}  // namespace

TEST_F(ItemsTest, APlayerBeginsWithTheDefaultItemsAndKeepsWhatHeTakes) {
    const OutfitItem* overlord = _Common::ItemsCache<OutfitItem>::Find(Content::Load<OutfitDefinition>("Outfits/Overlord"));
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
