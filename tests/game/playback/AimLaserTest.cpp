#include "game/playback/aim/AimLaser.h"

#include <gtest/gtest.h>

#include "engine/core/Math.h"
#include "engine/render/Ribbon.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "tests/game/playback/Targets.h"
#include "tests/support/Allocations.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Kelmar;
using namespace Kelmar::Aiming;

namespace {

struct AimLaserTest : testing::Test {
    AimLaserTest() {
        SceneObject& hero = SceneObject::Make("Hero");
        hero.SetActive(false);
        Laser = &hero.Add<AimLaser>();
        Line = &SceneObject::Make("Line", &hero.GetTransform()).Add<LineRenderer>();
        Line->SetWidthMultiplier(0.4f);
        SetField(*Line, "_Points", std::vector<Vec3>(2));
        SetField(*Laser, "_rotationPivot", Ref<Transform>(&SceneObject::Make("Pivot", &hero.GetTransform()).GetTransform()));
        SetField(*Laser, "_startPoint", Ref<Transform>(&SceneObject::Make("Muzzle", &hero.GetTransform()).GetTransform()));
        SetField(*Laser, "_lineRenderer", Ref<LineRenderer>(Line));
        hero.SetActive(true);
        World.RunFrame();
    }
    void AimAt(Vec2 direction) {
        Laser->SetRotation(Math::LookRotation(Vec3(direction, 0)));
        Laser->UpdateRaycast();
    }
    // Returns the distance of each point of the line from the world's origin, rounded to two decimals.
    std::vector<float> PointDistances() const {
        std::vector<float> distances;
        for (int i = 0; i < Line->PointCount(); ++i) {
            const float distance = glm::length(Line->GetTransform().PointToWorld(Line->Point(i)));
            distances.push_back(std::round(distance * 100) / 100);
        }
        return distances;
    }

    TestWorld World{TestWorld::Content::Shipped};
    AimLaser* Laser;
    LineRenderer* Line;
};

}  // namespace

TEST_F(AimLaserTest, ItsWidthFollowsItsOpacity) {
    for (const float opacity : {0.f, 0.5f, 1.f}) {
        Laser->SetOpacity(opacity);
        EXPECT_FLOAT_EQ(Line->WidthMultiplier(), 0.4f * opacity);
        EXPECT_EQ(Laser->CurrentOpacity(), opacity);
    }
}

// At first, the laser ends at a wall 10 units away. Then a plate in front of the wall reflects it back to a wall behind the hero.
TEST_F(AimLaserTest, DrawsExtraPointsBesideEachCorner) {
    AddWall("Wall", {10.5f, 0}, {1, 4});
    AimAt({1, 0});
    EXPECT_EQ(PointDistances(), (std::vector<float>{0, 9.5f, 10}));

    AddPlate("Plate", {6.5f, 0}, {1, 4});
    AddWall("Back", {-1.5f, 0}, {1, 4});
    AimAt({1, 0});
    EXPECT_EQ(PointDistances(), (std::vector<float>{0, 5.5f, 6, 0.5f, 5.5f, 1}));

    const Allocations allocations;
    AimAt({1, 0});
    EXPECT_EQ(allocations.Count(), 0);
}

TEST_F(AimLaserTest, ALineWithManyCornersUsesAllItsPoints) {
    AddPlate("Floor", {0, -0.9f}, {60, 1});
    AddPlate("Ceiling", {0, 0.9f}, {60, 1});
    AimAt({1, 1});
    ASSERT_GT(Laser->CurrentCast().AimCastChain.size(), 15u);
    EXPECT_EQ(Line->PointCount(), AimLaser::LASER_ARRAY_SIZE);
}
