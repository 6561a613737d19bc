#include "game/meta/quests/KelmarQuestManager.h"

#include <gtest/gtest.h>

#include "engine/platform/LocalAnalyticsSdk.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Controls.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/currency/manager/CurrencyManager.h"
#include "framework/rewards/display/RewardDisplay.h"
#include "framework/saving/game/SaveData.h"
#include "framework/sequencing/quests/QuestCategory.h"
#include "framework/sequencing/quests/QuestDefinition.h"
#include "framework/sequencing/sequencer/Sequencer.h"
#include "framework/view/screen/ScreenDetail.h"
#include "framework/view/screen/ScreenManager.h"
#include "framework/view/window/WindowManager.h"
#include "game/flow/FeatureDefinition.h"
#include "game/flow/LevelIdentifiers.h"
#include "game/flow/flows/GameProgressManager.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/items/rewards/GlobalRewardClaimer.h"
#include "game/meta/analytics/KelmarAnalytics.h"
#include "game/meta/quests/QuestsWindow.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Kelmar;
using namespace Kelmar::Quests;
using namespace Orvik::QuestSystem;
using namespace Orvik::View::Screen;
using Orvik::Core::AGame;

namespace {

struct KelmarQuestManagerTest : testing::Test {
    KelmarQuestManagerTest() {
        auto& game = SceneObject::Make("Game").Add<KelmarGame>();
        game.StartRoutine(Kelmar::Data::SaveData::LoadAsync());
        World.RunUntil(&Kelmar::Data::SaveData::IsLoaded, 0.001);
        SceneObject::Make("Sequencer").Add<Orvik::SequenceActions::RegisterISequencer>();
        for (const char* manager : {"Managers/Timers", "Managers/Currencies"}) Instantiate(Content::Load<SceneObject>(manager));
        auto& windows = *Instantiate(Content::Load<Orvik::View::Window::WindowManager>("Managers/Windows"));
        windows.StartRoutine(windows.LoadingRoutine());
        auto& progress = SceneObject::Make("Progress").Add<Worlds::GameProgressManager>();
        AGame::RegisterService<Worlds::GameProgressManager>(&progress);
        progress.ActivateGameFlow(Worlds::GameFlowID::Main);
        auto& quests = *Instantiate(Content::Load<KelmarQuestManager>("Managers/Quests"));
        quests.StartRoutine(quests.LoadingRoutine());
        World.RunUntil([] { return AGame::Service<QuestManager>() && KelmarGame::WindowMgr(); });
    }
    static void Complete(const QuestPtr& secretMission) {
        static_cast<AQuestInstanceOf<Orvik::QuestSystem::Data::PrimitiveQuestSaveData<int>>&>(*secretMission).SaveData().CurrentValue = 3;
        secretMission->InvokeStateUpdated();
    }
    bool OpensWithALevel() {
        AGame::Service<Gameplay::GameplayManager>()->SignalLevelInitialized.Dispatch();
        World.RunFor(0.5);
        return KelmarGame::WindowMgr()->GetOpenedWindow("Quests") != nullptr;
    }

    TemporaryDataFolder Saves;
    TestWorld World{TestWorld::Content::Shipped};
    Ref<Kelmar::Entities::FeatureSystem::AFeatureDefinition> Feature =
        Content::Load<Kelmar::Entities::FeatureSystem::AFeatureDefinition>("Features/Quests");
    Ref<AQuestCategoryDefinition> Daily = Content::Load<AQuestCategoryDefinition>("Quests/Daily"),
                                  Secret = Content::Load<AQuestCategoryDefinition>("Quests/Secret");
};

}  // namespace

