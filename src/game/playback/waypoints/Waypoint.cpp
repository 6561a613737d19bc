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
    if (_preserveAnglesWhileEditingTiming && _AimTemporalBounds.y > _AimTemporalBounds.x) {
        float k, t;
        GetParametricLinearFunc(k, t);
        _startAngle = t + k * bounds.x;
        _endAngle = t + k * bounds.y;
    }
    _AimTemporalBounds = bounds;
}
void AimingSequence::GetParametricLinearFunc(float& k, float& t) const {
    const float length = _AimTemporalBounds.y - _AimTemporalBounds.x;
    k = length > 0 ? (_endAngle - _startAngle) / length : 0;
    t = _startAngle - k * _AimTemporalBounds.x;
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

// A vertical segment has the direction of the segment before it. The loop ends if the path leads back to this waypoint.
int Waypoint::GetDirection() const {
    const Waypoint* end = this;
    do {
        const Waypoint* start = end->PreviousWaypoint();
        if (!start) return 0;
        const float offsetX = end->GetTransform().Position().x - start->GetTransform().Position().x;
        if (offsetX != 0) return offsetX > 0 ? 1 : -1;
        end = start;
    } while (end != this);
    return 0;
}

std::optional<float> Waypoint::HoldDuration() const {
    if (heroAnimationsToPlay.empty()) return {};
    float longest = heroAnimationsToPlay.front()->HoldDuration();
    for (const Ref<WaypointAnimatorPreset>& preset : heroAnimationsToPlay) longest = std::max(longest, preset->HoldDuration());
    return longest;
}
bool Waypoint::VerticalMovement() const {
    return std::ranges::any_of(heroAnimationsToPlay, [](const auto& preset) { return preset->IsVerticalMovement(); });
}
bool Waypoint::AllowsJumps() const {
    return std::ranges::any_of(heroAnimationsToPlay, [](const auto& preset) { return preset->AllowJumps(); });
}

bool Waypoint::IsStableBefore() const {
    return !_IsUnstable && std::ranges::all_of(heroAnimationsToPlay, [](const auto& preset) { return preset->IsStableBefore(); });
}
bool Waypoint::HasStablePoint() const {
    return IsStableBefore() ||
           (!_IsUnstable && std::ranges::any_of(heroAnimationsToPlay, [](const auto& preset) { return preset->IsStableAfter(); }));
}
void Waypoint::RemoveUnstableAnimatorPresets() {
    std::erase_if(heroAnimationsToPlay, [](const auto& preset) { return !preset->IsStableAfter() || preset->IsStableBefore(); });
}

void Waypoint::OnEnterSegment() {
    if (!IsAimingSequenceEnabled()) return;
    for (const Ref<BaseNonPlayerCharacterController>& character : _aimingSequence.LinkedEnemies())
        if (character && character->IsAlive() && !character->IsAwake()) character->WakeUp();
}

void Waypoint::OnExitSegment() {
    HaveRemainingEnemiesShootAtPlayerIfAlive();
    if (Gameplay::GameState::Current() != &Gameplay::GameState::Failed()) MarkHostagesSaved();
    for (const Ref<WaypointSignal>& signal : signalsOnWaypointPassed)
        if (signal) signal->Dispatch();
    SignalOnWaypointPassed.Dispatch();
}

bool Waypoint::CheckForFailState(EnemyCharacterController*& enemyToShootPlayer) const {
    enemyToShootPlayer = nullptr;
    if (!IsAimingSequenceEnabled()) return false;
    for (const Ref<BaseNonPlayerCharacterController>& character : _aimingSequence.LinkedEnemies()) {
        auto* enemy = Cast<EnemyCharacterController>(character.Get());
        if (!enemy || enemy->IsMarkedForDeath()) continue;
        if (!enemy->IsPartOfLoop() && enemy->LastSegmentVisibleFrom().Get() != this) continue;
        enemyToShootPlayer = enemy;
        return true;
    }
    return false;
}

void Waypoint::MarkEnemiesVisible() {
    if (!IsAimingSequenceEnabled()) return;
    for (const Ref<BaseNonPlayerCharacterController>& character : _aimingSequence.LinkedEnemies())
        if (auto* enemy = Cast<EnemyCharacterController>(character.Get()); enemy && !enemy->IsMarkedForDeath())
            enemy->MarkVisibleFromSegment(*this);
}

void Waypoint::HaveRemainingEnemiesShootAtPlayerIfAlive() {
    if (!IsAimingSequenceEnabled()) return;
    for (const Ref<BaseNonPlayerCharacterController>& character : _aimingSequence.LinkedEnemies()) {
        auto* enemy = Cast<EnemyCharacterController>(character.Get());
        if (!enemy || !enemy->IsAlive() || !enemy->IsMarkedForDeath()) continue;
        enemy->ShootAtPlayerAndMiss(0);
        if (enemy->IsBoss()) enemy->ResetDeathMark();  // so that the boss can be shot again in a later segment
    }
}

void Waypoint::MarkHostagesSaved() {
    for (const Ref<BaseNonPlayerCharacterController>& character : _aimingSequence.LinkedEnemies())
        if (auto* hostage = Cast<HostageCharacterController>(character.Get()); hostage && hostage->IsAlive() && !hostage->IsSaved())
            hostage->SaveHostage();
}

}  // namespace Kelmar::Level
