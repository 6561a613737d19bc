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

// Moves the hero along the path of waypoints. Enemies wake up when the hero enters their segment from the segment before it. Enemies in the
// first segment therefore stay asleep, and projectiles fly through them. Updates do nothing while
// GameState::LevelPlaybackPauseSemaphore() is paused.
//
//     LevelSequencePlayback playback(hero, checkpoint);
//     while (playback.TryUpdate(TimeScaleManager::DeltaTime())) co_await NextFrame{};
//
// An update may call listeners that end the level. Do not destroy the playback before the update returns.
class LevelSequencePlayback : public Engine::RefTarget {
public:
    static constexpr int LOOK_AHEAD_DISTANCE = 10;  // number of waypoints

    LevelSequencePlayback(Characters::Hero::HeroCharacterController& hero, Waypoint& startWaypoint);

    bool TryUpdate(float deltaTime);  // returns false once the playback is finished or the level has been destroyed
    // Predicts the hero's pose in the given number of seconds. The prediction does not go beyond the next LOOK_AHEAD_DISTANCE waypoints.
    // Returns an empty frame if the current segment is the last one and ends earlier.
    EvaluatedFrame PredictStateInSeconds(float seconds);
    // Stops the hero and plays the animation. If the hero cannot stop immediately, he first goes on to the next waypoint where he can
    // stand, or to the end of the path.
    void StopAndPlayAnimOnceGrounded(WaypointAnimatorPreset& animPreset, bool forceFaceCamera);

    Characters::Hero::HeroCharacterController* Hero() const { return _hero.Get(); }
    const LevelSegment& CurrentSegment() const { return _currentSegment; }
    float CurrentTime() const { return _currentTime; }  // seconds since the start of the playback
    float CurrentLocalTime() const { return _currentTime - _currentSegment.StartTime; }
    float AimFullRotationsRemaining() const { return _aimFullRotationsRemaining; }
    bool IsFinished() const { return _isFinished; }
    static bool IsPaused();

private:
    struct WaypointTime {
        Engine::Ref<Level::Waypoint> Waypoint;
        float StartTime;  // start time of the segment that ends at the waypoint
    };
    struct AnimatorTriggerTime {
        float Time;
        const Animations::IAnimatorParameterSetter* AnimatorParameterSetter;  // owned by a WaypointAnimatorPreset
    };

    void ProceedToNextWaypointIfApplicable();
    // Ends the current segment and enters the next one. Returns false if the path has ended, if the next segment only begins in the next
    // update, or if the level has been destroyed.
    bool TryFinishSegment();
    void FinishPath();
    Engine::Ref<Waypoint> TakeNextWaypoint();  // removes the first waypoint from the queue
    void ReportMissedEnemy() const;
    bool TryEnterNextSegment(Engine::Ref<Waypoint> nextWaypoint);  // returns false if the level has been destroyed
    EvaluatedFrame PredictStateInLaterSegment(float secondsAfterCurrentSegment);
    void Evaluate();
    void UpdateBulletTime(float aimIntensity) const;
    void ProcessAnimatorEvents();
    void LookAhead();
    void QueueAnimatorEvents(const Waypoint& waypoint, float arrivalTime);
    void ResetLookahead(const LevelSegment& fromSegment);
    bool IsReadyToStopImmediately() const;
    void StopImmediately(const WaypointAnimatorPreset& animPreset, bool forceFaceCamera);
    void StopAtStableWaypoint(WaypointAnimatorPreset& animPreset, bool forceFaceCamera);
    Waypoint& FindStableWaypoint() const;

    Engine::Ref<Characters::Hero::HeroCharacterController> _hero;
    LevelSegmentBuilder _levelSegmentBuilder;
    LevelSegment _currentSegment;
    std::deque<WaypointTime> _lookAheadWaypointQueue;
    std::vector<AnimatorTriggerTime> _animatorTriggerQueue;  // sorted by time
    Engine::Ref<Waypoint> _lastLookAheadWaypoint;
    float _lookAheadTime = 0;  // time of the hero's arrival at _lastLookAheadWaypoint
    float _currentTime = 0, _aimFullRotationsRemaining = 0;
    bool _reloaded = false;  // true if the playback has reloaded the weapon in the current segment
    bool _isFinished = false;
};

}  // namespace Kelmar::Level
