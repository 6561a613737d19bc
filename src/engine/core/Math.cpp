#include "engine/core/Math.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Engine::Math {

namespace {

constexpr Vec3 AxisX{1, 0, 0}, AxisY{0, 1, 0}, AxisZ{0, 0, 1};
constexpr float NearlyZero = 1e-5f;

template <class V> V LerpVector(const V& a, const V& b, float t) {
    if (t <= 0) return a;
    if (t >= 1) return b;  // a + (b - a) may differ from b by a rounding error
    return a + (b - a) * t;
}

template <class V> V MoveVectorTowards(const V& current, const V& target, float maxStep) {
    const V offset = target - current;
    const float distance = glm::length(offset);
    if (distance <= maxStep || distance == 0) return target;
    return current + offset * (maxStep / distance);
}

template <class V> V NormalizeVector(const V& v) {
    const float length = glm::length(v);
    return length > NearlyZero ? v / length : V(0);
}

// The quaternions q and -q are the same rotation. This sign distinguishes them, except for half turns with a y of 0.
bool HasNegativeSign(Quat q) {
    const bool isHalfTurn = std::abs(q.w) < 1e-4f;
    return isHalfTurn ? q.y < 0 : q.w < 0;
}

float ToPositiveDegrees(float radians) { return Repeat(glm::degrees(radians), 360); }

// Returns the right axis of an object that looks along `forward`.
Vec3 FindRightAxis(Vec3 forward, Vec3 up) {
    const Vec3 right = Normalize(glm::cross(up, forward));
    if (right != Vec3(0)) return right;

    // `up` is zero or parallel to `forward`, so any axis that is perpendicular to `forward` is correct. Try several until one is not zero.
    const Vec3 perpendicularToX = Normalize(glm::cross(up, AxisX));
    if (perpendicularToX != Vec3(0)) return perpendicularToX;
    const Vec3 perpendicularToY = Normalize(glm::cross(AxisY, forward));
    return perpendicularToY != Vec3(0) ? perpendicularToY : -AxisZ;
}

// Returns half a turn around an axis that is perpendicular to the direction.
Quat HalfTurnPerpendicularTo(Vec3 direction) {
    const Vec3 axis = Normalize(glm::cross(AxisZ, direction));
    const bool isParallelToZ = axis == Vec3(0);
    return Quat(0, isParallelToZ ? AxisY : axis);
}

}  // namespace

float Clamp01(float value) { return Clamp(value, 0, 1); }
float Lerp(float a, float b, float t) { return LerpVector(a, b, t); }
Vec2 Lerp(Vec2 a, Vec2 b, float t) { return LerpVector(a, b, t); }
Vec3 Lerp(Vec3 a, Vec3 b, float t) { return LerpVector(a, b, t); }
Vec4 Lerp(Vec4 a, Vec4 b, float t) { return LerpVector(a, b, t); }
float LerpUnclamped(float a, float b, float t) { return a + (b - a) * t; }
float InverseLerp(float a, float b, float value) { return a == b ? 0 : Clamp01((value - a) / (b - a)); }

float SmoothStep(float a, float b, float t) {
    t = Clamp01(t);
    return a + (b - a) * (3 * t * t - 2 * t * t * t);
}

float Sign(float value) { return value < 0 ? -1.0f : 1.0f; }

float Repeat(float value, float length) {
    const float remainder = value - std::floor(value / length) * length;
    const bool isInRange = remainder >= 0 && remainder < length;  // false after a rounding error, or if the length is zero
    return isInRange ? remainder : 0;
}

int RoundToInt(double value) {
    using Limits = std::numeric_limits<int>;
    if (std::isnan(value)) return 0;
    return static_cast<int>(Clamp(std::nearbyint(value), Limits::min(), Limits::max()));
}

bool AreNearlyEqual(float a, float b) {
    const float largest = std::max({1.0f, std::abs(a), std::abs(b)});
    return a == b || (std::abs(a - b) <= 1e-6f * largest && std::isfinite(largest));
}

float MoveTowards(float current, float target, float maxStep) {
    if (std::abs(target - current) <= maxStep) return target;
    return current + Sign(target - current) * maxStep;
}
Vec2 MoveTowards(Vec2 current, Vec2 target, float maxStep) { return MoveVectorTowards(current, target, maxStep); }
Vec3 MoveTowards(Vec3 current, Vec3 target, float maxStep) { return MoveVectorTowards(current, target, maxStep); }

float SmoothDamp(float current, float target, float& velocity, float smoothTime, float deltaSeconds) {
    if (deltaSeconds <= 0) return current;

    // Move like a critically damped spring:
    //     distance(t) = (distance(0) + slope * t) * exp(-frequency * t)
    //     velocity(t) = (velocity(0) - frequency * slope * t) * exp(-frequency * t)
    const float frequency = 2 / std::max(smoothTime, 1e-4f);
    const float distance = current - target;
    const float slope = velocity + frequency * distance;
    const float decay = std::exp(-frequency * deltaSeconds);
    const float newDistance = (distance + slope * deltaSeconds) * decay;

    // Stop at the target instead of swinging beyond it.
    const bool hasPassedTarget = distance * newDistance < 0;
    if (hasPassedTarget) {
        velocity = 0;
        return target;
    }
    velocity = (velocity - frequency * slope * deltaSeconds) * decay;
    return target + newDistance;
}

