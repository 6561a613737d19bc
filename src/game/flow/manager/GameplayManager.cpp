#include "game/flow/manager/GameplayManager.h"

#include "engine/audio/AudioManager.h"
#include "engine/core/Error.h"
#include "engine/core/RequireReference.h"
#include "engine/scene/Transform.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/data/Variables.h"
#include "framework/saving/game/SaveData.h"
#include "framework/saving/game/WorldProgressSO.h"
#include "framework/sequencing/sequencer/Sequencer.h"
#include "framework/view/screen/ScreenManager.h"
#include "framework/view/window/WindowManager.h"
#include "game/flow/GameWorldSkin.h"
#include "game/flow/LevelIdentifiers.h"
#include "game/flow/controller/LevelController.h"
#include "game/flow/flows/GameProgressManager.h"
#include "game/flow/levels/LevelBuilder.h"
#include "game/flow/levels/RuntimeLevelInstance.h"
#include "game/flow/states/GameState.h"
#include "game/flow/time/PauseSemaphore.h"
#include "game/flow/time/TimeScaleManager.h"
#include "game/meta/GameplayScreenController.h"
#include "game/meta/kit/messages/Messages.h"
#include "game/playback/characters/BossCharacterController.h"
#include "game/playback/characters/HostageCharacterController.h"
#include "game/playback/failure/EarlyFailDetection.h"
#include "game/playback/hero/HeroCharacterController.h"
#include "game/playback/waypoints/LevelSequencePlayback.h"
#include "game/playback/waypoints/WaypointAnimatorPreset.h"
#include "game/playback/waypoints/WaypointChain.h"
#include "game/utils/SignalHolder.h"

using namespace Engine;
using namespace Kelmar::Definitions::World;
using Kelmar::Data::SaveData;
using Kelmar::Level::Chechpoints::EventCheckpointPassed;
using Orvik::Core::AGame;

