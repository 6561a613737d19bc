#include "engine/core/Math.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Engine::Math {

namespace {

constexpr Vec3 Right{1, 0, 0}, Up{0, 1, 0}, Forward{0, 0, 1};
constexpr float NearlyZero = 1e-5f;

template <class V> V LerpOf(const V& a, const V& b, float t) {
    if (t >= 1) return b;  // exactly b, without the rounding error of the sum
    return t <= 0 ? a : a + (b - a) * t;
}

template <class V> V MoveTowardsOf(const V& a, const V& b, float step) {
    const V offset = b - a;
    const float distance = glm::length(offset);
    return distance <= step || distance == 0 ? b : a + offset * (step / distance);
}

template <class V> V NormalizeOf(const V& v) {
    const float length = glm::length(v);
    return length > NearlyZero ? v / length : V(0);
}

bool HasNegativeSign(Quat q) { return std::abs(q.w) < 1e-4f ? q.y < 0 : q.w < 0; }

float ToPositiveDegrees(float radians) { return Repeat(glm::degrees(radians), 360); }

}  // namespace

float Clamp01(float value) { return Clamp(value, 0, 1); }
float Lerp(float a, float b, float t) { return LerpOf(a, b, t); }
Vec2 Lerp(Vec2 a, Vec2 b, float t) { return LerpOf(a, b, t); }
Vec3 Lerp(Vec3 a, Vec3 b, float t) { return LerpOf(a, b, t); }
Vec4 Lerp(Vec4 a, Vec4 b, float t) { return LerpOf(a, b, t); }
float LerpUnclamped(float a, float b, float t) { return a + (b - a) * t; }
float InverseLerp(float a, float b, float value) { return a == b ? 0 : Clamp01((value - a) / (b - a)); }

float SmoothStep(float a, float b, float x) {
    x = Clamp01(x);
    return a + (b - a) * (3 * x * x - 2 * x * x * x);
}

float Sign(float value) { return value < 0 ? -1.0f : 1.0f; }

float Repeat(float t, float length) {
    const float remainder = t - std::floor(t / length) * length;
    return remainder >= 0 && remainder < length ? remainder : 0;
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

float MoveTowards(float a, float b, float step) { return std::abs(b - a) <= step ? b : a + Sign(b - a) * step; }
Vec2 MoveTowards(Vec2 a, Vec2 b, float step) { return MoveTowardsOf(a, b, step); }
Vec3 MoveTowards(Vec3 a, Vec3 b, float step) { return MoveTowardsOf(a, b, step); }

float SmoothDamp(float x, float goal, float& velocity, float time, float delta) {
    if (delta <= 0) return x;
    // The exact solution for a critically damped spring, so that the result does not depend on the frame rate.
    const float stiffness = 2 / std::max(time, 1e-4f);
    const float distance = x - goal;
    const float pull = velocity + stiffness * distance;
    const float decay = std::exp(-stiffness * delta);
    const float newDistance = (distance + pull * delta) * decay;
    if (distance * newDistance < 0) {  // beyond the goal
        velocity = 0;
        return goal;
    }
    velocity = (velocity - stiffness * pull * delta) * decay;
    return goal + newDistance;
}

Vec2 Normalize(Vec2 v) { return NormalizeOf(v); }
Vec3 Normalize(Vec3 v) { return NormalizeOf(v); }

Quat FromEuler(Vec3 degrees) {
    const Vec3 angles = glm::radians(degrees);
    return glm::angleAxis(angles.y, Up) * glm::angleAxis(angles.x, Right) * glm::angleAxis(angles.z, Forward);
}

Vec3 ToEuler(Quat rotation) {
    const glm::mat3 m = glm::mat3_cast(rotation);
    const float cosX = std::sqrt(m[0][1] * m[0][1] + m[1][1] * m[1][1]);
    const float x = std::atan2(-m[2][1], cosX);
    // When looking straight up or down, y and z turn around the same axis.
    if (cosX < 1e-4f) return {ToPositiveDegrees(x), ToPositiveDegrees(std::atan2(-m[0][2], m[0][0])), 0};
    return {ToPositiveDegrees(x), ToPositiveDegrees(std::atan2(m[2][0], m[2][2])), ToPositiveDegrees(std::atan2(m[0][1], m[1][1]))};
}

Quat LookRotation(Vec3 forward, Vec3 up) {
    const Vec3 z = Normalize(forward);
    if (z == Vec3(0)) return Quat(1, 0, 0, 0);
    Vec3 x = Normalize(glm::cross(up, z));
    if (x == Vec3(0)) x = Normalize(glm::cross(up, Right));  // forward is parallel to up: as if it leaned slightly to the right
    if (x == Vec3(0)) x = Normalize(glm::cross(Up, z));
    if (x == Vec3(0)) x = -Forward;
    return glm::normalize(glm::quat_cast(glm::mat3(x, glm::cross(z, x), z)));
}

Quat RotationBetween(Vec3 from, Vec3 to) {
    const Vec3 a = Normalize(from), b = Normalize(to);
    if (a == Vec3(0) || b == Vec3(0)) return Quat(1, 0, 0, 0);
    const Vec3 sum = a + b;
    if (glm::length(sum) > 1e-4f) {
        const Vec3 half = glm::normalize(sum);
        return glm::normalize(Quat(glm::dot(a, half), glm::cross(a, half)));
    }
    // Opposite directions: half a turn around any axis perpendicular to them.
    const Vec3 axis = Normalize(glm::cross(Forward, a));
    return Quat(0, axis == Vec3(0) ? Up : axis);
}

Quat NearerQuaternion(Quat a, Quat b) {
    const float dot = glm::dot(a, b);
    // If the rotations are half a turn apart, both ways are equally long, and the arbitrary signs of a and b would choose between them.
    // Such a pair always turns through yaw 0.
    const bool isOpposite = std::abs(dot) < 1e-4f ? HasNegativeSign(a) != HasNegativeSign(b) : dot < 0;
    return isOpposite ? -b : b;
}

Quat Slerp(Quat a, Quat b, float t) {
    if (t >= 1) return b;
    if (t <= 0) return a;
    b = NearerQuaternion(a, b);
    const float dot = glm::dot(a, b);
    if (dot > 0.9995f) return glm::normalize(a * (1 - t) + b * t);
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
    return dot > 1 - 1e-6f ? 0 : glm::degrees(2 * std::acos(std::min(dot, 1.0f)));
}

Quat RotateTowards(Quat a, Quat b, float degrees) {
    const float angle = Angle(a, b);
    return angle <= degrees || angle == 0 ? b : Slerp(a, b, degrees / angle);
}

}  // namespace Engine::Math
