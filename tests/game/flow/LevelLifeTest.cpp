#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/platform/Application.h"
#include "engine/platform/Device.h"
#include "engine/scene/Instantiate.h"
#include "engine/text/Label.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Pointer.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/currency/pockets/CurrencyPocket.h"
#include "framework/rewards/currency/CurrencyRewards.h"
#include "framework/saving/DataStorage.h"
#include "framework/saving/game/SaveData.h"
#include "framework/saving/game/WorldProgressSO.h"
#include "framework/sequencing/sequencer/Sequencer.h"
#include "framework/ui/skins/game/KelmarFactorySkin.h"
#include "framework/ui/states/Toggles.h"
#include "framework/view/window/WindowManager.h"
#include "game/flow/controller/CheckpointController.h"
#include "game/flow/events/GameplayEvents.h"
#include "game/flow/flows/GameProgressManager.h"
#include "game/flow/flows/WorldFlowDefinition.h"
#include "game/flow/levels/LevelSectionProvider.h"
#include "game/flow/levels/RuntimeLevelInstance.h"
#include "game/flow/levels/SectionController.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/flow/states/GameState.h"
#include "game/items/rewards/VideoButton.h"
#include "game/meta/kit/messages/Messages.h"
#include "game/meta/windows/LevelEndButtons.h"
#include "game/playback/characters/BossCharacterController.h"
#include "game/playback/characters/HostageCharacterController.h"
#include "game/playback/hero/HeroCharacterController.h"
#include "game/playback/waypoints/BreakableWall.h"
#include "game/playback/waypoints/Waypoint.h"
#include "game/playback/waypoints/WaypointChain.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Kelmar;
using namespace Kelmar::Definitions::World;
using namespace Kelmar::Gameplay;
using Kelmar::Data::SaveData;
using Orvik::Core::AGame;
using Orvik::Data::GlobalData;
using namespace Orvik::View::Window;

namespace {

// Builds a small level of the test content with the sections intro, yard, checkpoint, roof and finish. There is one enemy in the yard and
// one on the roof.
struct LevelLifeTest : testing::Test {
    LevelLifeTest() { Start(); }
    void Start() {
        auto& game = SceneObject::Make("Game").Add<KelmarGame>();
        GlobalData::RegisterData(Content::Load<LevelSectionProvider>("Flow/Sections"));
        GlobalData::RegisterData(Content::Load<WorldLevelFlowProvider>("Flow/Flows"));
        GlobalData::RegisterData(Content::Load<GameWorldDefinitionsTranslator>("Flow/Worlds"));
        game.StartRoutine(SaveData::LoadAsync());
        auto& progress = SceneObject::Make("Progress").Add<Worlds::GameProgressManager>();
        game.StartRoutine(progress.LoadingRoutine());
        EXPECT_TRUE(World->RunUntil([] { return AGame::IsServiceRegistered<Worlds::GameProgressManager>(); }, 0.001));
        Stage = Instantiate(Content::Load<SceneObject>("Flow/Stage"));
        Manager = AGame::Service<GameplayManager>();
        KelmarGame::EventAggregator().Register<Run::EventRunEnded>([this](const Run::EventRunEnded& evt) { EndedRuns.push_back(evt); });
        Manager->InitializeLevel();
    }
    void RestartGame() {  // pauses the game, which saves it, and then starts it again
        Application::SignalPaused().Dispatch(true);
        World.reset();
        World = std::make_unique<TestWorld>();
        Start();
    }
    void SendToStageChild(int childIndex, Pointer::Kind kind) {
        PointerEvent event;
        Pointer::Send(Stage->GetTransform().Child(childIndex).GetSceneObject(), kind, event);
    }
    void TapScreen() { SendToStageChild(3, Pointer::Kind::Down); }
    void TapToPlay() { SendToStageChild(4, Pointer::Kind::Click); }
    EnemyCharacterController& EnemyInYard() const { return LastSectionEnemy(0); }
    EnemyCharacterController& EnemyOnRoof() const { return LastSectionEnemy(1); }
    EnemyCharacterController& LastSectionEnemy(std::size_t chainIndex) const {
        const auto& chain = Manager->CurrentLevelInstance()->WaypointChains().at(chainIndex);
        return *Cast<EnemyCharacterController>(chain.Sections.back()->NonPlayerCharacters().front().Get());
    }
    static void Kill(EnemyCharacterController& enemy) {
        enemy.MarkForDeath();
        enemy.OnExplosionHit();
    }
    template <class T> std::shared_ptr<std::vector<T>> RecordEvents() {
        auto events = std::make_shared<std::vector<T>>();
        KelmarGame::EventAggregator().Register<T>([events](const T& evt) { events->push_back(evt); });
        return events;
    }
    float HeroX() const { return Manager->Hero()->RootTransform()->Position().x; }
    ::Data::WorldProgressSO& Progress() const { return SaveData::WorldProgress(); }
    MainGameFlowProgressSO& MainFlowProgress() const { return Progress().MainFlowProgress(); }

