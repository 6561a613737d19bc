#pragma once
#include <memory>

#include "engine/core/Signal.h"
#include "framework/core/ServiceBases.h"
#include "game/flow/controller/CheckpointController.h"
#include "game/flow/events/GameplayEvents.h"
#include "game/flow/manager/LevelContexts.h"
#include "game/flow/runs/RunData.h"
#include "game/utils/PrioritySignal.h"

namespace Engine {
class Camera;
}
namespace Orvik::DataStructures::Variables {
class BoolVariable;
}
namespace Orvik::View::Window {
class WindowDefinition;
class WindowDetail;
struct WindowReturnData;
}  // namespace Orvik::View::Window
namespace Kelmar {
class BossCharacterController;
class HostageCharacterController;
}  // namespace Kelmar
namespace Kelmar::Aiming {
class EarlyFailDetection;
}
namespace Kelmar::Characters::Hero {
class HeroCharacterController;
}
namespace Kelmar::Definitions::World::Skin {
class GameWorldSkin;
}
namespace Kelmar::Items::Weapons::Runtime {
class ProjectileHitInfo;
}
namespace Kelmar::Level {
class LevelSequencePlayback;
class RuntimeLevelInstance;
class Waypoint;
class WaypointAnimatorPreset;
class WaypointChain;
}  // namespace Kelmar::Level
namespace Kelmar::Utils {
class SignalHolder;
}
namespace Kelmar::UI {
class AlertMessagePreset;
}
namespace Kelmar::Worlds {
class AGameFlow;
}

namespace Kelmar::Gameplay {
class LevelController;

struct CheckpointPassedContext {
    const Level::WaypointChain* CompletedChain = nullptr;  // null at the checkpoint where the run begins
    const Level::WaypointChain* NewChain = nullptr;        // null at the end of the level
    Engine::Ref<Level::Waypoint> CheckpointWaypoint;
};

// Service that builds and runs one level at a time. The life of a level:
//
//     InitializeLevel()     builds the current level of the active flow and restores the saved checkpoint; does nothing if there is a level
//     tap to play           starts a run; each checkpoint saves the progress
//     level won             claims the rewards, unlocks the next level and opens the success window, which leads to the next level
//     level lost            an enemy shoots the hero, or a hostage was killed; opens the fail window, which restarts or skips the level
//     TerminateLevel()      destroys the level; InitializeLevel() can then build another one
//
// Without a success or fail window, the next level or the last checkpoint is loaded in the next frame.
class GameplayManager : public Orvik::Core::AServiceManager<GameplayManager> {
public:
    using HeroCharacterController = Characters::Hero::HeroCharacterController;
    using LevelSuccessContext = Windows::Contexts::LevelSuccessContext;
    using LevelFailContext = Windows::Contexts::LevelFailContext;

    static void Describe(Engine::TypeBuilder<GameplayManager>& type);
    GameplayManager();
    ~GameplayManager() override;

    void InitializeLevel();
    void TerminateLevel();
    void RestartLevelFromCheckpoint();
    void SkipLevel();  // does nothing outside the main flow
    void StartGameplay();
    void StopIfRunning();  // stops the playback, but keeps the level
    // Pauses the playback until the player has closed all windows and returned to the level screen. Lasts at least half a second.
    void PausePlaybackUntilLevelRegainsFocus();

    void SetLevelController(LevelController* levelController);
    void ReleaseLevelController(const LevelController& levelController);  // does nothing if another controller has been set
    HeroCharacterController* Hero() const;  // Hero() and LevelCamera() are null unless the level's scene is open
    Engine::Camera* LevelCamera() const;
    Level::RuntimeLevelInstance* CurrentLevelInstance() const { return _currentLevelInstance.get(); }  // null while no level exists
    Level::LevelSequencePlayback* Playback() const { return _playback.get(); }  // the latest playback, also after its end
    const std::shared_ptr<Run::RunData>& CurrentRun() const { return _currentRun; }
    Definitions::World::Skin::GameWorldSkin* CurrentWorldSkin() const { return _currentWorldSkin.Get(); }
    bool IsRunning() const { return _isRunning; }
    static bool AcceptsTapToPlay();     // false while the sequencer plays pop-ups or opening animations (track "PopUps")
    bool IsGameplayInProgress() const;  // false while the level waits for the tap to play
    void SetIsGameplayInProgress(bool isInProgress);
    Orvik::DataStructures::Variables::BoolVariable* IsGameplayInProgressVariable() const { return _IsGameplayInProgress.Get(); }
    void GetCheckpointProgress(int& lastPassedCheckpointIndex, int& numCheckpointsInLevel) const;

