#include "engine/physics/BoxSweep.h"
#include <algorithm>
#include <cfloat>
#include "engine/core/Math.h"

namespace Engine {
namespace {

// The corner, edge or face of a box that is farthest in some direction.
struct Feature {
    Vec3 center;
    Vec3 extent[2]{};    // from the center to the border, along each axis of an edge or face
    int axis[2]{};       // indices of these axes in Box::axis
    int dimensions = 0;  // 0: corner, 1: edge, 2: face
};

Feature FeatureTowards(const Box& box, Vec3 direction) {
    Feature feature{box.center};
    for (int i = 0; i < 3; ++i) {
        const float along = glm::dot(box.axis[i], direction);
        if (std::abs(along) < 1e-3f && feature.dimensions < 2) {
            feature.extent[feature.dimensions] = box.axis[i] * box.half[i];
            feature.axis[feature.dimensions] = i;
            ++feature.dimensions;
        } else {
            feature.center += box.axis[i] * (along > 0 ? box.half[i] : -box.half[i]);
        }
    }
    return feature;
}

// Finds the point on the edge of `b` that is nearest to the edge of `a`. Returns false if the edges are parallel.
bool FindNearestPoint(const Box& a, const Feature& edgeA, const Box& b, const Feature& edgeB, Vec3& point) {
    const Vec3 u = a.axis[edgeA.axis[0]], v = b.axis[edgeB.axis[0]];
    const float cosine = glm::dot(u, v), squaredSine = 1 - cosine * cosine;
    if (squaredSine < 1e-5f) return false;
    const Vec3 offset = edgeA.center - edgeB.center;
    const float along = (glm::dot(offset, v) - cosine * glm::dot(offset, u)) / squaredSine;
    const float half = b.half[edgeB.axis[0]];
    point = edgeB.center + v * std::clamp(along, -half, half);
    return true;
}

struct Polygon {
    Vec3 corners[12];
    int count = 0;

