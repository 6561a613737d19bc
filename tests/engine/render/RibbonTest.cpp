#include "engine/render/Ribbon.h"

#include <gtest/gtest.h>

#include "engine/core/Math.h"
#include "engine/render/RibbonShape.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

float DistanceFromLine(Vec3 point, Vec3 lineStart, Vec3 lineEnd) {
    const Vec3 direction = glm::normalize(lineEnd - lineStart), offset = point - lineStart;
    return glm::length(offset - direction * glm::dot(offset, direction));
}

constexpr std::size_t CornersPerQuad = 4;

std::vector<QuadVertex> BuildRibbon(const std::vector<Vec3>& points, float width) {
    ViewPoint view;
    view.Eye = {0, 0, -20};
    std::vector<QuadVertex> corners(static_cast<std::size_t>(CountRibbonQuads(points, false)) * CornersPerQuad);
    FillRibbon(corners.data(), points, {width, width, Color(1, 1, 1), Color(1, 1, 1)}, view);
    return corners;
}

// Returns the largest distance of a corner from the center of the round cap, which is the first corner of each quad of the cap.
float MeasureCapRadius(const QuadVertex* quad) {
    float radius = 0;
    for (std::size_t i = 0; i < CornersPerQuad; ++i) radius = std::max(radius, glm::distance(quad[i].Position, quad[0].Position));
    return radius;
}

// Returns the largest distance of a corner from the line of the segment.
float MeasureHalfWidth(const QuadVertex* quad, Vec3 segmentStart, Vec3 segmentEnd) {
    float halfWidth = 0;
    for (std::size_t i = 0; i < CornersPerQuad; ++i)
        halfWidth = std::max(halfWidth, DistanceFromLine(quad[i].Position, segmentStart, segmentEnd));
    return halfWidth;
}

// A quad ends with its corners 2 and 3. They should be at the corners 1 and 0 of the next quad.
float MeasureGap(const QuadVertex* quad, const QuadVertex* nextQuad) {
    float gap = 0;
    gap = std::max(gap, glm::distance(quad[2].Position, nextQuad[1].Position));
    gap = std::max(gap, glm::distance(quad[3].Position, nextQuad[0].Position));
    return gap;
}

struct RibbonSize {
    float HalfWidth = 0;   // the largest half width of a segment or radius of a round cap
    float LargestGap = 0;  // between the ends of two neighbouring segments
};
RibbonSize BuildAndMeasureRibbon(const std::vector<Vec3>& points, float width) {
    const std::vector<QuadVertex> corners = BuildRibbon(points, width);
    RibbonSize size;
    std::size_t segment = 0;
    const QuadVertex* previousQuad = nullptr;
    for (std::size_t first = 0; first < corners.size(); first += CornersPerQuad) {
        const QuadVertex* quad = &corners[first];
        const bool isPartOfRoundCap = quad->UV.y == 0;
        if (isPartOfRoundCap) {
            size.HalfWidth = std::max(size.HalfWidth, MeasureCapRadius(quad));
            continue;
        }
        size.HalfWidth = std::max(size.HalfWidth, MeasureHalfWidth(quad, points[segment], points[segment + 1]));
        if (previousQuad) size.LargestGap = std::max(size.LargestGap, MeasureGap(previousQuad, quad));
        previousQuad = quad;
        ++segment;
    }
    EXPECT_EQ(segment + 1, points.size());
    return size;
}

TEST(RibbonShape, ALaserKeepsItsWidthWhereItBouncesOrReversesItsDirection) {
    const RibbonSize bouncing = BuildAndMeasureRibbon({{-3, 0, 0}, {0, 2, 0}, {-3, 4, 0}, {0, 6, 0}}, 0.2f);
    EXPECT_NEAR(bouncing.HalfWidth, 0.1f, 0.001f);
    EXPECT_NEAR(bouncing.LargestGap, 0, 0.001f);
    // Two of these points are in reverse order, so the line runs back.
    const RibbonSize reversing =
        BuildAndMeasureRibbon({{-3, 0, 0}, {-0.4f, 1.73f, 0}, {0, 2, 0}, {-2.6f, 3.73f, 0}, {-0.4f, 2.27f, 0}, {-3, 4, 0}}, 0.2f);
    EXPECT_NEAR(reversing.HalfWidth, 0.1f, 0.002f);
}

TEST(LineRenderer, UsesLocalPointsAndIgnoresInvalidIndices) {
    TestWorld world;
    LineRenderer& line = SceneObject::Make("Laser").Add<LineRenderer>();
    line.SetPoint(1, {0, 0, 30});
    EXPECT_EQ(line.PointCount(), 0);
    line.SetPoints(std::vector<Vec3>{{0, 0, 0}, {1, 0, 0}});
    line.SetPoint(1, {2, 0, 0});
    line.GetTransform().SetPosition({10, 5, 0});
    line.SetStartWidth(0.5f);
    EXPECT_EQ(line.WorldBounds().min, Vec3(9.75f, 4.75f, -0.25f));
    EXPECT_EQ(line.WorldBounds().max, Vec3(12.25f, 5.25f, 0.25f));
}

struct Flight {
    TestWorld World;
    TrailRenderer& Trail = SceneObject::Make("Shot").Add<TrailRenderer>();

    void Fly(int frameCount, float unitsPerFrame) {
        for (int i = 0; i < frameCount; ++i) {
            Trail.GetTransform().SetPosition(Trail.GetTransform().Position() + Vec3(unitsPerFrame, 0, 0));
            World.RunFrame(0.05);
        }
    }
};

TEST(TrailRenderer, StartsAtItsObjectAndDropsOldPoints) {
    Flight flight;
    TrailRenderer& trail = flight.Trail;
    trail.SetTime(0.22f);
    flight.Fly(10, 1);
    EXPECT_EQ(trail.Point(0), Vec3(10, 0, 0));
    EXPECT_EQ(trail.Point(1), Vec3(9, 0, 0));
    EXPECT_EQ(trail.PointCount(), 5);
    trail.SetTime(0.12f);  // shortens the trail immediately
    EXPECT_EQ(trail.PointCount(), 3);
    flight.Fly(4, 0.01f);  // less than the minimum distance between two points
    EXPECT_EQ(trail.PointCount(), 2);

    trail.SetEmitting(false);
    flight.Fly(1, 1);
    EXPECT_FLOAT_EQ(trail.Point(0).x, 10.04f);  // the trail no longer follows its object
    flight.Fly(3, 1);
    EXPECT_EQ(trail.PointCount(), 0);
}

TEST(TrailRenderer, DoesNotConnectToTheOldPositionAfterReactivation) {
    Flight flight;
    flight.Fly(5, 1);
    flight.Trail.GetSceneObject().SetActive(false);
    flight.Trail.GetTransform().SetPosition({100, 0, 0});
    flight.Trail.GetSceneObject().SetActive(true);
    flight.Fly(1, 1);
    ASSERT_GT(flight.Trail.PointCount(), 0);
    for (int i = 0; i < flight.Trail.PointCount(); ++i) EXPECT_GE(flight.Trail.Point(i).x, 100);
}

}  // namespace
