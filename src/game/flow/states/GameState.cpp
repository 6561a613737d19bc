#include "game/flow/states/GameState.h"

#include "engine/audio/AudioManager.h"
#include "engine/core/Resettable.h"
#include "framework/core/GlobalData.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/flow/states/KelmarSoundMixer.h"
#include "game/flow/time/PauseSemaphore.h"

using namespace Engine;

namespace Kelmar::Gameplay {
namespace {

Ref<AudioMixerSnapshot> SnapshotLowPass() {
    const auto* mixer = Orvik::Data::GlobalData::Get<Sound::KelmarSoundMixer>();
    return mixer ? mixer->SnapshotLowPass() : nullptr;
}

class GameStateMenu : public GameState {
public:
    Ref<AudioMixerSnapshot> MixerSnapshot() const override { return SnapshotLowPass(); }
    void OnStateEnter() override {
        GameState::OnStateEnter();
        SetIsGameplayInProgress(false);
    }
    void OnStateExit() override { SetIsGameplayInProgress(true); }

private:
    static void SetIsGameplayInProgress(bool isInProgress) {
        if (auto* manager = Orvik::Core::AGame::Service<GameplayManager>()) manager->SetIsGameplayInProgress(isInProgress);
    }
};

class GameStatePlaying : public GameState {
public:
    void OnLevelEndReached() override {
        Won().HasVendor = false;
        SetState(Won());
    }
    void OnAimingSequenceFailed(EnemyCharacterController& enemyToShootPlayer) override { SignalLevelFailed().Dispatch(enemyToShootPlayer); }
};

class GameStateFailed : public GameState {
public:
    Ref<AudioMixerSnapshot> MixerSnapshot() const override { return SnapshotLowPass(); }
};

struct SharedStates {
    Signal<IGameState&> SignalGameStateChanged;
    Signal<EnemyCharacterController&> SignalLevelFailed;
    GameStateMenu Menu;
    GameStatePlaying Playing;
    GameStateFailed Failed;
    GameStateWon Won;
    TimeScale::PauseSemaphore LevelPlaybackPauseSemaphore;
    GameState* Current = nullptr;
};
SharedStates& Shared() {
    static constinit Resettable<SharedStates> states;
    return *states;
}

}  // namespace

GameState* GameState::Current() { return Shared().Current; }
GameState& GameState::Menu() { return Shared().Menu; }
GameState& GameState::Playing() { return Shared().Playing; }
GameState& GameState::Failed() { return Shared().Failed; }
GameStateWon& GameState::Won() { return Shared().Won; }
Signal<IGameState&>& GameState::SignalGameStateChanged() { return Shared().SignalGameStateChanged; }
Signal<EnemyCharacterController&>& GameState::SignalLevelFailed() { return Shared().SignalLevelFailed; }
TimeScale::PauseSemaphore& GameState::LevelPlaybackPauseSemaphore() { return Shared().LevelPlaybackPauseSemaphore; }

void GameState::SetState(GameState& state) {
    if (Current()) Current()->OnStateExit();
    Shared().Current = &state;
    state.OnStateEnter();
    SignalGameStateChanged().Dispatch(state);
}

Ref<AudioMixerSnapshot> GameState::MixerSnapshot() const {
    const auto* mixer = Orvik::Data::GlobalData::Get<Sound::KelmarSoundMixer>();
    return mixer ? mixer->SnapshotNormal() : nullptr;
}
void GameState::OnStateEnter() {
    constexpr float transitionSeconds = 1;
    AudioManager::TransitionTo(MixerSnapshot(), transitionSeconds);
}

}  // namespace Kelmar::Gameplay
