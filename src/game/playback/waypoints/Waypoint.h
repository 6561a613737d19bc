#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/MathTypes.h"
#include "engine/core/Signal.h"
#include "engine/scene/Component.h"
#include "game/utils/OverridableString.h"
#include "game/utils/SignalHolder.h"

namespace Entities::TimeScale::TutorialPauseEvents {
class TutorialPauseEvent;
}
namespace Kelmar {
class BaseNonPlayerCharacterController;
class EnemyCharacterController;
}  // namespace Kelmar
namespace Kelmar::Characters::Hero {
class AHeroFlipCurve;
}

namespace Kelmar::Level {
class Waypoint;
class WaypointAnimatorPreset;
struct WaypointLinkDirection;  // waypoints/WaypointLinks.h
enum class WaypointPickerMode;

class WaypointSignal : public Utils::SignalHolder {
public:
    static void Describe(Engine::TypeBuilder<WaypointSignal>& type);
};

// How the aim sweeps while the hero runs to a waypoint, and the enemies and hostages that belong to this segment.
class AimingSequence {
public:
    static void Describe(Engine::TypeBuilder<AimingSequence>& type);

    bool IsEnabled() const { return _isEnabled; }
    void SetIsEnabled(bool enabled) { _isEnabled = enabled; }
    Engine::Vec2 AimTemporalBounds() const { return _AimTemporalBounds; }  // start and end of full aim, as fractions of the segment
    float StartAngle() const { return _startAngle; }                       // in degrees, positive is up
    float EndAngle() const { return _endAngle; }
    float AimingSpeedMultiplier() const { return _AimingSpeedMultiplier; }  // multiplies the time scale of bullet time
    const std::vector<Engine::Ref<BaseNonPlayerCharacterController>>& LinkedEnemies() const { return linkedEnemies; }  // and hostages
    const std::vector<Engine::Ref<Engine::Transform>>& PointsOfInterest() const { return _PointsOfInterest; }
    Waypoint* ParentWaypoint() const { return _parentWaypoint.Get(); }  // null until OnStart() of the waypoint
    void AssignParentWaypoint(Waypoint& parent);

    // For authoring tools. Also adjusts the angles, so that the aim has the same angle at the same time as before, unless
    // _preserveAnglesWhileEditingTiming is false.
    void SetAimTemporalBounds(Engine::Vec2 bounds);
    void GetParametricLinearFunc(float& k, float& t) const;  // angle = k × time + t

private:
    Engine::Ref<Waypoint> _parentWaypoint;
    bool _isEnabled = false, _preserveAnglesWhileEditingTiming = true;
    Engine::Vec2 _AimTemporalBounds{0, 1};
    float _startAngle = 0, _endAngle = 0, _AimingSpeedMultiplier = 1;
    std::vector<Engine::Ref<BaseNonPlayerCharacterController>> linkedEnemies;
    std::vector<Engine::Ref<Engine::Transform>> _PointsOfInterest;
};

// A point of the hero's path. The path from one waypoint to the next is a segment. The waypoint at the end of a segment defines the speed,
// jump, flips and aim of the segment, and what happens on arrival. Only hold, vertical movement and reload come from the waypoint at its
// start.
//
//     for (Waypoint* waypoint = section.StartingWaypoint().Get(); waypoint; waypoint = waypoint->NextWaypoint())
class Waypoint : public Engine::Component {
public:
    using AnimatorPresets = std::vector<Engine::Ref<WaypointAnimatorPreset>>;
    using TutorialPauseEvent = ::Entities::TimeScale::TutorialPauseEvents::TutorialPauseEvent;
    static void Describe(Engine::TypeBuilder<Waypoint>& type);

    Waypoint* PreviousWaypoint() const { return _previousWaypoint.Get(); }
    Waypoint* NextWaypoint() const { return _nextWaypoint.Get(); }
    // Both link the two waypoints with each other. In play, SetNextWaypoint() does not replace the other waypoint's PreviousWaypoint().
    void SetPreviousWaypoint(Engine::Ref<Waypoint> waypoint);
    void SetNextWaypoint(Engine::Ref<Waypoint> waypoint);

