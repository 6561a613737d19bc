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

// A small level of the test content: a way in, a yard, a checkpoint, a roof and a finish. One enemy waits in the yard, one on the roof.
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
        KelmarGame::EventAggregator().Register<Run::EventRunEnded>([this](const Run::EventRunEnded& evt) { Ended.push_back(evt); });
        Manager->InitializeLevel();
    }
    void Restart() {  // the phone's owner puts the game away and comes back another day
        Application::SignalPaused().Dispatch(true);
        World.reset();
        World = std::make_unique<TestWorld>();
        Start();
    }
    void Tap(const char* name, Pointer::Kind kind) {
        PointerEvent event;
        Pointer::Send(Stage->GetTransform().Child(name == std::string("Taps") ? 3 : 4).GetSceneObject(), kind, event);
    }
    void Play() { Tap("TapToPlay", Pointer::Kind::Click); }
    EnemyCharacterController& EnemyIn(std::size_t section) const {  // 0: the yard, 1: the roof
        const auto& chain = Manager->CurrentLevelInstance()->WaypointChains().at(section);
        return *Cast<EnemyCharacterController>(chain.Sections.back()->NonPlayerCharacters().front().Get());
    }
    void Kill(EnemyCharacterController& enemy) {
        enemy.MarkForDeath();
        enemy.OnExplosionHit();
    }
    template <class T> std::shared_ptr<std::vector<T>> Record() {
        auto events = std::make_shared<std::vector<T>>();
        KelmarGame::EventAggregator().Register<T>([events](const T& evt) { events->push_back(evt); });
        return events;
    }
    float HeroX() const { return Manager->Hero()->RootTransform()->Position().x; }
    ::Data::WorldProgressSO& Progress() const { return SaveData::WorldProgress(); }
    MainGameFlowProgressSO& Main() const { return Progress().MainFlowProgress(); }

    TemporaryDataFolder Folder;
    std::unique_ptr<TestWorld> World = std::make_unique<TestWorld>();
    SceneObject* Stage = nullptr;
    GameplayManager* Manager = nullptr;
    std::vector<Run::EventRunEnded> Ended;
};

}  // namespace

