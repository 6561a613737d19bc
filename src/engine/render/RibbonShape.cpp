#include "engine/render/RibbonShape.h"

#include "engine/core/Math.h"
#include "engine/render/QuadShapes.h"

namespace Engine {
namespace {

constexpr int QuadsPerCap = 4;

// How a segment ends.
enum class Joint {
    Miter,     // the borders of two segments are extended until they meet
    RoundCap,  // at both ends of the ribbon, and in sharp turns, where a miter would stick out too far
    Flat,      // where the ribbon turns back on itself, like a laser after a bounce: the segments cover each other
};

struct Segments {
    std::span<const Vec3> Points;
    bool IsClosed;

    int Count() const { return static_cast<int>(Points.size()) - 1; }
    Vec3 Direction(int segment) const {
        const std::size_t start = static_cast<std::size_t>((segment + Count()) % Count());
        return glm::normalize(Points[start + 1] - Points[start]);
    }
    Joint JointBetween(int segment, int neighbour) const {
        constexpr float SharpTurn = -0.5f, TurnBack = -0.99f;  // cosines of the angle between the directions
        if (!IsClosed && (neighbour < 0 || neighbour >= Count())) return Joint::RoundCap;
        const float cosine = glm::dot(Direction(segment), Direction(neighbour));
        if (cosine >= SharpTurn) return Joint::Miter;
        return cosine > TurnBack ? Joint::RoundCap : Joint::Flat;
    }
};

// Unit vector from the centre line to the border, at a right angle to the ribbon and to the line of sight.
Vec3 SideOf(const ViewPoint& view, Vec3 direction, Vec3 point) {
    return Math::Normalize(glm::cross(direction, ViewDirectionTo(view, point)));
}

struct End {
    Vec3 Point;
    Vec3 Side;  // direction from the centre line to the border; longer than 1 at a miter
    float HalfWidth;
    Rgba8 Color;
};

void FillSegment(QuadVertex* quad, const End& a, const End& b) {
    quad[0] = {a.Point - a.Side * a.HalfWidth, a.Color, {a.HalfWidth, -a.HalfWidth}};
    quad[1] = {a.Point + a.Side * a.HalfWidth, a.Color, {a.HalfWidth, a.HalfWidth}};
    quad[2] = {b.Point + b.Side * b.HalfWidth, b.Color, {b.HalfWidth, b.HalfWidth}};
    quad[3] = {b.Point - b.Side * b.HalfWidth, b.Color, {b.HalfWidth, -b.HalfWidth}};
}

// Half a disc, as a fan around the end's point.
void FillRoundCap(QuadVertex* quads, const End& end, Vec3 outward) {
    const auto rim = [&](int step) {
        const float angle = static_cast<float>(step) * glm::pi<float>() / (2 * QuadsPerCap);
        const Vec3 position = end.Point + (end.Side * std::cos(angle) + outward * std::sin(angle)) * end.HalfWidth;
        return QuadVertex{position, end.Color, {end.HalfWidth, end.HalfWidth}};
    };
    for (int i = 0; i < QuadsPerCap; ++i, quads += 4) {
        quads[0] = {end.Point, end.Color, {end.HalfWidth, 0}};
        for (int corner = 0; corner < 3; ++corner) quads[corner + 1] = rim(2 * i + corner);
    }
}

}  // namespace

int CountRibbonQuads(std::span<const Vec3> points, bool isClosed) {
    const Segments segments{points, isClosed};
    int count = segments.Count();
    for (int segment = 0; segment < segments.Count(); ++segment)
        for (int neighbour : {segment - 1, segment + 1})
            count += segments.JointBetween(segment, neighbour) == Joint::RoundCap ? QuadsPerCap : 0;
    return count;
}

void FillRibbon(QuadVertex* quads, std::span<const Vec3> points, const RibbonStyle& look, const ViewPoint& view) {
    const Segments segments{points, look.IsClosed};
    float length = 0;
    for (std::size_t i = 0; i + 1 < points.size(); ++i) length += glm::distance(points[i], points[i + 1]);

    float distance = 0;  // from the first point, along the ribbon
    for (int segment = 0; segment < segments.Count(); ++segment) {
        const Vec3 direction = segments.Direction(segment);
        const auto makeEnd = [&](Vec3 point, Joint joint, int neighbour) {
            const float progress = distance / length;
            End end{point, SideOf(view, direction, point), Math::Lerp(look.StartWidth, look.EndWidth, progress) / 2,
                    Color(Math::Lerp(Vec4(look.StartColor), Vec4(look.EndColor), progress))};
            if (joint == Joint::Miter) {
                const Vec3 miter = SideOf(view, direction + segments.Direction(neighbour), point);
                end.Side = miter / std::max(glm::dot(miter, end.Side), 0.5f);
            }
            return end;
        };
        const auto addCap = [&](const End& end, Vec3 outward) {
            const Vec3 sight = ViewDirectionTo(view, end.Point);
            FillRoundCap(quads, end, Math::Normalize(outward - sight * glm::dot(outward, sight)));
            quads += 4 * QuadsPerCap;
        };

        const Vec3 startPoint = points[static_cast<std::size_t>(segment)], endPoint = points[static_cast<std::size_t>(segment) + 1];
        const Joint startJoint = segments.JointBetween(segment, segment - 1), endJoint = segments.JointBetween(segment, segment + 1);
        const End start = makeEnd(startPoint, startJoint, segment - 1);
        distance += glm::distance(startPoint, endPoint);
        const End end = makeEnd(endPoint, endJoint, segment + 1);

        if (startJoint == Joint::RoundCap) addCap(start, -direction);
        FillSegment(quads, start, end);
        quads += 4;
        if (endJoint == Joint::RoundCap) addCap(end, direction);
    }
}

}  // namespace Engine
