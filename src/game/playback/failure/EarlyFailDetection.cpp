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
        const PointOfFailure& pointOfFailure = *enemy->PointOfFailure();
        const bool isPassed = pointOfFailure.Waypoint() == waypoint && playback.CurrentLocalTime() > pointOfFailure.LocalTime();
        if (!isPassed) continue;
        _pendingDelayedFails.push_back({Time::Now() + FAIL_DELAY_SCALED_SEC, enemy});
        return;
    }
}

// Returns the enemy whose delay has ended and who is not marked for death. If there are several, the one who was added first.
EnemyCharacterController* EarlyFailDetection::ProcessPendingDelayedFails() {
    const auto isDue = [](const PendingDelayedFail& fail) { return fail.FailTimestamp <= Time::Now(); };
    const auto fail = std::ranges::find_if(
        _pendingDelayedFails, [&](const PendingDelayedFail& each) { return isDue(each) && each.Enemy && !each.Enemy->IsMarkedForDeath(); });
    EnemyCharacterController* enemyToShootPlayer = fail == _pendingDelayedFails.end() ? nullptr : fail->Enemy.Get();
    std::erase_if(_pendingDelayedFails, isDue);
    return enemyToShootPlayer;
}

}  // namespace Kelmar::Aiming
