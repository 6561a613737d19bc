#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "framework/core/GlobalData.h"
#include "framework/rewards/currency/CurrencyRewards.h"
#include "game/flow/LevelIdentifiers.h"
#include "game/flow/levels/LevelBuilder.h"
#include "game/flow/levels/LevelSectionProvider.h"
#include "game/flow/levels/RuntimeLevelInstance.h"
#include "game/flow/levels/SectionController.h"
#include "game/items/vendors/VendorDefinition.h"
#include "game/playback/hero/HeroCharacterController.h"
#include "game/playback/waypoints/Waypoint.h"
#include "game/playback/waypoints/WaypointChain.h"
#include "tests/game/flow/Sections.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Kelmar;
using namespace Kelmar::Definitions::World;
using Kelmar::Level::LevelBuilder;
using Kelmar::Level::RuntimeLevelInstance;
using Orvik::CurrencySystem::CurrencyAmountInt;
using Orvik::Data::GlobalData;
using SaveDataTypes::LevelInstanceSO;
using LevelPtr = std::shared_ptr<RuntimeLevelInstance>;

namespace {

struct LevelBuilderTest : testing::Test {
    const TemporaryDataFolder Folder{};
    TestWorld World;
    LevelSectionProvider& Provider = AddProvider();
    SceneObject& Place = SceneObject::Make("Level");
    Characters::Hero::HeroCharacterController& Hero = SceneObject::Make("Hero").Add<Characters::Hero::HeroCharacterController>();

    LevelPtr Build(std::shared_ptr<LevelType> type, std::vector<SaveDataTypes::LevelSectionSO> sections) const {
        const auto identifier = std::make_shared<Level::Identification::LevelIdentifierDefault>(4, 1);
        return LevelBuilder(identifier, std::make_shared<LevelInstanceSO>(std::move(type), std::move(sections)), Scenes::Active()).Build();
    }
    template <class T> LevelPtr Build(std::vector<SaveDataTypes::LevelSectionSO> sections) const {
        return Build(std::make_shared<T>(), std::move(sections));
    }
};

std::string SectionsOf(const RuntimeLevelInstance& level) {  // "Intro N1 | Check N2 | Final", chain by chain
    std::string names = level.Sections()[0]->Name();
    for (const auto& chain : level.WaypointChains()) {
        if (&chain != &level.WaypointChains().front()) names += " |";
        for (const auto& section : chain.Sections) names += " " + section->Name();
    }
    for (std::size_t at; (at = names.find("(Clone)")) != std::string::npos;) names.erase(at, 7);
    return names;
}
std::string DeadOf(const RuntimeLevelInstance& level) {
    std::string dead;
    std::vector<StandingEnemy*> all;
    level.LevelParent()->GetSceneObject().GetAllInTree(all, true);
    for (const StandingEnemy* enemy : all)
        if (!enemy->IsAlive() && !enemy->GetSceneObject().IsActive()) dead += enemy->Name();
    return dead;
}
StandingEnemy& EnemyOf(const RuntimeLevelInstance& level, std::size_t index) {
    std::vector<StandingEnemy*> all;
    level.LevelParent()->GetSceneObject().GetAllInTree(all);
    return *all.at(index);
}

}  // namespace

TEST_F(LevelBuilderTest, SectionsStandEndToEndWithCheckpointsBetween) {
    const LevelPtr level = Build<LevelTypeNormal>({{"N1", false}, {"N2", false}});
    EXPECT_EQ(SectionsOf(*level), "Intro N1 | Check N2 | Final");
    EXPECT_EQ(level->CheckpointCount(), 2);
    EXPECT_EQ(level->WaypointCount(), 12) << "without the intro's";
    EXPECT_EQ(level->LevelParent()->Name(), "Level W2 L5");
    EXPECT_EQ(level->LevelParent()->Parent(), &Place.GetTransform());

    int steps = 0;
    for (const Level::Waypoint* at = level->StartingWaypoint().Get(); at->NextWaypoint(); at = at->NextWaypoint(), ++steps) {
        EXPECT_EQ(at->NextWaypoint()->PreviousWaypoint(), at);
        EXPECT_GE(at->NextWaypoint()->GetTransform().Position().x, at->GetTransform().Position().x);
    }
    EXPECT_EQ(steps, 14);
    EXPECT_FLOAT_EQ(level->Sections().back()->GetTransform().Position().x, 40) << "each begins where the one before ended";
}

TEST_F(LevelBuilderTest, TheTypeAndItsSectionsDecideWhereCheckpointsAndEndsAre) {
    EXPECT_EQ(SectionsOf(*Build<LevelTypeBoss>({{"B1", true}})), "Intro B1") << "a boss is the end";
    EXPECT_EQ(SectionsOf(*Build<LevelTypeBonus>({{"N1", true}, {"Bonus", false}, {"N2", true}, {"Bonus", false}, {"N1", true}})),
              "Intro N1 Bonus | Check N2 Bonus | Check N1 | Vendor");
    EXPECT_EQ(SectionsOf(*Build<LevelTypeSecret>({{"N2", false}})), "Intro N2 | Vendor");
}

