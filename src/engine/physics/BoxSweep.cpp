#include "engine/physics/BoxSweep.h"
#include <algorithm>
#include <cfloat>
#include <optional>
#include "engine/core/Math.h"

namespace Engine {
namespace {

// A corner, edge or face of a box.
struct Feature {
    const Box& box;
    Vec3 center;
    int dimensions = 0;   // 0: corner, 1: edge, 2: face
    int axes[2]{};        // the box axes that an edge or face is parallel to, as indices in Box::axes
    Vec3 halfEdges[2]{};  // for each of these axes, the vector from the center to the border
};

// Returns the corner, edge or face of the box that is farthest in the given direction.
Feature FindSupportFeature(const Box& box, Vec3 direction) {
    constexpr float PerpendicularTolerance = 1e-3f;

    // Start at the center of the box, and move along each axis to the side that is farther in the given direction.
    Feature feature{box, box.center};
    for (int i = 0; i < 3; ++i) {
        const float cosine = glm::dot(box.axes[i], direction);
        const bool isPerpendicular = std::abs(cosine) < PerpendicularTolerance;
        const bool isFace = feature.dimensions == 2;  // a face cannot extend along a third axis
        if (isPerpendicular && !isFace) {
            // All points along this axis are equally far, so the result is an edge or a face that extends along the axis.
            feature.axes[feature.dimensions] = i;
            feature.halfEdges[feature.dimensions] = box.axes[i] * box.halfExtents[i];
            ++feature.dimensions;
        } else {
            feature.center += box.axes[i] * (cosine > 0 ? box.halfExtents[i] : -box.halfExtents[i]);
        }
    }
    return feature;
}

struct Edge {
    Vec3 center, direction;  // the direction is a unit vector
    float halfLength;
};

Edge MakeEdge(const Feature& feature) {
    const int axis = feature.axes[0];
    return {feature.center, feature.box.axes[axis], feature.box.halfExtents[axis]};
}

// Returns the point on the edge that is nearest to the line through the other edge. Returns nullopt if the edges are parallel.
std::optional<Vec3> FindNearestPoint(const Edge& edge, const Edge& otherEdge) {
    const float cosine = glm::dot(otherEdge.direction, edge.direction);
    const float squaredSine = 1 - cosine * cosine;
    const bool areParallel = squaredSine < 1e-5f;
    if (areParallel) return {};

    // Find the nearest point on the line through the edge, then limit it to the edge.
    const Vec3 offset = otherEdge.center - edge.center;
    const float offsetAlongEdge = glm::dot(offset, edge.direction);
    const float offsetAlongOtherEdge = glm::dot(offset, otherEdge.direction);
    const float distanceFromCenter = (offsetAlongEdge - cosine * offsetAlongOtherEdge) / squaredSine;
    return edge.center + edge.direction * std::clamp(distanceFromCenter, -edge.halfLength, edge.halfLength);
}

struct Polygon {
    Vec3 corners[12];  // enough for a quadrilateral that is clipped by four planes
    int count = 0;

