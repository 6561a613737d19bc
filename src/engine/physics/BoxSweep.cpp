#include "engine/physics/BoxSweep.h"
#include <algorithm>
#include <cfloat>
#include "engine/core/Math.h"

namespace Engine {
namespace {

// The corner, edge or face of a box that looks into a direction.
struct Feature {
    Vec3 middle;
    Vec3 extent[2]{};  // from the middle to its border, along each free axis
    int axis[2]{};
    int freedom = 0;  // 0 corner, 1 edge, 2 face
};

Feature FeatureTowards(const Box& box, Vec3 direction) {
    Feature feature{box.center};
    for (int i = 0; i < 3; ++i) {
        const float along = glm::dot(box.axis[i], direction);
        if (std::abs(along) < 1e-3f && feature.freedom < 2) {
            feature.extent[feature.freedom] = box.axis[i] * box.half[i];
            feature.axis[feature.freedom++] = i;
        } else {
            feature.middle += box.axis[i] * (along > 0 ? box.half[i] : -box.half[i]);
        }
    }
    return feature;
}

// The point of b's edge that is nearest to a's edge; false when they are parallel.
bool CrossEdges(const Box& a, const Feature& edgeA, const Box& b, const Feature& edgeB, Vec3& point) {
    const Vec3 u = a.axis[edgeA.axis[0]], v = b.axis[edgeB.axis[0]];
    const float cosine = glm::dot(u, v), squaredSine = 1 - cosine * cosine;
    if (squaredSine < 1e-5f) return false;
    const Vec3 offset = edgeA.middle - edgeB.middle;
    const float along = (glm::dot(offset, v) - cosine * glm::dot(offset, u)) / squaredSine;
    const float half = b.half[edgeB.axis[0]];
    point = edgeB.middle + v * std::clamp(along, -half, half);
    return true;
}

struct Polygon {
    Vec3 corners[12];
    int count = 0;

    void Add(Vec3 corner) { corners[count++] = corner; }
};

// What of the polygon lies on the inner side of the plane; all of it when nothing does, which only rounding can cause.
Polygon Clip(const Polygon& polygon, Vec3 planeNormal, float planeDistance) {
    Polygon inner;
    for (int i = 0; i < polygon.count; ++i) {
        const Vec3 from = polygon.corners[i], to = polygon.corners[(i + 1) % polygon.count];
        const float outsideFrom = glm::dot(from, planeNormal) - planeDistance, outsideTo = glm::dot(to, planeNormal) - planeDistance;
        if (outsideFrom <= 0) inner.Add(from);
        if ((outsideFrom < 0 && outsideTo > 0) || (outsideFrom > 0 && outsideTo < 0))
            inner.Add(from + (to - from) * (outsideFrom / (outsideFrom - outsideTo)));
    }
    return inner.count > 0 ? inner : polygon;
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
    const Vec3 reach = glm::abs(box.axis[0]) * box.half[0] + glm::abs(box.axis[1]) * box.half[1] + glm::abs(box.axis[2]) * box.half[2];
    return {box.center - reach, box.center + reach};
}

// Moving boxes overlap exactly while they overlap along each of 15 axes. Each axis gives an interval of the way; the hit is where
// the last interval begins.
Sweep SweepBoxes(const Box& a, Vec3 direction, float length, const Box& b, float& distance, Vec3& normal) {
    const Vec3 offset = b.center - a.center;
    float enter = -FLT_MAX, leave = FLT_MAX;
    bool inside = true;
    const auto meets = [&](Vec3 axis, float radius) {  // radius: both boxes' half widths along the axis
        const float gap = glm::dot(offset, axis), speed = glm::dot(direction, axis);
        inside &= std::abs(gap) < radius;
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

    float r[3][3];                   // |a.axis[i] . b.axis[j]|
    for (const int i : {1, 0, 2}) {  // the thin axis across the motion throws out most
        for (int j = 0; j < 3; ++j) r[i][j] = std::abs(glm::dot(a.axis[i], b.axis[j]));
        if (!meets(a.axis[i], a.half[i] + b.half[0] * r[i][0] + b.half[1] * r[i][1] + b.half[2] * r[i][2])) return Sweep::Miss;
    }
    for (int j = 0; j < 3; ++j)
        if (!meets(b.axis[j], b.half[j] + a.half[0] * r[0][j] + a.half[1] * r[1][j] + a.half[2] * r[2][j])) return Sweep::Miss;
    for (int i = 0; i < 3; ++i) {
        for (int j = 0; j < 3; ++j) {
            if (r[i][j] > 0.999999f) continue;  // parallel edges give no further axis
            const Vec3 axis = glm::cross(a.axis[i], b.axis[j]);
            const float scale = 1 / std::sqrt(glm::dot(axis, axis));  // from the axis itself: 1 - r * r has no digits left near 1
            const int i1 = (i + 1) % 3, i2 = (i + 2) % 3, j1 = (j + 1) % 3, j2 = (j + 2) % 3;
            const float radius = a.half[i1] * r[i2][j] + a.half[i2] * r[i1][j] + b.half[j1] * r[i][j2] + b.half[j2] * r[i][j1];
            if (!meets(axis * scale, radius * scale)) return Sweep::Miss;
        }
    }

    if (inside) {
        distance = 0;
        normal = -direction;
        return Sweep::StartsInside;
    }
    if (enter < 0) return Sweep::Miss;  // touches and moves away
    distance = enter;
    return Sweep::Hit;
}

Vec3 ContactPoint(const Box& a, const Box& b, Vec3 normal) {
    const Feature featureA = FeatureTowards(a, -normal), featureB = FeatureTowards(b, normal);
    Vec3 point;
    if (featureA.freedom == 1 && featureB.freedom == 1 && CrossEdges(a, featureA, b, featureB, point)) return point;

    // The smaller feature, cut to the larger one's extent. Edges and corners are four-cornered too, with corners that coincide.
    const bool aIsSmaller = featureA.freedom <= featureB.freedom;
    const Feature& smaller = aIsSmaller ? featureA : featureB;
    const Feature& larger = aIsSmaller ? featureB : featureA;
    const Box& largerBox = aIsSmaller ? b : a;
    Polygon region;
    for (const auto& [first, second] : {std::pair(-1.f, -1.f), {1.f, -1.f}, {1.f, 1.f}, {-1.f, 1.f}})
        region.Add(smaller.middle + smaller.extent[0] * first + smaller.extent[1] * second);
    for (int i = 0; i < larger.freedom; ++i) {
        const Vec3 axis = largerBox.axis[larger.axis[i]];
        const float middle = glm::dot(largerBox.center, axis), half = largerBox.half[larger.axis[i]];
        region = Clip(Clip(region, axis, middle + half), -axis, half - middle);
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
