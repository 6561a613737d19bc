#include "game/items/rewards/OutfitUnlocking.h"

#include "framework/saving/game/WorldProgressSO.h"
#include "game/flow/LevelIdentifiers.h"
#include "game/flow/events/GameplayEvents.h"
#include "game/flow/runs/RunData.h"
#include "game/flow/states/GameState.h"
#include "game/playback/characters/BossCharacterController.h"
#include "tests/game/items/ItemsWorld.h"

using namespace Engine;
using namespace Kelmar;
using Gameplay::GameState;

namespace {
struct OutfitUnlockingTest : ItemsWorld {};
}  // namespace

TEST_F(OutfitUnlockingTest, AnOutfitIsOfferedEveryNineLevels) {
    const OutfitUnlockProgress progress;
    std::vector<int> offerLevels;
    for (int level = -1; level < 34; ++level)
        if (progress.GetUnlockProgressByLevelIndex(level) >= 1) offerLevels.push_back(level);
    EXPECT_EQ(offerLevels, (std::vector{6, 15, 24, 33}));
}

TEST_F(OutfitUnlockingTest, AMissedOfferIsMadeInALaterLevel) {
    auto& manager = SceneObject::Make("Outfits").Add<OutfitUnlockingManager>();
    const auto describeLevelsWithOffer = [&] {
        std::string levels;
        for (int level = 0; level < 17; ++level) levels += manager.ShouldOfferOutfit(level) ? '+' : '.';
        return levels;
    };
    EXPECT_EQ(describeLevelsWithOffer(), "......+++++++++++");
    Kelmar::Data::SaveData::WorldProgress().SetLastOutfitUnlockedLevel(7);
    EXPECT_EQ(describeLevelsWithOffer(), "...............++");
}

TEST_F(OutfitUnlockingTest, ASkippedLevelOrAMissingOutfitEndsTheOffer) {
    auto& manager = SceneObject::Make("Outfits").Add<OutfitUnlockingManager>();
    const auto triggerLevelSkipped = [](int level) {
        KelmarGame::EventAggregator().Trigger(
            Events::EventLevelSkipped{.RunData = std::make_shared<Run::RunData>(1, level + 1, nullptr, 0, 0)});
    };
    triggerLevelSkipped(7);
    EXPECT_TRUE(manager.ShouldOfferOutfit(7)) << "skipping another level does not end the offer";
    triggerLevelSkipped(6);
    EXPECT_FALSE(manager.ShouldOfferOutfit(7));

    for (auto* outfit : Items::_Common::ItemsCache<Items::Outfits::OutfitItem>::GetAllItems()) outfit->StateData().SetIsOwned(true);
    std::optional<bool> isOffered;
    manager.OfferUnlockNewOutfitUnlockIfApplicable(std::make_shared<Level::Identification::LevelIdentifierDefault>(15, 1),
                                                   [&](bool result) { isOffered = result; });
    EXPECT_EQ(isOffered, false);
    EXPECT_FALSE(manager.ShouldOfferOutfit(16)) << "outfits that become available later wait for the next offer";
}

TEST_F(OutfitUnlockingTest, TheOutfitThatWasOfferedLeastIsChosen) {
    for (auto* outfit : Items::_Common::ItemsCache<Items::Outfits::OutfitItem>::GetAllItems()) outfit->SetTimesOffered(2);
    Outfit("NightOwl").SetTimesOffered(1);
    Outfit("Overlord").SetTimesOffered(0);  // unavailable, because this boss has not been beaten
    EXPECT_EQ(OutfitUnlockingManager::TryChooseOutfitToUnlock(), &Outfit("NightOwl"));
    for (auto* outfit : Items::_Common::ItemsCache<Items::Outfits::OutfitItem>::GetAllItems()) outfit->StateData().SetIsOwned(true);
    EXPECT_FALSE(OutfitUnlockingManager::TryChooseOutfitToUnlock());
}

// A bullet can still kill the boss after the level has failed. The same boss must then appear again.
TEST_F(OutfitUnlockingTest, ABossWhoDiesAfterTheLevelHasFailedIsNotBeaten) {
    Items::Outfits::OutfitItem* bossOutfit = nullptr;
    for (GameState* state : {&GameState::Failed(), &GameState::Playing()}) {
        GameState::SetState(*state);
        auto& boss = *Instantiate(Content::Load<BossCharacterController>("Characters/Boss"));
        World->RunFrame();
        EXPECT_TRUE(!bossOutfit || boss.Outfit() == bossOutfit);
        bossOutfit = boss.Outfit();
        ASSERT_TRUE(bossOutfit);
        boss.Die();
        EXPECT_EQ(bossOutfit->BossBeaten(), state == &GameState::Playing());
    }
}