    TemporaryDataFolder Folder;
    std::unique_ptr<TestWorld> World = std::make_unique<TestWorld>();
    SceneObject* Stage = nullptr;
    GameplayManager* Manager = nullptr;
    std::vector<Run::EventRunEnded> EndedRuns;
};

}  // namespace

TEST_F(LevelLifeTest, ALevelIsFailedThenContinuedFromItsCheckpointAndWon) {
    // The level waits for the player's first tap.
    EXPECT_EQ(GameState::Current(), &GameState::Menu());
    EXPECT_FALSE(Manager->IsGameplayInProgress());
    EXPECT_EQ(MainFlowProgress().MaxVisitedLevelIndex(), 0);
    EXPECT_FALSE(MainFlowProgress().CurrentLevelProgressState());
    EXPECT_EQ(Manager->CurrentRun()->RunNumber, 1);
    EXPECT_TRUE(Manager->CurrentRun()->RunUniqueID.starts_with(DeviceIdentifier().substr(0, 15)));
    EXPECT_TRUE(Manager->CurrentRun()->RunUniqueID.ends_with("_l00001_r0000001"));
    const auto* level = Manager->CurrentLevelInstance();
    Manager->InitializeLevel();
    EXPECT_EQ(Manager->CurrentLevelInstance(), level) << "the existing level is kept";

    // The player starts the level.
    TapToPlay();
    EXPECT_EQ(GameState::Current(), &GameState::Playing());
    EXPECT_TRUE(Manager->IsGameplayInProgress());
    EXPECT_EQ(Progress().RunsStartedCount(), 1);
    int taps = 0;
    Manager->SignalScreenTap.AddListener([&] { ++taps; });
    TapScreen();
    EXPECT_EQ(taps, 1);

    // The hero passes the checkpoint.
    Kill(EnemyInYard());
    EXPECT_TRUE(World->RunUntil([&] { return MainFlowProgress().CurrentLevelProgressState() != nullptr; }));
    EXPECT_EQ(MainFlowProgress().CurrentLevelProgressState()->ReachedCheckpointIndex(), 1);
    EXPECT_EQ(Manager->CurrentRun()->NumEnemiesKilled, 1);
    int passedCheckpointIndex = 0, checkpointCount = 0;
    Manager->GetCheckpointProgress(passedCheckpointIndex, checkpointCount);
    EXPECT_EQ(passedCheckpointIndex, 1);
    EXPECT_EQ(checkpointCount, 2);

    // The hero runs past the enemy on the roof, who then shoots him.
    EXPECT_TRUE(World->RunUntil([&] { return !EndedRuns.empty(); }));
    EXPECT_EQ(GameState::Current(), &GameState::Failed());
    EXPECT_FALSE(Manager->Hero()->IsAlive());
    EXPECT_EQ(EndedRuns.back().RunOutcome, Run::RunOutcome::Fail);
    EXPECT_EQ(EndedRuns.back().DeathSection(), "Roof");
    EXPECT_EQ(Progress().RunsFailedCount(), 1);
    int failedLevel = -1, failCount = 0;
    MainFlowProgress().GetLastFailedLevel(failedLevel, failCount);
    EXPECT_EQ(failedLevel, 0);
    EXPECT_EQ(failCount, 1);

    // There is no window for a failed level, so the level restarts from the checkpoint at once. A restart of the game keeps the checkpoint.
    World->RunFor(0.1);
    for (const bool hasRestarted : {false, true}) {
        if (hasRestarted) RestartGame();
        EXPECT_EQ(GameState::Current(), &GameState::Menu());
        EXPECT_EQ(Manager->CurrentLevelInstance()->LastPassedCheckpointIndex(), 1);
        EXPECT_FLOAT_EQ(HeroX(), Manager->CurrentLevelInstance()->WaypointChains()[1].Waypoints.front()->GetTransform().Position().x);
        EXPECT_FALSE(EnemyInYard().IsAlive());
        EXPECT_TRUE(EnemyOnRoof().IsAlive());
        EXPECT_EQ(Manager->CurrentRun()->RunNumber, 2);
    }

    // The hero reaches the finish, and the next level is built.
    int enemiesKilled = 0, rewardValue = 0;
    Manager->SignalLevelEndReached.AddListener([&](const auto& context) {
        enemiesKilled = context.NumEnemiesKilled;
        rewardValue = context.LevelReward->Value();
    });
    int completedChainCount = 0;
    Manager->SignalCheckpointProgressChanged.AddListener([&](const auto& context) {
        if (context.CompletedChain) ++completedChainCount;
    });
    EndedRuns.clear();
    TapToPlay();
    Kill(EnemyOnRoof());
    EXPECT_TRUE(World->RunUntil([&] { return !EndedRuns.empty(); }));
    EXPECT_EQ(GameState::Current(), &GameState::Won());
    EXPECT_EQ(enemiesKilled, 2);
    EXPECT_EQ(rewardValue, 20);
    EXPECT_EQ(completedChainCount, 1) << "passing the checkpoint at which the run began completes nothing";
    EXPECT_EQ(EndedRuns.back().RunOutcome, Run::RunOutcome::Success);
    EXPECT_EQ(EndedRuns.back().CheckpointReachedIndex, 1);
    EXPECT_EQ(EndedRuns.back().DeathSection(), std::nullopt);
    EXPECT_EQ(MainFlowProgress().CurrentLevelIndex(), 1);
    EXPECT_FALSE(SaveData::WorldProgressDS().IsDirty()) << "the progress was saved together with the reward";
    EXPECT_FALSE(MainFlowProgress().CurrentLevelProgressState());
    EXPECT_EQ(MainFlowProgress().MaxVisitedLevelIndex(), 0);
    EXPECT_TRUE(World->RunUntil([&] { return GameState::Current() == &GameState::Menu(); }));
    EXPECT_EQ(MainFlowProgress().MaxVisitedLevelIndex(), 1);
    EXPECT_EQ(Manager->CurrentRun()->LevelNumber, 2);
    EXPECT_EQ(Progress().CurrentRunIndex(), 2);
    EXPECT_TRUE(World->ConsumeWarnings().empty());
}

