#include "engine/physics/PhysicsScene.h"

#include <gtest/gtest.h>

#include "engine/core/Math.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/RigidBody.h"
#include "tests/engine/physics/Boxes.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

PhysicsScene& Physics() { return PhysicsOf(Scenes::Active()); }
constexpr float Infinite = std::numeric_limits<float>::infinity();

}  // namespace

// Each case sweeps a cube of size 1 that starts at From. Another cube of the same size is at Target.
TEST(PhysicsScene, SweepBoxReportsDistancePointAndNormal) {
    struct Case {
        const char* Name;
        Vec3 From, Direction;
        float Length;
        Vec3 Target;
        std::optional<float> Distance;  // nullopt if there must be no hit
        Vec3 Point, Normal;
    };
    const Vec3 x(1, 0, 0), half(0.5f);
    const Case cases[] = {
        {"from the front", {0, 0, 0}, x, 10, {5, 0, 0}, 4, {4.5f, 0, 0}, -x},
        {"direction of any length", {0, 0, 0}, x * 7.0f, Infinite, {5, 0, 0}, 4, {4.5f, 0, 0}, -x},
        {"too far", {0, 0, 0}, x, 3.9f, {5, 0, 0}, {}, {}, {}},
        {"shifted, so that only a part of the sides touches", {0, 0.6f, 0}, x, 10, {5, 0, 0}, 4, {4.5f, 0.3f, 0}, -x},
        {"starts inside, moves in", {4.5f, 0, 0}, x, 10, {5, 0, 0}, 0, {}, -x},
        {"starts inside, moves out", {5.5f, 0, 0}, x, 10, {5, 0, 0}, 0, {}, -x},
        {"starts inside, moves along", {5, 0.9f, 0}, x, 10, {5, 0, 0}, 0, {}, -x},
        {"touches and moves away", {6, 0, 0}, x, 10, {5, 0, 0}, {}, {}, {}},
        {"touches and slides along", {5, 1, 0}, x, 10, {5, 0, 0}, {}, {}, {}},
        {"length 0, touching", {4, 0, 0}, x, 0, {5, 0, 0}, {}, {}, {}},
        {"length 0, inside", {4.5f, 0, 0}, x, 0, {5, 0, 0}, 0, {}, -x},
        {"no direction", {4.5f, 0, 0}, {0, 0, 0}, 10, {5, 0, 0}, 0, {}, {}},
        {"a hit at the world's origin must not look like a start inside, whose point is zero",
         {-4, 0, 0},
         x,
         10,
         {0.5f, 0, 0},
         3.5f,
         {1e-30f, 0, 0},
         -x},
    };
    for (const Case& testCase : cases) {
        SCOPED_TRACE(testCase.Name);
        TestWorld world;
        BoxCollider& target = AddBox(testCase.Target);
        RaycastHit hits[4];
        const int count =
            Physics().SweepBox(testCase.From, half, testCase.Direction, Quat(1, 0, 0, 0), testCase.Length, LayerMask::All(), hits);
        ASSERT_EQ(count, testCase.Distance ? 1 : 0);
        if (!testCase.Distance) continue;
        EXPECT_FLOAT_EQ(hits[0].Distance, *testCase.Distance);
        EXPECT_EQ(hits[0].Point, testCase.Point);
        EXPECT_EQ(hits[0].Normal, testCase.Normal);
        EXPECT_EQ(hits[0].Collider.Get(), &target);
        EXPECT_EQ(hits[0].HitTransform(), &target.GetTransform());
    }
}

