#include "engine/render/RibbonShape.h"

#include "engine/core/Math.h"
#include "engine/render/QuadShapes.h"

namespace Engine {
namespace {

constexpr int QuadsPerCap = 4;

// How a segment ends.
enum class Joint {
    Miter,     // the borders of both segments are extended until they meet
    RoundCap,  // at both ends of an open ribbon, and in sharp turns, where a miter would stick out too far
    Flat,      // where the ribbon runs back along itself; there is no gap to fill
};

struct RibbonPath {
    std::span<const Vec3> Points;
    bool IsClosed;

    int SegmentCount() const { return static_cast<int>(Points.size()) - 1; }
    Vec3 Direction(int segment) const {  // wraps around: segment -1 of a closed ribbon is the last segment
        const std::size_t start = static_cast<std::size_t>((segment + SegmentCount()) % SegmentCount());
        return glm::normalize(Points[start + 1] - Points[start]);
    }
    Joint JointBetween(int segment, int neighbour) const {
        constexpr float SharpTurn = -0.5f, TurnBack = -0.99f;  // cosines of the angle between the directions of two segments
        const bool hasNeighbour = IsClosed || (neighbour >= 0 && neighbour < SegmentCount());
        if (!hasNeighbour) return Joint::RoundCap;
        const float cosine = glm::dot(Direction(segment), Direction(neighbour));
        if (cosine >= SharpTurn) return Joint::Miter;
        return cosine > TurnBack ? Joint::RoundCap : Joint::Flat;
    }
};

// Returns the unit vector from the center line to the border. It is perpendicular to the ribbon and to the view direction.
Vec3 DirectionToBorder(const ViewPoint& view, Vec3 direction, Vec3 point) {
    return Math::Normalize(glm::cross(direction, ViewDirectionTo(view, point)));
}

struct SegmentEnd {
    Vec3 Point;
    Vec3 ToBorder;  // from the center line to the border, if half the width is 1; can be longer than 1 at a miter
    float HalfWidth;
    Rgba8 Color;
};

// Returns the end of a segment without a miter. `progress` is the position along the ribbon, from 0 to 1.
SegmentEnd MakeSegmentEnd(const RibbonStyle& style, const ViewPoint& view, Vec3 point, Vec3 direction, float progress) {
    return {.Point = point,
            .ToBorder = DirectionToBorder(view, direction, point),
            .HalfWidth = Math::Lerp(style.StartWidth, style.EndWidth, progress) / 2,
            .Color = Color(Math::Lerp(Vec4(style.StartColor), Vec4(style.EndColor), progress))};
}

// Returns the part of the direction that is perpendicular to the view direction, as a unit vector.
Vec3 DirectionOnScreen(const ViewPoint& view, Vec3 direction, Vec3 point) {
    const Vec3 viewDirection = ViewDirectionTo(view, point);
    return Math::Normalize(direction - viewDirection * glm::dot(direction, viewDirection));
}

// Returns SegmentEnd::ToBorder for a joint of two segments: the vector from the center line to the point where their borders meet, if half
// the width is 1. `direction` is the sum of the directions of both segments.
Vec3 ToBorderAtMiter(const ViewPoint& view, Vec3 direction, const SegmentEnd& end) {
    const Vec3 miter = DirectionToBorder(view, direction, end.Point);
    return miter / std::max(glm::dot(miter, end.ToBorder), 0.5f);  // limits the miter to twice the normal length
}

// Fills the quad of a segment. Returns the vertices after this quad.
QuadVertex* FillSegment(QuadVertex* quad, const SegmentEnd& a, const SegmentEnd& b) {
    quad[0] = {a.Point - a.ToBorder * a.HalfWidth, a.Color, {a.HalfWidth, -a.HalfWidth}};
    quad[1] = {a.Point + a.ToBorder * a.HalfWidth, a.Color, {a.HalfWidth, a.HalfWidth}};
    quad[2] = {b.Point + b.ToBorder * b.HalfWidth, b.Color, {b.HalfWidth, b.HalfWidth}};
    quad[3] = {b.Point - b.ToBorder * b.HalfWidth, b.Color, {b.HalfWidth, -b.HalfWidth}};
    return quad + 4;
}

// Fills the quads of a round cap. Returns the vertices after these quads.
QuadVertex* FillRoundCap(QuadVertex* quad, const SegmentEnd& end, Vec3 outward) {
    const Vec2 centerUV(end.HalfWidth, 0), borderUV(end.HalfWidth, end.HalfWidth);  // see RibbonShape.h

    // The cap is half a disc. Its border is divided into steps, two for each quad.
    constexpr int StepCount = 2 * QuadsPerCap;
    const auto borderVertex = [&](int step) {
        const float angle = static_cast<float>(step) * glm::pi<float>() / StepCount;
        const Vec3 position = end.Point + (end.ToBorder * std::cos(angle) + outward * std::sin(angle)) * end.HalfWidth;
        return QuadVertex{position, end.Color, borderUV};
    };

    // Each quad is a slice of the disc, with one vertex in the center and three on the border.
    for (int step = 0; step < StepCount; step += 2) {
        quad[0] = {end.Point, end.Color, centerUV};
        quad[1] = borderVertex(step);
        quad[2] = borderVertex(step + 1);
        quad[3] = borderVertex(step + 2);  // also the first border vertex of the next quad
        quad += 4;
    }
    return quad;
}

float LengthOf(std::span<const Vec3> points) {
    float length = 0;
    for (std::size_t i = 0; i + 1 < points.size(); ++i) length += glm::distance(points[i], points[i + 1]);
    return length;
}

}  // namespace

int CountRibbonQuads(std::span<const Vec3> points, bool isClosed) {
    const RibbonPath path{points, isClosed};
    int count = path.SegmentCount();
    for (int segment = 0; segment < path.SegmentCount(); ++segment)
        for (int neighbour : {segment - 1, segment + 1})
            if (path.JointBetween(segment, neighbour) == Joint::RoundCap) count += QuadsPerCap;
    return count;
}

void FillRibbon(QuadVertex* quads, std::span<const Vec3> points, const RibbonStyle& style, const ViewPoint& view) {
    const RibbonPath path{points, style.IsClosed};
    const float ribbonLength = LengthOf(points);
    float distance = 0;  // from the first point, along the ribbon
    for (int segment = 0; segment < path.SegmentCount(); ++segment) {
        const Vec3 startPoint = points[static_cast<std::size_t>(segment)], endPoint = points[static_cast<std::size_t>(segment) + 1];
        const Vec3 direction = path.Direction(segment);
        SegmentEnd start = MakeSegmentEnd(style, view, startPoint, direction, distance / ribbonLength);
        distance += glm::distance(startPoint, endPoint);
        SegmentEnd end = MakeSegmentEnd(style, view, endPoint, direction, distance / ribbonLength);

        // Extend the borders until they meet those of the neighbouring segments.
        const int previous = segment - 1, next = segment + 1;
        const Joint startJoint = path.JointBetween(segment, previous), endJoint = path.JointBetween(segment, next);
        if (startJoint == Joint::Miter) start.ToBorder = ToBorderAtMiter(view, direction + path.Direction(previous), start);
        if (endJoint == Joint::Miter) end.ToBorder = ToBorderAtMiter(view, direction + path.Direction(next), end);

        if (startJoint == Joint::RoundCap) quads = FillRoundCap(quads, start, DirectionOnScreen(view, -direction, startPoint));
        quads = FillSegment(quads, start, end);
        if (endJoint == Joint::RoundCap) quads = FillRoundCap(quads, end, DirectionOnScreen(view, direction, endPoint));
    }
}

}  // namespace Engine
