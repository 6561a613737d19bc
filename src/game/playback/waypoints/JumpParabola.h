#pragma once
#include <vector>

#include "engine/core/MathTypes.h"

// The arc of a jump: the straight line from start to end, raised by a parabola of height yPeak. The progress t goes from 0 to 1.
namespace Kelmar::Curves::JumpParabola {

constexpr float Evaluate(float yPeak, float t) { return yPeak * (1 - (2 * t - 1) * (2 * t - 1)); }
float Evaluate(float startPos, float endPos, float yPeak, float t);
Engine::Vec3 Evaluate(Engine::Vec3 startPos, Engine::Vec3 endPos, float yPeak, float t);
// Approximates the arc by numPoints - 1 straight lines. The output contains the two end points of each line.
void FillSegments(std::vector<Engine::Vec3>& output, int numPoints, Engine::Vec3 startPos, Engine::Vec3 endPos, float yPeak);

}  // namespace Kelmar::Curves::JumpParabola
