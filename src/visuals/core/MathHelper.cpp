#include "visuals/core/MathHelper.h"

#include <cmath>

#include "engine/core/Math.h"

using namespace Engine;

namespace Brindle::Framework::Core::Helpers {

MathHelper::Spliting MathHelper::GetDistribution(float stepCount, float delayRatio) {
    if (stepCount <= 1) return {};
    const float delayCount = stepCount - 1;
    return {(1 - delayRatio) / stepCount, delayRatio / delayCount};
}

float MathHelper::Modulo(float value, float divisor) {
    if (value == 0 || divisor == 0) return 0;
    const float remainder = std::fmod(value, divisor);
    const bool isMultiple = remainder + EPSILON >= divisor || remainder == 0;
    return isMultiple ? divisor : remainder;
}

bool MathHelper::EqualsInTolerance(float value, float compare, float tolerance) { return std::abs(value - compare) <= tolerance; }
bool MathHelper::EqVector(Vec3 a, Vec3 b) { return IsEquel(a.x, b.x) && IsEquel(a.y, b.y); }

Vec2 MathHelper::GetRectPosition(float width, float height, float t) {
    constexpr float minSize = 0.0001f;  // avoids a division by zero
    if (width == 0) width = minSize;
    if (height == 0) height = minSize;

    // The parts of the perimeter that a horizontal and a vertical side take up.
    const float perimeter = 2 * (width + height);
    const float widthFraction = width / perimeter;
    const float heightFraction = height / perimeter;

    // The progress at the corners. The path goes clockwise, from the upper left corner at (0, 0).
    const float upperRight = widthFraction;
    const float lowerRight = widthFraction + heightFraction;
    const float lowerLeft = 2 * widthFraction + heightFraction;

    // Upper side, to the right.
    const float progress = Modulo(t, 1);
    if (progress < upperRight) return {width * progress / widthFraction, 0};

    // Right side, downwards.
    const float progressOnRight = progress - upperRight;
    if (progress < lowerRight) return {width, -height * progressOnRight / heightFraction};

    // Lower side, to the left.
    const float progressOnLower = progressOnRight - heightFraction;
    if (progress < lowerLeft) return {width * (1 - progressOnLower / widthFraction), -height};

    // Left side, upwards.
    const float progressOnLeft = progress - 2 * widthFraction - heightFraction;
    return {0, -height * (1 - progressOnLeft / heightFraction)};
}
Vec2 MathHelper::GetRectPositionUniform(float width, float height, float t) {
    const float progress = Modulo(t, 1);
    if (progress < 0.25f) return {4 * progress * width, 0};
    if (progress < 0.5f) return {width, -4 * (progress - 0.25f) * height};
    if (progress < 0.75f) return {(1 - 4 * (progress - 0.5f)) * width, -height};
    return {0, -(1 - 4 * (progress - 0.75f)) * height};
}
Vec2 MathHelper::GetCirclePosition(float xRadius, float yRadius, float t) {
    constexpr float fullCircle = 6.28f;  // radians
    const float angle = fullCircle * t;
    return {std::sin(angle) * xRadius, std::cos(angle) * yRadius};
}

float MathHelper::GetLineLength(std::span<const Vec2> path) {
    float length = 0;
    for (std::size_t i = 1; i < path.size(); ++i) length += glm::distance(path[i - 1], path[i]);
    return length;
}
// Returns the position at this distance from the start of the line. Positions behind the end of the line continue the last segment.
static Vec2 PositionAtDistance(std::span<const Vec2> path, float distance) {
    float distanceToSegment = 0;  // from the start of the line
    for (std::size_t i = 1; i < path.size(); ++i) {
        const Vec2 from = path[i - 1], to = path[i];
        const float segmentLength = glm::distance(from, to);
        const bool isLastSegment = i + 1 == path.size();
        const bool containsPosition = distanceToSegment + segmentLength >= distance || isLastSegment;
        if (segmentLength > 0 && containsPosition) {
            const float progress = (distance - distanceToSegment) / segmentLength;
            return from + (to - from) * progress;
        }
        distanceToSegment += segmentLength;
    }
    return path.back();
}

Vec2 MathHelper::GetLinePosition(std::span<const Vec2> path, float t, bool isLoop, float lineLength) {
    if (path.empty()) return Vec2(0);
    const bool isLengthUnknown = lineLength == -1;  // the default argument
    if (isLengthUnknown) lineLength = GetLineLength(path);
    if (lineLength == 0) return path.front();
    const float distance = isLoop ? Modulo(lineLength * t, lineLength) : lineLength * t;
    return PositionAtDistance(path, distance);
}

float MathHelper::AngleDirectionFromPosition(Vec3 start, Vec3 goal) {
    constexpr float degreesPerRadian = 57.29578f;
    return std::atan2(goal.y - start.y, goal.x - start.x) * degreesPerRadian;
}
Quat MathHelper::RotationFromVectors(Vec3 start, Vec3 goal, float shiftAngle) {
    return Math::FromEuler({0, 0, AngleDirectionFromPosition(start, goal) + shiftAngle});
}

}  // namespace Brindle::Framework::Core::Helpers
