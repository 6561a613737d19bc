#include <gtest/gtest.h>

#include <vector>

#include "diagnostics/debug/PhysicsDebugging.h"

using namespace Engine;
using Kelmar::Physics::PhysicsDebugging;

namespace {

struct Sketch : PhysicsDebugging::DebugDrawer {
    Engine::Color Color() const override { return Pen; }
    void SetColor(Engine::Color color) override { Pen = color; }
    void DrawLine(Vec3 from, Vec3 to) override {
        for (const Vec3& end : {from, to}) {
            Lowest = glm::min(Lowest, end);
            Highest = glm::max(Highest, end);
        }
        Colors.push_back(Pen);
        LengthDrawn += glm::distance(from, to);
    }
    Engine::Color Pen{0, 0, 1};
    std::vector<Engine::Color> Colors;
    Vec3 Lowest{1e9f}, Highest{-1e9f};
    float LengthDrawn = 0;
};

void ExpectNear(Vec3 a, Vec3 b) { EXPECT_NEAR(glm::distance(a, b), 0, 1e-4f) << a.x << ", " << a.y << ", " << a.z; }

}  // namespace

TEST(PhysicsDebuggingTest, DrawsTheEdgesOfBoxesAndTheirWay) {
    const Vec3 half{1, 2, 3};
    const Color red(1, 0, 0);
    Sketch box;
    PhysicsDebugging::DrawBox(Vec3(0), half, Quat(1, 0, 0, 0), red, box);
    EXPECT_EQ(box.Colors, std::vector<Color>(12, red));
    EXPECT_FLOAT_EQ(box.LengthDrawn, 4 * (2 + 4 + 6));
    ExpectNear(box.Lowest, -half);
    EXPECT_EQ(box.Pen, Color(0, 0, 1)) << "its own colour again";

    Sketch cast;
    PhysicsDebugging::DrawBoxCastBox(Vec3(0), half, Quat(1, 0, 0, 0), {0, -10, 0}, 5, red, cast);
    EXPECT_EQ(cast.Colors, std::vector<Color>(32, red));
    EXPECT_FLOAT_EQ(cast.LengthDrawn, 2 * box.LengthDrawn + 8 * 5);
    ExpectNear(cast.Lowest, {-1, -7, -3});

    ExpectNear(PhysicsDebugging::Box(Vec3(0), half, Math::FromEuler({0, 90, 0})).frontTopLeft(), {-3, 2, 1});
    ExpectNear(PhysicsDebugging::CastCenterOnCollision(Vec3(0), {0, 0, 10}, 2), {0, 0, 2});
    ExpectNear(PhysicsDebugging::CastCenterOnCollision(Vec3(1), Vec3(0), 2), Vec3(1));
}
