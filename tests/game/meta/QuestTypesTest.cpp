#include <gtest/gtest.h>

#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/GlobalData.h"
#include "game/flow/LevelIdentifiers.h"
#include "game/flow/levels/SectionController.h"
#include "game/items/kinds/WeaponDefinition.h"
#include "game/meta/quests/QuestTypes.h"
#include "game/playback/characters/BossCharacterController.h"
#include "game/playback/characters/HostageCharacterController.h"
#include "game/playback/props/PropDefinitions.h"
#include "game/playback/waypoints/WaypointChain.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Kelmar;
using namespace Kelmar::Quests;
using Orvik::Core::AGame;
using Orvik::CurrencySystem::CurrencyAmountInt;
using Orvik::CurrencySystem::Global::ICurrencyManager;

namespace {

struct QuestTypesTest : testing::Test {
    QuestTypesTest() {
        SceneObject::Make("Game").Add<KelmarGame>();
        Instantiate(Content::Load<SceneObject>("Managers/Currencies"));
        Gameplay = &SceneObject::Make("Gameplay").Add<Gameplay::GameplayManager>();
    }
    template <class TDefinition, class T> QuestPtr StartQuest(std::string_view field, const T& required) {
        auto& definition = Content::Make<TDefinition>();
        SetField(definition, field, required);
        return StartQuest(definition);
    }
    static QuestPtr StartQuest(AQuestDefinition& definition) {
        QuestPtr quest = definition.CreateInstance();
        quest->RegisterListeners();
        return quest;
    }
    template <class T> static T& AddInactive() {
        SceneObject& object = SceneObject::Make("Inactive");
        object.SetActive(false);
        return object.Add<T>();
    }
    template <class TEvent> static void Trigger(const TEvent& evt) { KelmarGame::EventAggregator().Trigger(evt); }
    void DispatchLevelEndReached(std::shared_ptr<Level::Identification::ILevelIdentifier> level) const {
        Gameplay->SignalLevelEndReached.Dispatch({std::move(level), nullptr, false, 0, 0, nullptr, {}});
    }

    TemporaryDataFolder Folder;
    TestWorld World{TestWorld::Content::Shipped};
    Gameplay::GameplayManager* Gameplay;
};

}  // namespace

TEST_F(QuestTypesTest, EachQuestCountsItsOwnEvents) {
    const QuestPtr bullets = StartQuest<QuestDefinitionFireBullets>("_RequiredFireCount", 2);
    const QuestPtr draws = StartQuest<QuestDefinitionClaimLuckyDraw>("_RequiredClaimCount", 4);
    const QuestPtr levels = StartQuest<QuestDefinitionCompleteLevels>("_RequiredLevelCount", 5);
    for (int i = 0; i < 3; ++i) Trigger(Items::Weapons::Runtime::EventBulletFired());
    Trigger(::Entities::LuckyDraw::EventLuckyDrawClaimed());
    DispatchLevelEndReached(std::make_shared<Level::Identification::LevelIdentifierDefault>());
    EXPECT_EQ(bullets->GetProgressText(), "2/2");
    EXPECT_EQ(draws->CurrentProgress(), 0.25f);
    EXPECT_EQ(levels->GetProgressText(), "1/5");
}

TEST_F(QuestTypesTest, BossesCountAsEnemiesButEnemiesDoNotCountAsBosses) {
    auto& definition = Content::Make<QuestDefinitionKillEnemies>();
    SetField(definition, "_RequiredEnemyCount", 9);
    const QuestPtr enemyQuest = StartQuest(definition);
    SetField(definition, "_EnemyType", QuestEnemyType::Boss);
    const QuestPtr bossQuest = StartQuest(definition);
    Trigger(Events::EventEnemyKilled{.Enemy = &AddInactive<EnemyCharacterController>()});
    Trigger(Events::EventEnemyKilled{.Enemy = &AddInactive<BossCharacterController>()});
    EXPECT_EQ(enemyQuest->GetProgressText(), "2/9");
    EXPECT_EQ(bossQuest->GetProgressText(), "1/9");
}

