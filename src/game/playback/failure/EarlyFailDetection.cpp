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

static bool HasPassed(const PointOfFailure& pointOfFailure, const Level::LevelSequencePlayback& playback) {
    const bool isInCurrentSegment = pointOfFailure.Waypoint() == playback.CurrentSegment().EndWaypoint;
    return isInCurrentSegment && playback.CurrentLocalTime() > pointOfFailure.LocalTime();
}
// Returns an enemy who is not marked for death and whose PointOfFailure has passed, or null if there is none.
static EnemyCharacterController* FindMissedEnemy(const Level::LevelSequencePlayback& playback) {
    for (const auto& character : playback.CurrentSegment().EndWaypoint->AimingSequence().LinkedEnemies()) {
        auto* enemy = Cast<EnemyCharacterController>(character.Get());
        if (!enemy || enemy->IsMarkedForDeath() || !enemy->HasPointOfFailure()) continue;
        if (HasPassed(*enemy->PointOfFailure(), playback)) return enemy;
    }
    return nullptr;
}
void EarlyFailDetection::AddPendingFail(const Level::LevelSequencePlayback& playback) {
    EnemyCharacterController* missedEnemy = FindMissedEnemy(playback);
    if (missedEnemy) _pendingDelayedFails.push_back({Time::Now() + FAIL_DELAY_SCALED_SEC, missedEnemy});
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
