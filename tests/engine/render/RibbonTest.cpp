#include "engine/render/Ribbon.h"

#include <gtest/gtest.h>

#include "engine/core/Math.h"
#include "engine/render/RibbonShape.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

// How far the quads reach from the line through their leg, and the largest gap between two legs' borders at a joint.
struct Measured {
    float Reach = 0, Gap = 0;
};
Measured Measure(const std::vector<Vec3>& way, float width) {
    ViewPoint view;
    view.Eye = {0, 0, -20};
    std::vector<QuadVertex> quads(static_cast<std::size_t>(CountRibbonQuads(way, false)) * 4);
    FillRibbon(quads.data(), way, {width, width, Color(1, 1, 1), Color(1, 1, 1)}, view);
    Measured result;
    std::size_t leg = 0;
    const QuadVertex* before = nullptr;
    for (const QuadVertex* quad = quads.data(); quad != quads.data() + quads.size(); quad += 4) {
        if (quad->UV.y == 0) {  // of a round end, around its middle
            for (int i = 0; i < 4; ++i) result.Reach = std::max(result.Reach, glm::distance(quad[i].Position, quad[0].Position));
            continue;
        }
        const Vec3 along = glm::normalize(way[leg + 1] - way[leg]);
        for (int i = 0; i < 4; ++i) {
            const Vec3 from = quad[i].Position - way[leg];
            result.Reach = std::max(result.Reach, glm::length(from - along * glm::dot(from, along)));
        }
        if (before)
            result.Gap = std::max(
                {result.Gap, glm::distance(before[2].Position, quad[1].Position), glm::distance(before[3].Position, quad[0].Position)});
        before = quad;
        ++leg;
    }
    EXPECT_EQ(leg + 1, way.size());
    return result;
}

TEST(RibbonShape, ALaserKeepsItsWidthAtBouncesAndWhereItRunsBack) {
    const Measured bounce = Measure({{-3, 0, 0}, {0, 2, 0}, {-3, 4, 0}, {0, 6, 0}}, 0.2f);
    EXPECT_NEAR(bounce.Reach, 0.1f, 0.001f);
    EXPECT_NEAR(bounce.Gap, 0, 0.001f);  // its borders meet
    // Support points behind the first bounce come in the order far, near.
    const Measured back = Measure({{-3, 0, 0}, {-0.4f, 1.73f, 0}, {0, 2, 0}, {-2.6f, 3.73f, 0}, {-0.4f, 2.27f, 0}, {-3, 4, 0}}, 0.2f);
    EXPECT_NEAR(back.Reach, 0.1f, 0.002f);
}

TEST(LineRenderer, PointsAreInItsOwnSpaceAndThoseBeyondTheCountAreIgnored) {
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

    void Fly(int frames, float step) {
        for (int i = 0; i < frames; ++i) {
            Trail.GetTransform().SetPosition(Trail.GetTransform().Position() + Vec3(step, 0, 0));
            World.RunFrame(0.05);
        }
    }
};

TEST(TrailRenderer, TheNewestPointStandsAtTheObjectAndOldOnesGo) {
    Flight flight;
    TrailRenderer& trail = flight.Trail;
    trail.SetTime(0.22f);
    flight.Fly(10, 1);
    EXPECT_EQ(trail.Point(0), Vec3(10, 0, 0));
    EXPECT_EQ(trail.Point(1), Vec3(9, 0, 0));
    EXPECT_EQ(trail.PointCount(), 5);
    trail.SetTime(0.12f);  // cuts at once
    EXPECT_EQ(trail.PointCount(), 3);
    flight.Fly(4, 0.01f);  // closer than a point's distance
    EXPECT_EQ(trail.PointCount(), 2);

    trail.SetEmitting(false);
    flight.Fly(1, 1);
    EXPECT_FLOAT_EQ(trail.Point(0).x, 10.04f);  // stays behind
    flight.Fly(3, 1);
    EXPECT_EQ(trail.PointCount(), 0);
}

TEST(TrailRenderer, APooledShotDrawsNoStreakFromItsLastLife) {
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