TEST_F(QuestTypesTest, QuestsCanRequireAKindOfPropOrWeapon) {
    using namespace Kelmar::Entities::Props;
    const Ref<PropDefinition> crate = Content::Load<PropDefinition>("Props/Kinds/Crate");
    auto& explodeDefinition = Content::Make<QuestDefinitionExplodeProps>();
    SetField(explodeDefinition, "_RequiredExplodeCount", 9);
    const QuestPtr anyPropQuest = StartQuest(explodeDefinition);
    SetField(explodeDefinition, "_PropDefinition", crate);
    const QuestPtr crateQuest = StartQuest(explodeDefinition);
    auto& barrel = AddInactive<ExplosivePropController>();
    SetField(barrel, "_PropDefinition", Content::Load<ExplosivePropDefinition>("Props/Kinds/Barrel"));
    Trigger(EventPropExploded{.Prop = &barrel});
    EXPECT_EQ(anyPropQuest->GetProgressText(), "1/9");
    EXPECT_EQ(crateQuest->GetProgressText(), "0/9");

    using namespace Items::Weapons;
    auto& headshotDefinition = Content::Make<QuestDefinitionScoreHeadshots>();
    SetField(headshotDefinition, "_RequiredHeadshotCount", 9);
    SetField(headshotDefinition, "_WeaponCategory", Content::Load<WeaponCategory>("Weapons/Standard"));
    const QuestPtr standardWeaponQuest = StartQuest(headshotDefinition);
    EXPECT_EQ(*standardWeaponQuest->GetLocalizeParams().Find("WeaponCategory"), "Standard");
    Runtime::ProjectileHitInfo hit;
    hit.OriginWeapon = Content::Load<WeaponDefinition>("Weapons/Pistol");
    Gameplay->SignalProjectileHit.Dispatch(hit);
    hit.IsHeadshot = true;
    Gameplay->SignalProjectileHit.Dispatch(hit);
    hit.OriginWeapon = {};
    Gameplay->SignalProjectileHit.Dispatch(hit);
    EXPECT_EQ(standardWeaponQuest->GetProgressText(), "1/9");
}

TEST_F(QuestTypesTest, HostagesAreRescuedAtTheNextCheckpoint) {
    const QuestPtr quest = StartQuest<QuestDefinitionRescueHostages>("_RequiredRescueCount", 3);
    int updateCount = 0;
    quest->StateUpdatedSignal.AddListener([&] { ++updateCount; });
    auto& section = AddInactive<Section::SectionController>();
    SetField(section, "_NonPlayerCharacters",
             std::vector<Ref<BaseNonPlayerCharacterController>>{&AddInactive<HostageCharacterController>(),
                                                                &AddInactive<EnemyCharacterController>(),
                                                                &AddInactive<HostageCharacterController>()});
    const Level::WaypointChain chainWithHostages{{&section}, {}}, emptyChain;
    for (const Level::WaypointChain* completedChain : {&chainWithHostages, &emptyChain, static_cast<const Level::WaypointChain*>(nullptr)})
        Gameplay->SignalCheckpointProgressChanged.Dispatch({completedChain, nullptr, {}});
    EXPECT_EQ(quest->GetProgressText(), "2/3");
    EXPECT_EQ(updateCount, 2);
}

