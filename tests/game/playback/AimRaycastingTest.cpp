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
        const Vec3 way = glm::normalize(Vec3(direction, 0));
        Aim.Cast(PhysicsOf(Scenes::Active()), State, {Vec3(from, 0), way, Math::LookRotation(way)}, length);
    }
    std::vector<float> Legs() const {
        std::vector<float> lengths;
        for (const AimCastChainSegment& leg : State.AimCastChain) lengths.push_back(std::round(leg.EndDistanceLocal * 1000) / 1000);
        return lengths;
    }

    TestWorld World{TestWorld::Content::Shipped};
    AimRaycasting& Aim = *Orvik::Data::GlobalData::Get<AimRaycasting>();
    AimCastState State{256};
};

using Lengths = std::vector<float>;

}  // namespace

TEST_F(AimRaycastingTest, RicochetsUntilTheDistanceIsUsedUp) {
    const float half = std::sqrt(0.5f);  // a unit along the diagonal, in x and y
    AddPlate("Floor", {0, -8 * half - 1}, {40, 2});
    AddPlate("Ceiling", {15 * half, -half + 0.5f}, {4, 1});
    AddTarget("Enemy", {17 * half, -3 * half}, {0.5f, 0.5f}, "Body");
    AddTarget("Hero", {4 * half, -4 * half}, {1, 1}, "Hero");
    Cast({0, 0}, {1, -1});
    EXPECT_EQ(NamesOf(State), "Floor Ceiling Enemy");
    EXPECT_EQ(Legs(), (Lengths{8, 7, 5}));
    const auto& chain = State.AimCastChain;
    EXPECT_NEAR(chain[1].EndDistanceGlobal, 15, 1e-4f);
    EXPECT_NEAR(glm::distance(chain[1].AimBoxParams.Origin, Vec3(8 * half, -8 * half, 0)), 0, 1e-4f);
    EXPECT_NEAR(glm::distance(chain[1].AimBoxParams.Direction, Vec3(half, half, 0)), 0, 1e-4f);

    const Allocations allocations;
    Cast({0, 0}, {1, -1});
    EXPECT_EQ(allocations.Count(), 0);
}

// An aim to the right along the running line, or down onto a floor 4 below it.
TEST_F(AimRaycastingTest, EndsAtWhatStopsIt) {
    AddTarget("Inside", {0, 0}, {1, 1}, "Body");
    AddTarget("Near", {4, 0}, {1, 1}, "Body");
    AddTarget("Far", {9, 0}, {1, 1}, "Body");
    Cast({0, 0}, {1, 0});
    EXPECT_EQ(NamesOf(State), "Near Far");
    EXPECT_EQ(Legs(), Lengths{20});

    BoxCollider& wall = AddWall("Wall", {6, 0}, {1, 4});
    Cast({0, 0}, {1, 0});
    EXPECT_EQ(NamesOf(State), "Near Wall");
    EXPECT_EQ(Legs(), Lengths{5.5f});
    DestroyNow(Ref<Object>(&wall.GetSceneObject()));

    BoxCollider& floor = AddPlate("Floor", {0, -5}, {40, 2});
    auto& plate = *floor.Get<Level::ProjectileBouncingSurface>();
    Cast({0, 0}, {1, -1});
    EXPECT_EQ(State.AimCastChain.size(), 2u);
    SetField(plate, "_CanBounceToPositiveY", false);
    Cast({0, 0}, {1, -1});
    EXPECT_EQ(NamesOf(State), "Floor");
    EXPECT_EQ(Legs(), Lengths{20});
    Cast({0, -10}, {1, 1});  // from below it may still bounce down
    EXPECT_EQ(State.AimCastChain.size(), 2u);
    plate.SetEnabled(false);
    Cast({0, -10}, {1, 1});
    EXPECT_EQ(State.AimCastChain.size(), 1u);
}

