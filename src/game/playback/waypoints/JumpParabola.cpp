#include "game/playback/waypoints/JumpParabola.h"

#include "engine/core/Math.h"

using namespace Engine;

namespace Kelmar::Curves {

float JumpParabola::Evaluate(float startPos, float endPos, float yPeak, float t) {
    return Math::Lerp(startPos, endPos, t) + Evaluate(yPeak, t);
}
Vec3 JumpParabola::Evaluate(Vec3 startPos, Vec3 endPos, float yPeak, float t) {
    return Math::Lerp(startPos, endPos, t) + Vec3(0, Evaluate(yPeak, t), 0);
}

void JumpParabola::FillSegments(std::vector<Vec3>& output, int numPoints, Vec3 startPos, Vec3 endPos, float yPeak) {
    output.clear();
    if (numPoints < 2) return;
    for (int i = 0; i < numPoints; ++i) {
        const Vec3 point = Evaluate(startPos, endPos, yPeak, static_cast<float>(i) / static_cast<float>(numPoints - 1));
        output.push_back(point);
        const bool isBetweenTwoLines = i > 0 && i < numPoints - 1;
        if (isBetweenTwoLines) output.push_back(point);
    }
}

}  // namespace Kelmar::Curves
