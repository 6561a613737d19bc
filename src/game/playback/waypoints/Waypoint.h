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

// The sweep of the aim along the segment that ends at its waypoint, and whom it concerns.
class AimingSequence {
public:
    static void Describe(Engine::TypeBuilder<AimingSequence>& type);

    bool IsEnabled() const { return _isEnabled; }
    void SetIsEnabled(bool enabled) { _isEnabled = enabled; }
    Engine::Vec2 AimTemporalBounds() const { return _AimTemporalBounds; }  // of full aim, in parts of the segment
    float StartAngle() const { return _startAngle; }                       // degrees, upwards
    float EndAngle() const { return _endAngle; }
    float AimingSpeedMultiplier() const { return _AimingSpeedMultiplier; }  // of bullet time's own speed
    const std::vector<Engine::Ref<BaseNonPlayerCharacterController>>& LinkedEnemies() const { return linkedEnemies; }  // hostages too
    const std::vector<Engine::Ref<Engine::Transform>>& PointsOfInterest() const { return _PointsOfInterest; }
    Waypoint* ParentWaypoint() const { return _parentWaypoint.Get(); }  // once that has started
    void AssignParentWaypoint(Waypoint& parent);

    // Authoring: other bounds keep the angle of each moment, unless that is switched off.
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

// A station of the hero's path. The way from one to the next is a segment. The waypoint at its end says how it is passed: how fast, with
// which jump, flips and aim, and what happens on arrival. Only hold, vertical movement and reload are read from the one at its
// beginning.
//
//     for (Waypoint* waypoint = section.StartingWaypoint().Get(); waypoint; waypoint = waypoint->NextWaypoint())
class Waypoint : public Engine::Component {
public:
    using AnimatorPresets = std::vector<Engine::Ref<WaypointAnimatorPreset>>;
    using TutorialPauseEvent = ::Entities::TimeScale::TutorialPauseEvents::TutorialPauseEvent;
    static void Describe(Engine::TypeBuilder<Waypoint>& type);

    Waypoint* PreviousWaypoint() const { return _previousWaypoint.Get(); }
    Waypoint* NextWaypoint() const { return _nextWaypoint.Get(); }
    // Both ends learn of it; in play, a next one that has a previous one keeps that.
    void SetPreviousWaypoint(Engine::Ref<Waypoint> waypoint);
    void SetNextWaypoint(Engine::Ref<Waypoint> waypoint);

    // Of the segment that ends here.
    float SpeedMult() const { return _speedMult; }    // of the hero's speed
    float JumpHeight() const { return _jumpHeight; }  // above the straight line at half time; 0: he runs
    int NumFrontFlips() const { return _numFrontFlips; }
    Engine::Ref<Characters::Hero::AHeroFlipCurve> FlipCurveOverride() const { return _FlipCurveOverride; }
    Engine::Vec2 RotationSlerpBounds() const { return rotationSlerpBounds; }                // while he turns to this heading
    std::vector<float>& RotationFlipControlPoints() { return _RotationFlipControlPoints; }  // between each pair he faces backwards
    Level::AimingSequence& AimingSequence() { return _aimingSequence; }
    const Level::AimingSequence& AimingSequence() const { return _aimingSequence; }
    bool IsAimingSequenceEnabled() const { return _aimingSequence.IsEnabled(); }
    void SetIsAimingSequenceEnabled(bool enabled) { _aimingSequence.SetIsEnabled(enabled); }
    const std::vector<std::shared_ptr<TutorialPauseEvent>>& TutorialPauseEvents() const { return _TutorialPauseEvents; }
    int GetDirection() const;  // along the world's x: 1, -1, or as before; 0 without a way here

    // Of the segment that begins here.
    std::optional<float> HoldDuration() const;  // none: no animation is played here
    float HoldDurationSeconds() const { return HoldDuration().value_or(0); }
    bool ResetMomentum() const { return HoldDuration().has_value(); }
    bool VerticalMovement() const;
    bool Reload() const { return _reload; }

    // On arrival.
    const AnimatorPresets& HeroAnimationsToPlay() const { return heroAnimationsToPlay; }
    void AddAnimatorPreset(Engine::Ref<WaypointAnimatorPreset> preset) { heroAnimationsToPlay.push_back(preset); }
    void RemoveUnstableAnimatorPresets();
    bool AllowsJumps() const;
    bool IsStableBefore() const;  // the hero can stop as he arrives
    bool HasStablePoint() const;  // or once the animation has been played

    // Called by the playback.
    void OnEnterSegment();
    void OnExitSegment();
    void OnAllEnemiesInSegmentKilled() { MarkHostagesSaved(); }
    bool CheckForFailState(EnemyCharacterController*& enemyToShootPlayer) const;  // somebody was left standing for good
    void MarkEnemiesVisible();
    void HaveRemainingEnemiesShootAtPlayerIfAlive();
    void MarkHostagesSaved();

    Engine::Signal<> SignalOnWaypointPassed;  // the segment that ends here is left: never that of the last waypoint

    // Authoring.
    const std::string& UndoMessage() const { return _undoMessage.Value(); }  // what the change that is being made is called
    static constexpr std::string_view SegmentPlaceholder = "No previous waypoint assigned.";
    static Waypoint* LastSelectedWaypoint();
    static Waypoint* PreviousSelectedWaypoint();
    void OnSelectedInInspector();
    void AutoLink();  // behind the path that was worked on last
    void UnlinkBoth();
    void UnlinkPreviousWaypoint() { SetPreviousWaypoint({}); }
    void UnlinkNextWaypoint() { SetNextWaypoint({}); }
    bool IsWaypointLinkValid(const WaypointLinkDirection& direction) const;
    bool HasAnyConflictingLink() const;
    void FixPreviousWaypointLink();
    void FixNextWaypointLink();
    bool TryFindWaypointToLinkTo(Waypoint*& waypoint) const;
    void ScenePickerCallback(Waypoint& target, WaypointPickerMode mode, std::string& message, bool& terminatePicker);
    std::string DrawRotationFlipControlPointDegrees(int index) const;  // "0° -> 180°"
    void OnChanged();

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
