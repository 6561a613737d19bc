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
    LevelSectionProvider& Provider = RegisterTestSections();
    SceneObject& LevelContainer = SceneObject::Make("Level");
    Characters::Hero::HeroCharacterController& Hero = SceneObject::Make("Hero").Add<Characters::Hero::HeroCharacterController>();

    LevelPtr Build(std::shared_ptr<LevelType> type, std::vector<SaveDataTypes::LevelSectionSO> sections) const {
        const auto identifier = std::make_shared<Level::Identification::LevelIdentifierDefault>(4, 1);
        return LevelBuilder(identifier, std::make_shared<LevelInstanceSO>(std::move(type), std::move(sections)), Scenes::Active()).Build();
    }
    template <class T> LevelPtr Build(std::vector<SaveDataTypes::LevelSectionSO> sections) const {
        return Build(std::make_shared<T>(), std::move(sections));
    }
};

std::string TemplateNameOf(const SceneObject& instance) {
    const std::string& name = instance.Name();
    return name.substr(0, name.find("(Clone)"));
}
// Returns the section names, with a bar before each checkpoint and the final section: "Intro N1 | Check N2 | Final".
std::string DescribeSections(const RuntimeLevelInstance& level) {
    std::string names = TemplateNameOf(*level.Sections()[0]);
    for (const auto& chain : level.WaypointChains()) {
        const bool isFirstChain = &chain == &level.WaypointChains().front();
        if (!isFirstChain) names += " |";
        for (const auto& section : chain.Sections) names += " " + TemplateNameOf(section->GetSceneObject());
    }
    return names;
}
std::string NamesOfDeadEnemies(const RuntimeLevelInstance& level) {
    std::vector<StandingEnemy*> enemies;
    level.LevelParent()->GetSceneObject().GetAllInTree(enemies, true);
    std::string names;
    for (const StandingEnemy* enemy : enemies)
        if (!enemy->IsAlive() && !enemy->GetSceneObject().IsActive()) names += enemy->Name();
    return names;
}
StandingEnemy& EnemyAt(const RuntimeLevelInstance& level, std::size_t index) {
    std::vector<StandingEnemy*> enemies;
    level.LevelParent()->GetSceneObject().GetAllInTree(enemies);
    return *enemies.at(index);
}

}  // namespace

TEST_F(LevelBuilderTest, SectionsAreJoinedEndToEndWithCheckpointsBetweenThem) {
    const LevelPtr level = Build<LevelTypeNormal>({{"N1", false}, {"N2", false}});
    EXPECT_EQ(DescribeSections(*level), "Intro N1 | Check N2 | Final");
    EXPECT_EQ(level->CheckpointCount(), 2);
    EXPECT_EQ(level->WaypointCount(), 12) << "the waypoints of the intro do not count";
    EXPECT_EQ(level->LevelParent()->Name(), "Level W2 L5");
    EXPECT_EQ(level->LevelParent()->Parent(), &LevelContainer.GetTransform());

    int segmentCount = 0;
    const Level::Waypoint* waypoint = level->StartingWaypoint().Get();
    while (const Level::Waypoint* next = waypoint->NextWaypoint()) {
        EXPECT_EQ(next->PreviousWaypoint(), waypoint);
        EXPECT_GE(next->GetTransform().Position().x, waypoint->GetTransform().Position().x);
        waypoint = next;
        ++segmentCount;
    }
    EXPECT_EQ(segmentCount, 14);
    EXPECT_FLOAT_EQ(level->Sections().back()->GetTransform().Position().x, 40) << "each section begins where the previous one ends";
}

TEST_F(LevelBuilderTest, TheLevelTypeDecidesAboutCheckpointsAndTheFinalSection) {
    EXPECT_EQ(DescribeSections(*Build<LevelTypeBoss>({{"B1", true}})), "Intro B1") << "a boss level has no final section";
    EXPECT_EQ(DescribeSections(*Build<LevelTypeBonus>({{"N1", true}, {"Bonus", false}, {"N2", true}, {"Bonus", false}, {"N1", true}})),
              "Intro N1 Bonus | Check N2 Bonus | Check N1 | Vendor");
    EXPECT_EQ(DescribeSections(*Build<LevelTypeSecret>({{"N2", false}})), "Intro N2 | Vendor");
}

TEST_F(LevelBuilderTest, AnAvailableVendorIsTheFinalSectionEachTimeTheLevelIsBuilt) {
    auto& vendor = Content::Make<Vendors::VendorDefinition>();
    SetField(vendor, "vendorLevelSection", Provider.GetSecretLevelVendor());
    auto& vendors = Content::Make<Vendors::VendorDefinitionTranslator>();
    SetField(vendors, "_Definitions", std::vector{Ref(&vendor)});
    GlobalData::RegisterData<Vendors::VendorDefinitionTranslator>(&vendors);
    EXPECT_EQ(DescribeSections(*Build<LevelTypeNormal>({{"N1", false}})), "Intro N1 | Vendor");
    EXPECT_EQ(DescribeSections(*Build<LevelTypeNormal>({{"N1", false}})), "Intro N1 | Vendor")
        << "the vendor's cooldown does not affect the level in which he has appeared";
    SetField(vendor, "unlockLevel", 6);
    EXPECT_EQ(DescribeSections(*Build<LevelTypeNormal>({{"N1", false}})), "Intro N1 | Final");
}