TEST_F(QuestTypesTest, OnlyGainsOfTheRequiredCurrencyCount) {
    const auto coins = Content::Load<Orvik::CurrencySystem::Definitions::ABaseCurrencyDefinition>("Currencies/Coins"),
               gems = Content::Load<Orvik::CurrencySystem::Definitions::ABaseCurrencyDefinition>("Currencies/Gems");
    const QuestPtr quest = StartQuest<QuestDefinitionEarnCash>("_RequiredEarnedCash", CurrencyAmountInt(coins, 100));
    auto& currencies = *AGame::Service<ICurrencyManager>();
    currencies.AddCurrency(CurrencyAmountInt(gems, 70));
    EXPECT_EQ(quest->GetProgressText(), "0/100");
    currencies.AddCurrency(CurrencyAmountInt(coins, 60));
    currencies.SpendCurrency(CurrencyAmountInt(coins, 50));
    EXPECT_EQ(quest->GetProgressText(), "60/100");
    currencies.AddCurrency(CurrencyAmountInt(coins, 90));
    currencies.AddCurrency(CurrencyAmountInt(coins, 90));
    EXPECT_EQ(quest->GetProgressText(), "150/100");
}

TEST_F(QuestTypesTest, ASecretMissionIsCompletedByASecretLevel) {
    auto& quests = SceneObject::Make("Quests").Add<Orvik::QuestSystem::QuestManager>();
    AGame::RegisterService<Orvik::QuestSystem::QuestManager>(&quests);
    const QuestPtr mission = StartQuest<QuestDefinitionSecretMission>("_RequiredQuestCount", 1);
    const auto secret = std::make_shared<Level::Identification::LevelIdentifierSecret>();
    quests.QuestRewardClaimedSignal.Dispatch(*mission);
    ASSERT_TRUE(mission->IsClaimable());
    DispatchLevelEndReached(secret);
    EXPECT_TRUE(mission->IsClaimable()) << "this secret level was not started by the mission";

    mission->OnRewardClaimed();
    DispatchLevelEndReached(std::make_shared<Level::Identification::LevelIdentifierDefault>());
    EXPECT_TRUE(mission->IsClaimable());
    DispatchLevelEndReached(secret);
    EXPECT_TRUE(mission->IsClaimed());
    quests.QuestRewardClaimedSignal.Dispatch(*mission);
    EXPECT_EQ(mission->GetProgressText(), "1/1") << "a claimed mission does not count further rewards";
}

TEST_F(QuestTypesTest, QuestsAreSavedWithTheirRequirements) {
    using Orvik::Saving::JsonDataStorageUtils;
    Orvik::Data::GlobalData::Instance();
    auto& headshotDefinition = Content::Make<QuestDefinitionScoreHeadshots>();
    SetField(headshotDefinition, "_uniqueID", std::string("heads"));
    SetField(headshotDefinition, "_WeaponCategory", Content::Load<Items::Weapons::WeaponCategory>("Weapons/Standard"));
    const std::string text = JsonDataStorageUtils::Serialize(Orvik::QuestSystem::QuestList{headshotDefinition.CreateInstance()});
    EXPECT_EQ(text,
              R"([{"$type":"Kelmar.Quests.QuestInstanceScoreHeadshots, Kelmar","def":"heads","rew":{"$type":"EmptyRew","clmd":false},)"
              R"("new":true,"tReceive":null,"tComplete":null,"saveData":{"val":0},"cnt":1,"wpnCategory":"standard"}])");
    EXPECT_EQ(JsonDataStorageUtils::Serialize(JsonDataStorageUtils::Deserialize<Orvik::QuestSystem::QuestList>(text)), text);

    const auto coins = Content::Load<Orvik::CurrencySystem::Definitions::ABaseCurrencyDefinition>("Currencies/Coins");
    const QuestPtr cashQuest = StartQuest<QuestDefinitionEarnCash>("_RequiredEarnedCash", CurrencyAmountInt(coins, 100));
    AGame::Service<ICurrencyManager>()->AddCurrency(CurrencyAmountInt(coins, 60));
    const QuestPtr loadedQuest = JsonDataStorageUtils::Deserialize<QuestPtr>(R"({"$type":"Kelmar.Quests.QuestInstanceEarnCash, Kelmar",)" +
                                                                             JsonDataStorageUtils::Serialize(*cashQuest).substr(1));
    EXPECT_EQ(loadedQuest->GetProgressText(), "60/100");
}