TEST_F(LevelLifeTest, ALevelIsPlayedFailedAtItsCheckpointAndWon) {
    // It waits.
    EXPECT_EQ(GameState::Current(), &GameState::Menu());
    EXPECT_FALSE(Manager->IsGameplayInProgress());
    EXPECT_EQ(Main().MaxVisitedLevelIndex(), 0);
    EXPECT_FALSE(Main().CurrentLevelProgressState());
    EXPECT_EQ(Manager->CurrentRun()->RunNumber, 1);
    EXPECT_TRUE(Manager->CurrentRun()->RunUniqueID.starts_with(DeviceIdentifier().substr(0, 15)));
    EXPECT_TRUE(Manager->CurrentRun()->RunUniqueID.ends_with("_l00001_r0000001"));
    const auto* level = Manager->CurrentLevelInstance();
    Manager->InitializeLevel();
    EXPECT_EQ(Manager->CurrentLevelInstance(), level) << "it stands already";

    // The tap to play.
    Play();
    EXPECT_EQ(GameState::Current(), &GameState::Playing());
    EXPECT_TRUE(Manager->IsGameplayInProgress());
    EXPECT_EQ(Progress().RunsStartedCount(), 1);
    int taps = 0;
    Manager->SignalScreenTap.AddListener([&] { ++taps; });
    Tap("Taps", Pointer::Kind::Down);
    EXPECT_EQ(taps, 1);

    // The checkpoint.
    Kill(EnemyIn(0));
    EXPECT_TRUE(World->RunUntil([&] { return Main().CurrentLevelProgressState() != nullptr; }));
    EXPECT_EQ(Main().CurrentLevelProgressState()->ReachedCheckpointIndex(), 1);
    EXPECT_EQ(Manager->CurrentRun()->NumEnemiesKilled, 1);
    int passed = 0, all = 0;
    Manager->GetCheckpointProgress(passed, all);
    EXPECT_EQ(passed, 1);
    EXPECT_EQ(all, 2);

    // The enemy on the roof is left standing.
    EXPECT_TRUE(World->RunUntil([&] { return !Ended.empty(); }));
    EXPECT_EQ(GameState::Current(), &GameState::Failed());
    EXPECT_FALSE(Manager->Hero()->IsAlive());
    EXPECT_EQ(Ended.back().RunOutcome, Run::RunOutcome::Fail);
    EXPECT_EQ(Ended.back().DeathSection(), "Roof");
    EXPECT_EQ(Progress().RunsFailedCount(), 1);
    int failedLevel = -1, failCount = 0;
    Main().GetLastFailedLevel(failedLevel, failCount);
    EXPECT_EQ(failedLevel, 0);
    EXPECT_EQ(failCount, 1);

    // Without a window it begins again at the checkpoint, also on another day.
    World->RunFor(0.1);
    for (const bool later : {false, true}) {
        if (later) Restart();
        EXPECT_EQ(GameState::Current(), &GameState::Menu());
        EXPECT_EQ(Manager->CurrentLevelInstance()->LastPassedCheckpointIndex(), 1);
        EXPECT_FLOAT_EQ(HeroX(), Manager->CurrentLevelInstance()->WaypointChains()[1].Waypoints.front()->GetTransform().Position().x);
        EXPECT_FALSE(EnemyIn(0).IsAlive());
        EXPECT_TRUE(EnemyIn(1).IsAlive());
        EXPECT_EQ(Manager->CurrentRun()->RunNumber, 2);
    }

    // The finish, and the next level.
    std::vector<int> reached;
    Manager->SignalLevelEndReached.AddListener([&](const auto& context) {
        reached = {context.NumEnemiesKilled, context.LevelReward->Value()};
    });
    int completed = 0;
    Manager->SignalCheckpointProgressChanged.AddListener([&](const auto& context) { completed += context.CompletedChain != nullptr; });
    Ended.clear();
    Play();
    Kill(EnemyIn(1));
    EXPECT_TRUE(World->RunUntil([&] { return !Ended.empty(); }));
    EXPECT_EQ(GameState::Current(), &GameState::Won());
    EXPECT_EQ(reached, (std::vector{2, 20}));
    EXPECT_EQ(completed, 1) << "he passed the checkpoint again where he began";
    EXPECT_EQ(Ended.back().RunOutcome, Run::RunOutcome::Success);
    EXPECT_EQ(Ended.back().CheckpointReachedIndex, 1);
    EXPECT_EQ(Ended.back().DeathSection(), std::nullopt);
    EXPECT_EQ(Main().CurrentLevelIndex(), 1);
    EXPECT_FALSE(SaveData::WorldProgressDS().IsDirty()) << "written, like what it paid";
    EXPECT_FALSE(Main().CurrentLevelProgressState());
    EXPECT_EQ(Main().MaxVisitedLevelIndex(), 0);
    EXPECT_TRUE(World->RunUntil([&] { return GameState::Current() == &GameState::Menu(); }));
    EXPECT_EQ(Main().MaxVisitedLevelIndex(), 1);
    EXPECT_EQ(Manager->CurrentRun()->LevelNumber, 2);
    EXPECT_EQ(Progress().CurrentRunIndex(), 2);
    EXPECT_TRUE(World->ConsumeWarnings().empty());
}

TEST_F(LevelLifeTest, WallsBeforeTheCheckpointStayBroken) {
    const auto isBroken = [this](std::size_t chain) {
        SceneObject& place = SceneObject::Make("Wall", Manager->CurrentLevelInstance()->LevelParent().Get());
        auto& look = place.Add<Orvik::StateControls::Toggle::ToggleState>();
        auto& wall = place.Add<Level::BreakableWall>();
        SetField(wall, "_Wall", Ref(&look));
        SetField(wall, "_Waypoint", Manager->CurrentLevelInstance()->WaypointChains().at(chain).Waypoints.at(1));
        World->RunFor(0.02);
        return look.State();
    };
    EXPECT_FALSE(isBroken(0));
    const Ref<Level::Waypoint> checkpoint = Manager->CurrentLevelInstance()->WaypointChains().at(1).Waypoints.at(1);
    KelmarGame::EventAggregator().Trigger(Level::Chechpoints::EventCheckpointPassed{.CheckpointWaypoint = checkpoint});
    Manager->RestartLevelFromCheckpoint();
    EXPECT_TRUE(isBroken(0));
    EXPECT_FALSE(isBroken(1)) << "he is still to come there";
}