// Hits at the same distance are in the order in which the colliders were created. If there are more hits than fit into the span, the
// nearest ones are returned.
TEST(PhysicsScene, HitsAreSortedByDistance) {
    TestWorld world;
    BoxCollider& farthest = AddBox({9, 0, 0});
    BoxCollider& older = AddBox({5, 0, 0});
    BoxCollider& younger = AddBox({5, 0, 0});
    BoxCollider& inside = AddBox({0.2f, 0, 0});
    younger.SetEnabled(false);
    younger.SetEnabled(true);
    const auto sweep = [](std::span<RaycastHit> hits) {
        std::vector<const BoxCollider*> found;
        const int count = Physics().SweepBox(Vec3(0), Vec3(0.1f), {1, 0, 0}, Quat(1, 0, 0, 0), 20, LayerMask::All(), hits);
        for (int i = 0; i < count; ++i) found.push_back(hits[static_cast<std::size_t>(i)].Collider.Get());
        return found;
    };
    using Found = std::vector<const BoxCollider*>;
    RaycastHit hits[8];
    EXPECT_EQ(sweep(hits), (Found{&inside, &older, &younger, &farthest}));
    EXPECT_EQ(sweep({hits, 2}), (Found{&inside, &older}));
    EXPECT_EQ(sweep({hits, 0}), Found{});
    EXPECT_EQ(Physics().CastRay(Vec3(0, 0.3f, 0), {1, 0, 0}, Infinite, LayerMask::All(), {hits, 1}), 1);
    EXPECT_EQ(hits[0].Collider.Get(), &older) << "a ray does not hit the box in which it starts";
    EXPECT_EQ(hits[0].Point, Vec3(4.5f, 0.3f, 0));

    Ref<BoxCollider> overlapping[3];
    ASSERT_EQ(Physics().OverlapSphere({4, 0, 0}, 3.4f, LayerMask::All(), overlapping), 3);
    EXPECT_EQ((Found{overlapping[0].Get(), overlapping[1].Get(), overlapping[2].Get()}), (Found{&older, &younger, &inside}));
    EXPECT_EQ(Physics().OverlapSphere({4, 0, 0}, 3.4f, LayerMask::All(), {overlapping, 1}), 1);
    EXPECT_EQ(Physics().OverlapSphere({4, 0, 0}, 0.4f, LayerMask::All(), overlapping), 0);
}

// Queries must not return the state of the last physics step.
TEST(PhysicsScene, QueriesSeeAllChangesImmediately) {
    TestWorld world;
    SceneObject& parent = SceneObject::Make("Parent");
    BoxCollider& box = AddBox({5, 0, 0});
    SceneObject& object = box.GetSceneObject();
    RaycastHit hit[1];
    const auto distance = [&](LayerMask mask = LayerMask::All(), Triggers triggers = Triggers::Include) {
        return Physics().CastRay(Vec3(0), {1, 0, 0}, 100, mask, hit, triggers) == 1 ? hit[0].Distance : -1;
    };
    EXPECT_FLOAT_EQ(distance(), 4.5f);
    object.GetTransform().SetPosition({7, 0, 0});
    EXPECT_FLOAT_EQ(distance(), 6.5f);
    object.GetTransform().SetParent(&parent.GetTransform());
    parent.GetTransform().SetPosition({2, 0, 0});
    EXPECT_FLOAT_EQ(distance(), 8.5f);
    parent.GetTransform().SetLocalScale({-2, 1, 1});  // the box is now at x = -12 and twice as wide
    EXPECT_EQ(distance(), -1);
    EXPECT_EQ(Physics().CastRay(Vec3(0), {-1, 0, 0}, 100, LayerMask::All(), hit), 1);
    EXPECT_FLOAT_EQ(hit[0].Distance, 11);
    EXPECT_EQ(hit[0].Normal, Vec3(1, 0, 0));
    parent.GetTransform().SetLocalScale({1, 0, 1});
    EXPECT_EQ(distance(), -1) << "the box is scaled to zero height";
    parent.GetTransform().SetLocalScale(Vec3(1));
    EXPECT_FLOAT_EQ(distance(), 8.5f);

    box.SetEnabled(false);
    EXPECT_EQ(distance(), -1);
    box.SetEnabled(true);
    parent.SetActive(false);
    EXPECT_EQ(distance(), -1);
    parent.SetActive(true);
    EXPECT_FLOAT_EQ(distance(), 8.5f);

    object.SetLayer(12);
    EXPECT_EQ(distance({1u << 11}), -1);
    EXPECT_FLOAT_EQ(distance({1u << 12}), 8.5f);

    Destroy(&object);
    EXPECT_FLOAT_EQ(distance(), 8.5f) << "the object exists until the next destruction pass";
    DestroyNow(&object);
    EXPECT_EQ(distance(), -1);
    EXPECT_EQ(hit[0].HitTransform(), nullptr);
    EXPECT_EQ(hit[0].Body(), nullptr);
}