    // For the segment that ends at this waypoint.
    float SpeedMult() const { return _speedMult; }    // multiplies the hero's speed
    float JumpHeight() const { return _jumpHeight; }  // above the straight line, at half time; 0 if the hero runs
    int NumFrontFlips() const { return _numFrontFlips; }
    Engine::Ref<Characters::Hero::AHeroFlipCurve> FlipCurveOverride() const { return _FlipCurveOverride; }
    Engine::Vec2 RotationSlerpBounds() const { return rotationSlerpBounds; }                // start and end of turning to this rotation
    std::vector<float>& RotationFlipControlPoints() { return _RotationFlipControlPoints; }  // pairs: start and end of running backwards
    Level::AimingSequence& AimingSequence() { return _aimingSequence; }
    const Level::AimingSequence& AimingSequence() const { return _aimingSequence; }
    bool IsAimingSequenceEnabled() const { return _aimingSequence.IsEnabled(); }
    void SetIsAimingSequenceEnabled(bool enabled) { _aimingSequence.SetIsEnabled(enabled); }
    const std::vector<std::shared_ptr<TutorialPauseEvent>>& TutorialPauseEvents() const { return _TutorialPauseEvents; }
    int GetDirection() const;  // 1 towards positive x, -1 towards negative x, 0 without a previous waypoint

    // For the segment that starts at this waypoint.
    std::optional<float> HoldDuration() const;  // nullopt if no animation is played here
    float HoldDurationSeconds() const { return HoldDuration().value_or(0); }
    bool ResetMomentum() const { return HoldDuration().has_value(); }
    bool VerticalMovement() const;
    bool Reload() const { return _reload; }

    // For the hero's arrival at this waypoint.
    const AnimatorPresets& HeroAnimationsToPlay() const { return heroAnimationsToPlay; }
    void AddAnimatorPreset(Engine::Ref<WaypointAnimatorPreset> preset) { heroAnimationsToPlay.push_back(preset); }
    void RemoveUnstableAnimatorPresets();
    bool AllowsJumps() const;
    bool IsStableBefore() const;  // the hero can stand here before the animation
    bool HasStablePoint() const;  // the hero can stand here before or after the animation

    // Called by LevelSegment and LevelSequencePlayback.
    void OnEnterSegment();
    void OnExitSegment();
    void OnAllEnemiesInSegmentKilled() { MarkHostagesSaved(); }
    bool CheckForFailState(EnemyCharacterController*& enemyToShootPlayer) const;  // true if an enemy was missed in his last segment
    void MarkEnemiesVisible();
    void HaveRemainingEnemiesShootAtPlayerIfAlive();
    void MarkHostagesSaved();

    Engine::Signal<> SignalOnWaypointPassed;  // dispatched when the playback goes on to the next segment, so never for the last waypoint

    // For authoring tools.
    const std::string& UndoMessage() const { return _undoMessage.Value(); }  // name of the current change in the undo history
    static constexpr std::string_view SegmentPlaceholder = "No previous waypoint assigned.";
    static Waypoint* LastSelectedWaypoint();
    static Waypoint* PreviousSelectedWaypoint();
    void OnSelectedInInspector();
    void AutoLink();  // appends this waypoint to the path that was selected last, or to another one
    void UnlinkBoth();
    void UnlinkPreviousWaypoint() { SetPreviousWaypoint({}); }
    void UnlinkNextWaypoint() { SetNextWaypoint({}); }
    bool IsWaypointLinkValid(const WaypointLinkDirection& direction) const;
    bool HasAnyConflictingLink() const;
    void FixPreviousWaypointLink();
    void FixNextWaypointLink();
    bool TryFindWaypointToLinkTo(Waypoint*& waypoint) const;
    void ScenePickerCallback(Waypoint& target, WaypointPickerMode mode, std::string& message, bool& terminatePicker);
    std::string DrawRotationFlipControlPointDegrees(int index) const;  // returns a label such as "0° -> 180°"
    void OnChanged();                                                  // removes the jump and its flips if no animation allows jumps

protected:
    void OnStart() override;

private:
    friend struct WaypointLinkDirection;
    void LinkWaypoint(Engine::Ref<Waypoint> newLink, const WaypointLinkDirection& direction);

    AnimatorPresets heroAnimationsToPlay;
    std::vector<Engine::Ref<WaypointSignal>> signalsOnWaypointPassed;
    bool _reload = false, _IsUnstable = false;
    float _jumpHeight = 0, _speedMult = 1;
    int _numFrontFlips = 0;
    Engine::Ref<Characters::Hero::AHeroFlipCurve> _FlipCurveOverride;
    Engine::Vec2 rotationSlerpBounds{0, 1};
    std::vector<float> _RotationFlipControlPoints;
    Level::AimingSequence _aimingSequence;
    Engine::Ref<Waypoint> _previousWaypoint, _nextWaypoint;
    Utils::OverridableString _undoMessage{"Waypoint Operation"};
    std::vector<std::shared_ptr<TutorialPauseEvent>> _TutorialPauseEvents;
};

}  // namespace Kelmar::Level