TEST_F(LevelLifeTest, ALabelNamesTheSectionsUpToTheNextCheckpoint) {
    auto& label =
        *Instantiate(Content::Load<SceneObject>("Hud/CurrentSection"))->GetTransform().Child(0).GetSceneObject().Get<RichTextLabel>();
    EXPECT_EQ(label.Text(), "Current section: Yard");
    auto& sections = const_cast<Level::WaypointChain&>(Manager->CurrentLevelInstance()->CurrentWaypointChain()).Sections;
    const auto shown = [&] {
        Manager->SignalCheckpointProgressChanged.Dispatch({});
        return label.Text();
    };
    sections.front()->GetSceneObject().SetName("Street(Clone)");
    auto& roof = SceneObject::Make("Roof").Add<Section::SectionController>();
    sections.insert(sections.end(),
                    {Ref<Section::SectionController>(), &SceneObject::Make("Checkpoint_A").Add<Section::SectionController>(), &roof});
    EXPECT_EQ(shown(), "Current section: Street, Roof");
    sections.clear();
    EXPECT_EQ(shown(), "Current section: none");
    Manager->TerminateLevel();
    EXPECT_EQ(shown(), "Current section: none") << "it stays while there is no level";
}

TEST_F(LevelLifeTest, WindowsStandBetweenALevelAndWhatFollows) {
    auto& windows = *Instantiate(Content::Load<WindowManager>("Managers/Windows"));
    windows.StartRoutine(windows.LoadingRoutine());
    const auto definition = Content::Load<WindowDefinition>("Flow/WindowDefinition");
    SetField(*Manager, "_LevelSuccessWindowDefinition", definition);
    SetField(*Manager, "_LevelFailWindowDefinition", definition);
    const auto rewards = Record<Events::EventLevelOptionalReward>();
    const auto hasWindow = [&] { return !windows.OpenedWindows().empty(); };

    Play();
    Kill(EnemyIn(0));
    Kill(EnemyIn(1));
    EXPECT_TRUE(World->RunUntil(hasWindow));
    windows.CloseWindow("End", 7);
    World->RunFor(0.2);
    EXPECT_EQ(GameState::Current(), &GameState::Won()) << "that was no answer";
    const auto context = std::make_shared<Windows::Contexts::LevelSuccessContext>(
        Manager->CurrentLevelInstance()->LevelIdentifier(), Manager->CurrentRun(), true, 1, 2, nullptr,
        Windows::Contexts::LevelSuccessContext::CurrencyUpdates());
    Manager->OpenLevelSuccessWindow(context);
    windows.CloseWindow("End", Windows::Results::LevelSuccessWindowResult{context, false});
    EXPECT_EQ(GameState::Current(), &GameState::Menu());
    EXPECT_EQ(Manager->CurrentRun()->LevelNumber, 2);
    EXPECT_EQ(rewards->size(), 1u);
    EXPECT_FALSE(rewards->back().AdWatched);

    Play();
    EXPECT_TRUE(World->RunUntil(hasWindow));
    World->RunFor(0.2);
    EXPECT_EQ(GameState::Current(), &GameState::Failed()) << "the window has the buttons";
    Manager->SkipLevel();
    EXPECT_EQ(Manager->CurrentRun()->LevelNumber, 3);
}

TEST_F(LevelLifeTest, AHostageEndsTheLevelWithoutAShot) {
    const auto deathCams = Record<Events::EventDeathCamStart>();
    auto& hostage = *Instantiate(Content::Load<HostageCharacterController>("Characters/Hostage"));
    Play();
    World->RunFor(0.5);
    Manager->SignalHostageDown.Dispatch(hostage);
    Manager->SignalHostageDown.Dispatch(hostage);
    EXPECT_EQ(deathCams->size(), 1u);
    World->RunFor(0.9);
    EXPECT_EQ(GameState::Current(), &GameState::Failed());
    World->RunFor(0.2);
    EXPECT_EQ(GameState::Current(), &GameState::Menu());
    EXPECT_TRUE(Ended.empty());
    EXPECT_EQ(Progress().RunsFailedCount(), 0);
    EXPECT_EQ(Manager->CurrentRun()->RunNumber, 2);
}