Vec2 Normalize(Vec2 v) { return NormalizeVector(v); }
Vec3 Normalize(Vec3 v) { return NormalizeVector(v); }

Quat FromEuler(Vec3 degrees) {
    const Vec3 angles = glm::radians(degrees);
    return glm::angleAxis(angles.y, AxisY) * glm::angleAxis(angles.x, AxisX) * glm::angleAxis(angles.z, AxisZ);
}

// Returns the angles with which FromEuler() creates the rotation: first around z, then around x, then around y.
Vec3 ToEuler(Quat rotation) {
    // The columns of the matrix are the rotated axes.
    const glm::mat3 matrix = glm::mat3_cast(rotation);
    const Vec3 right = matrix[0], up = matrix[1], forward = matrix[2];
    const float cosX = std::sqrt(right.y * right.y + up.y * up.y);
    const float x = ToPositiveDegrees(std::atan2(-forward.y, cosX));

    // Gimbal lock: when looking straight up or down, y and z turn around the same axis. In this case, the result has a z of 0.
    const bool isGimbalLocked = cosX < 1e-4f;
    if (isGimbalLocked) return {x, ToPositiveDegrees(std::atan2(-right.z, right.x)), 0};

    const float y = ToPositiveDegrees(std::atan2(forward.x, forward.z));
    const float z = ToPositiveDegrees(std::atan2(right.y, up.y));
    return {x, y, z};
}

Quat LookRotation(Vec3 forward, Vec3 up) {
    const Vec3 z = Normalize(forward);
    const bool hasDirection = z != Vec3(0);  // false if the vector is nearly zero
    if (!hasDirection) return Quat(1, 0, 0, 0);

    // The rotation turns the axes of the world into these axes.
    const Vec3 x = FindRightAxis(z, up);
    const Vec3 y = glm::cross(z, x);
    return glm::normalize(glm::quat_cast(glm::mat3(x, y, z)));
}

Quat RotationBetween(Vec3 from, Vec3 to) {
    const Vec3 a = Normalize(from), b = Normalize(to);
    if (a == Vec3(0) || b == Vec3(0)) return Quat(1, 0, 0, 0);

    // Opposite directions have no direction halfway between them. The comparison is also false if the sum is NaN.
    const Vec3 sum = a + b;
    const bool hasHalfwayDirection = glm::length(sum) > 1e-4f;
    if (!hasHalfwayDirection) return HalfTurnPerpendicularTo(a);

    // A quaternion contains the cosine and sine of half the angle, which is the angle between `a` and the direction halfway to `b`.
    const Vec3 halfway = glm::normalize(sum);
    return glm::normalize(Quat(glm::dot(a, halfway), glm::cross(a, halfway)));
}

Quat NearerQuaternion(Quat a, Quat b) {
    const float dot = glm::dot(a, b);
    // If the rotations are half a turn apart, both ways are equally long, and rounding errors would decide the sign of `dot`. Compare the
    // signs of the quaternions instead: a turn from yaw -90 to yaw 90 then passes through yaw 0.
    const bool isHalfTurnApart = std::abs(dot) < 1e-4f;
    const bool mustNegate = isHalfTurnApart ? HasNegativeSign(a) != HasNegativeSign(b) : dot < 0;
    return mustNegate ? -b : b;
}

Quat Slerp(Quat a, Quat b, float t) {
    if (t >= 1) return b;
    if (t <= 0) return a;
    b = NearerQuaternion(a, b);
    const float dot = glm::dot(a, b);
    const bool isAlmostEqual = dot > 0.9995f;  // the formula below would divide by almost zero
    if (isAlmostEqual) return glm::normalize(a * (1 - t) + b * t);
    const float angle = std::acos(dot);
    return glm::normalize((a * std::sin((1 - t) * angle) + b * std::sin(t * angle)) / std::sin(angle));
}

Quat Nlerp(Quat a, Quat b, float t) {
    if (t >= 1) return b;
    if (t <= 0) return a;
    return glm::normalize(a * (1 - t) + NearerQuaternion(a, b) * t);
}

float Angle(Quat a, Quat b) {
    const float dot = std::abs(glm::dot(a, b));
    const bool isEqual = dot > 1 - 1e-6f;
    return isEqual ? 0 : glm::degrees(2 * std::acos(std::min(dot, 1.0f)));
}

Quat RotateTowards(Quat current, Quat target, float maxDegrees) {
    const float angle = Angle(current, target);
    if (angle <= maxDegrees || angle == 0) return target;
    return Slerp(current, target, maxDegrees / angle);
}

}  // namespace Engine::Math
