#pragma once
#include <optional>
#include <string>
#include <vector>

#include "game/playback/waypoints/EvaluatedFrame.h"

namespace Kelmar::Characters::Hero {
class HeroCharacterController;
}
namespace Kelmar::Level {
class LevelSegment;
struct LevelSegmentPhase;
class Waypoint;
}  // namespace Kelmar::Level

// Computes the hero's pose at any moment of a segment.
namespace Kelmar::Level::LevelSegmentEvaluator {

constexpr float FLIP_DURATION = 0.25f;  // seconds to turn by 180° at a flip control point

// Returns the hero's pose. If the segment has an enabled aiming sequence, the first call after all its enemies have been killed also sets
// segment.AllEnemiesKilledAtLocalTime and calls segment.OnAllEnemiesKilled(). An enemy counts as killed when he is marked for death, a boss
// only when he is dead. Hostages and bonus drones never count as killed, so sequences that contain one are never completed.
EvaluatedFrame EvaluateByLocalTime(LevelSegment& segment, float localTime, const Characters::Hero::HeroCharacterController& hero);

// Returns the elapsed fraction of the time in which the hero moves: 0 while he waits at the start, above 1 after the end of the
// segment. Always 0 if he does not move.
float ToNormalizedTimeModulatedByHoldPhaseOnly(float localTime, const LevelSegment& segment);
// Returns the fraction of the distance that the hero has covered, from 0 to 1.
float ToNormalizedDistanceModulatedByPhaseDurations(float localTime, const LevelSegment& segment);
float EvaluateNormalizedSpeed(float localTime, float heroMoveSpeed, const LevelSegment& segment);  // returns 1 at full speed
// Both functions expect the time since the start of an acceleration, or until the end of a deceleration. The first returns the covered
// distance as a fraction of totalDistance, the second returns the speed in units per second.
float EvaluateAccelerationPhase(const LevelSegmentPhase& phase, float localTime, float totalDistance);
float EvaluateAccelerationPhaseSpeed(const LevelSegmentPhase& phase, float localTime);
float GetDirectionSign(const Waypoint* start, const Waypoint* end);
std::string GetWaypointName(const Waypoint* waypoint);  // returns "None" if waypoint is null
// Returns a position between start and end, or the end if start is null. In a jump, tVertical is the progress from 0 to 1; otherwise,
// tHorizontal is the progress.
Engine::Vec3 EvaluateHeroPosition(const Waypoint* start, const Waypoint& end, float tHorizontal, float tVertical);
Engine::Quat EvaluateYawByFlipControlPoints(const std::vector<float>& points, float t, float directionSign, float flipDuration);

// The part of a segment during which the aim laser has its full intensity. The laser fades in before Start and fades out after End. If the
// hero goes on aiming in the next segment without a fade, the part lasts until the end of the segment. Otherwise, if
// `allEnemiesKilledAtLocalTime` has a value, the part ends at this time, but not before Start.
struct FullAimingInterval {
    float Start, End;  // local times
};
FullAimingInterval ComputeFullAimingStartAndEnd(const Waypoint* start, const Waypoint& end, float segmentDuration, float fadeDuration,
                                                std::optional<float> allEnemiesKilledAtLocalTime = {});
float EvaluateLaserIntensity(const Waypoint* start, const Waypoint& end, float localTime, std::optional<float> allEnemiesKilledAtLocalTime,
                             float segmentDuration, float fadeDuration);

}  // namespace Kelmar::Level::LevelSegmentEvaluator