TEST(PhysicsScene, QueriesFindTriggersUnlessExcluded) {
    TestWorld world;
    BoxCollider& trigger = AddBox({3, 0, 0}, {.IsTrigger = true});
    BoxCollider& solid = AddBox({6, 0, 0});
    RaycastHit hits[4];
    ASSERT_EQ(Physics().CastRay(Vec3(0), {1, 0, 0}, 100, LayerMask::All(), hits), 2);
    EXPECT_EQ(hits[0].Collider.Get(), &trigger);
    ASSERT_EQ(Physics().CastRay(Vec3(0), {1, 0, 0}, 100, LayerMask::All(), hits, Triggers::Exclude), 1);
    EXPECT_EQ(hits[0].Collider.Get(), &solid);
}

TEST(PhysicsScene, AHitReturnsTheBodyOfTheParent) {
    TestWorld world;
    SceneObject& parent = SceneObject::Make("Body");
    RigidBody& body = parent.Add<RigidBody>();
    body.SetKinematic(true);
    BoxCollider& box = AddBox({3, 0, 0});
    box.GetTransform().SetParent(&parent.GetTransform());
    RaycastHit hit[1];
    ASSERT_EQ(Physics().CastRay(Vec3(0), {1, 0, 0}, 100, LayerMask::All(), hit), 1);
    EXPECT_EQ(hit[0].Body(), &body);
    EXPECT_EQ(hit[0].HitTransform(), &parent.GetTransform());
}

// Bounces an aim between two plates. The aim must never pass through the upper plate to the one behind it.
TEST(PhysicsScene, AnAimBouncesBetweenTwoPlates) {
    TestWorld world;
    AddBox({10, 2.6f, 0}, {.Size = {40, 0.2f, 2}});   // behind the upper plate, and created first
    AddBox({10, -0.1f, 0}, {.Size = {40, 0.2f, 2}});  // lower plate
    AddBox({10, 1.1f, 0}, {.Size = {40, 0.2f, 2}});   // upper plate
    Vec3 position(0, 0.5f, 0), direction = glm::normalize(Vec3(1, 1, 0));
    float remainingLength = 20;
    int segmentCount = 0;
    RaycastHit sweepHits[16];
    while (remainingLength > 1e-4f && segmentCount < 100) {
        ++segmentCount;
        const Quat orientation = Math::LookRotation(direction);
        const int hitCount =
            Physics().SweepBox(position, {3, 0.05f, 0.05f}, direction, orientation, remainingLength, LayerMask::All(), sweepHits);
        const auto startedOutside = [](const RaycastHit& hit) { return hit.Point != Vec3(0); };
        const auto hit = std::find_if(sweepHits, sweepHits + hitCount, startedOutside);
        if (hit == sweepHits + hitCount) break;

        // The box hits the plate with an edge. Cast a ray to find the point where the aim line itself hits.
        RaycastHit rayHits[4];
        const Vec3 origin(position.x, position.y, hit->Point.z);
        ASSERT_GE(Physics().CastRay(origin, direction, remainingLength + 1, LayerMask::All(), rayHits), 1);
        ASSERT_EQ(rayHits[0].Collider.Get(), hit->Collider.Get());

        const float segmentLength = std::min(rayHits[0].Distance, remainingLength);
        position += direction * segmentLength;
        EXPECT_GT(position.y, -1e-3f);
        EXPECT_LT(position.y, 1.001f);
        direction = glm::reflect(direction, rayHits[0].Normal);
        remainingLength -= segmentLength;
    }
    EXPECT_EQ(segmentCount, 15);
}
