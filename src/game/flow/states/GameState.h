#pragma once
#include "engine/core/Signal.h"

namespace Engine {
class AudioMixerSnapshot;
}
namespace Kelmar {
class EnemyCharacterController;
}
namespace Kelmar::TimeScale {
class PauseSemaphore;
}

namespace Kelmar::Gameplay {
class GameStateWon;

class IGameState {
public:
    virtual ~IGameState() = default;
    virtual void OnStateEnter() = 0;
};

// The game is in one of four states: a level waits for the tap to play, is played, lost or won. They are one object each:
//
//     if (GameState::Current() != &GameState::Playing()) return;
class GameState : public IGameState {
public:
    static GameState* Current();  // none before the first level
    static GameState& Menu();
    static GameState& Playing();
    static GameState& Failed();
    static GameStateWon& Won();
    static void SetState(GameState& state);  // leaves, enters and tells everybody, also when it is the present one

    static Engine::Signal<IGameState&>& SignalGameStateChanged();
    static Engine::Signal<EnemyCharacterController&>& SignalLevelFailed();  // who is to shoot the hero
    static TimeScale::PauseSemaphore& LevelPlaybackPauseSemaphore();        // held: the level stands still

    // From the level's playback: its way has ended, or an enemy was left standing.
    virtual void OnLevelEndReached() {}
    virtual void OnAimingSequenceFailed(EnemyCharacterController& /*enemyToShootPlayer*/) {}
    virtual Engine::Ref<Engine::AudioMixerSnapshot> MixerSnapshot() const;
    void OnStateEnter() override;
    virtual void OnStateExit() {}
};

class GameStateWon : public GameState {
public:
    bool HasVendor = false;  // the level ended at one
};

}  // namespace Kelmar::Gameplay
