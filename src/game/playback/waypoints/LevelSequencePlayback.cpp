#include "game/playback/waypoints/LevelSequencePlayback.h"

#include <algorithm>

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

void TurnMostlyTo(Transform& transform, float yaw) {
    constexpr float Weight = 0.8f;  // a little of the old rotation remains
    transform.SetLocalRotation(Math::Nlerp(transform.LocalRotation(), Math::FromEuler({0, yaw, 0}), Weight));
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
    while (_currentTime >= _currentSegment.EndTime) {
        if (_lookAheadWaypointQueue.empty()) {
            _isFinished = true;
            _currentTime = _currentSegment.EndTime;
            if (GameState* state = GameState::Current()) state->OnLevelEndReached();
            return;
        }
        EnemyCharacterController* enemy = nullptr;
        if (GameState* state = GameState::Current(); state && _currentSegment.EndWaypoint->CheckForFailState(enemy))
            state->OnAimingSequenceFailed(*enemy);

        const Ref<Waypoint> next = _lookAheadWaypointQueue.front().Waypoint;
        _lookAheadWaypointQueue.pop_front();
        _hero->HeroAnimator().SetSpin(next->NumFrontFlips() != 0);
        // After the start and after ResetLookahead(), the queue begins with the end of the current segment. The next update moves on.
        if (next == _currentSegment.EndWaypoint) return;

        _reloaded = false;
        _currentSegment.OnExit();
        if (!next) return;  // a listener of OnExit() has ended the level
        _currentSegment = _levelSegmentBuilder.Build(_currentSegment.EndWaypoint, next, _currentSegment.EndTime);
        _currentSegment.OnEnter();
        LookAhead();
    }
}

void LevelSequencePlayback::Evaluate() {
    const EvaluatedFrame frame = LevelSegmentEvaluator::EvaluateByLocalTime(_currentSegment, CurrentLocalTime(), *_hero);
    _hero->ApplyFrame(frame, true);
    _aimFullRotationsRemaining = frame.AimFullRotationsRemaining;

    const float fullAimSpeed = _currentSegment.EndWaypoint->AimingSequence().AimingSpeedMultiplier();
    // A multiplier of 0 would stop time, so it counts as 1.
    const float speed = fullAimSpeed == 0 ? 1 : Math::Lerp(1, fullAimSpeed, frame.AimIntensity);
    if (auto* timeScale = TimeScaleManager::Instance()) timeScale->SetBulletTimeIntensity(frame.AimIntensity, speed);

    ProcessAnimatorEvents();
    if (!_reloaded && _currentSegment.StartWaypoint->Reload()) {
        _hero->WeaponController->Reload();
        _reloaded = true;
    }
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
        Waypoint& next = *_lastLookAheadWaypoint->NextWaypoint();
        next.MarkEnemiesVisible();
        _lookAheadWaypointQueue.push_back({&next, _lookAheadTime});
        _lookAheadTime += _levelSegmentBuilder.CalcWaypointSegmentDuration(_lastLookAheadWaypoint, &next);
        _lastLookAheadWaypoint = &next;

        for (const Ref<WaypointAnimatorPreset>& preset : next.HeroAnimationsToPlay())
            for (const auto& setter : preset->AnimatorEvents()) {
                const float time = _lookAheadTime + setter->TimeOffset();
                const auto firstLater = std::ranges::upper_bound(_animatorTriggerQueue, time, {}, &AnimatorTriggerTime::Time);
                _animatorTriggerQueue.insert(firstLater, {time, setter.get()});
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
    float localTime = CurrentLocalTime() + seconds;
    if (localTime <= _currentSegment.Duration) return LevelSegmentEvaluator::EvaluateByLocalTime(_currentSegment, localTime, *_hero);

    localTime -= _currentSegment.Duration;
    Ref<Waypoint> start = _currentSegment.EndWaypoint;
    for (const WaypointTime& end : _lookAheadWaypointQueue) {
        if (end.Waypoint == start) continue;  // the first entry may still be the end of the current segment
        LevelSegment segment = _levelSegmentBuilder.Build(start, end.Waypoint, end.StartTime);
        if (localTime <= segment.Duration || end.Waypoint == _lastLookAheadWaypoint)
            return LevelSegmentEvaluator::EvaluateByLocalTime(segment, localTime, *_hero);
        localTime -= segment.Duration;
        start = end.Waypoint;
    }
    return {};
}

void LevelSequencePlayback::StopAndPlayAnimOnceGrounded(WaypointAnimatorPreset& animPreset, bool forceFaceCamera) {
    if (IsReadyToStopImmediately()) {
        _isFinished = true;
        for (const auto& setter : animPreset.AnimatorEvents()) HeroAnimator::RequestAnimatorParameter(*setter);
        if (forceFaceCamera) TurnMostlyTo(*_hero->YawRotationTransform(), 90);  // relative to the hero's root, which faces along the path
        return;
    }
    // End the path at the next waypoint where the hero can stand, and play the animation there.
    Waypoint& last = FindStableWaypoint();
    last.RemoveUnstableAnimatorPresets();
    last.AddAnimatorPreset(&animPreset);
    last.SetNextWaypoint({});
    if (forceFaceCamera) TurnMostlyTo(last.GetTransform(), -180);
    ResetLookahead(_currentSegment);
    LookAhead();
}

bool LevelSequencePlayback::IsReadyToStopImmediately() const {
    const Waypoint *start = _currentSegment.StartWaypoint.Get(), *end = _currentSegment.EndWaypoint.Get();
    if (!end) return true;
    return !start->VerticalMovement() && end->JumpHeight() <= 0 && end->IsStableBefore();
}

Waypoint& LevelSequencePlayback::FindStableWaypoint() const {
    std::vector<const Waypoint*> visited;  // the path may be a loop
    Waypoint* waypoint = _currentSegment.EndWaypoint.Get();
    while (!waypoint->HasStablePoint() && waypoint->NextWaypoint() && !std::ranges::count(visited, waypoint)) {
        visited.push_back(waypoint);
        waypoint = waypoint->NextWaypoint();
    }
    return *waypoint;
}

}  // namespace Kelmar::Level
