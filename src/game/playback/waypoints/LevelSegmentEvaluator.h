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

// The hero's pose as a function of time. Nothing is simulated, so any moment of a segment can be evaluated, in any order.
namespace Kelmar::Level::LevelSegmentEvaluator {

constexpr float FLIP_DURATION = 0.25f;  // seconds to turn by 180° at a flip control point

// Calls segment.OnAllEnemiesKilled() once all enemies linked to the segment are killed, and stores the time in the segment.
EvaluatedFrame EvaluateByLocalTime(LevelSegment& segment, float localTime, const Characters::Hero::HeroCharacterController& hero);

float ToNormalizedTimeModulatedByHoldPhaseOnly(float localTime, const LevelSegment& segment);  // above 1 after the end of the segment
float ToNormalizedDistanceModulatedByPhaseDurations(float localTime, const LevelSegment& segment);
float EvaluateNormalizedSpeed(float localTime, float heroMoveSpeed, const LevelSegment& segment);
float EvaluateAccelerationPhase(const LevelSegmentPhase& phase, float localTime, float totalDistance);  // as a fraction of totalDistance
float EvaluateAccelerationPhaseSpeed(const LevelSegmentPhase& phase, float localTime);                  // in units per second
float GetDirectionSign(const Waypoint* start, const Waypoint* end);
std::string GetWaypointName(const Waypoint* waypoint);  // "None" if waypoint is null
Engine::Vec3 EvaluateHeroPosition(const Waypoint* start, const Waypoint& end, float tHorizontal, float tVertical);
Engine::Quat EvaluateYawByFlipControlPoints(const std::vector<float>& points, float t, float directionSign, float flipDuration);

// The time in which the laser has its full intensity. It fades in before Start and fades out after End. Full aiming ends early when all
// enemies are killed, but always lasts until the end of the segment if the next segment begins with full aiming.
struct FullAimingInterval {
    float Start, End;  // local times
};
FullAimingInterval ComputeFullAimingStartAndEnd(const Waypoint* start, const Waypoint& end, float segmentDuration, float fadeDuration,
                                                std::optional<float> allEnemiesKilledAtLocalTime = {});
float EvaluateLaserIntensity(const Waypoint* start, const Waypoint& end, float localTime, std::optional<float> allEnemiesKilledAtLocalTime,
                             float segmentDuration, float fadeDuration);

}  // namespace Kelmar::Level::LevelSegmentEvaluator
