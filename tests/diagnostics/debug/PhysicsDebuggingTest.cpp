#include <gtest/gtest.h>

#include <vector>

#include "diagnostics/debug/PhysicsDebugging.h"

using namespace Engine;
using Kelmar::Physics::PhysicsDebugging;

namespace {

// Records the colour, bounds and total length of all lines.
struct RecordingDrawer : PhysicsDebugging::DebugDrawer {
    Engine::Color Color() const override { return CurrentColor; }
    void SetColor(Engine::Color color) override { CurrentColor = color; }
    void DrawLine(Vec3 from, Vec3 to) override {
        for (const Vec3& end : {from, to}) {
            Lowest = glm::min(Lowest, end);
            Highest = glm::max(Highest, end);
        }
        Colors.push_back(CurrentColor);
        TotalLength += glm::distance(from, to);
    }
    Engine::Color CurrentColor{0, 0, 1};
    std::vector<Engine::Color> Colors;
    Vec3 Lowest{1e9f}, Highest{-1e9f};
    float TotalLength = 0;
};

void ExpectNear(Vec3 actual, Vec3 expected) {
    EXPECT_NEAR(glm::distance(actual, expected), 0, 1e-4f) << actual.x << ", " << actual.y << ", " << actual.z;
}

}  // namespace

TEST(PhysicsDebuggingTest, DrawsTheEdgesOfBoxesAndBoxCasts) {
    const Vec3 halfSize{1, 2, 3};
    const Quat unrotated(1, 0, 0, 0);
    const Color red(1, 0, 0);
    RecordingDrawer box;
    PhysicsDebugging::DrawBox(Vec3(0), halfSize, unrotated, red, box);
    EXPECT_EQ(box.Colors, std::vector<Color>(12, red));
    EXPECT_FLOAT_EQ(box.TotalLength, 4 * (2 + 4 + 6));
    ExpectNear(box.Lowest, -halfSize);
    EXPECT_EQ(box.CurrentColor, Color(0, 0, 1)) << "the previous colour is restored";

    RecordingDrawer cast;
    PhysicsDebugging::DrawBoxCastBox(Vec3(0), halfSize, unrotated, {0, -10, 0}, 5, red, cast);
    EXPECT_EQ(cast.Colors, std::vector<Color>(32, red)) << "two boxes, and eight lines that connect their corners";
    EXPECT_FLOAT_EQ(cast.TotalLength, 2 * box.TotalLength + 8 * 5);
    ExpectNear(cast.Lowest, {-1, -7, -3});

    ExpectNear(PhysicsDebugging::Box(Vec3(0), halfSize, Math::FromEuler({0, 90, 0})).frontTopLeft(), {-3, 2, 1});
    ExpectNear(PhysicsDebugging::CastCenterOnCollision(Vec3(0), {0, 0, 10}, 2), {0, 0, 2});
    ExpectNear(PhysicsDebugging::CastCenterOnCollision(Vec3(1), Vec3(0), 2), Vec3(1));
}
