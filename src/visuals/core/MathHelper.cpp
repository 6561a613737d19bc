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
    const float rest = std::fmod(n, m);
    return rest + EPSILON >= m || rest == 0 ? m : rest;
}

bool MathHelper::EqualsInTolerance(float value, float compare, float tolerance) { return std::abs(value - compare) <= tolerance; }
bool MathHelper::EqVector(Vec3 a, Vec3 b) { return IsEquel(a.x, b.x) && IsEquel(a.y, b.y); }

Vec2 MathHelper::GetRectPosition(float width, float height, float t) {
    const float w = width == 0 ? 0.0001f : width, h = height == 0 ? 0.0001f : height;
    const float along = Modulo(t, 1), perimeter = 2 * (w + h), a = w / perimeter, b = h / perimeter;
    if (along < a) return {w * along / a, 0};
    if (along < a + b) return {w, -h * (along - a) / b};
    if (along < 2 * a + b) return {w * (1 - (along - a - b) / a), -h};
    return {0, -h * (1 - (along - 2 * a - b) / b)};
}
Vec2 MathHelper::GetRectPositionUniform(float width, float height, float t) {
    const float along = Modulo(t, 1);
    if (along < 0.25f) return {4 * along * width, 0};
    if (along < 0.5f) return {width, -4 * (along - 0.25f) * height};
    if (along < 0.75f) return {(1 - 4 * (along - 0.5f)) * width, -height};
    return {0, -(1 - 4 * (along - 0.75f)) * height};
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
    float before = 0;
    for (std::size_t i = 1; i < path.size(); ++i) {
        const float segment = glm::distance(path[i - 1], path[i]);
        const bool isLast = i + 1 == path.size();
        if (segment > 0 && (before + segment >= distance || isLast))
            return path[i - 1] + (path[i] - path[i - 1]) * ((distance - before) / segment);
        before += segment;
    }
    return path.back();
}

float MathHelper::AngleDirectionFromPosition(Vec3 start, Vec3 goal) { return std::atan2(goal.y - start.y, goal.x - start.x) * 57.29578f; }
Quat MathHelper::RotationFromVectors(Vec3 start, Vec3 goal, float shiftAngle) {
    return Math::FromEuler({0, 0, AngleDirectionFromPosition(start, goal) + shiftAngle});
}

}  // namespace Brindle::Framework::Core::Helpers
