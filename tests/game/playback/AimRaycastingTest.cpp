#include "game/playback/aim/AimRaycasting.h"

#include <gtest/gtest.h>

#include "engine/core/Math.h"
#include "engine/physics/BoxCollider.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "framework/core/GlobalData.h"
#include "game/playback/aim/ProjectileSurfaces.h"
#include "game/playback/aim/RaycastHitDistanceComparer.h"
#include "tests/game/playback/Targets.h"
#include "tests/support/Allocations.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Kelmar;
using namespace Kelmar::Aiming;

namespace {

struct AimRaycastingTest : testing::Test {
    void Cast(Vec2 from, Vec2 direction, float length = 20) {
        const Vec3 unitDirection = glm::normalize(Vec3(direction, 0));
        Aim.Cast(PhysicsOf(Scenes::Active()), State, {Vec3(from, 0), unitDirection, Math::LookRotation(unitDirection)}, length);
    }
    std::vector<float> SegmentLengths() const {  // rounded to three decimals
        std::vector<float> lengths;
        for (const AimCastChainSegment& segment : State.AimCastChain) lengths.push_back(std::round(segment.EndDistanceLocal * 1000) / 1000);
        return lengths;
    }

    TestWorld World{TestWorld::Content::Shipped};
    AimRaycasting& Aim = *Orvik::Data::GlobalData::Get<AimRaycasting>();
    AimCastState State{256};
};

using Lengths = std::vector<float>;

}  // namespace

TEST_F(AimRaycastingTest, IsReflectedUntilItsLengthIsUsedUp) {
    const float diagonal = std::sqrt(0.5f);  // x and y of a diagonal vector with length 1
    AddPlate("Floor", {0, -8 * diagonal - 1}, {40, 2});
    AddPlate("Ceiling", {15 * diagonal, -diagonal + 0.5f}, {4, 1});
    AddTarget("Enemy", {17 * diagonal, -3 * diagonal}, {0.5f, 0.5f}, "Body");
    AddTarget("Hero", {4 * diagonal, -4 * diagonal}, {1, 1}, "Hero");
    Cast({0, 0}, {1, -1});
    EXPECT_EQ(HitNames(State), "Floor Ceiling Enemy");
    EXPECT_EQ(SegmentLengths(), (Lengths{8, 7, 5}));
    const auto& chain = State.AimCastChain;
    EXPECT_NEAR(chain[1].EndDistanceGlobal, 15, 1e-4f);
    EXPECT_NEAR(glm::distance(chain[1].AimBoxParams.Origin, Vec3(8 * diagonal, -8 * diagonal, 0)), 0, 1e-4f);
    EXPECT_NEAR(glm::distance(chain[1].AimBoxParams.Direction, Vec3(diagonal, diagonal, 0)), 0, 1e-4f);

    const Allocations allocations;
    Cast({0, 0}, {1, -1});
    EXPECT_EQ(allocations.Count(), 0);
}

TEST_F(AimRaycastingTest, PassesThroughTargetsAndEndsAtWalls) {
    AddTarget("Inside", {0, 0}, {1, 1}, "Body");
    AddTarget("Near", {4, 0}, {1, 1}, "Body");
    AddTarget("Far", {9, 0}, {1, 1}, "Body");
    Cast({0, 0}, {1, 0});
    EXPECT_EQ(HitNames(State), "Near Far");
    EXPECT_EQ(SegmentLengths(), Lengths{20});

    BoxCollider& wall = AddWall("Wall", {6, 0}, {1, 4});
    Cast({0, 0}, {1, 0});
    EXPECT_EQ(HitNames(State), "Near Wall");
    EXPECT_EQ(SegmentLengths(), Lengths{5.5f});
    DestroyNow(Ref<Object>(&wall.GetSceneObject()));

    BoxCollider& floor = AddPlate("Floor", {0, -5}, {40, 2});
    auto& plate = *floor.Get<Level::ProjectileBouncingSurface>();
    Cast({0, 0}, {1, -1});
    EXPECT_EQ(State.AimCastChain.size(), 2u);
    SetField(plate, "_CanBounceToPositiveY", false);
    Cast({0, 0}, {1, -1});
    EXPECT_EQ(HitNames(State), "Floor");
    EXPECT_EQ(SegmentLengths(), Lengths{20});
    Cast({0, -10}, {1, 1});  // the underside of the plate still reflects
    EXPECT_EQ(State.AimCastChain.size(), 2u);
    plate.SetEnabled(false);
    Cast({0, -10}, {1, 1});
    EXPECT_EQ(State.AimCastChain.size(), 1u);
}

