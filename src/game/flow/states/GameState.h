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

// The game is in one of four states: the level waits for the tap to play, is being played, has been lost, or has been won. Each state is a
// single object, so states can be compared by address:
//
//     if (GameState::Current() != &GameState::Playing()) return;
class GameState : public IGameState {
public:
    static GameState* Current();  // null before the first level
    static GameState& Menu();
    static GameState& Playing();
    static GameState& Failed();
    static GameStateWon& Won();
    static void SetState(GameState& state);  // if `state` is already the current state, exits and enters the state again

    static Engine::Signal<IGameState&>& SignalGameStateChanged();
    static Engine::Signal<EnemyCharacterController&>& SignalLevelFailed();  // passes the enemy who will shoot the hero
    static TimeScale::PauseSemaphore& LevelPlaybackPauseSemaphore();        // pauses the playback of the level

    // LevelSequencePlayback calls OnLevelEndReached() at the end of the path, and OnAimingSequenceFailed() when the hero has missed
    // his last chance to shoot an enemy. GameplayManager::OnLevelEndReached() is a different function, which
    // gives the player the rewards for the level.
    virtual void OnLevelEndReached() {}
    virtual void OnAimingSequenceFailed(EnemyCharacterController& /*enemyToShootPlayer*/) {}
    virtual Engine::Ref<Engine::AudioMixerSnapshot> MixerSnapshot() const;
    void OnStateEnter() override;
    virtual void OnStateExit() {}
};

class GameStateWon : public GameState {
public:
    bool HasVendor = false;  // true if the level ended at a vendor
};

}  // namespace Kelmar::Gameplay