TEST_F(LevelLifeTest, WallsBeforeTheCheckpointStayBroken) {
    const auto isNewWallBroken = [this](std::size_t chainIndex) {
        SceneObject& object = SceneObject::Make("Wall", Manager->CurrentLevelInstance()->LevelParent().Get());
        auto& brokenState = object.Add<Orvik::StateControls::Toggle::ToggleState>();
        auto& wall = object.Add<Level::BreakableWall>();
        SetField(wall, "_Wall", Ref(&brokenState));
        SetField(wall, "_Waypoint", Manager->CurrentLevelInstance()->WaypointChains().at(chainIndex).Waypoints.at(1));
        World->RunFor(0.02);
        return brokenState.State();
    };
    EXPECT_FALSE(isNewWallBroken(0));
    const Ref<Level::Waypoint> checkpoint = Manager->CurrentLevelInstance()->WaypointChains().at(1).Waypoints.at(1);
    KelmarGame::EventAggregator().Trigger(Level::Chechpoints::EventCheckpointPassed{.CheckpointWaypoint = checkpoint});
    Manager->RestartLevelFromCheckpoint();
    EXPECT_TRUE(isNewWallBroken(0));
    EXPECT_FALSE(isNewWallBroken(1)) << "the hero has not passed this wall yet";
}

