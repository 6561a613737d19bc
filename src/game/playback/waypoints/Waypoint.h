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
struct WaypointLinkDirection;
enum class WaypointPickerMode;

class WaypointSignal : public Utils::SignalHolder {
public:
    static void Describe(Engine::TypeBuilder<WaypointSignal>& type);
};

// Part of a waypoint. Defines how the hero's aim sweeps while he runs to this waypoint, and which characters he meets on the way.
class AimingSequence {
public:
    static void Describe(Engine::TypeBuilder<AimingSequence>& type);

    bool IsEnabled() const { return _isEnabled; }
    void SetIsEnabled(bool enabled) { _isEnabled = enabled; }
    // The time at which the aim laser has faded in (x), and the time at which it begins to fade out (y). 0 is one fade duration after the
    // start of the segment, and 1 is one fade duration before its end. For exceptions, see ComputeFullAimingStartAndEnd().
    Engine::Vec2 AimTemporalBounds() const { return _AimTemporalBounds; }
    float StartAngle() const { return _startAngle; }  // in degrees; positive angles point up
    float EndAngle() const { return _endAngle; }
    float AimingSpeedMultiplier() const { return _AimingSpeedMultiplier; }  // multiplies the time scale of bullet time; 0 counts as 1
    // The enemies, hostages and bonus drones of the segment.
    const std::vector<Engine::Ref<BaseNonPlayerCharacterController>>& LinkedEnemies() const { return linkedEnemies; }
    const std::vector<Engine::Ref<Engine::Transform>>& PointsOfInterest() const { return _PointsOfInterest; }
    Waypoint* ParentWaypoint() const { return _parentWaypoint.Get(); }  // null before the waypoint's OnStart()
    void AssignParentWaypoint(Waypoint& parent);

    // For authoring tools. If _preserveAnglesWhileEditingTiming is true and the old bounds differ, SetAimTemporalBounds() also changes the
    // start and end angles, so that the aim keeps its angle at every moment.
    void SetAimTemporalBounds(Engine::Vec2 bounds);
    void GetParametricLinearFunc(float& slope, float& offset) const;  // angle = slope × time + offset; time as in AimTemporalBounds()

private:
    Engine::Ref<Waypoint> _parentWaypoint;
    bool _isEnabled = false, _preserveAnglesWhileEditingTiming = true;
    Engine::Vec2 _AimTemporalBounds{0, 1};
    float _startAngle = 0, _endAngle = 0, _AimingSpeedMultiplier = 1;
    std::vector<Engine::Ref<BaseNonPlayerCharacterController>> linkedEnemies;
    std::vector<Engine::Ref<Engine::Transform>> _PointsOfInterest;
};

// A point of the hero's path. The path from one waypoint to the next is called a segment. The waypoint at the end of a segment defines the
// speed, jump, flips and aim of the segment, and what happens when the hero arrives. The waypoint at the start of a segment defines the
// hold, the vertical movement and the reload.
//
// This loop follows the path from the start of a section. In a built level, the path continues into the next sections:
//
//     for (Waypoint* waypoint = section.StartingWaypoint().Get(); waypoint; waypoint = waypoint->NextWaypoint())
class Waypoint : public Engine::Component {
public:
    using AnimatorPresets = std::vector<Engine::Ref<WaypointAnimatorPreset>>;
    using TutorialPauseEvent = ::Entities::TimeScale::TutorialPauseEvents::TutorialPauseEvent;
    static void Describe(Engine::TypeBuilder<Waypoint>& type);

    Waypoint* PreviousWaypoint() const { return _previousWaypoint.Get(); }
    Waypoint* NextWaypoint() const { return _nextWaypoint.Get(); }
    // These two functions also link the other waypoint back to this one. Exception: while the game runs, several paths may lead to the same
    // waypoint. SetNextWaypoint() then leaves the other waypoint linked back to the first path.
    void SetPreviousWaypoint(Engine::Ref<Waypoint> waypoint);
    void SetNextWaypoint(Engine::Ref<Waypoint> waypoint);

