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

// Watches the playback for enemies whose point of failure the hero passes. Whoever is not marked for death a short while later shoots him.
class EarlyFailDetection {
public:
    static constexpr double FAIL_DELAY_SCALED_SEC = 0.08;

    // Every frame of play. failCallback: who is to shoot the hero.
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