namespace Kelmar::Gameplay {

void GameplayManager::Describe(TypeBuilder<GameplayManager>& type) {
    type.Base<AServiceManager<GameplayManager>>()
        .Field<&GameplayManager::_IsGameplayInProgress>("_IsGameplayInProgress")
        .Field<&GameplayManager::_LevelSuccessWindowDefinition>("_LevelSuccessWindowDefinition")
        .Field<&GameplayManager::_LevelFailWindowDefinition>("_LevelFailWindowDefinition")
        .Field<&GameplayManager::_TriumphAnimPreset>("_TriumphAnimPreset")
        .Field<&GameplayManager::_HostageDownAnimPreset>("_HostageDownAnimPreset")
        .Field<&GameplayManager::_HostageDownMessage>("_HostageDownMessage")
        .Field<&GameplayManager::_SignalPausePlaybackUntilAllWindowsClosed>("_SignalPausePlaybackUntilAllWindowsClosed");
}
GameplayManager::GameplayManager() : _earlyFailDetection(std::make_unique<Aiming::EarlyFailDetection>()) {}
GameplayManager::~GameplayManager() = default;

void GameplayManager::OnWake() {
    AServiceManager::OnWake();
    auto& eventBus = KelmarGame::EventAggregator();
    eventBus.Register<EventCheckpointPassed>({this, &GameplayManager::OnCheckpointPassed});
    eventBus.Register<Events::EventEnemyKilled>({this, &GameplayManager::OnEnemyKilled});
    if (_SignalPausePlaybackUntilAllWindowsClosed)
        _SignalPausePlaybackUntilAllWindowsClosed->AddListener({this, &GameplayManager::PausePlaybackUntilLevelRegainsFocus});
    SignalBossDied.AddListener({this, &GameplayManager::OnBossDied});
    SignalBossFinished.AddListener({this, &GameplayManager::OnBossFinished});
    SignalHostageDown.AddListener({this, &GameplayManager::OnHostageDown});
    GameState::SignalLevelFailed().AddListener({this, &GameplayManager::FailLevel});
}

void GameplayManager::SetLevelController(LevelController* levelController) {
    StopIfRunning();  // otherwise, the playback would continue to move the hero of the old scene

    if (_levelController) StopListeningToTaps(*_levelController);
    _levelController = levelController;
    if (_levelController) ListenToTaps(*_levelController);
}
void GameplayManager::ListenToTaps(LevelController& levelController) {
    levelController.SignalTapToPlay.AddListener({this, &GameplayManager::OnTapToPlay});
    auto& tapDetector = RequireReference(Ref(levelController.ScreenTapDetector()), "_ScreenTapDetector");  // throws an error if it is null
    tapDetector.SignalScreenTap.AddListener({this, &GameplayManager::OnScreenTap});
}
void GameplayManager::StopListeningToTaps(LevelController& levelController) {
    if (auto* tapDetector = levelController.ScreenTapDetector())
        tapDetector->SignalScreenTap.RemoveListener({this, &GameplayManager::OnScreenTap});
    levelController.SignalTapToPlay.RemoveListener({this, &GameplayManager::OnTapToPlay});
}
void GameplayManager::ReleaseLevelController(const LevelController& levelController) {
    if (_levelController.Get() == &levelController) SetLevelController(nullptr);
}
Characters::Hero::HeroCharacterController* GameplayManager::Hero() const { return _levelController ? _levelController->Hero() : nullptr; }
Camera* GameplayManager::LevelCamera() const { return _levelController ? _levelController->LevelCamera() : nullptr; }
bool GameplayManager::IsGameplayInProgress() const { return _IsGameplayInProgress && _IsGameplayInProgress->Value(); }
void GameplayManager::SetIsGameplayInProgress(bool isInProgress) {
    if (_IsGameplayInProgress) _IsGameplayInProgress->SetValue(isInProgress);
}
void GameplayManager::GetCheckpointProgress(int& lastPassedCheckpointIndex, int& numCheckpointsInLevel) const {
    lastPassedCheckpointIndex = numCheckpointsInLevel = 0;
    if (_currentLevelInstance) _currentLevelInstance->GetCheckpointProgress(lastPassedCheckpointIndex, numCheckpointsInLevel);
}
Worlds::AGameFlow& GameplayManager::ActiveGameFlow() { return *AGame::RequiredService<Worlds::GameProgressManager>().ActiveGameFlow(); }

void GameplayManager::RestoreLevelProgress(Level::RuntimeLevelInstance& level) {
    // Restore the saved progress, and place the hero at his last checkpoint.
    ActiveGameFlow().LoadLevelCheckpointProgress(level, *Hero());
    Level::Waypoint& heroWaypoint = *level.LastPassedCheckpointWaypoint();
    SignalNewLevelLoaded.Dispatch(heroWaypoint);
    ActiveGameFlow().RecordLevelVisited(level.LevelIdentifier()->GetFlowLevelIndex());
    Hero()->ResetState();

    // Report the checkpoint where the run begins.
    const Level::WaypointChain& chain = level.CurrentWaypointChain();
    SignalCheckpointProgressChanged.Dispatch(
        {.CompletedChain = nullptr, .NewChain = &chain, .CheckpointWaypoint = chain.Waypoints.front()});
}
void GameplayManager::InitializeLevel() {
    if (_currentLevelInstance && _currentLevelInstance->IsValid()) return;
    if (!Hero()) throw InvalidOperationError("[GameplayManager] the level's scene is not open or has no hero");

    GameState::SetState(GameState::Menu());
    _isBossDead = false;
    const Ref<Scene> levelScene = _levelController->GetSceneObject().GetScene();
    _currentLevelInstance = BuildCurrentLevel(levelScene);
    RestoreLevelProgress(*_currentLevelInstance);
    InitializeNewRun();
    GameplayScreenController::DoWhenScreenActive({this, [this] { SignalLevelInitialized.Dispatch(); }});
}
std::shared_ptr<Level::RuntimeLevelInstance> GameplayManager::BuildCurrentLevel(Ref<Scene> targetScene) {
    const auto record = ActiveGameFlow().GetLevelInstance();
    const auto identifier = record->Type->GetUpcomingLevelIdentifier();
    DestroyCurrentLevel();  // the previous RuntimeLevelInstance still exists if its scene was closed without TerminateLevel()
    _currentWorldSkin = ActiveGameFlow().CurrentWorldSkin();
    return Level::LevelBuilder(identifier, record, targetScene).Build();
}

void GameplayManager::TerminateLevel() {
    SignalLevelWillTerminate.Dispatch();
    StopIfRunning();
    HideAlert();  // normally called when the fail window closes, but the level may end without this window
    DestroyCurrentLevel();
}
void GameplayManager::DestroyCurrentLevel() {
    const auto level = std::exchange(_currentLevelInstance, nullptr);
    if (level) level->Destroy();
}
void GameplayManager::RestartLevelFromCheckpoint() {
    TerminateLevel();
    InitializeLevel();
}
// Returns how often the hero has died in this level of the main flow. Returns 0 if he has died in another level since.
static int GetFailCount(int levelIndex) {
    int lastFailedLevelIndex = 0, lastFailCount = 0;
    SaveData::WorldProgress().MainFlowProgress().GetLastFailedLevel(lastFailedLevelIndex, lastFailCount);
    return lastFailedLevelIndex == levelIndex ? lastFailCount : 0;
}
Events::EventLevelSkipped GameplayManager::CreateSkipEvent() const {
    const Level::RuntimeLevelInstance& level = *_currentLevelInstance;
    return {.RunData = _currentRun,
            .CheckpointCount = level.CheckpointCount(),
            .CheckpointReachedIndex = level.LastPassedCheckpointIndex(),
            .FailCount = GetFailCount(level.LevelIdentifier()->GetFlowLevelIndex())};
}
void GameplayManager::SkipLevel() {
    if (!_currentLevelInstance) return;
    const auto* identifier = _currentLevelInstance->LevelIdentifier().get();
    const bool isInMainFlow = dynamic_cast<const Level::Identification::LevelIdentifierDefault*>(identifier) != nullptr;
    if (!isInMainFlow) return;

    const Events::EventLevelSkipped event = CreateSkipEvent();  // created now, because TerminateLevel() destroys the level
    ::Data::WorldProgressSO& progress = SaveData::WorldProgress();
    progress.SetLevelsSkippedCount(progress.LevelsSkippedCount() + 1);

    // Go to the next level.
    TerminateLevel();
    ActiveGameFlow().UnlockNextLevel();
    ActiveGameFlow().ProceedToUpcomingLevel();
    InitializeLevel();
    KelmarGame::EventAggregator().Trigger(event);
}

bool GameplayManager::AcceptsTapToPlay() {
    auto* sequencer = AGame::Service<Orvik::SequenceActions::ISequencer>();
    const auto* popUps = sequencer ? sequencer->GetTrackSequence("PopUps") : nullptr;
    return !popUps || !popUps->IsPlaying();
}
void GameplayManager::OnTapToPlay() {
    if (AcceptsTapToPlay()) StartGameplay();
}
void GameplayManager::StartGameplay() {
    if (!_currentLevelInstance) return;
    StopIfRunning();
    GameState::SetState(GameState::Playing());
    _isRunning = true;
    _runningRoutine = StartRoutine(PlayRoutine());
    _currentLevelInstance->LevelInstanceSO()->Type->OnLevelStarted();
    StartRun();
    PlayMusic();
}
void GameplayManager::PlayMusic() const {
    const bool isBoss = _currentLevelInstance->LevelInstanceSO()->Type->IsBossFight();
    const char* music = isBoss ? "boss" : "game";
    const char* otherMusic = isBoss ? "game" : "boss";
    AudioManager::Stop(otherMusic);
    if (!AudioManager::IsPlaying(music)) AudioManager::Play(music);
}
Routine GameplayManager::PlayRoutine() {
    const auto playback = std::make_shared<Level::LevelSequencePlayback>(*Hero(), *_currentLevelInstance->LastPassedCheckpointWaypoint());
    _playback = playback;

    // Move the hero along the path until he reaches its end.
    while (playback->TryUpdate(Entities::TimeScale::TimeScaleManager::DeltaTime())) {
        _earlyFailDetection->UpdateState(*playback, {this, &GameplayManager::FailLevel});
        co_await NextFrame();
    }

    StopHero();
    _isRunning = false;
}
void GameplayManager::StopHero() const {
    // Apply a last frame in which the hero does not move, so that his running animation stops.
    HeroCharacterController& hero = *Hero();
    const Level::EvaluatedFrame standingFrame{.WorldPosition = hero.RootTransform()->Position(),
                                              .YawRotation = hero.YawRotationTransform()->Rotation()};
    hero.ApplyFrame(standingFrame, /*isIngame=*/true);
}
void GameplayManager::StopIfRunning() { _runningRoutine.Stop(); }

void GameplayManager::PausePlaybackUntilLevelRegainsFocus() { StartRoutine(PausePlaybackRoutine()); }
Routine GameplayManager::PausePlaybackRoutine() {
    constexpr double MinPauseSeconds = 0.5;
    const auto hasLevelFocus = [] {
        const auto* windows = KelmarGame::WindowMgr();
        const auto* screens = KelmarGame::ScreenMgr();
        const bool isWindowOpen = windows && !windows->OpenedWindows().empty();
        const bool isOtherScreenOpen = screens && screens->CurrentScreenID() != ScreenID::Level;
        return !isWindowOpen && !isOtherScreenOpen;
    };

    // Pause at least for the minimum time, and until the player sees the level again.
    GameState::LevelPlaybackPauseSemaphore().Pause();
    co_await RealSeconds(MinPauseSeconds);
    co_await Until(hasLevelFocus);
    GameState::LevelPlaybackPauseSemaphore().Unpause();
}

void GameplayManager::OnCheckpointPassed(const EventCheckpointPassed& event) {
    if (!_currentLevelInstance) return;

    // Each checkpoint begins a new chain of waypoints.
    Level::RuntimeLevelInstance& level = *_currentLevelInstance;
    const Level::WaypointChain* completedChain = level.OnCheckpointPassed(*event.CheckpointWaypoint);
    const Level::WaypointChain& newChain = level.CurrentWaypointChain();

    ActiveGameFlow().SaveLevelCheckpointProgress(level, *event.CheckpointWaypoint);
    SignalCheckpointProgressChanged.Dispatch(
        {.CompletedChain = completedChain, .NewChain = &newChain, .CheckpointWaypoint = event.CheckpointWaypoint});
}
void GameplayManager::OnEnemyKilled(const Events::EventEnemyKilled&) {
    if (_currentRun) ++_currentRun->NumEnemiesKilled;
}

// Changes to the next run index if the previous run was started. Otherwise, the new run uses the same index again.
static void UpdateRunIndex(::Data::WorldProgressSO& progress) {
    const bool wasPreviousRunStarted = progress.CurrentRunIndex() < progress.RunsStartedCount();
    if (wasPreviousRunStarted) progress.SetCurrentRunIndex(progress.RunsStartedCount());
}
void GameplayManager::InitializeNewRun() {
    ::Data::WorldProgressSO& progress = SaveData::WorldProgress();
    UpdateRunIndex(progress);

    const Level::RuntimeLevelInstance& level = *_currentLevelInstance;
    const int runNumber = progress.CurrentRunIndex() + 1;
    _currentRun = std::make_shared<Run::RunData>(runNumber, level.LevelIdentifier()->GetFlowLevelNumber(), level.LevelInstanceSO(),
                                                 level.CheckpointCount(), level.LastPassedCheckpointIndex());
    _currentRun->RecordActiveItems();
}
void GameplayManager::StartRun() {
    ::Data::WorldProgressSO& progress = SaveData::WorldProgress();
    progress.SetRunsStartedCount(progress.CurrentRunIndex() + 1);
    _currentRun->RecordActiveItems();  // the player may have changed his outfit or weapon since the level was built
    _currentRun->RecordStartTime();
    KelmarGame::EventAggregator().Trigger(Run::EventRunStarted{.RunData = _currentRun});
}
void GameplayManager::FinishRun(Run::RunOutcome outcome, int reachedCheckpointIndex, LevelSuccessContext::CurrencyUpdates updatedCurrencies,
                                int deathSectionIndex) {
    KelmarGame::EventAggregator().Trigger(Run::EventRunEnded{.RunData = _currentRun,
                                                             .RunOutcome = outcome,
                                                             .CheckpointReachedIndex = reachedCheckpointIndex,
                                                             .DeathSectionIndex = deathSectionIndex,
                                                             .UpdatedCurrencies = std::move(updatedCurrencies)});
}

}  // namespace Kelmar::Gameplay
