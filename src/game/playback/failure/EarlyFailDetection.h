#pragma once
#include <vector>

#include "engine/core/Callback.h"

namespace Kelmar {
class EnemyCharacterController;
}
namespace Kelmar::Level {
class LevelSequencePlayback;
}

namespace Kelmar::Aiming {

// Detects that the hero has missed an enemy. An enemy's PointOfFailure is the last moment at which a shot can kill him. If the enemy is
// still not marked for death a short time after this moment, the hero has missed him.
class EarlyFailDetection {
public:
    static constexpr double FAIL_DELAY_SCALED_SEC = 0.08;

    // Call this function every frame. If the hero has missed an enemy, failCallback is called with this enemy after a short delay, unless
    // the enemy has been marked for death by then.
    void UpdateState(const Level::LevelSequencePlayback& playback, const Engine::Callback<void(EnemyCharacterController&)>& failCallback);

private:
    struct PendingDelayedFail {
        double FailTimestamp;  // in scaled time
        Engine::Ref<EnemyCharacterController> Enemy;
    };
    EnemyCharacterController* ProcessPendingDelayedFails();
    void AddPendingFail(const Level::LevelSequencePlayback& playback);  // adds an unmarked enemy whose PointOfFailure has passed

    std::vector<PendingDelayedFail> _pendingDelayedFails;
};

}  // namespace Kelmar::Aiming