TEST_F(LevelLifeTest, WithoutWindowsNothingIsLeftBehind) {
    SceneObject& banner = *Instantiate(Content::Load<SceneObject>("Hud/AlertBanner"));
    SetField(*Manager, "_HostageDownMessage", Content::Load<UI::AlertMessagePreset>("Hud/HostageDownMessage"));
    const auto shown = [&] { return banner.GetTransform().Child(0).LocalScale().x; };
    Play();
    World->RunFor(0.5);
    Manager->SignalHostageDown.Dispatch(*Instantiate(Content::Load<HostageCharacterController>("Characters/Hostage")));
    World->RunFor(0.9);
    EXPECT_EQ(shown(), 1);
    World->RunFor(1);
    EXPECT_EQ(GameState::Current(), &GameState::Menu());
    EXPECT_EQ(shown(), 0) << "the warning goes with its level";

    struct Update : Orvik::CurrencySystem::IUpdateCurrencyDisplayValue {
        Orvik::CurrencySystem::Pockets::ACurrencyPocket* CurrencyPocket() const override { return nullptr; }
        bool IsValid() const override { return true; }
        void ApplyToDisplayValue() override { ++Applied; }
        void Animate(std::optional<Vec3>, float) override {}
        int Applied = 0;
    };
    const auto update = std::make_shared<Update>();
    Manager->OpenLevelSuccessWindow(std::make_shared<Windows::Contexts::LevelSuccessContext>(
        Manager->CurrentLevelInstance()->LevelIdentifier(), Manager->CurrentRun(), false, 0, 0, nullptr,
        Windows::Contexts::LevelSuccessContext::CurrencyUpdates{update}));
    EXPECT_EQ(update->Applied, 1) << "the displays show what was earned";
}

TEST_F(LevelLifeTest, AHostageHitBehindTheFinishHoldsNobodyUp) {
    auto& hostage = *Instantiate(Content::Load<HostageCharacterController>("Characters/Hostage"));
    Play();
    for (const std::size_t section : {0, 1}) Kill(EnemyIn(section));
    EXPECT_TRUE(World->RunUntil([] { return GameState::Current() == &GameState::Won(); }));
    Manager->SignalHostageDown.Dispatch(hostage);
    EXPECT_TRUE(World->RunUntil([] { return GameState::Current() == &GameState::Menu(); }));
    EXPECT_EQ(Manager->CurrentRun()->LevelNumber, 2);
}

TEST_F(LevelLifeTest, WhoIsBeingShotReachesNothing) {
    Play();
    World->RunFrame();
    GameState::SetState(GameState::Failed());
    for (const Level::WaypointChain& chain : Manager->CurrentLevelInstance()->WaypointChains())
        for (const Ref<Level::Waypoint>& waypoint : chain.Waypoints) waypoint->SignalOnWaypointPassed.Dispatch();
    EXPECT_EQ(GameState::Current(), &GameState::Failed());
    EXPECT_EQ(Manager->CurrentLevelInstance()->LastPassedCheckpointIndex(), 0);
}

TEST_F(LevelLifeTest, NobodyWinsAgainstADeadBoss) {
    auto& boss = *Instantiate(Content::Load<BossCharacterController>("Characters/Boss"));
    Play();
    World->RunFor(0.5);
    Manager->SignalBossDied.Dispatch(boss);
    Manager->FailLevel(EnemyIn(0));
    EXPECT_NE(GameState::Current(), &GameState::Failed());
    World->RunFor(0.5);
    Manager->SignalBossFinished.Dispatch(boss);
    EXPECT_EQ(GameState::Current(), &GameState::Won());
    EXPECT_EQ(Ended.size(), 1u);
    World->RunFor(0.1);
    EXPECT_EQ(Manager->CurrentRun()->LevelNumber, 2);
}

TEST_F(LevelLifeTest, ABossWhoDiesTooLateWinsNothing) {
    auto& boss = *Instantiate(Content::Load<BossCharacterController>("Characters/Boss"));
    Play();
    World->RunFor(0.5);
    Manager->FailLevel(EnemyIn(0));
    Manager->SignalBossDied.Dispatch(boss);
    Manager->SignalBossFinished.Dispatch(boss);
    EXPECT_EQ(GameState::Current(), &GameState::Failed());
    EXPECT_TRUE(Ended.empty());
    EXPECT_TRUE(World->RunUntil([] { return GameState::Current() == &GameState::Menu(); }));
    EXPECT_EQ(Ended.size(), 1u);
    EXPECT_EQ(Manager->CurrentRun()->LevelNumber, 1);
}

