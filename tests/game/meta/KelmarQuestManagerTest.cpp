#include "game/meta/quests/KelmarQuestManager.h"

#include <gtest/gtest.h>

#include "engine/platform/LocalAnalyticsSdk.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Label.h"
#include "engine/text/Localization.h"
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
    static void SetProgress(const QuestPtr& quest, int value) {
        static_cast<AQuestInstanceOf<Orvik::QuestSystem::Data::PrimitiveQuestSaveData<int>>&>(*quest).SaveData().CurrentValue = value;
    }
    static void CompleteSecretMission(const QuestPtr& secretMission) {
        SetProgress(secretMission, 3);
        secretMission->InvokeStateUpdated();
    }
    bool StartLevelAndCheckWindow() {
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

TEST_F(KelmarQuestManagerTest, NewQuestsOpenTheirWindowOnceTheFeatureWasAnnounced) {
    EXPECT_FALSE(StartLevelAndCheckWindow());
    EXPECT_TRUE(Daily->GetCurrentQuests().empty());
    Feature->SetUnlocked(true);
    EXPECT_EQ(Daily->GetCurrentQuests().size(), 3u);
    EXPECT_FALSE(StartLevelAndCheckWindow()) << "the feature has not been announced yet";
    Feature->SetIsNew(false);
    auto& progress = *AGame::Service<Worlds::GameProgressManager>();
    progress.ActivateGameFlow(Worlds::GameFlowID::Secret);
    EXPECT_FALSE(StartLevelAndCheckWindow());
    progress.ActivateGameFlow(Worlds::GameFlowID::Main);
    auto& windows = *KelmarGame::WindowMgr();
    const auto comic = windows.OpenWindowOnRoot(Content::Load<Orvik::View::Window::WindowDefinition>("Windows/Comics"));
    EXPECT_FALSE(StartLevelAndCheckWindow()) << "the quests must not cover the comic";
    windows.CloseWindowImmediately(comic);
    World.RunFor(0.5);
    ASSERT_TRUE(windows.GetOpenedWindow("Quests"));

    std::vector<KelmarQuestDisplayController*> rows;
    windows.GetOpenedWindow("Quests")->WindowController()->GetSceneObject().GetAllInTree(rows);
    ASSERT_EQ(rows.size(), 4u);
    EXPECT_EQ(rows[0]->Name().substr(0, 13), "SecretMission");
    windows.CloseWindow(windows.GetOpenedWindow("Quests"));
    World.RunFor(1);
    EXPECT_FALSE(StartLevelAndCheckWindow()) << "no quest is new any more";
    EXPECT_EQ(World.ConsumeWarnings(), std::vector<std::string>());
}

TEST_F(KelmarQuestManagerTest, NewQuestsWaitForTheLevelScreen) {
    auto& screens = SceneObject::Make("Screens").Add<ScreenManager>();
    AGame::RegisterService<ScreenManager>(&screens);
    // Changes the screen and returns whether the quests window is open after that.
    const auto changeScreenAndCheckWindow = [&](const char* screen) {
        screens.ActiveScreen = std::make_shared<ScreenDetail>(screen, ScreenPreloadType::UnloadOnExit);
        screens.OnScreenChangedSignal().Dispatch(screen);
        World.RunFor(0.5);
        return KelmarGame::WindowMgr()->GetOpenedWindow("Quests") != nullptr;
    };
    Feature->SetUnlocked(true);
    Feature->SetIsNew(false);
    EXPECT_FALSE(changeScreenAndCheckWindow("Collection"));
    EXPECT_FALSE(StartLevelAndCheckWindow()) << "the level was initialised while another screen was open";
    EXPECT_FALSE(changeScreenAndCheckWindow("Comics"));
    EXPECT_TRUE(changeScreenAndCheckWindow("Level"));
    EXPECT_EQ(World.ConsumeWarnings(), std::vector<std::string>());
}

TEST_F(KelmarQuestManagerTest, WinningASecretLevelActivatesTheMainFlow) {
    auto& progress = *AGame::Service<Worlds::GameProgressManager>();
    Rewards::SecretLevelReward::SecretLevelRewardClaimer claimer;
    Rewards::SecretLevelReward::SecretLevelRewardInstance reward;
    claimer.TryClaim(&reward);  // starts the secret flow
    EXPECT_EQ(progress.ActiveGameFlow()->GameFlowID(), Worlds::GameFlowID::Secret);
    AGame::Service<Gameplay::GameplayManager>()->SignalLevelEndReached.Dispatch(Windows::Contexts::LevelSuccessContext(
        std::make_shared<Level::Identification::LevelIdentifierSecret>(0), nullptr, false, 0, 0, nullptr, {}));
    EXPECT_EQ(progress.ActiveGameFlow()->GameFlowID(), Worlds::GameFlowID::Main);
    EXPECT_EQ(World.ConsumeWarnings(), std::vector<std::string>());
}

TEST_F(KelmarQuestManagerTest, ASecretLevelCompletesOnlyTheLatestClaimedMission) {
    Feature->SetUnlocked(true);
    CompleteSecretMission(Secret->GetCurrentQuests()[0]);
    Secret->ResetQuests();  // as at midnight
    const QuestList missions = Secret->GetCurrentQuests();
    ASSERT_EQ(missions.size(), 2u);
    CompleteSecretMission(missions[1]);
    for (const QuestPtr& mission : missions) mission->OnRewardClaimed();  // the player leaves the first mission's level without winning
    AGame::Service<Gameplay::GameplayManager>()->SignalLevelEndReached.Dispatch(Windows::Contexts::LevelSuccessContext(
        std::make_shared<Level::Identification::LevelIdentifierSecret>(0), nullptr, false, 0, 0, nullptr, {}));
    EXPECT_TRUE(missions[0]->IsClaimable());
    EXPECT_TRUE(missions[1]->IsClaimed());
}

TEST_F(KelmarQuestManagerTest, OldSecretMissionsDoNotHideTodaysQuests) {
    Feature->SetUnlocked(true);
    Feature->SetIsNew(false);
    for (int day = 0; day < 3; ++day) {
        CompleteSecretMission(Secret->GetCurrentQuests().back());
        Secret->ResetQuests();
    }
    ASSERT_TRUE(StartLevelAndCheckWindow());
    std::vector<KelmarQuestDisplayController*> rows;
    KelmarGame::WindowMgr()->GetOpenedWindow("Quests")->WindowController()->GetSceneObject().GetAllInTree(rows);
    EXPECT_EQ(rows.size(), 5u) << "one old and one new secret mission, and three daily quests";
    EXPECT_FALSE(Secret->HasAnyNewQuests()) << "otherwise the window would open with every level";
}

TEST_F(KelmarQuestManagerTest, TheSecretMissionAsksForOtherClaimsOnlyWhileTheyAreMissing) {
    Feature->SetUnlocked(true);
    Feature->SetIsNew(false);
    ASSERT_TRUE(StartLevelAndCheckWindow());
    const SceneObject& window = KelmarGame::WindowMgr()->GetOpenedWindow("Quests")->WindowController()->GetSceneObject();
    const auto isTextVisible = [&window](std::string_view term) {
        std::vector<ALabel*> labels;
        window.GetAllInTree(labels);
        return std::ranges::count(labels, Localization::Translate(term), &ALabel::Text) > 0;
    };
    const QuestPtr secretMission = Secret->GetCurrentQuests()[0];
    for (const QuestPtr& quest : Daily->GetCurrentQuests()) {
        EXPECT_TRUE(isTextVisible("Quests/SecretMission")) << secretMission->GetProgressText();
        quest->SetClaimed();
    }
    ASSERT_TRUE(secretMission->IsClaimable());
    EXPECT_FALSE(isTextVisible("Quests/SecretMission"));
    secretMission->SetClaimed();
    EXPECT_FALSE(isTextVisible("Quests/SecretMission"));
}

TEST_F(KelmarQuestManagerTest, ATapClaimsTheReward) {
    Feature->SetUnlocked(true);
    auto& row = *Instantiate(Content::Load<KelmarQuestDisplayController>("Windows/Parts/Quest"), KelmarGame::WindowMgr()->MainUI());
    const QuestPtr quest = Content::Load<AQuestDefinition>("Quests/CompleteLevels")->CreateInstance();
    row.Initialize(quest);
    const auto findRewardDisplays = [&row] {
        std::vector<Orvik::Rewards::Displays::ARewardDisplay*> displays;
        row.GetSceneObject().GetAllInTree(displays);
        return displays;
    };
    const auto displaysBefore = findRewardDisplays();
    std::vector<Button*> buttons;
    row.GetSceneObject().GetAllInTree(buttons, true);
    const auto coinBalance = [] {
        return AGame::Service<Orvik::CurrencySystem::Global::ICurrencyManager>()
            ->GetCurrencyPocket<int>(Content::Load<Orvik::CurrencySystem::Definitions::ABaseCurrencyDefinition>("Currencies/Coins"))
            ->Value();
    };
    buttons[0]->SignalClicked().Dispatch();
    EXPECT_FALSE(quest->IsClaimed());
    SetProgress(quest, 4);
    quest->InvokeStateUpdated();
    buttons[0]->SignalClicked().Dispatch();
    EXPECT_TRUE(quest->IsClaimed());
    EXPECT_EQ(coinBalance(), 200);
    buttons[0]->SignalClicked().Dispatch();
    EXPECT_EQ(coinBalance(), 200);
    EXPECT_EQ(findRewardDisplays(), displaysBefore) << "new displays would repeat their paint animation";
}

TEST_F(KelmarQuestManagerTest, AClaimedQuestIsReportedToAnalytics) {
    auto sdk = std::make_unique<LocalAnalyticsSdk>();
    std::string reportedParameters;
    sdk->OnEvent = [&](const std::string& name, const AnalyticsParameters& parameters) {
        if (name != "daily_mission_claimed") return;
        for (const auto& [key, value] : parameters) {
            const auto* text = std::get_if<std::string>(&value);
            if (key != "time_in_game")
                reportedParameters += key + "=" + (text ? *text : std::to_string(std::get<std::int64_t>(value))) + " ";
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
    EXPECT_EQ(reportedParameters, "mission_ID=beatBoss coins_gained=0 gems_gained=3 mission_type=QuestDefinitionKillEnemies ");
}

TEST_F(KelmarQuestManagerTest, ArchivedQuestsCountAsCompleted) {
    Feature->SetUnlocked(true);
    QuestsCompletedCondition condition;
    SetField(condition, "_Categories", std::vector{Daily, Secret});
    SetField(condition, "activationVal", 1);
    EXPECT_FALSE(condition.Evaluate());
    const QuestPtr quest = Secret->GetCurrentQuests()[0];
    SetProgress(quest, 3);
    quest->SetClaimed();
    Secret->ResetQuests();
    EXPECT_TRUE(condition.Evaluate());
}