TEST_F(LevelBuilderTest, AVendorWhoIsReadyWaitsAtTheEndAndComesBackWithTheSameLevel) {
    auto& vendor = Content::Make<Vendors::VendorDefinition>();
    SetField(vendor, "vendorLevelSection", Provider.GetSecretLevelVendor());
    auto& vendors = Content::Make<Vendors::VendorDefinitionTranslator>();
    SetField(vendors, "_Definitions", std::vector{Ref(&vendor)});
    GlobalData::RegisterData<Vendors::VendorDefinitionTranslator>(&vendors);
    EXPECT_EQ(SectionsOf(*Build<LevelTypeNormal>({{"N1", false}})), "Intro N1 | Vendor");
    EXPECT_EQ(SectionsOf(*Build<LevelTypeNormal>({{"N1", false}})), "Intro N1 | Vendor") << "in spite of his cooldown";
    SetField(vendor, "unlockLevel", 6);
    EXPECT_EQ(SectionsOf(*Build<LevelTypeNormal>({{"N1", false}})), "Intro N1 | Final");
}

TEST_F(LevelBuilderTest, AFailedBuildLeavesNothing) {
    EXPECT_THROW(Build<LevelTypeNormal>({{"N1", false}, {"Gone", false}}), Error);
    EXPECT_EQ(Place.GetTransform().ChildCount(), 0);
    SetField(*Provider.GetSectionTemplate("N2"), "_StartingWaypoint", Ref<Level::Waypoint>());
    const std::size_t roots = Scenes::Roots().size();
    EXPECT_THROW(Build<LevelTypeNormal>({{"N2", false}}), Error);
    EXPECT_EQ(Scenes::Roots().size(), roots) << "the section without a path";
    DestroyNow(Ref(&Place));
    EXPECT_THROW(Build<LevelTypeNormal>({{"N1", false}}), Error) << "there is no place for a level";
}

TEST_F(LevelBuilderTest, ALevelIsValidAsLongAsAllOfItStands) {
    const LevelPtr left = Build<LevelTypeNormal>({{"N1", false}}), ended = Build<LevelTypeNormal>({{"N1", false}});
    EXPECT_TRUE(left->IsValid());
    DestroyNow(left->Sections()[1]);
    EXPECT_FALSE(left->IsValid());
    left->Destroy();
    ended->Destroy();
    EXPECT_FALSE(ended->IsValid());
    EXPECT_EQ(Place.GetTransform().ChildCount(), 0);
}

TEST_F(LevelBuilderTest, ACheckpointBringsBackWhoIsDeadAndWhatWasFound) {
    const auto coins = Content::Load<Orvik::CurrencySystem::Definitions::ABaseCurrencyDefinition>("Currencies/Coins");
    const LevelPtr level = Build<LevelTypeNormal>({{"N1", false}, {"N1", false}});
    for (const std::size_t index : {0u, 3u}) {
        EnemyOf(*level, index).MarkForDeath();
        EnemyOf(*level, index).Die();
    }
    EXPECT_EQ(level->GetNumEnemiesKilled(), 2);
    level->CollectCurrency({coins, 3});
    level->CollectCurrency({coins, 4});
    level->OnCheckpointPassed(*level->WaypointChains()[1].Waypoints[1]);
    EXPECT_EQ(level->LastPassedCheckpointWaypoint(), level->StartingWaypoint()) << "this run goes on beginning where it did";
    const auto state = level->GetStateSO();

    const LevelPtr again = Build<LevelTypeNormal>({{"N1", false}, {"N1", false}});
    again->ApplyLevelStateSO(state, Hero);
    EXPECT_EQ(DeadOf(*again), "E0E1");
    EXPECT_EQ(again->LastPassedCheckpointIndex(), 1);
    EXPECT_EQ(Hero.GetTransform().Position(), again->WaypointChains()[1].Waypoints[0]->GetTransform().Position());
    ASSERT_EQ(again->GetStateSO()->CollectedCurrencies().size(), 1u);
    EXPECT_EQ(again->GetStateSO()->CollectedCurrencies()[0].Value(), 7);

    const LevelPtr other = Build<LevelTypeNormal>({{"N1", false}, {"N2", false}});
    other->ApplyLevelStateSO(state, Hero);
    EXPECT_EQ(DeadOf(*other) + std::to_string(other->LastPassedCheckpointIndex()), "0") << "it belongs to another level";
    EXPECT_EQ(Hero.GetTransform().Position(), other->StartingWaypoint()->GetTransform().Position());
}

TEST_F(LevelBuilderTest, ABossLivesAgain) {
    const LevelPtr level = Build<LevelTypeBoss>({{"B1", true}});
    for (const std::size_t index : {0u, 1u}) EnemyOf(*level, index).MarkForDeath();
    const LevelPtr again = Build<LevelTypeBoss>({{"B1", true}});
    again->ApplyLevelStateSO(level->GetStateSO(), Hero);
    EXPECT_EQ(DeadOf(*again), "E1");
}

TEST_F(LevelBuilderTest, WhatWasFoundIsPaidOnce) {
    const LevelPtr level = Build<LevelTypeNormal>({{"N2", false}});
    EXPECT_TRUE(level->GetCollectedCurrenciesAsReward());
    level->ClearCollectedCurrencies();
    level->CollectCurrency({});
    EXPECT_FALSE(level->GetCollectedCurrenciesAsReward());
}
