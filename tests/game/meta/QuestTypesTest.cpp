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
    template <class TDefinition, class T> QuestPtr Begin(std::string_view field, const T& required) {
        auto& definition = Content::Make<TDefinition>();
        SetField(definition, field, required);
        return Begin(definition);
    }
    static QuestPtr Begin(AQuestDefinition& definition) {
        QuestPtr quest = definition.CreateInstance();
        quest->RegisterListeners();
        return quest;
    }
    template <class T> static T& Asleep() {  // not in play
        SceneObject& object = SceneObject::Make("Asleep");
        object.SetActive(false);
        return object.Add<T>();
    }
    template <class TEvent> static void Tell(const TEvent& evt) { KelmarGame::EventAggregator().Trigger(evt); }
    void EndLevel(std::shared_ptr<Level::Identification::ILevelIdentifier> level) const {
        Gameplay->SignalLevelEndReached.Dispatch({std::move(level), nullptr, false, 0, 0, nullptr, {}});
    }

    TemporaryDataFolder Folder;
    TestWorld World{TestWorld::Content::Shipped};
    Gameplay::GameplayManager* Gameplay;
};

}  // namespace

TEST_F(QuestTypesTest, EachCountsItsOwnEvents) {
    const QuestPtr bullets = Begin<QuestDefinitionFireBullets>("_RequiredFireCount", 2);
    const QuestPtr draws = Begin<QuestDefinitionClaimLuckyDraw>("_RequiredClaimCount", 4);
    const QuestPtr levels = Begin<QuestDefinitionCompleteLevels>("_RequiredLevelCount", 5);
    for (int i = 0; i < 3; ++i) Tell(Items::Weapons::Runtime::EventBulletFired());
    Tell(::Entities::LuckyDraw::EventLuckyDrawClaimed());
    EndLevel(std::make_shared<Level::Identification::LevelIdentifierDefault>());
    EXPECT_EQ(bullets->GetProgressText(), "2/2");
    EXPECT_EQ(draws->CurrentProgress(), 0.25f);
    EXPECT_EQ(levels->GetProgressText(), "1/5");
}

TEST_F(QuestTypesTest, BossesCountAsEnemiesButNotTheOtherWayRound) {
    auto& definition = Content::Make<QuestDefinitionKillEnemies>();
    SetField(definition, "_RequiredEnemyCount", 9);
    const QuestPtr all = Begin(definition);
    SetField(definition, "_EnemyType", QuestEnemyType::Boss);
    const QuestPtr bosses = Begin(definition);
    Tell(Events::EventEnemyKilled{.Enemy = &Asleep<EnemyCharacterController>()});
    Tell(Events::EventEnemyKilled{.Enemy = &Asleep<BossCharacterController>()});
    EXPECT_EQ(all->GetProgressText(), "2/9");
    EXPECT_EQ(bosses->GetProgressText(), "1/9");
}

TEST_F(QuestTypesTest, PropsAndHeadshotsCanBeOfOneKind) {
    using namespace Kelmar::Entities::Props;
    const Ref<PropDefinition> crate = Content::Load<PropDefinition>("Props/Kinds/Crate");
    auto& explode = Content::Make<QuestDefinitionExplodeProps>();
    SetField(explode, "_RequiredExplodeCount", 9);
    const QuestPtr any = Begin(explode);
    SetField(explode, "_PropDefinition", crate);
    const QuestPtr crates = Begin(explode);
    auto& barrel = Asleep<ExplosivePropController>();
    SetField(barrel, "_PropDefinition", Content::Load<ExplosivePropDefinition>("Props/Kinds/Barrel"));
    Tell(EventPropExploded{.Prop = &barrel});
    EXPECT_EQ(any->GetProgressText() + " " + crates->GetProgressText(), "1/9 0/9");

    using namespace Items::Weapons;
    auto& headshots = Content::Make<QuestDefinitionScoreHeadshots>();
    SetField(headshots, "_RequiredHeadshotCount", 9);
    SetField(headshots, "_WeaponCategory", Content::Load<WeaponCategory>("Weapons/Standard"));
    const QuestPtr standard = Begin(headshots);
    EXPECT_EQ(*standard->GetLocalizeParams().Find("WeaponCategory"), "Standard");
    Runtime::ProjectileHitInfo hit;
    hit.OriginWeapon = Content::Load<WeaponDefinition>("Weapons/Pistol");
    Gameplay->SignalProjectileHit.Dispatch(hit);
    hit.IsHeadshot = true;
    Gameplay->SignalProjectileHit.Dispatch(hit);
    hit.OriginWeapon = {};
    Gameplay->SignalProjectileHit.Dispatch(hit);
    EXPECT_EQ(standard->GetProgressText(), "1/9");
}

