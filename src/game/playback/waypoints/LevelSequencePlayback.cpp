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

void TurnTowards(Transform& transform, float yaw) {  // nearly: he keeps a little of where he was looking
    transform.SetLocalRotation(Math::Nlerp(transform.LocalRotation(), Math::FromEuler({0, yaw, 0}), 0.8f));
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
    if (!_hero || !_currentSegment.EndWaypoint) return false;  // the level is gone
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
        if (next == _currentSegment.EndWaypoint) return;  // only the next update leaves the first segment

        _reloaded = false;
        _currentSegment.OnExit();
        if (!next) return;  // somebody has ended the level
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
    const float speed = fullAimSpeed == 0 ? 1 : Math::Lerp(1, fullAimSpeed, frame.AimIntensity);  // nobody aims for ever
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
                const auto later = std::ranges::upper_bound(_animatorTriggerQueue, time, {}, &AnimatorTriggerTime::Time);
                _animatorTriggerQueue.insert(later, {time, setter.get()});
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
    const float time = CurrentLocalTime() + seconds;
    if (time <= _currentSegment.Duration) return LevelSegmentEvaluator::EvaluateByLocalTime(_currentSegment, time, *_hero);

    seconds = time - _currentSegment.Duration;
    Ref<Waypoint> from = _currentSegment.EndWaypoint;
    for (const WaypointTime& ahead : _lookAheadWaypointQueue) {
        if (ahead.Waypoint == from) continue;  // the first segment's own end
        LevelSegment segment = _levelSegmentBuilder.Build(from, ahead.Waypoint, ahead.StartTime);
        if (seconds <= segment.Duration || ahead.Waypoint == _lastLookAheadWaypoint)
            return LevelSegmentEvaluator::EvaluateByLocalTime(segment, seconds, *_hero);
        seconds -= segment.Duration;
        from = ahead.Waypoint;
    }
    return {};
}

void LevelSequencePlayback::StopAndPlayAnimOnceGrounded(WaypointAnimatorPreset& animPreset, bool forceFaceCamera) {
    if (IsReadyToStopImmediately()) {
        _isFinished = true;
        for (const auto& setter : animPreset.AnimatorEvents()) HeroAnimator::RequestAnimatorParameter(*setter);
        if (forceFaceCamera) TurnTowards(*_hero->YawRotationTransform(), 90);  // his root looks along the path
        return;
    }
    Waypoint& last = FindStableWaypoint();
    last.RemoveUnstableAnimatorPresets();
    last.AddAnimatorPreset(&animPreset);
    last.SetNextWaypoint({});
    if (forceFaceCamera) TurnTowards(last.GetTransform(), -180);
    ResetLookahead(_currentSegment);
    LookAhead();
}

bool LevelSequencePlayback::IsReadyToStopImmediately() const {
    const Waypoint *start = _currentSegment.StartWaypoint.Get(), *end = _currentSegment.EndWaypoint.Get();
    if (!end) return true;
    return !start->VerticalMovement() && end->JumpHeight() <= 0 && end->IsStableBefore();
}

Waypoint& LevelSequencePlayback::FindStableWaypoint() const {
    std::vector<const Waypoint*> passed;
    Waypoint* waypoint = _currentSegment.EndWaypoint.Get();
    while (!waypoint->HasStablePoint() && waypoint->NextWaypoint() && !std::ranges::count(passed, waypoint)) {
        passed.push_back(waypoint);
        waypoint = waypoint->NextWaypoint();
    }
    return *waypoint;
}

}  // namespace Kelmar::Level
