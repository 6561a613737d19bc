#include "game/playback/waypoints/LevelSequencePlayback.h"

#include <algorithm>
#include <unordered_set>

#include "engine/scene/Transform.h"
#include "game/flow/states/GameState.h"
#include "game/flow/time/PauseSemaphore.h"
#include "game/flow/time/TimeScaleManager.h"
#include "game/playback/hero/HeroAnimator.h"
#include "game/playback/hero/HeroCharacterController.h"
#include "game/playback/waypoints/AnimatorParameterSetters.h"
#include "game/playback/waypoints/LevelSegmentEvaluator.h"
#include "game/playback/waypoints/Waypoint.h"
#include "game/playback/waypoints/WaypointAnimatorPreset.h"
#include "game/playback/weapons/WeaponController.h"

using namespace Engine;
using Kelmar::Characters::Hero::HeroAnimator;
using Kelmar::Entities::TimeScale::TimeScaleManager;
using Kelmar::Gameplay::GameState;

namespace Kelmar::Level {
namespace {

// Rotates the transform most of the way towards the yaw.
void RotateTowardsYaw(Transform& transform, float yawDegrees) {
    constexpr float Weight = 0.8f;
    transform.SetLocalRotation(Math::Nlerp(transform.LocalRotation(), Math::FromEuler({0, yawDegrees, 0}), Weight));
}

}  // namespace

LevelSequencePlayback::LevelSequencePlayback(Characters::Hero::HeroCharacterController& hero, Waypoint& startWaypoint) : _hero(&hero) {
    _levelSegmentBuilder.Initialize(hero.MoveSpeed(), hero.Acceleration());
    _currentSegment = _levelSegmentBuilder.Build(&startWaypoint, startWaypoint.NextWaypoint(), 0);
    _lastLookAheadWaypoint = &startWaypoint;
    LookAhead();
}

bool LevelSequencePlayback::IsPaused() { return GameState::LevelPlaybackPauseSemaphore().IsPaused(); }

bool LevelSequencePlayback::TryUpdate(float deltaTime) {
    if (_isFinished) return false;
    if (IsPaused()) return true;
    _currentTime += deltaTime;
    ProceedToNextWaypointIfApplicable();
    if (!_hero || !_currentSegment.EndWaypoint) return false;  // the level has been destroyed
    Evaluate();
    return true;
}

void LevelSequencePlayback::ProceedToNextWaypointIfApplicable() {
    // Several short segments may end in the same frame.
    while (_currentTime >= _currentSegment.EndTime) {
        const bool hasEnteredSegment = TryFinishSegment();
        if (!hasEnteredSegment) return;
    }
}
bool LevelSequencePlayback::TryFinishSegment() {
    const bool isEndOfPath = _lookAheadWaypointQueue.empty();
    if (isEndOfPath) {
        FinishPath();
        return false;
    }

    ReportMissedEnemy();
    const Ref<Waypoint> nextWaypoint = TakeNextWaypoint();
    const bool hasSomersaults = nextWaypoint->NumFrontFlips() != 0;
    _hero->HeroAnimator().SetSpin(hasSomersaults);

    // The first waypoint of a new queue is the end of the current segment. The hero is already there, so continue in the next update.
    const bool isAlreadyReached = nextWaypoint == _currentSegment.EndWaypoint;
    if (isAlreadyReached) return false;
    return TryEnterNextSegment(nextWaypoint);
}
Ref<Waypoint> LevelSequencePlayback::TakeNextWaypoint() {
    const Ref<Waypoint> waypoint = _lookAheadWaypointQueue.front().Waypoint;
    _lookAheadWaypointQueue.pop_front();
    return waypoint;
}
void LevelSequencePlayback::FinishPath() {
    _isFinished = true;
    _currentTime = _currentSegment.EndTime;
    if (GameState* state = GameState::Current()) state->OnLevelEndReached();
}
void LevelSequencePlayback::ReportMissedEnemy() const {
    // Check whether the hero has missed an enemy in the segment that ends here.
    GameState* state = GameState::Current();
    EnemyCharacterController* missedEnemy = nullptr;
    const bool hasFailed = state && _currentSegment.EndWaypoint->CheckForFailState(missedEnemy);
    if (hasFailed) state->OnAimingSequenceFailed(*missedEnemy);
}
bool LevelSequencePlayback::TryEnterNextSegment(Ref<Waypoint> nextWaypoint) {
    _reloaded = false;
    _currentSegment.OnExit();
    if (!nextWaypoint) return false;  // the level has been destroyed during OnExit()
    _currentSegment = _levelSegmentBuilder.Build(_currentSegment.EndWaypoint, nextWaypoint, _currentSegment.EndTime);
    _currentSegment.OnEnter();
    LookAhead();
    return true;
}

// Poses the hero and updates bullet time. Also starts the animations and the reload that are due.
void LevelSequencePlayback::Evaluate() {
    constexpr bool IsIngame = true;
    const EvaluatedFrame frame = LevelSegmentEvaluator::EvaluateByLocalTime(_currentSegment, CurrentLocalTime(), *_hero);
    _hero->ApplyFrame(frame, IsIngame);
    _aimFullRotationsRemaining = frame.AimFullRotationsRemaining;
    UpdateBulletTime(frame.AimIntensity);
    ProcessAnimatorEvents();

    // The waypoint may make the hero reload once at the beginning of the segment.
    const bool shouldReload = !_reloaded && _currentSegment.StartWaypoint->Reload();
    if (shouldReload) {
        _hero->WeaponController->Reload();
        _reloaded = true;
    }
}
void LevelSequencePlayback::UpdateBulletTime(float aimIntensity) const {
    // The multiplier of the waypoint applies at full aim. A multiplier of 0 counts as 1.
    const float fullAimMultiplier = _currentSegment.EndWaypoint->AimingSequence().AimingSpeedMultiplier();
    const float timeScaleMultiplier = fullAimMultiplier == 0 ? 1 : Math::Lerp(1, fullAimMultiplier, aimIntensity);
    auto* timeScaleManager = TimeScaleManager::Instance();
    if (timeScaleManager) timeScaleManager->SetBulletTimeIntensity(aimIntensity, timeScaleMultiplier);
}

void LevelSequencePlayback::ProcessAnimatorEvents() {
    while (!_animatorTriggerQueue.empty() && _animatorTriggerQueue.front().Time <= _currentTime) {
        const Animations::IAnimatorParameterSetter& setter = *_animatorTriggerQueue.front().AnimatorParameterSetter;
        _animatorTriggerQueue.erase(_animatorTriggerQueue.begin());
        HeroAnimator::RequestAnimatorParameter(setter);
    }
}

void LevelSequencePlayback::LookAhead() {
    while (_lookAheadWaypointQueue.size() < LOOK_AHEAD_DISTANCE && _lastLookAheadWaypoint->NextWaypoint()) {
        Waypoint& nextWaypoint = *_lastLookAheadWaypoint->NextWaypoint();
        nextWaypoint.MarkEnemiesVisible();
        _lookAheadWaypointQueue.push_back({&nextWaypoint, _lookAheadTime});
        _lookAheadTime += _levelSegmentBuilder.CalcWaypointSegmentDuration(_lastLookAheadWaypoint, &nextWaypoint);
        _lastLookAheadWaypoint = &nextWaypoint;
        QueueAnimatorEvents(nextWaypoint, _lookAheadTime);
    }
}
void LevelSequencePlayback::QueueAnimatorEvents(const Waypoint& waypoint, float arrivalTime) {
    for (const Ref<WaypointAnimatorPreset>& preset : waypoint.HeroAnimationsToPlay()) {
        for (const auto& setter : preset->AnimatorEvents()) {
            const float triggerTime = arrivalTime + setter->TimeOffset();
            const auto firstLaterEvent = std::ranges::upper_bound(_animatorTriggerQueue, triggerTime, {}, &AnimatorTriggerTime::Time);
            _animatorTriggerQueue.insert(firstLaterEvent, {triggerTime, setter.get()});
        }
    }
}
void LevelSequencePlayback::ResetLookahead(const LevelSegment& fromSegment) {
    _lookAheadWaypointQueue.clear();
    _animatorTriggerQueue.clear();
    _lookAheadTime = fromSegment.StartTime;
    _lastLookAheadWaypoint = fromSegment.StartWaypoint;
}

EvaluatedFrame LevelSequencePlayback::PredictStateInSeconds(float seconds) {
    const float localTime = CurrentLocalTime() + seconds;
    if (localTime <= _currentSegment.Duration) return LevelSegmentEvaluator::EvaluateByLocalTime(_currentSegment, localTime, *_hero);
    return PredictStateInLaterSegment(localTime - _currentSegment.Duration);
}
EvaluatedFrame LevelSequencePlayback::PredictStateInLaterSegment(float secondsAfterCurrentSegment) {
    float localTime = secondsAfterCurrentSegment;
    Ref<Waypoint> segmentStart = _currentSegment.EndWaypoint;
    for (const auto& [segmentEnd, startTime] : _lookAheadWaypointQueue) {
        if (segmentEnd == segmentStart) continue;  // the queue may still begin with the end of the current segment

        // Use the segment in which the hero will be, or the last segment if the queue ends earlier.
        LevelSegment segment = _levelSegmentBuilder.Build(segmentStart, segmentEnd, startTime);
        const bool isLastSegment = segmentEnd == _lastLookAheadWaypoint;
        if (localTime <= segment.Duration || isLastSegment) return LevelSegmentEvaluator::EvaluateByLocalTime(segment, localTime, *_hero);

        localTime -= segment.Duration;
        segmentStart = segmentEnd;
    }
    return {};
}

void LevelSequencePlayback::StopAndPlayAnimOnceGrounded(WaypointAnimatorPreset& animPreset, bool forceFaceCamera) {
    if (IsReadyToStopImmediately())
        StopImmediately(animPreset, forceFaceCamera);
    else
        StopAtStableWaypoint(animPreset, forceFaceCamera);
}
void LevelSequencePlayback::StopImmediately(const WaypointAnimatorPreset& animPreset, bool forceFaceCamera) {
    constexpr float YawTowardsCamera = 90;  // relative to the hero's root
    _isFinished = true;
    for (const auto& setter : animPreset.AnimatorEvents()) HeroAnimator::RequestAnimatorParameter(*setter);
    if (forceFaceCamera) RotateTowardsYaw(*_hero->YawRotationTransform(), YawTowardsCamera);
}
void LevelSequencePlayback::StopAtStableWaypoint(WaypointAnimatorPreset& animPreset, bool forceFaceCamera) {
    constexpr float YawTowardsCamera = -180;

    // End the path at the next waypoint where the hero can stand still, or at the last waypoint if there is none. Play the animation there.
    Waypoint& lastWaypoint = FindStableWaypoint();
    lastWaypoint.RemoveUnstableAnimatorPresets();
    lastWaypoint.AddAnimatorPreset(&animPreset);
    lastWaypoint.SetNextWaypoint({});
    if (forceFaceCamera) RotateTowardsYaw(lastWaypoint.GetTransform(), YawTowardsCamera);

    // The path has changed, so queue its waypoints and animations again.
    ResetLookahead(_currentSegment);
    LookAhead();
}

bool LevelSequencePlayback::IsReadyToStopImmediately() const {
    const Waypoint *start = _currentSegment.StartWaypoint.Get(), *end = _currentSegment.EndWaypoint.Get();
    if (!end) return true;
    const bool isOnGround = !start->VerticalMovement() && end->JumpHeight() <= 0;
    return isOnGround && end->IsStableBefore();
}

Waypoint& LevelSequencePlayback::FindStableWaypoint() const {
    std::unordered_set<const Waypoint*> visitedWaypoints;
    Waypoint* waypoint = _currentSegment.EndWaypoint.Get();
    while (!waypoint->HasStablePoint() && waypoint->NextWaypoint()) {
        const bool isFirstVisit = visitedWaypoints.insert(waypoint).second;
        if (!isFirstVisit) break;  // the path is a loop
        waypoint = waypoint->NextWaypoint();
    }
    return *waypoint;
}

}  // namespace Kelmar::Level