// A box 0.1 thick may touch a plate's edge that its middle misses, and a plate behind must not take the place of the one before it.
TEST_F(AimRaycastingTest, OnlyThePlateThatTheMiddleMeetsBounces) {
    AddPlate("Grazed", {4, 0.54f}, {1, 1});
    AddTarget("Enemy", {6, 0}, {1, 1}, "Body");
    AddPlate("Behind", {9, 0}, {1, 1});
    Cast({0, 0}, {1, 0}, 9);
    EXPECT_EQ(NamesOf(State), "Grazed Enemy Behind");
    EXPECT_EQ(Legs(), (Lengths{8.5f, 0.5f}));
    Cast({0, 0}, {1, 0}, 5);  // a shot looks no farther than it flies in a frame
    EXPECT_EQ(Legs(), Lengths{5});
}

TEST_F(AimRaycastingTest, AFullStateDropsWhatDoesNotFit) {
    for (int i = 1; i <= 5; ++i) AddTarget(std::to_string(i), {2.f * i, 0}, {1, 1}, "Body");
    AimCastState small(3);
    Aim.Cast(PhysicsOf(Scenes::Active()), small, {{}, {1, 0, 0}, Math::LookRotation({1, 0, 0})}, 20);
    EXPECT_EQ(NamesOf(small), "1 2 3");
    EXPECT_EQ(small.GetCurrentRaycastHitsCopy().size(), 3u);
    RaycastHit last;
    small.Reset();
    EXPECT_FALSE(small.TryGetCurrentLastHit(last));
    EXPECT_THROW(small[3], std::exception);
}

TEST_F(AimRaycastingTest, HitsAreOrderedByWhatTheyAreThenByDistance) {
    const auto hit = [](BoxCollider& collider, float distance, Vec3 point = Vec3(1)) {
        return RaycastHit{.Point = point, .Normal = Vec3(0), .Distance = distance, .Collider = &collider};
    };
    BoxCollider &plain = AddTarget("Plain", {}, {1, 1}, "Ground"), &body = AddTarget("Body", {}, {1, 1}, "Body"),
                &head = AddTarget("Head", {}, {1, 1}, "Head"), &wall = AddWall("Wall", {}, {1, 1});
    const struct {
        RaycastHit First, Second;
    } cases[] = {
        {hit(body, 5), hit(plain, 2)}, {hit(head, 10), hit(body, 5)},  {hit(body, 5), hit(wall, 7)},
        {hit(wall, 7), hit(head, 10)}, {hit(plain, 3), hit(plain, 4)}, {hit(plain, 12), hit(head, 0, Vec3(0))},
    };
    auto& comparer = Physics::RaycastHitDistanceComparer::Instance();
    comparer.Initialize(Aim);
    for (const auto& each : cases) {
        SCOPED_TRACE(each.First.Collider->Name() + " before " + each.Second.Collider->Name());
        EXPECT_LT(comparer.Compare(each.First, each.Second), 0);
        EXPECT_GT(comparer.Compare(each.Second, each.First), 0);
        RaycastHit hits[] = {each.Second, each.First};
        comparer.Sort(hits);
        EXPECT_EQ(hits[0].Collider, each.First.Collider);
    }
}

TEST_F(AimRaycastingTest, ThePlatesOfTheContentStandInThePlaneOfPlay) {
    Transform& plate = AddPlate("Plate", {0, 0}, {1, 1}).GetTransform();
    const auto& surface = *plate.Get<Level::ProjectileBouncingSurface>();
    const std::pair<Vec3, bool> cases[] = {{{0, 0, 30}, true}, {{0, 180, 30}, true}, {{10, 0, 0}, false}, {{0, 20, 30}, false}};
    for (const auto& [turn, isFine] : cases) {
        plate.SetRotation(Math::FromEuler(turn));
        std::vector<std::string> faults;
        Level::CheckBouncingSurface(surface, faults);
        EXPECT_EQ(faults.empty(), isFine) << turn.x << ", " << turn.y << ", " << turn.z;
    }
}
