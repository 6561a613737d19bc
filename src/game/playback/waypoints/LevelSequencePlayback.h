#pragma once
#include <deque>
#include <vector>

#include "game/playback/waypoints/EvaluatedFrame.h"
#include "game/playback/waypoints/LevelSegmentBuilder.h"

namespace Kelmar::Animations {
class IAnimatorParameterSetter;
}
namespace Kelmar::Characters::Hero {
class HeroCharacterController;
}

namespace Kelmar::Level {
class WaypointAnimatorPreset;

// Moves the hero along the path of waypoints. Each update poses the hero, sets the bullet time while he aims, and reports at the end of a
// segment if an enemy has survived. OnEnter() is not called for the first segment, so its enemies are not woken. Time stands still while
// GameState::LevelPlaybackPauseSemaphore() is paused.
//
//     LevelSequencePlayback playback(hero, checkpoint);
//     while (playback.TryUpdate(TimeScaleManager::DeltaTime())) co_await NextFrame{};
//
// An update may call listeners that end the level. The owner must not destroy the playback before the update returns.
class LevelSequencePlayback : public Engine::RefTarget {
public:
    static constexpr int LOOK_AHEAD_DISTANCE = 10;  // waypoints

    LevelSequencePlayback(Characters::Hero::HeroCharacterController& hero, Waypoint& startWaypoint);

    bool TryUpdate(float deltaTime);  // returns false once the playback is finished
    // Looks no farther than the last looked-ahead waypoint. During the last segment, returns an empty frame for times after its end.
    EvaluatedFrame PredictStateInSeconds(float seconds);
    // Stops the hero and plays the animation, now if he can stand here, or else at the next waypoint where he can.
    void StopAndPlayAnimOnceGrounded(WaypointAnimatorPreset& animPreset, bool forceFaceCamera);

    Characters::Hero::HeroCharacterController* Hero() const { return _hero.Get(); }
    const LevelSegment& CurrentSegment() const { return _currentSegment; }
    float CurrentTime() const { return _currentTime; }  // seconds since the start of the run
    float CurrentLocalTime() const { return _currentTime - _currentSegment.StartTime; }
    float AimFullRotationsRemaining() const { return _aimFullRotationsRemaining; }
    bool IsFinished() const { return _isFinished; }
    static bool IsPaused();

private:
    struct WaypointTime {
        Engine::Ref<Level::Waypoint> Waypoint;
        float StartTime;  // of the segment that ends at the waypoint
    };
    struct AnimatorTriggerTime {
        float Time;
        const Animations::IAnimatorParameterSetter* AnimatorParameterSetter;  // belongs to a WaypointAnimatorPreset
    };

    void ProceedToNextWaypointIfApplicable();
    void Evaluate();
    void ProcessAnimatorEvents();
    void LookAhead();
    void ResetLookahead(const LevelSegment& fromSegment);
    bool IsReadyToStopImmediately() const;
    Waypoint& FindStableWaypoint() const;

    Engine::Ref<Characters::Hero::HeroCharacterController> _hero;
    LevelSegmentBuilder _levelSegmentBuilder;
    LevelSegment _currentSegment;
    std::deque<WaypointTime> _lookAheadWaypointQueue;
    std::vector<AnimatorTriggerTime> _animatorTriggerQueue;  // sorted by time
    Engine::Ref<Waypoint> _lastLookAheadWaypoint;
    float _lookAheadTime = 0;  // when the hero arrives at _lastLookAheadWaypoint
    float _currentTime = 0, _aimFullRotationsRemaining = 0;
    bool _reloaded = false, _isFinished = false;
};

}  // namespace Kelmar::Level