    // Claims the rewards, unlocks the next level and ends the run. Returns the context for OpenLevelSuccessWindow().
    std::shared_ptr<LevelSuccessContext> OnLevelEndReached();
    void OpenLevelSuccessWindow(std::shared_ptr<LevelSuccessContext> context);
    static void FailLevel();                                       // changes the game state and sends EventLevelFailed
    void FailLevel(EnemyCharacterController& enemyToShootPlayer);  // does nothing if the level is not being played or its boss is dead

    Engine::Signal<const LevelSuccessContext&> SignalLevelEndReached;
    Engine::Signal<Level::Waypoint&> SignalNewLevelLoaded;  // passes the waypoint where the hero starts
    Engine::Signal<const CheckpointPassedContext&> SignalCheckpointProgressChanged;
    Engine::Signal<> SignalScreenTap;
    Engine::Signal<BossCharacterController&> SignalBossSpawned, SignalBossDied, SignalBossFinished;  // dispatched by the boss
    Engine::Signal<HostageCharacterController&> SignalHostageDown;                                   // dispatched by the hostage
    Engine::Signal<const Items::Weapons::Runtime::ProjectileHitInfo&> SignalProjectileHit;           // dispatched by the projectile
    Utils::PrioritySignal SignalLevelInitialized;  // dispatched for each new level; for the first one, after the gameplay screen has opened
    Engine::Signal<> SignalLevelWillTerminate;

protected:
    void OnWake() override;

private:
    std::shared_ptr<Level::RuntimeLevelInstance> BuildCurrentLevel(Engine::Ref<Engine::Scene> targetScene);
    void RestoreLevelProgress(Level::RuntimeLevelInstance& level);
    void DestroyCurrentLevel();
    Events::EventLevelSkipped CreateSkipEvent() const;
    void ListenToTaps(LevelController& levelController);
    void StopListeningToTaps(LevelController& levelController);
    static Worlds::AGameFlow& ActiveGameFlow();
    void OnTapToPlay();
    void OnScreenTap() { SignalScreenTap.Dispatch(); }
    Engine::Routine PlayRoutine();
    void StopHero() const;
    Engine::Routine PausePlaybackRoutine();
    void PlayMusic() const;
    void OnCheckpointPassed(const Level::Chechpoints::EventCheckpointPassed& event);
    void OnEnemyKilled(const Events::EventEnemyKilled& event);

    void PassAllCheckpoints(Level::RuntimeLevelInstance& level);
    void ReportSuccess(const LevelSuccessContext& context);

    void InitializeNewRun();
    void StartRun();
    void FinishRun(Run::RunOutcome outcome, int reachedCheckpointIndex, LevelSuccessContext::CurrencyUpdates updatedCurrencies,
                   int deathSectionIndex);

    std::shared_ptr<LevelFailContext> GetFailContext() const;
    bool CanFail() const;
    bool BelongsToCurrentRun(const LevelFailContext& context) const { return _currentLevelInstance && context.RunData == _currentRun; }
    Engine::Routine FailRoutine(Engine::Ref<EnemyCharacterController> enemyToShootPlayer);
    static void HideAlert();
    void OpenLevelFailWindow(const std::shared_ptr<LevelFailContext>& context);
    void OnLevelSuccessWindowClosing(Orvik::View::Window::WindowDetail& window, const Orvik::View::Window::WindowReturnData& returnData);
    void OnOutfitOfferCompleted(bool isOutfitOffered);
    void ProceedToUpcomingLevel();
    void CallNextFrame(void (GameplayManager::*function)());
    void OnBossDied(BossCharacterController& boss);
    void OnBossFinished(BossCharacterController& boss);
    void OnHostageDown(HostageCharacterController& hostage);
    void FailLevelAfterHostageDown();

    Engine::Ref<Orvik::DataStructures::Variables::BoolVariable> _IsGameplayInProgress;
    Engine::Ref<Orvik::View::Window::WindowDefinition> _LevelSuccessWindowDefinition, _LevelFailWindowDefinition;
    Engine::Ref<Level::WaypointAnimatorPreset> _TriumphAnimPreset, _HostageDownAnimPreset;
    Engine::Ref<UI::AlertMessagePreset> _HostageDownMessage;
    Engine::Ref<Utils::SignalHolder> _SignalPausePlaybackUntilAllWindowsClosed;

    std::unique_ptr<Aiming::EarlyFailDetection> _earlyFailDetection;
    Engine::Ref<LevelController> _levelController;
    std::shared_ptr<Level::RuntimeLevelInstance> _currentLevelInstance;
    std::shared_ptr<Level::LevelSequencePlayback> _playback;
    std::shared_ptr<Run::RunData> _currentRun;
    Engine::Ref<Definitions::World::Skin::GameWorldSkin> _currentWorldSkin;
    Engine::RoutineHandle _runningRoutine;
    bool _isBossDead = false;
    bool _isRunning = false;  // true from StartGameplay() until PlayRoutine() reaches its end; stays true after StopIfRunning()
};

}  // namespace Kelmar::Gameplay
