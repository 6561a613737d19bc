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

// Plays a run along the path: one clock that poses the hero each frame, slows time while he aims and tells who was left standing. The
// first segment is not entered: nobody on it wakes. It stands still while the game state's pause semaphore is held.
//
//     LevelSequencePlayback playback(hero, checkpoint);
//     while (playback.TryUpdate(TimeScaleManager::DeltaTime())) co_await NextFrame{};
//
// Listeners of the path may end the level inside a call; whoever owns the playback keeps it until the call returns.
class LevelSequencePlayback : public Engine::Living {
public:
    static constexpr int LOOK_AHEAD_DISTANCE = 10;  // waypoints

    LevelSequencePlayback(Characters::Hero::HeroCharacterController& hero, Waypoint& startWaypoint);

    bool TryUpdate(float deltaTime);                      // false: it is over
    EvaluatedFrame PredictStateInSeconds(float seconds);  // DirectionSign 0: the path is not known that far
    // At once where the hero stands firmly, else at the next place where he does; the path ends there.
    void StopAndPlayAnimOnceGrounded(WaypointAnimatorPreset& animPreset, bool forceFaceCamera);

    Characters::Hero::HeroCharacterController* Hero() const { return _hero.Get(); }
    const LevelSegment& CurrentSegment() const { return _currentSegment; }
    float CurrentTime() const { return _currentTime; }  // since the run began
    float CurrentLocalTime() const { return _currentTime - _currentSegment.StartTime; }
    float AimFullRotationsRemaining() const { return _aimFullRotationsRemaining; }
    bool IsFinished() const { return _isFinished; }
    static bool IsPaused();

private:
    struct WaypointTime {
        Engine::Ref<Level::Waypoint> Waypoint;
        float StartTime;  // of the segment that ends there
    };
    struct AnimatorTriggerTime {
        float Time;
        const Animations::IAnimatorParameterSetter* AnimatorParameterSetter;  // of an asset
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
    std::vector<AnimatorTriggerTime> _animatorTriggerQueue;  // the earliest first
    Engine::Ref<Waypoint> _lastLookAheadWaypoint;
    float _lookAheadTime = 0;  // the hero's arrival there
    float _currentTime = 0, _aimFullRotationsRemaining = 0;
    bool _reloaded = false, _isFinished = false;
};

}  // namespace Kelmar::Level