TEST_F(LevelLifeTest, ALabelShowsTheSectionsUpToTheNextCheckpoint) {
    auto& label =
        *Instantiate(Content::Load<SceneObject>("Hud/CurrentSection"))->GetTransform().Child(0).GetSceneObject().Get<RichTextLabel>();
    EXPECT_EQ(label.Text(), "Current section: Yard");
    auto& sections = const_cast<Level::WaypointChain&>(Manager->CurrentLevelInstance()->CurrentWaypointChain()).Sections;
    const auto updateAndGetText = [&] {
        Manager->SignalCheckpointProgressChanged.Dispatch({});
        return label.Text();
    };
    sections.front()->GetSceneObject().SetName("Street(Clone)");
    auto& roof = SceneObject::Make("Roof").Add<Section::SectionController>();
    sections.insert(sections.end(),
                    {Ref<Section::SectionController>(), &SceneObject::Make("Checkpoint_A").Add<Section::SectionController>(), &roof});
    EXPECT_EQ(updateAndGetText(), "Current section: Street, Roof");
    sections.clear();
    EXPECT_EQ(updateAndGetText(), "Current section: none");
    Manager->TerminateLevel();
    EXPECT_EQ(updateAndGetText(), "Current section: none") << "the text does not change while there is no level";
}

TEST_F(LevelLifeTest, TheNextLevelWaitsUntilAWindowReturnsAResult) {
    auto& windows = *Instantiate(Content::Load<WindowManager>("Managers/Windows"));
    windows.StartRoutine(windows.LoadingRoutine());
    const auto definition = Content::Load<WindowDefinition>("Flow/WindowDefinition");
    SetField(*Manager, "_LevelSuccessWindowDefinition", definition);
    SetField(*Manager, "_LevelFailWindowDefinition", definition);
    const auto rewards = RecordEvents<Events::EventLevelOptionalReward>();
    const auto hasWindow = [&] { return !windows.OpenedWindows().empty(); };

    TapToPlay();
    Kill(EnemyInYard());
    Kill(EnemyOnRoof());
    EXPECT_TRUE(World->RunUntil(hasWindow));
    windows.CloseWindow("End", 7);
    World->RunFor(0.2);
    EXPECT_EQ(GameState::Current(), &GameState::Won()) << "a result of another type is ignored";
    const auto context = std::make_shared<Windows::Contexts::LevelSuccessContext>(
        Manager->CurrentLevelInstance()->LevelIdentifier(), Manager->CurrentRun(), true, 1, 2, nullptr,
        Windows::Contexts::LevelSuccessContext::CurrencyUpdates());
    Manager->OpenLevelSuccessWindow(context);
    windows.CloseWindow("End", Windows::Results::LevelSuccessWindowResult{context, false});
    EXPECT_EQ(GameState::Current(), &GameState::Menu());
    EXPECT_EQ(Manager->CurrentRun()->LevelNumber, 2);
    EXPECT_EQ(rewards->size(), 1u);
    EXPECT_FALSE(rewards->back().AdWatched);

    TapToPlay();
    EXPECT_TRUE(World->RunUntil(hasWindow));
    World->RunFor(0.2);
    EXPECT_EQ(GameState::Current(), &GameState::Failed()) << "the level does not restart while the fail window is open";
    Manager->SkipLevel();
    EXPECT_EQ(Manager->CurrentRun()->LevelNumber, 3);
}

