#pragma once
#include <vector>

#include "engine/core/MathTypes.h"

// The arc of a jump: a straight way, raised by a bump that is yPeak high at half time.
namespace Kelmar::Curves::JumpParabola {

constexpr float Evaluate(float yPeak, float t) { return yPeak * (1 - (2 * t - 1) * (2 * t - 1)); }
float Evaluate(float startPos, float endPos, float yPeak, float t);
Engine::Vec3 Evaluate(Engine::Vec3 startPos, Engine::Vec3 endPos, float yPeak, float t);
void FillSegments(std::vector<Engine::Vec3>& output, int numPoints, Engine::Vec3 startPos, Engine::Vec3 endPos, float yPeak);  // pairs

}  // namespace Kelmar::Curves::JumpParabola
