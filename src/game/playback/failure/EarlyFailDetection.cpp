#include "game/playback/failure/EarlyFailDetection.h"

#include "engine/core/Time.h"
#include "game/flow/states/GameState.h"
#include "game/playback/characters/EnemyCharacterController.h"
#include "game/playback/waypoints/LevelSequencePlayback.h"
#include "game/playback/waypoints/Waypoint.h"

using namespace Engine;

namespace Kelmar::Aiming {

void EarlyFailDetection::UpdateState(const Level::LevelSequencePlayback& playback,
                                     const Callback<void(EnemyCharacterController&)>& failCallback) {
    if (Gameplay::GameState::Current() != &Gameplay::GameState::Playing()) return;
    if (EnemyCharacterController* enemyToShootPlayer = ProcessPendingDelayedFails()) {
        _pendingDelayedFails.clear();
        failCallback(*enemyToShootPlayer);
        return;
    }
    const Ref<Level::Waypoint> waypoint = playback.CurrentSegment().EndWaypoint;
    for (const auto& target : waypoint->AimingSequence().LinkedEnemies()) {
        auto* enemy = Cast<EnemyCharacterController>(target.Get());
        if (!enemy || enemy->IsMarkedForDeath() || !enemy->HasPointOfFailure()) continue;
        const PointOfFailure& point = *enemy->PointOfFailure();
        if (point.Waypoint() != waypoint || playback.CurrentLocalTime() <= point.LocalTime()) continue;
        _pendingDelayedFails.push_back({Time::Now() + FAIL_DELAY_SCALED_SEC, enemy});
        return;
    }
}

// Of several who are due, the first one that was seen.
EnemyCharacterController* EarlyFailDetection::ProcessPendingDelayedFails() {
    EnemyCharacterController* enemyToShootPlayer = nullptr;
    for (const PendingDelayedFail& fail : _pendingDelayedFails)
        if (!enemyToShootPlayer && fail.FailTimestamp <= Time::Now() && fail.Enemy && !fail.Enemy->IsMarkedForDeath())
            enemyToShootPlayer = fail.Enemy.Get();
    std::erase_if(_pendingDelayedFails, [](const PendingDelayedFail& fail) { return fail.FailTimestamp <= Time::Now(); });
    return enemyToShootPlayer;
}

}  // namespace Kelmar::Aiming
