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
    if (EnemyCharacterController* missedEnemy = ProcessPendingDelayedFails()) {
        _pendingDelayedFails.clear();
        failCallback(*missedEnemy);
        return;
    }
    AddPendingFail(playback);
}
void EarlyFailDetection::AddPendingFail(const Level::LevelSequencePlayback& playback) {
    const Ref<Level::Waypoint> endWaypoint = playback.CurrentSegment().EndWaypoint;
    for (const auto& character : endWaypoint->AimingSequence().LinkedEnemies()) {
        auto* enemy = Cast<EnemyCharacterController>(character.Get());
        if (!enemy || enemy->IsMarkedForDeath() || !enemy->HasPointOfFailure()) continue;
        const PointOfFailure& pointOfFailure = *enemy->PointOfFailure();
        const bool isPassed = pointOfFailure.Waypoint() == endWaypoint && playback.CurrentLocalTime() > pointOfFailure.LocalTime();
        if (!isPassed) continue;
        _pendingDelayedFails.push_back({Time::Now() + FAIL_DELAY_SCALED_SEC, enemy});
        return;
    }
}

// Removes the pending fails whose delay has ended. Returns an enemy from these fails who is not marked for death, or null if there is none.
EnemyCharacterController* EarlyFailDetection::ProcessPendingDelayedFails() {
    const auto isDue = [](const PendingDelayedFail& fail) { return fail.FailTimestamp <= Time::Now(); };
    const auto isConfirmed = [&](const PendingDelayedFail& fail) { return isDue(fail) && fail.Enemy && !fail.Enemy->IsMarkedForDeath(); };
    const auto confirmedFail = std::ranges::find_if(_pendingDelayedFails, isConfirmed);
    EnemyCharacterController* missedEnemy = confirmedFail == _pendingDelayedFails.end() ? nullptr : confirmedFail->Enemy.Get();
    std::erase_if(_pendingDelayedFails, isDue);
    return missedEnemy;
}

}  // namespace Kelmar::Aiming