    void Add(Vec3 corner) { corners[count++] = corner; }
};

// Cuts off what lies outside of the plane. Returns the whole polygon if nothing would remain, which only rounding errors can cause.
Polygon Clip(const Polygon& polygon, Vec3 planeNormal, float planeDistance) {
    Polygon inside;
    for (int i = 0; i < polygon.count; ++i) {
        const Vec3 from = polygon.corners[i], to = polygon.corners[(i + 1) % polygon.count];
        const float fromDistance = glm::dot(from, planeNormal) - planeDistance, toDistance = glm::dot(to, planeNormal) - planeDistance;
        if (fromDistance <= 0) inside.Add(from);
        if ((fromDistance < 0 && toDistance > 0) || (fromDistance > 0 && toDistance < 0))
            inside.Add(from + (to - from) * (fromDistance / (fromDistance - toDistance)));
    }
    return inside.count > 0 ? inside : polygon;
}

}  // namespace

bool MakeBox(const Mat4& localToWorld, Vec3 center, Vec3 size, Box& box) {
    box.center = Vec3(localToWorld * Vec4(center, 1));
    for (int i = 0; i < 3; ++i) {
        const Vec3 column(localToWorld[i]);
        const float length = glm::length(column);
        if (!(length > 1e-12f)) return false;
        box.axis[i] = column / length;
        box.half[i] = 0.5f * std::abs(size[i]) * length;
    }
    return true;
}

Box MakeBox(Vec3 center, Quat orientation, Vec3 half) {
    const glm::mat3 axes = glm::mat3_cast(orientation);
    return {center, {axes[0], axes[1], axes[2]}, half};
}

Bounds BoundsOf(const Box& box) {
    const Vec3 extent = glm::abs(box.axis[0]) * box.half[0] + glm::abs(box.axis[1]) * box.half[1] + glm::abs(box.axis[2]) * box.half[2];
    return {box.center - extent, box.center + extent};
}

// Separating axis test for a moving box: the boxes overlap while their projections overlap on each of 15 axes. Each axis gives the
// interval of the path in which they do; the hit is where the last of these intervals begins.
SweepResult SweepBoxes(const Box& a, Vec3 direction, float length, const Box& b, float& distance, Vec3& normal) {
    const Vec3 offset = b.center - a.center;
    float enter = -FLT_MAX, leave = FLT_MAX;
    bool isOverlapping = true;
    // Returns false if this axis rules out a hit. `radius` is the sum of the half widths of both boxes along the axis.
    const auto testAxis = [&](Vec3 axis, float radius) {
        const float gap = glm::dot(offset, axis), speed = glm::dot(direction, axis);
        isOverlapping &= std::abs(gap) < radius;
        if (std::abs(speed) < 1e-7f) return std::abs(gap) < radius;
        float begin = (gap - radius) / speed, end = (gap + radius) / speed;
        if (begin > end) std::swap(begin, end);
        if (begin > enter) {
            enter = begin;
            normal = speed > 0 ? -axis : axis;
        }
        leave = std::min(leave, end);
        return enter <= leave && leave >= 0 && enter <= length;
    };

    // The axes of a. The y axis comes first: boxes are usually thin across their motion, so this axis rules out the most.
    float dots[3][3];  // |a.axis[i] . b.axis[j]|
    for (const int i : {1, 0, 2}) {
        for (int j = 0; j < 3; ++j) dots[i][j] = std::abs(glm::dot(a.axis[i], b.axis[j]));
        if (!testAxis(a.axis[i], a.half[i] + b.half[0] * dots[i][0] + b.half[1] * dots[i][1] + b.half[2] * dots[i][2]))
            return SweepResult::Miss;
    }
    // The axes of b.
    for (int j = 0; j < 3; ++j)
        if (!testAxis(b.axis[j], b.half[j] + a.half[0] * dots[0][j] + a.half[1] * dots[1][j] + a.half[2] * dots[2][j]))
            return SweepResult::Miss;
    // The cross products of one edge of each box.
    for (int i = 0; i < 3; ++i) {
        for (int j = 0; j < 3; ++j) {
            if (dots[i][j] > 0.999999f) continue;  // parallel edges have no such axis
            const Vec3 axis = glm::cross(a.axis[i], b.axis[j]);
            const float scale =
                1 / std::sqrt(glm::dot(axis, axis));  // the length from 1 - dot * dot would be inexact for nearly parallel edges
            const int i1 = (i + 1) % 3, i2 = (i + 2) % 3, j1 = (j + 1) % 3, j2 = (j + 2) % 3;
            const float radius = a.half[i1] * dots[i2][j] + a.half[i2] * dots[i1][j] + b.half[j1] * dots[i][j2] + b.half[j2] * dots[i][j1];
            if (!testAxis(axis * scale, radius * scale)) return SweepResult::Miss;
        }
    }

    if (isOverlapping) {
        distance = 0;
        normal = -direction;
        return SweepResult::StartsInside;
    }
    if (enter < 0) return SweepResult::Miss;  // they touch, but move apart
    distance = enter;
    return SweepResult::Hit;
}

Vec3 ContactPoint(const Box& a, const Box& b, Vec3 normal) {
    const Feature featureA = FeatureTowards(a, -normal), featureB = FeatureTowards(b, normal);
    Vec3 point;
    if (featureA.dimensions == 1 && featureB.dimensions == 1 && FindNearestPoint(a, featureA, b, featureB, point)) return point;

    // Clip the smaller feature to the extent of the larger one and take the average of the corners that remain. Edges and corners are
    // treated as quadrilaterals whose corners coincide.
    const bool aIsSmaller = featureA.dimensions <= featureB.dimensions;
    const Feature& smaller = aIsSmaller ? featureA : featureB;
    const Feature& larger = aIsSmaller ? featureB : featureA;
    const Box& largerBox = aIsSmaller ? b : a;
    Polygon region;
    for (const auto& [first, second] : {std::pair(-1.f, -1.f), {1.f, -1.f}, {1.f, 1.f}, {-1.f, 1.f}})
        region.Add(smaller.center + smaller.extent[0] * first + smaller.extent[1] * second);
    for (int i = 0; i < larger.dimensions; ++i) {
        const Vec3 axis = largerBox.axis[larger.axis[i]];
        const float center = glm::dot(largerBox.center, axis), half = largerBox.half[larger.axis[i]];
        region = Clip(Clip(region, axis, center + half), -axis, half - center);
    }
    point = Vec3(0);
    for (int i = 0; i < region.count; ++i) point += region.corners[i];
    return ClosestPoint(b, point / float(region.count));
}

bool CastRay(Vec3 origin, Vec3 direction, float length, const Box& box, float& distance, Vec3& normal) {
    const Vec3 offset = box.center - origin;
    float enter = -FLT_MAX, leave = FLT_MAX;
    for (int i = 0; i < 3; ++i) {
        const float gap = glm::dot(offset, box.axis[i]), speed = glm::dot(direction, box.axis[i]);
        if (std::abs(speed) < 1e-8f) {
            if (std::abs(gap) > box.half[i]) return false;
            continue;
        }
        float begin = (gap - box.half[i]) / speed, end = (gap + box.half[i]) / speed;
        if (begin > end) std::swap(begin, end);
        if (begin > enter) {
            enter = begin;
            normal = speed > 0 ? -box.axis[i] : box.axis[i];
        }
        leave = std::min(leave, end);
        if (enter > leave) return false;
    }
    if (enter < 0 || enter > length) return false;
    distance = enter;
    return true;
}

Vec3 ClosestPoint(const Box& box, Vec3 point) {
    const Vec3 offset = point - box.center;
    Vec3 closest = box.center;
    for (int i = 0; i < 3; ++i) closest += box.axis[i] * std::clamp(glm::dot(offset, box.axis[i]), -box.half[i], box.half[i]);
    return closest;
}

}  // namespace Engine
