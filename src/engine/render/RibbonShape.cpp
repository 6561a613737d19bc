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

struct Segments {
    std::span<const Vec3> Points;
    bool IsClosed;

    int Count() const { return static_cast<int>(Points.size()) - 1; }
    Vec3 Direction(int segment) const {  // wraps around: segment -1 of a closed ribbon is the last segment
        const std::size_t start = static_cast<std::size_t>((segment + Count()) % Count());
        return glm::normalize(Points[start + 1] - Points[start]);
    }
    Joint JointBetween(int segment, int neighbour) const {
        constexpr float SharpTurn = -0.5f, TurnBack = -0.99f;  // cosines of the angle between the directions of two segments
        const bool hasNeighbour = IsClosed || (neighbour >= 0 && neighbour < Count());
        if (!hasNeighbour) return Joint::RoundCap;
        const float cosine = glm::dot(Direction(segment), Direction(neighbour));
        if (cosine >= SharpTurn) return Joint::Miter;
        return cosine > TurnBack ? Joint::RoundCap : Joint::Flat;
    }
};

// Returns the unit vector from the center line to the border. It is perpendicular to the ribbon and to the view direction.
Vec3 SideOf(const ViewPoint& view, Vec3 direction, Vec3 point) {
    return Math::Normalize(glm::cross(direction, ViewDirectionTo(view, point)));
}

struct SegmentEnd {
    Vec3 Point;
    Vec3 Side;  // direction from the center line to the border; can be longer than 1 at a miter
    float HalfWidth;
    Rgba8 Color;
};

// Returns an end whose Side the caller still has to set. `progress` is the position along the ribbon, from 0 to 1.
SegmentEnd MakeEnd(const RibbonStyle& style, Vec3 point, float progress) {
    SegmentEnd end{};
    end.Point = point;
    end.HalfWidth = Math::Lerp(style.StartWidth, style.EndWidth, progress) / 2;
    end.Color = Color(Math::Lerp(Vec4(style.StartColor), Vec4(style.EndColor), progress));
    return end;
}

// Returns the part of the direction that is perpendicular to the view direction, as a unit vector.
Vec3 DirectionOnScreen(const ViewPoint& view, Vec3 direction, Vec3 point) {
    const Vec3 viewDirection = ViewDirectionTo(view, point);
    return Math::Normalize(direction - viewDirection * glm::dot(direction, viewDirection));
}

// Returns the Side for a joint of two segments: the vector from the center line to the point where their borders meet, if half the width
// is 1. `direction` is the sum of the directions of both segments.
Vec3 MiterSideOf(const ViewPoint& view, Vec3 direction, const SegmentEnd& end) {
    const Vec3 miter = SideOf(view, direction, end.Point);
    return miter / std::max(glm::dot(miter, end.Side), 0.5f);  // limits the miter to twice the normal length
}

void FillSegment(QuadVertex* quad, const SegmentEnd& a, const SegmentEnd& b) {
    quad[0] = {a.Point - a.Side * a.HalfWidth, a.Color, {a.HalfWidth, -a.HalfWidth}};
    quad[1] = {a.Point + a.Side * a.HalfWidth, a.Color, {a.HalfWidth, a.HalfWidth}};
    quad[2] = {b.Point + b.Side * b.HalfWidth, b.Color, {b.HalfWidth, b.HalfWidth}};
    quad[3] = {b.Point - b.Side * b.HalfWidth, b.Color, {b.HalfWidth, -b.HalfWidth}};
}

void FillRoundCap(QuadVertex* quads, const SegmentEnd& end, Vec3 outward) {
    // The cap is half a disc, which consists of triangles around the end's point. Each quad covers two of these triangles.
    const auto borderVertex = [&](int index) {
        const float angle = static_cast<float>(index) * glm::pi<float>() / (2 * QuadsPerCap);
        const Vec3 position = end.Point + (end.Side * std::cos(angle) + outward * std::sin(angle)) * end.HalfWidth;
        return QuadVertex{position, end.Color, {end.HalfWidth, end.HalfWidth}};
    };

    // A quad has one vertex in the center and three on the border. Neighbouring quads share a vertex on the border.
    for (int i = 0; i < QuadsPerCap; ++i) {
        QuadVertex* quad = quads + 4 * i;
        quad[0] = {end.Point, end.Color, {end.HalfWidth, 0}};
        for (int corner = 0; corner < 3; ++corner) quad[corner + 1] = borderVertex(2 * i + corner);
    }
}

float LengthOf(std::span<const Vec3> points) {
    float length = 0;
    for (std::size_t i = 0; i + 1 < points.size(); ++i) length += glm::distance(points[i], points[i + 1]);
    return length;
}

}  // namespace

int CountRibbonQuads(std::span<const Vec3> points, bool isClosed) {
    const Segments segments{points, isClosed};
    int count = segments.Count();
    for (int segment = 0; segment < segments.Count(); ++segment)
        for (int neighbour : {segment - 1, segment + 1})
            if (segments.JointBetween(segment, neighbour) == Joint::RoundCap) count += QuadsPerCap;
    return count;
}

void FillRibbon(QuadVertex* quads, std::span<const Vec3> points, const RibbonStyle& style, const ViewPoint& view) {
    const Segments segments{points, style.IsClosed};
    const float length = LengthOf(points);
    float distance = 0;  // from the first point, along the ribbon
    for (int segment = 0; segment < segments.Count(); ++segment) {
        const Vec3 direction = segments.Direction(segment);
        const auto makeEnd = [&](Vec3 point, Joint joint, int neighbour) {
            SegmentEnd end = MakeEnd(style, point, distance / length);
            end.Side = SideOf(view, direction, point);
            if (joint == Joint::Miter) end.Side = MiterSideOf(view, direction + segments.Direction(neighbour), end);
            return end;
        };
        const auto addCap = [&](const SegmentEnd& end, Vec3 outward) {
            FillRoundCap(quads, end, DirectionOnScreen(view, outward, end.Point));
            quads += 4 * QuadsPerCap;
        };

        const Vec3 startPoint = points[static_cast<std::size_t>(segment)], endPoint = points[static_cast<std::size_t>(segment) + 1];
        const Joint startJoint = segments.JointBetween(segment, segment - 1), endJoint = segments.JointBetween(segment, segment + 1);
        const SegmentEnd start = makeEnd(startPoint, startJoint, segment - 1);
        distance += glm::distance(startPoint, endPoint);
        const SegmentEnd end = makeEnd(endPoint, endJoint, segment + 1);

        if (startJoint == Joint::RoundCap) addCap(start, -direction);
        FillSegment(quads, start, end);
        quads += 4;
        if (endJoint == Joint::RoundCap) addCap(end, direction);
    }
}

}  // namespace Engine