// The aim is a box that is 0.1 units thick. Only a plate that is hit by the centre of this box reflects the aim.
TEST_F(AimRaycastingTest, APlateThatIsOnlyGrazedDoesNotReflect) {
    AddPlate("Grazed", {4, 0.54f}, {1, 1});
    AddTarget("Enemy", {6, 0}, {1, 1}, "Body");
    AddPlate("Behind", {9, 0}, {1, 1});
    Cast({0, 0}, {1, 0}, 9);
    EXPECT_EQ(HitNames(State), "Grazed Enemy Behind");
    EXPECT_EQ(SegmentLengths(), (Lengths{8.5f, 0.5f}));
    Cast({0, 0}, {1, 0}, 5);  // ends before the plate
    EXPECT_EQ(SegmentLengths(), Lengths{5});
}

TEST_F(AimRaycastingTest, AFullStateIgnoresFurtherHits) {
    for (int i = 1; i <= 5; ++i) AddTarget(std::to_string(i), {2.f * i, 0}, {1, 1}, "Body");
    AimCastState smallState(3);
    Aim.Cast(PhysicsOf(Scenes::Active()), smallState, {{}, {1, 0, 0}, Math::LookRotation({1, 0, 0})}, 20);
    EXPECT_EQ(HitNames(smallState), "1 2 3");
    EXPECT_EQ(smallState.GetCurrentRaycastHitsCopy().size(), 3u);
    RaycastHit last;
    smallState.Reset();
    EXPECT_FALSE(smallState.TryGetCurrentLastHit(last));
    EXPECT_THROW(smallState[3], std::exception);
}

TEST_F(AimRaycastingTest, HitsAreOrderedByKindAndThenByDistance) {
    const auto makeHit = [](BoxCollider& collider, float distance, Vec3 point = Vec3(1)) {
        return RaycastHit{.Point = point, .Normal = Vec3(0), .Distance = distance, .Collider = &collider};
    };
    BoxCollider &plain = AddTarget("Plain", {}, {1, 1}, "Ground"), &body = AddTarget("Body", {}, {1, 1}, "Body"),
                &head = AddTarget("Head", {}, {1, 1}, "Head"), &wall = AddWall("Wall", {}, {1, 1});
    const struct {
        RaycastHit First, Second;
    } cases[] = {
        {makeHit(body, 5), makeHit(plain, 2)}, {makeHit(head, 10), makeHit(body, 5)},  {makeHit(body, 5), makeHit(wall, 7)},
        {makeHit(wall, 7), makeHit(head, 10)}, {makeHit(plain, 3), makeHit(plain, 4)}, {makeHit(plain, 12), makeHit(head, 0, Vec3(0))},
    };
    auto& comparer = Physics::RaycastHitDistanceComparer::Instance();
    comparer.Initialize(Aim);
    for (const auto& testCase : cases) {
        SCOPED_TRACE(testCase.First.Collider->Name() + " before " + testCase.Second.Collider->Name());
        EXPECT_LT(comparer.Compare(testCase.First, testCase.Second), 0);
        EXPECT_GT(comparer.Compare(testCase.Second, testCase.First), 0);
        RaycastHit hits[] = {testCase.Second, testCase.First};
        comparer.Sort(hits);
        EXPECT_EQ(hits[0].Collider, testCase.First.Collider);
    }
}

TEST_F(AimRaycastingTest, AContentCheckFindsPlatesThatAreRotatedOutOfThePlane) {
    Transform& plate = AddPlate("Plate", {0, 0}, {1, 1}).GetTransform();
    const auto& surface = *plate.Get<Level::ProjectileBouncingSurface>();
    const std::pair<Vec3, bool> cases[] = {{{0, 0, 30}, true}, {{0, 180, 30}, true}, {{10, 0, 0}, false}, {{0, 20, 30}, false}};
    for (const auto& [eulerAngles, isValid] : cases) {
        plate.SetRotation(Math::FromEuler(eulerAngles));
        std::vector<std::string> errors;
        Level::CheckBouncingSurface(surface, errors);
        EXPECT_EQ(errors.empty(), isValid) << eulerAngles.x << ", " << eulerAngles.y << ", " << eulerAngles.z;
    }
}
