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
    const Level::WaypointChain* CompletedChain = nullptr;  // none: the level or the run begins
    const Level::WaypointChain* NewChain = nullptr;        // none: it ends
    Engine::Ref<Level::Waypoint> CheckpointWaypoint;
};

// Runs the life of one level at a time. A service.
//
//     InitializeLevel()     builds the level that the active flow names, at its saved checkpoint; does nothing while one stands
//     the tap to play       the run begins; checkpoints save it
//     won                   rewards are claimed, the next level is unlocked, the success window opens; its closing leads on
//     lost                  somebody shoots the hero or a hostage was hit; the fail window opens and restarts or skips the level
//     TerminateLevel()      every way to another level is this one, then InitializeLevel()
//
// Without an authored window the way leads on in the next frame: to the next level, or back to the checkpoint.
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
    void SkipLevel();  // of the main flow only
    void StartGameplay();
    void StopIfRunning();                        // the playback, not the level
    void PausePlaybackUntilLevelRegainsFocus();  // for half a second at least, and while windows are open

    void SetLevelController(LevelController* levelController);
    void ReleaseLevelController(const LevelController& levelController);  // unless another one has taken over
    HeroCharacterController* Hero() const;                                // these two: none without a level's scene
    Engine::Camera* LevelCamera() const;
    Level::RuntimeLevelInstance* CurrentLevelInstance() const { return _currentLevelInstance.get(); }  // none between two levels
    Level::LevelSequencePlayback* Playback() const { return _playback.get(); }                         // of the latest run
    const std::shared_ptr<Run::RunData>& CurrentRun() const { return _currentRun; }
    Definitions::World::Skin::GameWorldSkin* CurrentWorldSkin() const { return _currentWorldSkin.Get(); }
    bool IsRunning() const { return _isRunning; }
    static bool TakesTapToPlay();       // not while somebody arrives or something is announced
    bool IsGameplayInProgress() const;  // false while a level waits for its tap
    void SetIsGameplayInProgress(bool isInProgress);
    Orvik::DataStructures::Variables::BoolVariable* IsGameplayInProgressVariable() const { return _IsGameplayInProgress.Get(); }
    void GetCheckpointProgress(int& lastPassedCheckpointIndex, int& numCheckpointsInLevel) const;

    std::shared_ptr<LevelSuccessContext> OnLevelEndReached();
    void OpenLevelSuccessWindow(std::shared_ptr<LevelSuccessContext> context);
    static void FailLevel();
    void FailLevel(EnemyCharacterController& enemyToShootPlayer);  // in play only

    Engine::Signal<const LevelSuccessContext&> SignalLevelEndReached;
    Engine::Signal<Level::Waypoint&> SignalNewLevelLoaded;  // where the hero stands
    Engine::Signal<const CheckpointPassedContext&> SignalCheckpointProgressChanged;
    Engine::Signal<> SignalScreenTap;
    Engine::Signal<BossCharacterController&> SignalBossSpawned, SignalBossDied, SignalBossFinished;  // the boss tells
    Engine::Signal<HostageCharacterController&> SignalHostageDown;                                   // the hostage tells
    Engine::Signal<const Items::Weapons::Runtime::ProjectileHitInfo&> SignalProjectileHit;           // the projectile tells
    Utils::PrioritySignal SignalLevelInitialized;  // once the gameplay screen has been active
    Engine::Signal<> SignalLevelWillTerminate;

protected:
    void OnWake() override;

private:
    std::shared_ptr<Level::RuntimeLevelInstance> BuildCurrentLevel(Engine::Ref<Engine::Scene> targetScene);
    Definitions::World::Skin::GameWorldSkin* GetCurrentWorldSkin() const;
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
    bool IsCurrent(const LevelFailContext& context) const { return _currentLevelInstance && context.RunData == _currentRun; }
    Engine::Routine FailRoutine(Engine::Ref<EnemyCharacterController> enemyToShootPlayer);
    static void HideAlert();
    void OpenLevelFailWindow(const std::shared_ptr<LevelFailContext>& context);
    void OnLevelSuccessWindowClosing(Orvik::View::Window::WindowDetail& window, const Orvik::View::Window::WindowReturnData& returned);
    void ProceedToUpcomingLevel();
    void LeadOn(void (GameplayManager::*way)());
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
    bool _isRunning = false;  // also once the level is gone, until a run comes to its end
};

}  // namespace Kelmar::Gameplay
