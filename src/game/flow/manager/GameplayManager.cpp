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
    auto& bus = KelmarGame::EventAggregator();
    bus.Register<Level::Chechpoints::EventCheckpointPassed>({this, &GameplayManager::OnCheckpointPassed});
    bus.Register<Events::EventEnemyKilled>({this, &GameplayManager::OnEnemyKilled});
    if (_SignalPausePlaybackUntilAllWindowsClosed)
        _SignalPausePlaybackUntilAllWindowsClosed->AddListener({this, &GameplayManager::PausePlaybackUntilLevelRegainsFocus});
    SignalBossDied.AddListener({this, &GameplayManager::OnBossDied});
    SignalBossFinished.AddListener({this, &GameplayManager::OnBossFinished});
    SignalHostageDown.AddListener({this, &GameplayManager::OnHostageDown});
    GameState::SignalLevelFailed().AddListener({this, &GameplayManager::FailLevel});
}

void GameplayManager::SetLevelController(LevelController* levelController) {
    const Callback<void()> onScreenTap(this, &GameplayManager::OnScreenTap), onTapToPlay(this, &GameplayManager::OnTapToPlay);
    StopIfRunning();  // the playback moves the hero, who is destroyed with his scene
    if (_levelController) {
        if (auto* taps = _levelController->ScreenTapDetector()) taps->SignalScreenTap.RemoveListener(onScreenTap);
        _levelController->SignalTapToPlay.RemoveListener(onTapToPlay);
    }
    _levelController = levelController;
    if (!levelController) return;
    levelController->SignalTapToPlay.AddListener(onTapToPlay);
    RequireReference(Ref(levelController->ScreenTapDetector()), "_ScreenTapDetector").SignalScreenTap.AddListener(onScreenTap);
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

void GameplayManager::InitializeLevel() {
    if (_currentLevelInstance && _currentLevelInstance->IsValid()) return;
    if (!Hero()) throw InvalidOperationError("[GameplayManager] no level's scene with a hero is open");
    GameState::SetState(GameState::Menu());
    _isBossDead = false;
    _currentLevelInstance = BuildCurrentLevel(_levelController->GetSceneObject().GetScene());

    Level::RuntimeLevelInstance& level = *_currentLevelInstance;
    ActiveGameFlow().LoadLevelCheckpointProgress(level, *Hero());
    SignalNewLevelLoaded.Dispatch(*level.LastPassedCheckpointWaypoint());
    ActiveGameFlow().RecordLevelVisited(level.LevelIdentifier()->GetFlowLevelIndex());
    Hero()->ResetState();

    const Level::WaypointChain& chain = level.CurrentWaypointChain();
    SignalCheckpointProgressChanged.Dispatch({nullptr, &chain, chain.Waypoints.front()});
    InitializeNewRun();
    GameplayScreenController::DoWhenScreenActive({this, [this] { SignalLevelInitialized.Dispatch(); }});
}
std::shared_ptr<Level::RuntimeLevelInstance> GameplayManager::BuildCurrentLevel(Ref<Scene> targetScene) {
    const auto record = ActiveGameFlow().GetLevelInstance();
    const auto identifier = record->Type->GetUpcomingLevelIdentifier();
    if (const auto invalidLevel = std::exchange(_currentLevelInstance, nullptr)) invalidLevel->Destroy();  // its scene was closed
    _currentWorldSkin = ActiveGameFlow().CurrentWorldSkin();
    return Level::LevelBuilder(identifier, record, targetScene).Build();
}

void GameplayManager::TerminateLevel() {
    SignalLevelWillTerminate.Dispatch();
    StopIfRunning();
    HideAlert();  // usually done by the fail window, but that may not have opened
    if (const auto level = std::exchange(_currentLevelInstance, nullptr)) level->Destroy();
}
void GameplayManager::RestartLevelFromCheckpoint() {
    TerminateLevel();
    InitializeLevel();
}
void GameplayManager::SkipLevel() {
    if (!_currentLevelInstance) return;
    const Level::RuntimeLevelInstance& level = *_currentLevelInstance;
    const auto* identifier = dynamic_cast<const Level::Identification::LevelIdentifierDefault*>(level.LevelIdentifier().get());
    if (!identifier) return;

    ::Data::WorldProgressSO& progress = SaveData::WorldProgress();
    int failedLevel = 0, failCount = 0;
    progress.MainFlowProgress().GetLastFailedLevel(failedLevel, failCount);
    if (failedLevel != identifier->LevelIndex()) failCount = 0;
    progress.SetLevelsSkippedCount(progress.LevelsSkippedCount() + 1);
    const Events::EventLevelSkipped skipped{.RunData = _currentRun,
                                            .CheckpointCount = level.CheckpointCount(),
                                            .CheckpointReachedIndex = level.LastPassedCheckpointIndex(),
                                            .FailCount = failCount};

    TerminateLevel();
    ActiveGameFlow().UnlockNextLevel();
    ActiveGameFlow().ProceedToUpcomingLevel();
    InitializeLevel();
    KelmarGame::EventAggregator().Trigger(skipped);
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
    AudioManager::Stop(isBoss ? "game" : "boss");
    if (!AudioManager::IsPlaying(music)) AudioManager::Play(music);
}
Routine GameplayManager::PlayRoutine() {
    const auto playback = std::make_shared<Level::LevelSequencePlayback>(*Hero(), *_currentLevelInstance->LastPassedCheckpointWaypoint());
    _playback = playback;
    while (playback->TryUpdate(Entities::TimeScale::TimeScaleManager::DeltaTime())) {
        _earlyFailDetection->UpdateState(*playback, {this, &GameplayManager::FailLevel});
        co_await NextFrame();
    }
    // The hero stops where he is.
    HeroCharacterController& hero = *Hero();
    constexpr bool isIngame = true;
    hero.ApplyFrame({.WorldPosition = hero.RootTransform()->Position(), .YawRotation = hero.YawRotationTransform()->Rotation()}, isIngame);
    _isRunning = false;
}
void GameplayManager::StopIfRunning() { _runningRoutine.Stop(); }

void GameplayManager::PausePlaybackUntilLevelRegainsFocus() { StartRoutine(PausePlaybackRoutine()); }
Routine GameplayManager::PausePlaybackRoutine() {
    GameState::LevelPlaybackPauseSemaphore().Pause();
    co_await RealSeconds(0.5);
    co_await Until([] {
        const auto* windows = KelmarGame::WindowMgr();
        const auto* screens = KelmarGame::ScreenMgr();
        return (!windows || windows->OpenedWindows().empty()) && (!screens || screens->CurrentScreenID() == ScreenID::Level);
    });
    GameState::LevelPlaybackPauseSemaphore().Unpause();
}

void GameplayManager::OnCheckpointPassed(const Level::Chechpoints::EventCheckpointPassed& evt) {
    if (!_currentLevelInstance) return;
    Level::RuntimeLevelInstance& level = *_currentLevelInstance;
    const Level::WaypointChain* completedChain = &level.CurrentWaypointChain();
    level.OnCheckpointPassed(*evt.CheckpointWaypoint);
    const Level::WaypointChain* newChain = &level.CurrentWaypointChain();
    if (newChain == completedChain) completedChain = nullptr;  // the run began at this checkpoint
    ActiveGameFlow().SaveLevelCheckpointProgress(level, *evt.CheckpointWaypoint);
    SignalCheckpointProgressChanged.Dispatch({completedChain, newChain, evt.CheckpointWaypoint});
}
void GameplayManager::OnEnemyKilled(const Events::EventEnemyKilled&) {
    if (_currentRun) ++_currentRun->NumEnemiesKilled;
}

void GameplayManager::InitializeNewRun() {
    ::Data::WorldProgressSO& progress = SaveData::WorldProgress();
    if (progress.CurrentRunIndex() < progress.RunsStartedCount()) progress.SetCurrentRunIndex(progress.RunsStartedCount());
    const Level::RuntimeLevelInstance& level = *_currentLevelInstance;
    _currentRun = std::make_shared<Run::RunData>(progress.CurrentRunIndex() + 1, level.LevelIdentifier()->GetFlowLevelNumber(),
                                                 level.LevelInstanceSO(), level.CheckpointCount(), level.LastPassedCheckpointIndex());
    _currentRun->RecordActiveItems();
}
void GameplayManager::StartRun() {
    ::Data::WorldProgressSO& progress = SaveData::WorldProgress();
    progress.SetRunsStartedCount(progress.CurrentRunIndex() + 1);
    _currentRun->RecordActiveItems();  // the player may have changed them in the menu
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