TEST_F(LevelLifeTest, AHitHostageFailsTheLevelAndNoEnemyShoots) {
    const auto deathCams = RecordEvents<Events::EventDeathCamStart>();
    auto& hostage = *Instantiate(Content::Load<HostageCharacterController>("Characters/Hostage"));
    TapToPlay();
    World->RunFor(0.5);
    Manager->SignalHostageDown.Dispatch(hostage);
    Manager->SignalHostageDown.Dispatch(hostage);
    EXPECT_EQ(deathCams->size(), 1u);
    World->RunFor(0.9);
    EXPECT_EQ(GameState::Current(), &GameState::Failed());
    World->RunFor(0.2);
    EXPECT_EQ(GameState::Current(), &GameState::Menu());
    EXPECT_TRUE(EndedRuns.empty());
    EXPECT_EQ(Progress().RunsFailedCount(), 0);
    EXPECT_EQ(Manager->CurrentRun()->RunNumber, 2);
}

TEST_F(LevelLifeTest, WithoutWindowsTheWarningDisappearsAndCurrenciesAreShown) {
    SceneObject& banner = *Instantiate(Content::Load<SceneObject>("Hud/AlertBanner"));
    SetField(*Manager, "_HostageDownMessage", Content::Load<UI::AlertMessagePreset>("Hud/HostageDownMessage"));
    const auto bannerScale = [&] { return banner.GetTransform().Child(0).LocalScale().x; };
    TapToPlay();
    World->RunFor(0.5);
    Manager->SignalHostageDown.Dispatch(*Instantiate(Content::Load<HostageCharacterController>("Characters/Hostage")));
    World->RunFor(0.9);
    EXPECT_EQ(bannerScale(), 1);
    World->RunFor(1);
    EXPECT_EQ(GameState::Current(), &GameState::Menu());
    EXPECT_EQ(bannerScale(), 0) << "the warning disappears with its level";

    struct CountingUpdate : Orvik::CurrencySystem::IUpdateCurrencyDisplayValue {
        Orvik::CurrencySystem::Pockets::ACurrencyPocket* CurrencyPocket() const override { return nullptr; }
        bool IsValid() const override { return true; }
        void ApplyToDisplayValue() override { ++ApplyCount; }
        void Animate(std::optional<Vec3>, float) override {}
        int ApplyCount = 0;
    };
    const auto update = std::make_shared<CountingUpdate>();
    Manager->OpenLevelSuccessWindow(std::make_shared<Windows::Contexts::LevelSuccessContext>(
        Manager->CurrentLevelInstance()->LevelIdentifier(), Manager->CurrentRun(), false, 0, 0, nullptr,
        Windows::Contexts::LevelSuccessContext::CurrencyUpdates{update}));
    EXPECT_EQ(update->ApplyCount, 1) << "the earned currencies are added to the display value";
}

TEST_F(LevelLifeTest, TheWarningAboutHostagesStaysUntilTheFailWindowCloses) {
    auto& windows = *Instantiate(Content::Load<WindowManager>("Managers/Windows"));
    windows.StartRoutine(windows.LoadingRoutine());
    SetField(*Manager, "_LevelFailWindowDefinition", Content::Load<WindowDefinition>("Flow/WindowDefinition"));
    SetField(*Manager, "_HostageDownMessage", Content::Load<UI::AlertMessagePreset>("Hud/HostageDownMessage"));
    const Transform& banner = Scenes::FindObject("AlertBanner")->GetTransform().Child(0);
    TapToPlay();
    World->RunFor(0.5);
    Manager->SignalHostageDown.Dispatch(*Instantiate(Content::Load<HostageCharacterController>("Characters/Hostage")));
    World->RunFor(1.5);
    EXPECT_FALSE(windows.OpenedWindows().empty());
    EXPECT_EQ(banner.LocalScale().x, 1);
    windows.CloseWindow("End", 7);
    World->RunFor(0.5);
    EXPECT_EQ(banner.LocalScale().x, 0);
}