TEST_F(KelmarQuestManagerTest, NewQuestsShowThemselvesOnceThePlayerKnowsThem) {
    EXPECT_FALSE(OpensWithALevel());
    EXPECT_TRUE(Daily->GetCurrentQuests().empty());
    Feature->SetUnlocked(true);
    EXPECT_EQ(Daily->GetCurrentQuests().size(), 3u);
    EXPECT_FALSE(OpensWithALevel()) << "it was not announced yet";
    Feature->SetIsNew(false);
    auto& progress = *AGame::Service<Worlds::GameProgressManager>();
    progress.ActivateGameFlow(Worlds::GameFlowID::Secret);
    EXPECT_FALSE(OpensWithALevel());
    progress.ActivateGameFlow(Worlds::GameFlowID::Main);
    auto& windows = *KelmarGame::WindowMgr();
    const auto comic = windows.OpenWindowOnRoot(Content::Load<Orvik::View::Window::WindowDefinition>("Windows/Comics"));
    EXPECT_FALSE(OpensWithALevel()) << "it would cover what he reads";
    windows.CloseWindowImmediately(comic);
    World.RunFor(0.5);
    ASSERT_TRUE(windows.GetOpenedWindow("Quests"));

    std::vector<KelmarQuestDisplayController*> rows;
    windows.GetOpenedWindow("Quests")->WindowController()->GetSceneObject().GetAllInTree(rows);
    ASSERT_EQ(rows.size(), 4u);
    EXPECT_EQ(rows[0]->Name().substr(0, 13), "SecretMission");
    windows.CloseWindow(windows.GetOpenedWindow("Quests"));
    World.RunFor(1);
    EXPECT_FALSE(OpensWithALevel()) << "all were seen";
    EXPECT_EQ(World.ConsumeWarnings(), std::vector<std::string>());
}

TEST_F(KelmarQuestManagerTest, NewQuestsWaitWhileAnotherScreenIsThere) {
    auto& screens = SceneObject::Make("Screens").Add<ScreenManager>();
    AGame::RegisterService<ScreenManager>(&screens);
    const auto show = [&](const char* screen) {
        screens.ActiveScreen = std::make_shared<ScreenDetail>(screen, ScreenPreloadType::UnloadOnExit);
        screens.OnScreenChangedSignal().Dispatch(screen);
        World.RunFor(0.5);
        return KelmarGame::WindowMgr()->GetOpenedWindow("Quests") != nullptr;
    };
    Feature->SetUnlocked(true);
    Feature->SetIsNew(false);
    EXPECT_FALSE(show("Collection"));
    EXPECT_FALSE(OpensWithALevel()) << "the player went on before its turn came";
    EXPECT_FALSE(show("Comics"));
    EXPECT_TRUE(show("Level"));
    EXPECT_EQ(World.ConsumeWarnings(), std::vector<std::string>());
}

TEST_F(KelmarQuestManagerTest, ASecretLevelClaimedOnAnotherScreenLeadsBackWhenItIsWon) {
    auto& progress = *AGame::Service<Worlds::GameProgressManager>();
    Rewards::SecretLevelReward::SecretLevelRewardClaimer claimer;
    Rewards::SecretLevelReward::SecretLevelRewardInstance reward;
    claimer.TryClaim(&reward);  // no level is there
    EXPECT_EQ(progress.ActiveGameFlow()->GameFlowID(), Worlds::GameFlowID::Secret);
    AGame::Service<Gameplay::GameplayManager>()->SignalLevelEndReached.Dispatch(Windows::Contexts::LevelSuccessContext(
        std::make_shared<Level::Identification::LevelIdentifierSecret>(0), nullptr, false, 0, 0, nullptr, {}));
    EXPECT_EQ(progress.ActiveGameFlow()->GameFlowID(), Worlds::GameFlowID::Main);
    EXPECT_EQ(World.ConsumeWarnings(), std::vector<std::string>());
}

TEST_F(KelmarQuestManagerTest, OneSecretLevelSettlesOneSecretMission) {
    Feature->SetUnlocked(true);
    Complete(Secret->GetCurrentQuests()[0]);
    Secret->ResetQuests();  // the next day
    const QuestList missions = Secret->GetCurrentQuests();
    ASSERT_EQ(missions.size(), 2u);
    Complete(missions[1]);
    for (const QuestPtr& mission : missions) mission->OnRewardClaimed();  // he gives up the first one's level
    AGame::Service<Gameplay::GameplayManager>()->SignalLevelEndReached.Dispatch(Windows::Contexts::LevelSuccessContext(
        std::make_shared<Level::Identification::LevelIdentifierSecret>(0), nullptr, false, 0, 0, nullptr, {}));
    EXPECT_TRUE(missions[0]->IsClaimable());
    EXPECT_TRUE(missions[1]->IsClaimed());
}

