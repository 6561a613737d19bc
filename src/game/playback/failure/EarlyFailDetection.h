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

// Lets an enemy shoot the hero as soon as the aim can no longer hit that enemy: when the hero has passed the enemy's point of failure, and
// the enemy is still not marked for death FAIL_DELAY_SCALED_SEC later.
class EarlyFailDetection {
public:
    static constexpr double FAIL_DELAY_SCALED_SEC = 0.08;

    // Call every frame. failCallback receives the enemy who shoots the hero.
    void UpdateState(const Level::LevelSequencePlayback& playback, const Engine::Callback<void(EnemyCharacterController&)>& failCallback);

private:
    struct PendingDelayedFail {
        double FailTimestamp;  // in scaled time
        Engine::Ref<EnemyCharacterController> Enemy;
    };
    EnemyCharacterController* ProcessPendingDelayedFails();

    std::vector<PendingDelayedFail> _pendingDelayedFails;
};

}  // namespace Kelmar::Aiming
