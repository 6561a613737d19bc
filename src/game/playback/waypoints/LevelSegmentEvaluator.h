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

// The hero's motion as a pure function of time: nothing is simulated, so that any moment can be asked for.
namespace Kelmar::Level::LevelSegmentEvaluator {

constexpr float FLIP_DURATION = 0.25f;  // seconds for half a turn

// The first moment at which nobody linked to the segment is left is kept in it, and it tells.
EvaluatedFrame EvaluateByLocalTime(LevelSegment& segment, float localTime, const Characters::Hero::HeroCharacterController& hero);

float ToNormalizedTimeModulatedByHoldPhaseOnly(float localTime, const LevelSegment& segment);  // beyond 1 after its end
float ToNormalizedDistanceModulatedByPhaseDurations(float localTime, const LevelSegment& segment);
float EvaluateNormalizedSpeed(float localTime, float heroMoveSpeed, const LevelSegment& segment);
float EvaluateAccelerationPhase(const LevelSegmentPhase& phase, float localTime, float totalDistance);  // the part of the way
float EvaluateAccelerationPhaseSpeed(const LevelSegmentPhase& phase, float localTime);                  // units a second
float GetDirectionSign(const Waypoint* start, const Waypoint* end);
std::string GetWaypointName(const Waypoint* waypoint);  // "None" without one
Engine::Vec3 EvaluateHeroPosition(const Waypoint* start, const Waypoint& end, float tHorizontal, float tVertical);
Engine::Quat EvaluateYawByFlipControlPoints(const std::vector<float>& points, float t, float directionSign, float flipDuration);

// The aim fades in before full aiming and out after it. It ends early once all enemies are dealt with, and goes on into a segment that
// begins with full aim.
struct FullAiming {
    float Start, End;  // local time
};
FullAiming ComputeFullAimingStartAndEnd(const Waypoint* start, const Waypoint& end, float segmentDuration, float fadeDuration,
                                        std::optional<float> allEnemiesKilledAtLocalTime = {});
float EvaluateLaserIntensity(const Waypoint* start, const Waypoint& end, float localTime, std::optional<float> allEnemiesKilledAtLocalTime,
                             float segmentDuration, float fadeDuration);

}  // namespace Kelmar::Level::LevelSegmentEvaluator