    // ---- Properties of the segment that ends at this waypoint

    float SpeedMult() const { return _speedMult; }    // multiplies the hero's speed
    float JumpHeight() const { return _jumpHeight; }  // height of the jump above the straight line to this waypoint; 0 without a jump
    int NumFrontFlips() const { return _numFrontFlips; }
    Engine::Ref<Characters::Hero::AHeroFlipCurve> FlipCurveOverride() const { return _FlipCurveOverride; }
    // The hero turns to this waypoint's rotation while his eased progress in the segment is between these two values.
    Engine::Vec2 RotationSlerpBounds() const { return rotationSlerpBounds; }
    // Fractions of the time in which the hero moves. He runs backwards from the first fraction to the second, from the third to the fourth,
    // and so on.
    std::vector<float>& RotationFlipControlPoints() { return _RotationFlipControlPoints; }
    Level::AimingSequence& AimingSequence() { return _aimingSequence; }
    const Level::AimingSequence& AimingSequence() const { return _aimingSequence; }
    bool IsAimingSequenceEnabled() const { return _aimingSequence.IsEnabled(); }
    void SetIsAimingSequenceEnabled(bool enabled) { _aimingSequence.SetIsEnabled(enabled); }
    const std::vector<std::shared_ptr<TutorialPauseEvent>>& TutorialPauseEvents() const { return _TutorialPauseEvents; }
    int GetDirection() const;  // 1 towards positive x, -1 towards negative x, 0 if x is the same on the whole path up to here

    // ---- Properties of the segment that starts at this waypoint

    std::optional<float> HoldDuration() const;  // seconds that the hero waits here; nullopt if the waypoint has no animations
    float HoldDurationSeconds() const { return HoldDuration().value_or(0); }
    bool ResetMomentum() const { return HoldDuration().has_value(); }
    bool VerticalMovement() const;
    bool Reload() const { return _reload; }

    // ---- The hero's arrival at this waypoint

    const AnimatorPresets& HeroAnimationsToPlay() const { return heroAnimationsToPlay; }
    void AddAnimatorPreset(Engine::Ref<WaypointAnimatorPreset> preset) { heroAnimationsToPlay.push_back(preset); }
    // Keeps only the animations that are needed to make the hero stand, such as landing after a jump. Removes all others.
    void RemoveUnstableAnimatorPresets();
    bool AllowsJumps() const;
    bool IsStableBefore() const;  // returns true if the hero can stop here without playing the animations of this waypoint
    bool HasStablePoint() const;  // returns true if the hero can stop here, either before the animations or after one of them

    // ---- During a level

    void OnEnterSegment();
    void OnExitSegment();
    void OnAllEnemiesInSegmentKilled() { MarkHostagesSaved(); }
    // Returns true if the hero has missed his last chance to shoot one of the enemies.
    bool CheckForFailState(EnemyCharacterController*& missedEnemy) const;
    void MarkEnemiesVisible();
    void HaveRemainingEnemiesShootAtPlayerIfAlive();
    void MarkHostagesSaved();

    Engine::Signal<> SignalOnWaypointPassed;  // dispatched just before the hero enters the next segment

    // ---- For authoring tools

    const std::string& UndoMessage() const { return _undoMessage.Value(); }  // name of the current change in the undo history
    static constexpr std::string_view SegmentPlaceholder = "No previous waypoint assigned.";
    static Waypoint* LastSelectedWaypoint();
    static Waypoint* PreviousSelectedWaypoint();
    void OnSelectedInInspector();
    void AutoLink();  // appends this waypoint to another path, preferably the path that was selected last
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
    // Tools should call this function after changing this waypoint. Removes the jump and its flips unless an animation allows jumps.
    void OnChanged();

protected:
    void OnStart() override;

private:
    friend struct WaypointLinkDirection;
    void LinkWaypoint(Engine::Ref<Waypoint> newNeighbour, const WaypointLinkDirection& direction);
    void LinkBackFrom(Waypoint& newNeighbour, const WaypointLinkDirection& direction);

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
