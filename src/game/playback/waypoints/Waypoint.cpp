#include "game/playback/waypoints/Waypoint.h"

#include <algorithm>

#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "game/flow/states/GameState.h"
#include "game/flow/time/TutorialPauseEvents.h"
#include "game/playback/characters/EnemyCharacterController.h"
#include "game/playback/characters/HostageCharacterController.h"
#include "game/playback/hero/HeroFlipCurves.h"
#include "game/playback/waypoints/WaypointAnimatorPreset.h"

using namespace Engine;

namespace Kelmar::Level {

void WaypointSignal::Describe(TypeBuilder<WaypointSignal>& type) { type.Base<SignalHolder>(); }

void WaypointTemporalBounds::Describe(TypeBuilder<WaypointTemporalBounds>& type) {
    type.Field<&WaypointTemporalBounds::FadeStartTime>("FadeStartTime")
        .Field<&WaypointTemporalBounds::PeakStartTime>("PeakStartTime")
        .Field<&WaypointTemporalBounds::PeakEndTime>("PeakEndTime")
        .Field<&WaypointTemporalBounds::FadeEndTime>("FadeEndTime");
}

void AimingSequence::Describe(TypeBuilder<Level::AimingSequence>& type) {
    type.Field<&AimingSequence::_isEnabled>("_isEnabled")
        .Field<&AimingSequence::_preserveAnglesWhileEditingTiming>("_preserveAnglesWhileEditingTiming")
        .Field<&AimingSequence::_AimTemporalBounds>("_AimTemporalBounds")
        .Field<&AimingSequence::_startAngle>("_startAngle")
        .Field<&AimingSequence::_endAngle>("_endAngle")
        .Field<&AimingSequence::_AimingSpeedMultiplier>("_AimingSpeedMultiplier")
        .Field<&AimingSequence::linkedEnemies>("linkedEnemies")
        .Field<&AimingSequence::_PointsOfInterest>("_PointsOfInterest");
}
void AimingSequence::AssignParentWaypoint(Waypoint& parent) { _parentWaypoint = &parent; }

void AimingSequence::SetAimTemporalBounds(Vec2 bounds) {
    const bool hasDuration = _AimTemporalBounds.y > _AimTemporalBounds.x;
    if (_preserveAnglesWhileEditingTiming && hasDuration) {
        float slope, offset;
        GetParametricLinearFunc(slope, offset);
        _startAngle = offset + slope * bounds.x;
        _endAngle = offset + slope * bounds.y;
    }
    _AimTemporalBounds = bounds;
}
void AimingSequence::GetParametricLinearFunc(float& slope, float& offset) const {
    const float duration = _AimTemporalBounds.y - _AimTemporalBounds.x;
    slope = duration > 0 ? (_endAngle - _startAngle) / duration : 0;
    offset = _startAngle - slope * _AimTemporalBounds.x;
}

void Waypoint::Describe(TypeBuilder<Waypoint>& type) {
    type.Base<Component>()
        .Field<&Waypoint::heroAnimationsToPlay>("heroAnimationsToPlay")
        .Field<&Waypoint::signalsOnWaypointPassed>("signalsOnWaypointPassed")
        .Field<&Waypoint::_reload>("_reload")
        .Field<&Waypoint::_jumpHeight>("_jumpHeight")
        .Field<&Waypoint::_numFrontFlips>("_numFrontFlips")
        .Field<&Waypoint::_IsUnstable>("_IsUnstable")
        .Field<&Waypoint::_FlipCurveOverride>("_FlipCurveOverride")
        .Field<&Waypoint::_speedMult>("_speedMult")
        .Field<&Waypoint::rotationSlerpBounds>("rotationSlerpBounds")
        .Field<&Waypoint::_RotationFlipControlPoints>("_RotationFlipControlPoints")
        .Field<&Waypoint::_aimingSequence>("_aimingSequence")
        .Field<&Waypoint::_previousWaypoint>("_previousWaypoint")
        .Field<&Waypoint::_nextWaypoint>("_nextWaypoint")
        .Field<&Waypoint::_TutorialPauseEvents>("_TutorialPauseEvents");
}

void Waypoint::OnStart() { _aimingSequence.AssignParentWaypoint(*this); }

// A vertical segment has the same direction as the segment before it. Returns 0 if all segments before this waypoint are vertical.
int Waypoint::GetDirection() const {
    // Search backwards for the last segment that is not vertical.
    const Waypoint* end = this;
    while (const Waypoint* start = end->PreviousWaypoint()) {
        const float offsetX = end->GetTransform().Position().x - start->GetTransform().Position().x;
        if (offsetX != 0) return offsetX > 0 ? 1 : -1;
        if (start == this) return 0;  // the path is a loop
        end = start;
    }
    return 0;
}

std::optional<float> Waypoint::HoldDuration() const {
    if (heroAnimationsToPlay.empty()) return {};
    float longestDuration = heroAnimationsToPlay.front()->HoldDuration();
    for (const Ref<WaypointAnimatorPreset>& preset : heroAnimationsToPlay)
        longestDuration = std::max(longestDuration, preset->HoldDuration());
    return longestDuration;
}
bool Waypoint::VerticalMovement() const {
    return std::ranges::any_of(heroAnimationsToPlay, [](const auto& preset) { return preset->IsVerticalMovement(); });
}
bool Waypoint::AllowsJumps() const {
    return std::ranges::any_of(heroAnimationsToPlay, [](const auto& preset) { return preset->AllowJumps(); });
}

bool Waypoint::IsStableBefore() const {
    if (_IsUnstable) return false;
    return std::ranges::all_of(heroAnimationsToPlay, [](const auto& preset) { return preset->IsStableBefore(); });
}
bool Waypoint::HasStablePoint() const {
    if (_IsUnstable) return false;
    if (IsStableBefore()) return true;
    return std::ranges::any_of(heroAnimationsToPlay, [](const auto& preset) { return preset->IsStableAfter(); });
}
void Waypoint::RemoveUnstableAnimatorPresets() {
    std::erase_if(heroAnimationsToPlay, [](const Ref<WaypointAnimatorPreset>& preset) {
        const bool makesHeroStable = !preset->IsStableBefore() && preset->IsStableAfter();
        return !makesHeroStable;
    });
}

void Waypoint::OnEnterSegment() {
    if (!IsAimingSequenceEnabled()) return;
    for (const Ref<BaseNonPlayerCharacterController>& character : _aimingSequence.LinkedEnemies()) {
        const bool isAsleep = character && character->IsAlive() && !character->IsAwake();
        if (isAsleep) character->WakeUp();
    }
}

void Waypoint::OnExitSegment() {
    HaveRemainingEnemiesShootAtPlayerIfAlive();
    if (Gameplay::GameState::Current() != &Gameplay::GameState::Failed()) MarkHostagesSaved();
    for (const Ref<WaypointSignal>& signal : signalsOnWaypointPassed)
        if (signal) signal->Dispatch();
    SignalOnWaypointPassed.Dispatch();
}

// Returns an enemy whom the hero has missed and can no longer shoot when he arrives at the waypoint, or null if there is none.
static EnemyCharacterController* FindMissedEnemy(const Waypoint& waypoint) {
    for (const Ref<BaseNonPlayerCharacterController>& character : waypoint.AimingSequence().LinkedEnemies()) {
        auto* enemy = Cast<EnemyCharacterController>(character.Get());
        if (!enemy || enemy->IsMarkedForDeath()) continue;

        // The last segment from which the enemy is visible is the last chance to shoot him. On a loop, every segment counts as the last.
        const bool isLastChance = enemy->IsPartOfLoop() || enemy->LastSegmentVisibleFrom().Get() == &waypoint;
        if (isLastChance) return enemy;
    }
    return nullptr;
}
bool Waypoint::CheckForFailState(EnemyCharacterController*& missedEnemy) const {
    missedEnemy = IsAimingSequenceEnabled() ? FindMissedEnemy(*this) : nullptr;
    return missedEnemy != nullptr;
}

void Waypoint::MarkEnemiesVisible() {
    if (!IsAimingSequenceEnabled()) return;
    for (const Ref<BaseNonPlayerCharacterController>& character : _aimingSequence.LinkedEnemies()) {
        auto* enemy = Cast<EnemyCharacterController>(character.Get());
        if (enemy && !enemy->IsMarkedForDeath()) enemy->MarkVisibleFromSegment(*this);
    }
}

void Waypoint::HaveRemainingEnemiesShootAtPlayerIfAlive() {
    if (!IsAimingSequenceEnabled()) return;
    for (const Ref<BaseNonPlayerCharacterController>& character : _aimingSequence.LinkedEnemies()) {
        auto* enemy = Cast<EnemyCharacterController>(character.Get());
        const bool isMarkedButAlive = enemy && enemy->IsMarkedForDeath() && enemy->IsAlive();
        if (!isMarkedButAlive) continue;

        // The hero has beaten an enemy who is marked for death, so the enemy must not hit him.
        constexpr float NoDelay = 0;
        enemy->ShootAtPlayerAndMiss(NoDelay);
        if (enemy->IsBoss()) enemy->ResetDeathMark();  // so that the boss can be shot again in a later segment
    }
}

void Waypoint::MarkHostagesSaved() {
    for (const Ref<BaseNonPlayerCharacterController>& character : _aimingSequence.LinkedEnemies()) {
        auto* hostage = Cast<HostageCharacterController>(character.Get());
        const bool canBeSaved = hostage && hostage->IsAlive() && !hostage->IsSaved();
        if (canBeSaved) hostage->SaveHostage();
    }
}

}  // namespace Kelmar::Level