TEST_F(LevelBuilderTest, AFailedBuildLeavesNoObjects) {
    EXPECT_THROW(Build<LevelTypeNormal>({{"N1", false}, {"Gone", false}}), Error);
    EXPECT_EQ(LevelContainer.GetTransform().ChildCount(), 0);
    SetField(*Provider.GetSectionTemplate("N2"), "_StartingWaypoint", Ref<Level::Waypoint>());
    const std::size_t roots = Scenes::Roots().size();
    EXPECT_THROW(Build<LevelTypeNormal>({{"N2", false}}), Error);
    EXPECT_EQ(Scenes::Roots().size(), roots) << "the section without a starting waypoint is destroyed, too";
    DestroyNow(Ref(&LevelContainer));
    EXPECT_THROW(Build<LevelTypeNormal>({{"N1", false}}), Error) << "the scene has no object 'Level'";
}

TEST_F(LevelBuilderTest, ALevelIsInvalidOnceASectionIsDestroyed) {
    const LevelPtr first = Build<LevelTypeNormal>({{"N1", false}}), second = Build<LevelTypeNormal>({{"N1", false}});
    EXPECT_TRUE(first->IsValid());
    DestroyNow(first->Sections()[1]);
    EXPECT_FALSE(first->IsValid());
    first->Destroy();
    second->Destroy();
    EXPECT_FALSE(second->IsValid());
    EXPECT_EQ(LevelContainer.GetTransform().ChildCount(), 0);
}

TEST_F(LevelBuilderTest, ACheckpointRestoresKilledEnemiesAndCollectedCurrencies) {
    const auto coins = Content::Load<Orvik::CurrencySystem::Definitions::ABaseCurrencyDefinition>("Currencies/Coins");
    const LevelPtr level = Build<LevelTypeNormal>({{"N1", false}, {"N1", false}});
    for (const std::size_t index : {0u, 3u}) {
        EnemyAt(*level, index).MarkForDeath();
        EnemyAt(*level, index).Die();
    }
    EXPECT_EQ(level->GetNumEnemiesKilled(), 2);
    level->CollectCurrency({coins, 3});
    level->CollectCurrency({coins, 4});
    level->OnCheckpointPassed(*level->WaypointChains()[1].Waypoints[1]);
    EXPECT_EQ(level->LastPassedCheckpointWaypoint(), level->StartingWaypoint()) << "the starting point of the current run does not change";
    const auto state = level->GetStateSO();

    const LevelPtr restored = Build<LevelTypeNormal>({{"N1", false}, {"N1", false}});
    restored->ApplyLevelStateSO(state, Hero);
    EXPECT_EQ(NamesOfDeadEnemies(*restored), "E0E1");
    EXPECT_EQ(restored->LastPassedCheckpointIndex(), 1);
    EXPECT_EQ(Hero.GetTransform().Position(), restored->WaypointChains()[1].Waypoints[0]->GetTransform().Position());
    ASSERT_EQ(restored->GetStateSO()->CollectedCurrencies().size(), 1u);
    EXPECT_EQ(restored->GetStateSO()->CollectedCurrencies()[0].Value(), 7);

    const LevelPtr other = Build<LevelTypeNormal>({{"N1", false}, {"N2", false}});
    other->ApplyLevelStateSO(state, Hero);
    EXPECT_EQ(NamesOfDeadEnemies(*other), "") << "the state of another level is ignored";
    EXPECT_EQ(other->LastPassedCheckpointIndex(), 0);
    EXPECT_EQ(Hero.GetTransform().Position(), other->StartingWaypoint()->GetTransform().Position());
}

TEST_F(LevelBuilderTest, AKilledBossIsAliveAfterARestart) {
    const LevelPtr level = Build<LevelTypeBoss>({{"B1", true}});
    for (const std::size_t index : {0u, 1u}) EnemyAt(*level, index).MarkForDeath();
    const LevelPtr restored = Build<LevelTypeBoss>({{"B1", true}});
    restored->ApplyLevelStateSO(level->GetStateSO(), Hero);
    EXPECT_EQ(NamesOfDeadEnemies(*restored), "E1");
}

TEST_F(LevelBuilderTest, CollectedCurrenciesArePaidOnce) {
    const LevelPtr level = Build<LevelTypeNormal>({{"N2", false}});
    EXPECT_TRUE(level->GetCollectedCurrenciesAsReward());
    level->ClearCollectedCurrencies();
    level->CollectCurrency({});
    EXPECT_FALSE(level->GetCollectedCurrenciesAsReward());
}