TEST_F(LevelLifeTest, AHostageHitAfterTheFinishDoesNotFailTheLevel) {
    auto& hostage = *Instantiate(Content::Load<HostageCharacterController>("Characters/Hostage"));
    TapToPlay();
    Kill(EnemyInYard());
    Kill(EnemyOnRoof());
    EXPECT_TRUE(World->RunUntil([] { return GameState::Current() == &GameState::Won(); }));
    Manager->SignalHostageDown.Dispatch(hostage);
    EXPECT_TRUE(World->RunUntil([] { return GameState::Current() == &GameState::Menu(); }));
    EXPECT_EQ(Manager->CurrentRun()->LevelNumber, 2);
}

TEST_F(LevelLifeTest, NoCheckpointOrFinishCountsAfterTheLevelHasFailed) {
    TapToPlay();
    World->RunFrame();
    GameState::SetState(GameState::Failed());
    for (const Level::WaypointChain& chain : Manager->CurrentLevelInstance()->WaypointChains())
        for (const Ref<Level::Waypoint>& waypoint : chain.Waypoints) waypoint->SignalOnWaypointPassed.Dispatch();
    EXPECT_EQ(GameState::Current(), &GameState::Failed());
    EXPECT_EQ(Manager->CurrentLevelInstance()->LastPassedCheckpointIndex(), 0);
}

TEST_F(LevelLifeTest, EnemiesCannotFailTheLevelAfterTheBossHasDied) {
    auto& boss = *Instantiate(Content::Load<BossCharacterController>("Characters/Boss"));
    TapToPlay();
    World->RunFor(0.5);
    Manager->SignalBossDied.Dispatch(boss);
    Manager->FailLevel(EnemyInYard());
    EXPECT_NE(GameState::Current(), &GameState::Failed());
    World->RunFor(0.5);
    Manager->SignalBossFinished.Dispatch(boss);
    EXPECT_EQ(GameState::Current(), &GameState::Won());
    EXPECT_EQ(EndedRuns.size(), 1u);
    World->RunFor(0.1);
    EXPECT_EQ(Manager->CurrentRun()->LevelNumber, 2);
}

TEST_F(LevelLifeTest, ABossDeathAfterTheFailureDoesNotWinTheLevel) {
    auto& boss = *Instantiate(Content::Load<BossCharacterController>("Characters/Boss"));
    TapToPlay();
    World->RunFor(0.5);
    Manager->FailLevel(EnemyInYard());
    Manager->SignalBossDied.Dispatch(boss);
    Manager->SignalBossFinished.Dispatch(boss);
    EXPECT_EQ(GameState::Current(), &GameState::Failed());
    EXPECT_TRUE(EndedRuns.empty());
    EXPECT_TRUE(World->RunUntil([] { return GameState::Current() == &GameState::Menu(); }));
    EXPECT_EQ(EndedRuns.size(), 1u);
    EXPECT_EQ(Manager->CurrentRun()->LevelNumber, 1);
}

TEST_F(LevelLifeTest, ButtonsRestartProceedAndSkipWithoutAWindow) {
    const auto showAndClick = [](auto& view) {
        view.OnShowView(nullptr);
        view.template Get<Button>()->SignalClicked().Dispatch();
    };
    const auto makeButton = []() -> SceneObject& {
        SceneObject& object = SceneObject::Make("Button", {}, true);
        object.Add<Button>();
        return object;
    };
    const auto* level = Manager->CurrentLevelInstance();
    showAndClick(makeButton().Add<UI::ButtonRestartFromCheckpoint>());
    EXPECT_NE(Manager->CurrentLevelInstance(), level);
    EXPECT_EQ(Manager->CurrentRun()->LevelNumber, 1);
    AGame::Service<Worlds::GameProgressManager>()->UnlockNextLevel();
    showAndClick(makeButton().Add<UI::ButtonProceedToNextLevel>());
    EXPECT_EQ(Manager->CurrentRun()->LevelNumber, 2);

    SceneObject& skipButton = makeButton();
    auto& videoButton = skipButton.Add<Adverts::VideoButton>();
    skipButton.Add<UI::ButtonSkipLevel>().OnShowView(nullptr);
    videoButton.SignalVideoWatched.Dispatch();
    EXPECT_EQ(Progress().LevelsSkippedCount(), 1);
    EXPECT_EQ(Manager->CurrentRun()->LevelNumber, 3);
}