TEST_F(LevelLifeTest, ButtonsLeadOnByThemselves) {
    const auto click = [](auto& view) {
        view.OnShowView(nullptr);
        view.template Get<Button>()->SignalClicked().Dispatch();
    };
    const auto make = []() -> SceneObject& {
        SceneObject& object = SceneObject::Make("Button", {}, true);
        object.Add<Button>();
        return object;
    };
    const auto* level = Manager->CurrentLevelInstance();
    click(make().Add<UI::ButtonRestartFromCheckpoint>());
    EXPECT_NE(Manager->CurrentLevelInstance(), level);
    EXPECT_EQ(Manager->CurrentRun()->LevelNumber, 1);
    AGame::Service<Worlds::GameProgressManager>()->UnlockNextLevel();
    click(make().Add<UI::ButtonProceedToNextLevel>());
    EXPECT_EQ(Manager->CurrentRun()->LevelNumber, 2);

    SceneObject& skip = make();
    auto& video = skip.Add<Adverts::VideoButton>();
    skip.Add<UI::ButtonSkipLevel>().OnShowView(nullptr);
    video.SignalVideoWatched.Dispatch();
    EXPECT_EQ(Progress().LevelsSkippedCount(), 1);
    EXPECT_EQ(Manager->CurrentRun()->LevelNumber, 3);
}

TEST_F(LevelLifeTest, LevelsOfTheMainFlowCanBeSkipped) {
    const auto skipped = Record<Events::EventLevelSkipped>();
    for (int i = 0; i < 2; ++i) Progress().RecordLevelFail(*Manager->CurrentLevelInstance()->LevelIdentifier());
    Manager->SkipLevel();
    ASSERT_EQ(skipped->size(), 1u);
    EXPECT_EQ(skipped->back().RunData->LevelNumber, 1);
    EXPECT_EQ(skipped->back().CheckpointCount, 2);
    EXPECT_EQ(skipped->back().FailCount, 2);
    EXPECT_EQ(Progress().LevelsSkippedCount(), 1);
    EXPECT_EQ(Manager->CurrentRun()->LevelNumber, 2);
    EXPECT_EQ(Manager->CurrentRun()->RunNumber, 1) << "nobody has played";

    AGame::Service<Worlds::GameProgressManager>()->ActivateGameFlow(Worlds::GameFlowID::Secret);
    Manager->RestartLevelFromCheckpoint();
    Manager->SkipLevel();
    EXPECT_EQ(skipped->size(), 1u);
    EXPECT_EQ(Progress().SecretFlowProgress().CurrentLevelIndex(), 0);
}

TEST_F(LevelLifeTest, ASkippedLevelCountsItsOwnFailsOnly) {
    const auto skipped = Record<Events::EventLevelSkipped>();
    Progress().RecordLevelFail(*Manager->CurrentLevelInstance()->LevelIdentifier());
    for (int i = 0; i < 2; ++i) Manager->SkipLevel();
    ASSERT_EQ(skipped->size(), 2u);
    EXPECT_EQ(skipped->front().FailCount, 1);
    EXPECT_EQ(skipped->back().FailCount, 0);
}

TEST_F(LevelLifeTest, PopUpsHoldTheTapBackAndWindowsThePlayback) {
    auto& sequencer = SceneObject::Make("Sequencer").Add<Orvik::SequenceActions::SequencerInitializer>();
    sequencer.StartRoutine(sequencer.LoadingRoutine());
    AGame::Service<Orvik::SequenceActions::ISequencer>()->Append([] {}, 0.2f, "PopUps");
    World->RunFrame();
    Play();
    EXPECT_EQ(GameState::Current(), &GameState::Menu());
    World->RunFor(0.3);
    Play();
    EXPECT_EQ(GameState::Current(), &GameState::Playing());

    World->RunFor(0.3);
    Manager->PausePlaybackUntilLevelRegainsFocus();
    const float stood = HeroX();
    World->RunFor(0.4);
    EXPECT_EQ(HeroX(), stood);
    World->RunFor(0.3);
    EXPECT_GT(HeroX(), stood);
}

TEST_F(LevelLifeTest, TheNextSceneTakesOver) {
    Play();
    World->RunFor(0.5);
    const Ref<Object> old = std::exchange(Stage, Instantiate(Content::Load<SceneObject>("Flow/Stage")));
    DestroyNow(old);
    World->RunFor(0.1);
    Manager->InitializeLevel();
    EXPECT_EQ(GameState::Current(), &GameState::Menu());
    EXPECT_EQ(Manager->CurrentRun()->RunNumber, 2);
    Play();
    World->RunFor(0.5);
    EXPECT_GT(HeroX(), 0);
    DestroyNow(Ref<Object>(Stage));
    World->RunFor(0.1);
    EXPECT_FALSE(Manager->Hero());
    EXPECT_TRUE(World->ConsumeWarnings().empty());
}