TEST_F(QuestTypesTest, HostagesAreRescuedAtTheCheckpointBehindThem) {
    const QuestPtr quest = Begin<QuestDefinitionRescueHostages>("_RequiredRescueCount", 3);
    int updates = 0;
    quest->StateUpdatedSignal.AddListener([&] { ++updates; });
    auto& section = Asleep<Section::SectionController>();
    SetField(section, "_NonPlayerCharacters",
             std::vector<Ref<BaseNonPlayerCharacterController>>{&Asleep<HostageCharacterController>(), &Asleep<EnemyCharacterController>(),
                                                                &Asleep<HostageCharacterController>()});
    const Level::WaypointChain full{{&section}, {}}, empty;
    for (const Level::WaypointChain* chain : {&full, &empty, static_cast<const Level::WaypointChain*>(nullptr)})
        Gameplay->SignalCheckpointProgressChanged.Dispatch({chain, nullptr, {}});
    EXPECT_EQ(quest->GetProgressText(), "2/3");
    EXPECT_EQ(updates, 2);
}

TEST_F(QuestTypesTest, OnlyGainsOfItsCurrencyAreEarned) {
    const auto coins = Content::Load<Orvik::CurrencySystem::Definitions::ABaseCurrencyDefinition>("Currencies/Coins"),
               gems = Content::Load<Orvik::CurrencySystem::Definitions::ABaseCurrencyDefinition>("Currencies/Gems");
    const QuestPtr quest = Begin<QuestDefinitionEarnCash>("_RequiredEarnedCash", CurrencyAmountInt(coins, 100));
    auto& money = *AGame::Service<ICurrencyManager>();
    money.AddCurrency(CurrencyAmountInt(gems, 70));
    EXPECT_EQ(quest->GetProgressText(), "0/100");
    money.AddCurrency(CurrencyAmountInt(coins, 60));
    money.SpendCurrency(CurrencyAmountInt(coins, 50));
    EXPECT_EQ(quest->GetProgressText(), "60/100");
    money.AddCurrency(CurrencyAmountInt(coins, 90));
    money.AddCurrency(CurrencyAmountInt(coins, 90));
    EXPECT_EQ(quest->GetProgressText(), "150/100");
}

TEST_F(QuestTypesTest, ASecretMissionIsSettledByASecretLevel) {
    auto& quests = SceneObject::Make("Quests").Add<Orvik::QuestSystem::QuestManager>();
    AGame::RegisterService<Orvik::QuestSystem::QuestManager>(&quests);
    const QuestPtr mission = Begin<QuestDefinitionSecretMission>("_RequiredQuestCount", 1);
    const auto secret = std::make_shared<Level::Identification::LevelIdentifierSecret>();
    quests.QuestRewardClaimedSignal.Dispatch(*mission);
    ASSERT_TRUE(mission->IsClaimable());
    EndLevel(secret);
    EXPECT_TRUE(mission->IsClaimable()) << "he was not sent there";

    mission->OnRewardClaimed();
    EndLevel(std::make_shared<Level::Identification::LevelIdentifierDefault>());
    EXPECT_TRUE(mission->IsClaimable());
    EndLevel(secret);
    EXPECT_TRUE(mission->IsClaimed());
    quests.QuestRewardClaimedSignal.Dispatch(*mission);
    EXPECT_EQ(mission->GetProgressText(), "1/1") << "it counts no longer";
}

TEST_F(QuestTypesTest, AreSavedWithTheirTargets) {
    using Orvik::Saving::JsonDataStorageUtils;
    Orvik::Data::GlobalData::Instance();
    auto& headshots = Content::Make<QuestDefinitionScoreHeadshots>();
    SetField(headshots, "_uniqueID", std::string("heads"));
    SetField(headshots, "_WeaponCategory", Content::Load<Items::Weapons::WeaponCategory>("Weapons/Standard"));
    const std::string text = JsonDataStorageUtils::Serialize(Orvik::QuestSystem::QuestList{headshots.CreateInstance()});
    EXPECT_EQ(text,
              R"([{"$type":"Kelmar.Quests.QuestInstanceScoreHeadshots, Kelmar","def":"heads","rew":{"$type":"EmptyRew","clmd":false},)"
              R"("new":true,"tReceive":null,"tComplete":null,"saveData":{"val":0},"cnt":1,"wpnCategory":"standard"}])");
    EXPECT_EQ(JsonDataStorageUtils::Serialize(JsonDataStorageUtils::Deserialize<Orvik::QuestSystem::QuestList>(text)), text);

    const auto coins = Content::Load<Orvik::CurrencySystem::Definitions::ABaseCurrencyDefinition>("Currencies/Coins");
    const QuestPtr cash = Begin<QuestDefinitionEarnCash>("_RequiredEarnedCash", CurrencyAmountInt(coins, 100));
    AGame::Service<ICurrencyManager>()->AddCurrency(CurrencyAmountInt(coins, 60));
    const QuestPtr read = JsonDataStorageUtils::Deserialize<QuestPtr>(R"({"$type":"Kelmar.Quests.QuestInstanceEarnCash, Kelmar",)" +
                                                                      JsonDataStorageUtils::Serialize(*cash).substr(1));
    EXPECT_EQ(read->GetProgressText(), "60/100");
}