TEST_F(LevelLifeTest, OnlyLevelsOfTheMainFlowCanBeSkipped) {
    const auto skippedLevels = RecordEvents<Events::EventLevelSkipped>();
    for (int i = 0; i < 2; ++i) Progress().RecordLevelFail(*Manager->CurrentLevelInstance()->LevelIdentifier());
    Manager->SkipLevel();
    ASSERT_EQ(skippedLevels->size(), 1u);
    EXPECT_EQ(skippedLevels->back().RunData->LevelNumber, 1);
    EXPECT_EQ(skippedLevels->back().CheckpointCount, 2);
    EXPECT_EQ(skippedLevels->back().FailCount, 2);
    EXPECT_EQ(Progress().LevelsSkippedCount(), 1);
    EXPECT_EQ(Manager->CurrentRun()->LevelNumber, 2);
    EXPECT_EQ(Manager->CurrentRun()->RunNumber, 1) << "skipping a level does not count as a run";

    AGame::Service<Worlds::GameProgressManager>()->ActivateGameFlow(Worlds::GameFlowID::Secret);
    Manager->RestartLevelFromCheckpoint();
    Manager->SkipLevel();
    EXPECT_EQ(skippedLevels->size(), 1u);
    EXPECT_EQ(Progress().SecretFlowProgress().CurrentLevelIndex(), 0);
}

TEST_F(LevelLifeTest, TheFailCountOfASkippedLevelExcludesOtherLevels) {
    const auto skippedLevels = RecordEvents<Events::EventLevelSkipped>();
    Progress().RecordLevelFail(*Manager->CurrentLevelInstance()->LevelIdentifier());
    for (int i = 0; i < 2; ++i) Manager->SkipLevel();
    ASSERT_EQ(skippedLevels->size(), 2u);
    EXPECT_EQ(skippedLevels->front().FailCount, 1);
    EXPECT_EQ(skippedLevels->back().FailCount, 0);
}

TEST_F(LevelLifeTest, PopUpsDelayTheTapToPlayAndWindowsPauseThePlayback) {
    auto& sequencer = SceneObject::Make("Sequencer").Add<Orvik::SequenceActions::SequencerInitializer>();
    sequencer.StartRoutine(sequencer.LoadingRoutine());
    AGame::Service<Orvik::SequenceActions::ISequencer>()->Append([] {}, 0.2f, "PopUps");
    World->RunFrame();
    TapToPlay();
    EXPECT_EQ(GameState::Current(), &GameState::Menu());
    World->RunFor(0.3);
    TapToPlay();
    EXPECT_EQ(GameState::Current(), &GameState::Playing());

    World->RunFor(0.3);
    Manager->PausePlaybackUntilLevelRegainsFocus();
    const float pausedX = HeroX();
    World->RunFor(0.4);
    EXPECT_EQ(HeroX(), pausedX);
    World->RunFor(0.3);
    EXPECT_GT(HeroX(), pausedX);
}

TEST_F(LevelLifeTest, ALevelCanBePlayedInAReloadedScene) {
    TapToPlay();
    World->RunFor(0.5);
    SceneObject* oldStage = Stage;
    Stage = Instantiate(Content::Load<SceneObject>("Flow/Stage"));
    DestroyNow(Ref<Object>(oldStage));
    World->RunFor(0.1);
    Manager->InitializeLevel();
    EXPECT_EQ(GameState::Current(), &GameState::Menu());
    EXPECT_EQ(Manager->CurrentRun()->RunNumber, 2);
    TapToPlay();
    World->RunFor(0.5);
    EXPECT_GT(HeroX(), 0);
    DestroyNow(Ref<Object>(Stage));
    World->RunFor(0.1);
    EXPECT_FALSE(Manager->Hero());
    EXPECT_TRUE(World->ConsumeWarnings().empty());
}