    void Add(Vec3 corner) { corners[count++] = corner; }
};

// Returns a polygon with four corners. For an edge or a corner of a box, some or all of them coincide.
Polygon MakePolygon(const Feature& feature) {
    Polygon polygon;
    for (const Vec2& signs : {Vec2(-1, -1), Vec2(1, -1), Vec2(1, 1), Vec2(-1, 1)})
        polygon.Add(feature.center + feature.halfEdges[0] * signs.x + feature.halfEdges[1] * signs.y);
    return polygon;
}

// Cuts off the part of the polygon that is in front of the plane.
Polygon ClipByPlane(const Polygon& polygon, Vec3 planeNormal, float planeDistance) {
    Polygon clipped;
    for (int i = 0; i < polygon.count; ++i) {
        const Vec3 corner = polygon.corners[i];
        const Vec3 nextCorner = polygon.corners[(i + 1) % polygon.count];
        const float distance = glm::dot(corner, planeNormal) - planeDistance;
        const float nextDistance = glm::dot(nextCorner, planeNormal) - planeDistance;
        if (distance <= 0) clipped.Add(corner);

        // If the side from this corner to the next one crosses the plane, add the intersection as a new corner.
        const bool crossesPlane = (distance < 0 && nextDistance > 0) || (distance > 0 && nextDistance < 0);
        if (crossesPlane) clipped.Add(corner + (nextCorner - corner) * (distance / (distance - nextDistance)));
    }

    const bool isEmpty = clipped.count == 0;  // possible because of rounding errors
    return isEmpty ? polygon : clipped;
}

// Clips the polygon at both borders of each axis of the feature.
Polygon ClipAtBorders(Polygon polygon, const Feature& feature) {
    const Box& box = feature.box;
    for (int i = 0; i < feature.dimensions; ++i) {
        const Vec3 axis = box.axes[feature.axes[i]];
        const float center = glm::dot(box.center, axis);
        const float halfExtent = box.halfExtents[feature.axes[i]];
        polygon = ClipByPlane(polygon, axis, center + halfExtent);
        polygon = ClipByPlane(polygon, -axis, halfExtent - center);
    }
    return polygon;
}

// Returns the area in which two features touch: the one with fewer dimensions, clipped at the borders of the other one.
Polygon FindContactArea(const Feature& a, const Feature& b) {
    if (a.dimensions <= b.dimensions) return ClipAtBorders(MakePolygon(a), b);
    return ClipAtBorders(MakePolygon(b), a);
}

Vec3 CenterOf(const Polygon& polygon) {
    Vec3 cornerSum(0);
    for (int i = 0; i < polygon.count; ++i) cornerSum += polygon.corners[i];
    return cornerSum / float(polygon.count);
}

}  // namespace

bool MakeBox(const Mat4& localToWorld, Vec3 center, Vec3 size, Box& box) {
    box.center = Vec3(localToWorld * Vec4(center, 1));
    for (int i = 0; i < 3; ++i) {
        // The columns of the matrix are the axes of the object, multiplied by its scale.
        const Vec3 scaledAxis(localToWorld[i]);
        const float scale = glm::length(scaledAxis);
        const bool hasScale = scale > 1e-12f;  // false for NaN
        if (!hasScale) return false;
        box.axes[i] = scaledAxis / scale;
        box.halfExtents[i] = 0.5f * std::abs(size[i]) * scale;
    }
    return true;
}

Box MakeBox(Vec3 center, Quat orientation, Vec3 halfExtents) {
    const glm::mat3 axes = glm::mat3_cast(orientation);
    return {center, {axes[0], axes[1], axes[2]}, halfExtents};
}

Bounds BoundsOf(const Box& box) {
    const Vec3 extent = glm::abs(box.axes[0]) * box.halfExtents[0] + glm::abs(box.axes[1]) * box.halfExtents[1] +
                        glm::abs(box.axes[2]) * box.halfExtents[2];
    return {box.center - extent, box.center + extent};
}

// Separating axis test for a moving box. Two boxes overlap if their projections overlap on each of 15 axes. Each axis gives the interval of
// the movement in which the projections overlap. The boxes hit each other where the last of these intervals begins.
SweepResult SweepBoxes(const Box& a, Vec3 direction, float length, const Box& b, float& distance, Vec3& normal) {
    const Vec3 offset = b.center - a.center;
    float overlapBegin = -FLT_MAX, overlapEnd = FLT_MAX;  // the part of the movement in which the projections overlap on all tested axes
    bool overlapsAtStart = true;
    // Returns false if the boxes cannot hit each other during the movement. `radius` is half the sum of the widths of both boxes along the
    // axis.
    const auto testAxis = [&](Vec3 axis, float radius) {
        const float centerDistance = glm::dot(offset, axis);
        const float speed = glm::dot(direction, axis);
        overlapsAtStart &= std::abs(centerDistance) < radius;
        if (std::abs(speed) < 1e-7f) return std::abs(centerDistance) < radius;

        float begin = (centerDistance - radius) / speed;
        float end = (centerDistance + radius) / speed;
        if (begin > end) std::swap(begin, end);
        if (begin > overlapBegin) {
            overlapBegin = begin;
            normal = speed > 0 ? -axis : axis;
        }
        overlapEnd = std::min(overlapEnd, end);
        return overlapBegin <= overlapEnd && overlapEnd >= 0 && overlapBegin <= length;
    };

    // Test the axes of `a`. The y axis comes first to rule out most boxes early.
    float absCosines[3][3];  // between axis i of `a` and axis j of `b`
    for (const int i : {1, 0, 2}) {
        for (int j = 0; j < 3; ++j) absCosines[i][j] = std::abs(glm::dot(a.axes[i], b.axes[j]));
        const float radius = a.halfExtents[i] + b.halfExtents[0] * absCosines[i][0] + b.halfExtents[1] * absCosines[i][1] +
                             b.halfExtents[2] * absCosines[i][2];
        if (!testAxis(a.axes[i], radius)) return SweepResult::Miss;
    }

    // Test the axes of `b`.
    for (int j = 0; j < 3; ++j) {
        const float radius = b.halfExtents[j] + a.halfExtents[0] * absCosines[0][j] + a.halfExtents[1] * absCosines[1][j] +
                             a.halfExtents[2] * absCosines[2][j];
        if (!testAxis(b.axes[j], radius)) return SweepResult::Miss;
    }

    // Test the cross products of an edge of `a` and an edge of `b`.
    for (int i = 0; i < 3; ++i) {
        for (int j = 0; j < 3; ++j) {
            const bool areParallel = absCosines[i][j] > 0.999999f;  // the cross product would be almost zero
            if (areParallel) continue;
            const Vec3 axis = glm::cross(a.axes[i], b.axes[j]);
            // Do not compute this length from the cosine: the result would be inexact for nearly parallel edges.
            const float normalization = 1 / std::sqrt(glm::dot(axis, axis));
            const int i1 = (i + 1) % 3, i2 = (i + 2) % 3, j1 = (j + 1) % 3, j2 = (j + 2) % 3;
            const float radius = a.halfExtents[i1] * absCosines[i2][j] + a.halfExtents[i2] * absCosines[i1][j] +
                                 b.halfExtents[j1] * absCosines[i][j2] + b.halfExtents[j2] * absCosines[i][j1];
            if (!testAxis(axis * normalization, radius * normalization)) return SweepResult::Miss;
        }
    }

    if (overlapsAtStart) {
        distance = 0;
        normal = -direction;
        return SweepResult::StartsInside;
    }
    if (overlapBegin < 0) return SweepResult::Miss;  // the boxes only touch at the start, and do not move into each other
    distance = overlapBegin;
    return SweepResult::Hit;
}

Vec3 ContactPoint(const Box& a, const Box& b, Vec3 normal) {
    // Find the corner, edge or face of each box that touches the other box.
    const Feature featureA = FindSupportFeature(a, -normal);
    const Feature featureB = FindSupportFeature(b, normal);

    // Two edges that are not parallel touch at a single point.
    const bool areEdges = featureA.dimensions == 1 && featureB.dimensions == 1;
    if (areEdges) {
        const std::optional<Vec3> point = FindNearestPoint(MakeEdge(featureB), MakeEdge(featureA));
        if (point) return *point;
    }

    const Polygon contactArea = FindContactArea(featureA, featureB);
    return ClosestPoint(b, CenterOf(contactArea));
}

bool CastRay(Vec3 origin, Vec3 direction, float length, const Box& box, float& distance, Vec3& normal) {
    // Slab test: the ray is inside the box where it is between both faces along each of the three axes.
    const Vec3 offset = box.center - origin;
    float entryDistance = -FLT_MAX, exitDistance = FLT_MAX;
    for (int i = 0; i < 3; ++i) {
        const float centerDistance = glm::dot(offset, box.axes[i]);
        const float directionAlongAxis = glm::dot(direction, box.axes[i]);
        const bool isParallelToFaces = std::abs(directionAlongAxis) < 1e-8f;
        if (isParallelToFaces) {
            if (std::abs(centerDistance) > box.halfExtents[i]) return false;  // the ray is always outside the two faces
            continue;
        }

        // Find where the ray is between the two faces.
        float begin = (centerDistance - box.halfExtents[i]) / directionAlongAxis;
        float end = (centerDistance + box.halfExtents[i]) / directionAlongAxis;
        if (begin > end) std::swap(begin, end);

        // The ray enters the box when it is between the faces of all three axes.
        if (begin > entryDistance) {
            entryDistance = begin;
            normal = directionAlongAxis > 0 ? -box.axes[i] : box.axes[i];
        }
        exitDistance = std::min(exitDistance, end);
        if (entryDistance > exitDistance) return false;
    }

    // A negative distance means that the ray starts inside the box, or that the box is behind it.
    if (entryDistance < 0 || entryDistance > length) return false;
    distance = entryDistance;
    return true;
}

Vec3 ClosestPoint(const Box& box, Vec3 point) {
    const Vec3 offset = point - box.center;
    Vec3 closest = box.center;
    for (int i = 0; i < 3; ++i) closest += box.axes[i] * std::clamp(glm::dot(offset, box.axes[i]), -box.halfExtents[i], box.halfExtents[i]);
    return closest;
}

}  // namespace Engine
