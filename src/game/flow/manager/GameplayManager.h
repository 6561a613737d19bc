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
    const Level::WaypointChain* CompletedChain = nullptr;  // null at the beginning of a level or run
    const Level::WaypointChain* NewChain = nullptr;        // null at the end of the level
    Engine::Ref<Level::Waypoint> CheckpointWaypoint;
};

// Service that builds and runs one level at a time. The life of a level:
//
//     InitializeLevel()     builds the current level of the active flow and restores the saved checkpoint; does nothing if there is a level
//     tap to play           starts a run; checkpoints save its progress
//     level won             claims the rewards, unlocks the next level and opens the success window; closing that leads to the next level
//     level lost            an enemy shoots the hero, or a hostage was hit; opens the fail window, which restarts or skips the level
//     TerminateLevel()      destroys the level; InitializeLevel() then builds another one
//
// If no window is authored, the next level or the last checkpoint is loaded in the next frame.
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
    void StopIfRunning();                        // stops the playback, but keeps the level
    void PausePlaybackUntilLevelRegainsFocus();  // for at least half a second, and while a window or another screen is open

    void SetLevelController(LevelController* levelController);
    void ReleaseLevelController(const LevelController& levelController);  // does nothing if another one has been set
    HeroCharacterController* Hero() const;                                // Hero() and LevelCamera() are null if no level's scene is open
    Engine::Camera* LevelCamera() const;
    Level::RuntimeLevelInstance* CurrentLevelInstance() const { return _currentLevelInstance.get(); }  // null between two levels
    Level::LevelSequencePlayback* Playback() const { return _playback.get(); }                         // of the latest run
    const std::shared_ptr<Run::RunData>& CurrentRun() const { return _currentRun; }
    Definitions::World::Skin::GameWorldSkin* CurrentWorldSkin() const { return _currentWorldSkin.Get(); }
    bool IsRunning() const { return _isRunning; }
    static bool AcceptsTapToPlay();     // false while an action is playing on the track "PopUps"
    bool IsGameplayInProgress() const;  // false while the level waits for the tap to play
    void SetIsGameplayInProgress(bool isInProgress);
    Orvik::DataStructures::Variables::BoolVariable* IsGameplayInProgressVariable() const { return _IsGameplayInProgress.Get(); }
    void GetCheckpointProgress(int& lastPassedCheckpointIndex, int& numCheckpointsInLevel) const;

    std::shared_ptr<LevelSuccessContext> OnLevelEndReached();
    void OpenLevelSuccessWindow(std::shared_ptr<LevelSuccessContext> context);
    static void FailLevel();
    void FailLevel(EnemyCharacterController& enemyToShootPlayer);  // does nothing unless the level is being played

    Engine::Signal<const LevelSuccessContext&> SignalLevelEndReached;
    Engine::Signal<Level::Waypoint&> SignalNewLevelLoaded;  // passes the waypoint at which the hero stands
    Engine::Signal<const CheckpointPassedContext&> SignalCheckpointProgressChanged;
    Engine::Signal<> SignalScreenTap;
    Engine::Signal<BossCharacterController&> SignalBossSpawned, SignalBossDied, SignalBossFinished;  // dispatched by the boss
    Engine::Signal<HostageCharacterController&> SignalHostageDown;                                   // dispatched by the hostage
    Engine::Signal<const Items::Weapons::Runtime::ProjectileHitInfo&> SignalProjectileHit;           // dispatched by the projectile
    Utils::PrioritySignal SignalLevelInitialized;  // dispatched when the gameplay screen is active
    Engine::Signal<> SignalLevelWillTerminate;

protected:
    void OnWake() override;

private:
    std::shared_ptr<Level::RuntimeLevelInstance> BuildCurrentLevel(Engine::Ref<Engine::Scene> targetScene);
    static Worlds::AGameFlow& ActiveGameFlow();
    void OnTapToPlay();
    void OnScreenTap() { SignalScreenTap.Dispatch(); }
    Engine::Routine PlayRoutine();
    Engine::Routine PausePlaybackRoutine();
    void PlayMusic() const;
    void OnCheckpointPassed(const Level::Chechpoints::EventCheckpointPassed& evt);
    void OnEnemyKilled(const Events::EventEnemyKilled& evt);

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
    void OnLevelSuccessWindowClosing(Orvik::View::Window::WindowDetail& window, const Orvik::View::Window::WindowReturnData& returned);
    void ProceedToUpcomingLevel();
    void CallNextFrame(void (GameplayManager::*nextStep)());
    void OnBossDied(BossCharacterController& boss);
    void OnBossFinished(BossCharacterController& boss);
    void OnHostageDown(HostageCharacterController& hostage);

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
    bool _isRunning = false;  // only reset when a playback has finished, not when it is stopped
};

}  // namespace Kelmar::Gameplay
