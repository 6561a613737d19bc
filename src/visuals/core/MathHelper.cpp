#include "visuals/core/MathHelper.h"

#include <cmath>

#include "engine/core/Math.h"

using namespace Engine;

namespace Brindle::Framework::Core::Helpers {

MathHelper::Spliting MathHelper::GetDistribution(float split, float percentDelay) {
    if (split <= 1) return {};
    return {(1 - percentDelay) / split, percentDelay / (split - 1)};
}

float MathHelper::Modulo(float n, float m) {
    if (n == 0 || m == 0) return 0;
    const float remainder = std::fmod(n, m);
    return remainder + EPSILON >= m || remainder == 0 ? m : remainder;
}

bool MathHelper::EqualsInTolerance(float value, float compare, float tolerance) { return std::abs(value - compare) <= tolerance; }
bool MathHelper::EqVector(Vec3 a, Vec3 b) { return IsEquel(a.x, b.x) && IsEquel(a.y, b.y); }

Vec2 MathHelper::GetRectPosition(float width, float height, float t) {
    const float w = width == 0 ? 0.0001f : width, h = height == 0 ? 0.0001f : height;
    const float progress = Modulo(t, 1), perimeter = 2 * (w + h), wRatio = w / perimeter, hRatio = h / perimeter;
    if (progress < wRatio) return {w * progress / wRatio, 0};
    if (progress < wRatio + hRatio) return {w, -h * (progress - wRatio) / hRatio};
    if (progress < 2 * wRatio + hRatio) return {w * (1 - (progress - wRatio - hRatio) / wRatio), -h};
    return {0, -h * (1 - (progress - 2 * wRatio - hRatio) / hRatio)};
}
Vec2 MathHelper::GetRectPositionUniform(float width, float height, float t) {
    const float progress = Modulo(t, 1);
    if (progress < 0.25f) return {4 * progress * width, 0};
    if (progress < 0.5f) return {width, -4 * (progress - 0.25f) * height};
    if (progress < 0.75f) return {(1 - 4 * (progress - 0.5f)) * width, -height};
    return {0, -(1 - 4 * (progress - 0.75f)) * height};
}
Vec2 MathHelper::GetCirclePosition(float xRange, float yRange, float t) {
    constexpr float fullTurn = 6.28f;
    return {std::sin(fullTurn * t) * xRange, std::cos(fullTurn * t) * yRange};
}

float MathHelper::GetLineLength(std::span<const Vec2> path) {
    float length = 0;
    for (std::size_t i = 1; i < path.size(); ++i) length += glm::distance(path[i - 1], path[i]);
    return length;
}
Vec2 MathHelper::GetLinePosition(std::span<const Vec2> path, float t, bool outTGoToStart, float lineLength) {
    if (path.empty()) return Vec2(0);
    const float length = lineLength == -1 ? GetLineLength(path) : lineLength;
    if (length == 0) return path.front();
    const float distance = outTGoToStart ? Modulo(length * t, length) : length * t;
    float segmentStart = 0;
    for (std::size_t i = 1; i < path.size(); ++i) {
        const float segment = glm::distance(path[i - 1], path[i]);
        const bool isLast = i + 1 == path.size();
        if (segment > 0 && (segmentStart + segment >= distance || isLast))
            return path[i - 1] + (path[i] - path[i - 1]) * ((distance - segmentStart) / segment);
        segmentStart += segment;
    }
    return path.back();
}

float MathHelper::AngleDirectionFromPosition(Vec3 start, Vec3 goal) { return std::atan2(goal.y - start.y, goal.x - start.x) * 57.29578f; }
Quat MathHelper::RotationFromVectors(Vec3 start, Vec3 goal, float shiftAngle) {
    return Math::FromEuler({0, 0, AngleDirectionFromPosition(start, goal) + shiftAngle});
}

}  // namespace Brindle::Framework::Core::Helpers
