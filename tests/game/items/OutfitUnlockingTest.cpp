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

TEST_F(OutfitUnlockingTest, AnOutfitIsDueAgainAndAgain) {
    const OutfitUnlockProgress progress;
    std::vector<int> due;
    for (int level = -1; level < 34; ++level)
        if (progress.GetUnlockProgressByLevelIndex(level) >= 1) due.push_back(level);
    EXPECT_EQ(due, (std::vector{6, 15, 24, 33}));
}

TEST_F(OutfitUnlockingTest, OneThatWasNotOfferedInTimeIsStillDue) {
    auto& manager = SceneObject::Make("Outfits").Add<OutfitUnlockingManager>();
    const auto due = [&] {
        std::string levels;
        for (int level = 0; level < 17; ++level) levels += manager.ShouldOfferOutfit(level) ? '+' : '.';
        return levels;
    };
    EXPECT_EQ(due(), "......+++++++++++");
    Kelmar::Data::SaveData::WorldProgress().SetLastOutfitUnlockedLevel(7);
    EXPECT_EQ(due(), "...............++");
}

TEST_F(OutfitUnlockingTest, ASkippedLevelOrOneWithNothingToOfferIsSettled) {
    auto& manager = SceneObject::Make("Outfits").Add<OutfitUnlockingManager>();
    const auto skip = [](int level) {
        KelmarGame::EventAggregator().Trigger(
            Events::EventLevelSkipped{.RunData = std::make_shared<Run::RunData>(1, level + 1, nullptr, 0, 0)});
    };
    skip(7);
    EXPECT_TRUE(manager.ShouldOfferOutfit(7)) << "one that brings no outfit takes none away";
    skip(6);
    EXPECT_FALSE(manager.ShouldOfferOutfit(7));

    for (auto* outfit : Items::_Common::ItemsCache<Items::Outfits::OutfitItem>::GetAllItems()) outfit->StateData().SetIsOwned(true);
    std::optional<bool> isOffered;
    manager.OfferUnlockNewOutfitUnlockIfApplicable(std::make_shared<Level::Identification::LevelIdentifierDefault>(15, 1),
                                                   [&](bool result) { isOffered = result; });
    EXPECT_EQ(isOffered, false);
    EXPECT_FALSE(manager.ShouldOfferOutfit(16)) << "a boss who is beaten later gives his outfit when the bar is full";
}

TEST_F(OutfitUnlockingTest, TheLeastOfferedComesFirst) {
    for (auto* outfit : Items::_Common::ItemsCache<Items::Outfits::OutfitItem>::GetAllItems()) outfit->SetTimesOffered(2);
    Outfit("NightOwl").SetTimesOffered(1);
    Outfit("Overlord").SetTimesOffered(0);  // not beaten yet
    EXPECT_EQ(OutfitUnlockingManager::TryChooseOutfitToUnlock(), &Outfit("NightOwl"));
    for (auto* outfit : Items::_Common::ItemsCache<Items::Outfits::OutfitItem>::GetAllItems()) outfit->StateData().SetIsOwned(true);
    EXPECT_FALSE(OutfitUnlockingManager::TryChooseOutfitToUnlock());
}

// The hero may hit him once more while he is shot himself. That wins nothing: the same boss comes back.
TEST_F(OutfitUnlockingTest, ABossIsBeatenOnlyBeforeTheLevelIsLost) {
    Items::Outfits::OutfitItem* worn = nullptr;
    for (GameState* state : {&GameState::Failed(), &GameState::Playing()}) {
        GameState::SetState(*state);
        auto& boss = *Instantiate(Content::Load<BossCharacterController>("Characters/Boss"));
        World->RunFrame();
        EXPECT_TRUE(!worn || boss.Outfit() == worn);
        worn = boss.Outfit();
        ASSERT_TRUE(worn);
        boss.Die();
        EXPECT_EQ(worn->BossBeaten(), state == &GameState::Playing());
    }
}