TEST_F(KelmarQuestManagerTest, SecretLevelsThatWaitDoNotHideTodaysMissions) {
    Feature->SetUnlocked(true);
    Feature->SetIsNew(false);
    for (int day = 0; day < 3; ++day) {
        Complete(Secret->GetCurrentQuests().back());
        Secret->ResetQuests();
    }
    ASSERT_TRUE(OpensWithALevel());
    std::vector<KelmarQuestDisplayController*> rows;
    KelmarGame::WindowMgr()->GetOpenedWindow("Quests")->WindowController()->GetSceneObject().GetAllInTree(rows);
    EXPECT_EQ(rows.size(), 5u) << "a way in, today's secret mission and the other three";
    EXPECT_FALSE(Secret->HasAnyNewQuests()) << "the window would come with every level";
}

TEST_F(KelmarQuestManagerTest, ATapClaimsTheReward) {
    Feature->SetUnlocked(true);
    auto& row = *Instantiate(Content::Load<KelmarQuestDisplayController>("Windows/Parts/Quest"), KelmarGame::WindowMgr()->MainUI());
    const QuestPtr quest = Content::Load<AQuestDefinition>("Quests/CompleteLevels")->CreateInstance();
    row.Initialize(quest);
    const auto rewards = [&row] {
        std::vector<Orvik::Rewards::Displays::ARewardDisplay*> displays;
        row.GetSceneObject().GetAllInTree(displays);
        return displays;
    };
    const auto shown = rewards();
    std::vector<Button*> buttons;
    row.GetSceneObject().GetAllInTree(buttons, true);
    const auto coins = [] {
        return AGame::Service<Orvik::CurrencySystem::Global::ICurrencyManager>()
            ->GetCurrencyPocket<int>(Content::Load<Orvik::CurrencySystem::Definitions::ABaseCurrencyDefinition>("Currencies/Coins"))
            ->Value();
    };
    buttons[0]->SignalClicked().Dispatch();
    EXPECT_FALSE(quest->IsClaimed());
    static_cast<AQuestInstanceOf<Orvik::QuestSystem::Data::PrimitiveQuestSaveData<int>>&>(*quest).SaveData().CurrentValue = 4;
    quest->InvokeStateUpdated();
    buttons[0]->SignalClicked().Dispatch();
    EXPECT_TRUE(quest->IsClaimed());
    EXPECT_EQ(coins(), 200);
    buttons[0]->SignalClicked().Dispatch();
    EXPECT_EQ(coins(), 200);
    EXPECT_EQ(rewards(), shown) << "its picture would be painted anew";
}

TEST_F(KelmarQuestManagerTest, WhatIsClaimedIsReported) {
    auto sdk = std::make_unique<LocalAnalyticsSdk>();
    std::string reported;
    sdk->OnEvent = [&](const std::string& name, const AnalyticsParameters& parameters) {
        if (name != "daily_mission_claimed") return;
        for (const auto& [key, value] : parameters) {
            const auto* text = std::get_if<std::string>(&value);
            if (key != "time_in_game") reported += key + "=" + (text ? *text : std::to_string(std::get<std::int64_t>(value))) + " ";
        }
    };
    AnalyticsSdk::Use(std::move(sdk));
    auto& analytics = *Instantiate(Content::Load<Analytics::KelmarAnalyticsManager>("Managers/Analytics"));
    analytics.StartRoutine(analytics.LoadingRoutine());
    for (int i = 0; i < 3; ++i) {
        AnalyticsSdk::Current().Step();
        World.RunFrame();
    }
    AGame::Service<QuestManager>()->QuestRewardClaimedSignal.Dispatch(
        *Content::Load<AQuestDefinition>("Quests/BeatBoss")->CreateInstance());
    EXPECT_EQ(reported, "mission_ID=beatBoss coins_gained=0 gems_gained=3 mission_type=QuestDefinitionKillEnemies ");
}

TEST_F(KelmarQuestManagerTest, PastQuestsCountAsCompletedToo) {
    Feature->SetUnlocked(true);
    QuestsCompletedCondition condition;
    SetField(condition, "_Categories", std::vector{Daily, Secret});
    SetField(condition, "activationVal", 1);
    EXPECT_FALSE(condition.Evaluate());
    const QuestPtr quest = Secret->GetCurrentQuests()[0];
    static_cast<AQuestInstanceOf<Orvik::QuestSystem::Data::PrimitiveQuestSaveData<int>>&>(*quest).SaveData().CurrentValue = 3;
    quest->SetClaimed();
    Secret->ResetQuests();
    EXPECT_TRUE(condition.Evaluate());
}
