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

// A small box flies from the origin of its row; one table for what it reports.
TEST(PhysicsScene, SweepReportsWhatTheBoxMeets) {
    struct Case {
        const char* Name;
        Vec3 From, Direction;
        float Length;
        Vec3 Target;
        std::optional<float> Distance;
        Vec3 Point, Normal;
    };
    const Vec3 x(1, 0, 0), half(0.5f);
    const Case cases[] = {
        {"from the front", {0, 0, 0}, x, 10, {5, 0, 0}, 4, {4.5f, 0, 0}, -x},
        {"direction of any length", {0, 0, 0}, x * 7.0f, Infinite, {5, 0, 0}, 4, {4.5f, 0, 0}, -x},
        {"too far", {0, 0, 0}, x, 3.9f, {5, 0, 0}, {}, {}, {}},
        {"shifted: the middle of what touches", {0, 0.6f, 0}, x, 10, {5, 0, 0}, 4, {4.5f, 0.3f, 0}, -x},
        {"starts inside, moves in", {4.5f, 0, 0}, x, 10, {5, 0, 0}, 0, {}, -x},
        {"starts inside, moves out", {5.5f, 0, 0}, x, 10, {5, 0, 0}, 0, {}, -x},
        {"starts inside, moves along", {5, 0.9f, 0}, x, 10, {5, 0, 0}, 0, {}, -x},
        {"touches and moves away", {6, 0, 0}, x, 10, {5, 0, 0}, {}, {}, {}},
        {"touches and slides along", {5, 1, 0}, x, 10, {5, 0, 0}, {}, {}, {}},
        {"no way: only what overlaps", {4, 0, 0}, x, 0, {5, 0, 0}, {}, {}, {}},
        {"no way, inside", {4.5f, 0, 0}, x, 0, {5, 0, 0}, 0, {}, -x},
        {"no direction", {4.5f, 0, 0}, {0, 0, 0}, 10, {5, 0, 0}, 0, {}, {}},
        {"a hit on the world's origin is no start inside", {-4, 0, 0}, x, 10, {0.5f, 0, 0}, 3.5f, {1e-30f, 0, 0}, -x},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.Name);
        TestWorld world;
        BoxCollider& target = AddBox(each.Target);
        RaycastHit hits[4];
        const int count = Physics().SweepBox(each.From, half, each.Direction, Quat(1, 0, 0, 0), each.Length, LayerMask::All(), hits);
        ASSERT_EQ(count, each.Distance ? 1 : 0);
        if (!each.Distance) continue;
        EXPECT_FLOAT_EQ(hits[0].Distance, *each.Distance);
        EXPECT_EQ(hits[0].Point, each.Point);
        EXPECT_EQ(hits[0].Normal, each.Normal);
        EXPECT_EQ(hits[0].Collider.Get(), &target);
        EXPECT_EQ(hits[0].HitTransform(), &target.GetTransform());
    }
}

// Distance decides, then the order of creation; a full buffer keeps the nearest.
TEST(PhysicsScene, HitsComeInOrder) {
    TestWorld world;
    BoxCollider& last = AddBox({9, 0, 0});
    BoxCollider& twin = AddBox({5, 0, 0});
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
    EXPECT_EQ(sweep(hits), (Found{&inside, &twin, &younger, &last}));
    EXPECT_EQ(sweep({hits, 2}), (Found{&inside, &twin}));
    EXPECT_EQ(sweep({hits, 0}), Found{});
    EXPECT_EQ(Physics().CastRay(Vec3(0, 0.3f, 0), {1, 0, 0}, Infinite, LayerMask::All(), {hits, 1}), 1);
    EXPECT_EQ(hits[0].Collider.Get(), &twin) << "a ray does not see the box it starts in";
    EXPECT_EQ(hits[0].Point, Vec3(4.5f, 0.3f, 0));

    Ref<BoxCollider> near[3];
    ASSERT_EQ(Physics().OverlapSphere({4, 0, 0}, 3.4f, LayerMask::All(), near), 3);
    EXPECT_EQ((Found{near[0].Get(), near[1].Get(), near[2].Get()}), (Found{&twin, &younger, &inside}));
    EXPECT_EQ(Physics().OverlapSphere({4, 0, 0}, 3.4f, LayerMask::All(), {near, 1}), 1);
    EXPECT_EQ(Physics().OverlapSphere({4, 0, 0}, 0.4f, LayerMask::All(), near), 0);
}

// What counts is how things stand at the call, not at the last step.
TEST(PhysicsScene, QueriesSeeEveryChangeAtOnce) {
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
    parent.GetTransform().SetLocalScale({-2, 1, 1});  // mirrored to -12, and twice as wide
    EXPECT_EQ(distance(), -1);
    EXPECT_EQ(Physics().CastRay(Vec3(0), {-1, 0, 0}, 100, LayerMask::All(), hit), 1);
    EXPECT_FLOAT_EQ(hit[0].Distance, 11);
    EXPECT_EQ(hit[0].Normal, Vec3(1, 0, 0));
    parent.GetTransform().SetLocalScale({1, 0, 1});
    EXPECT_EQ(distance(), -1) << "flattened to nothing";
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
    EXPECT_FLOAT_EQ(distance(), 8.5f) << "there until the next destruction pass";
    DestroyNow(&object);
    EXPECT_EQ(distance(), -1);
    EXPECT_EQ(hit[0].HitTransform(), nullptr);
    EXPECT_EQ(hit[0].Body(), nullptr);
}

TEST(PhysicsScene, TriggersAreSeenUnlessExcluded) {
    TestWorld world;
    BoxCollider& trigger = AddBox({3, 0, 0}, {.IsTrigger = true});
    BoxCollider& solid = AddBox({6, 0, 0});
    RaycastHit hits[4];
    ASSERT_EQ(Physics().CastRay(Vec3(0), {1, 0, 0}, 100, LayerMask::All(), hits), 2);
    EXPECT_EQ(hits[0].Collider.Get(), &trigger);
    ASSERT_EQ(Physics().CastRay(Vec3(0), {1, 0, 0}, 100, LayerMask::All(), hits, Triggers::Exclude), 1);
    EXPECT_EQ(hits[0].Collider.Get(), &solid);
}

TEST(PhysicsScene, AHitLeadsToTheBodyAbove) {
    TestWorld world;
    SceneObject& body = SceneObject::Make("Body");
    RigidBody& rigid = body.Add<RigidBody>();
    rigid.SetKinematic(true);
    BoxCollider& box = AddBox({3, 0, 0});
    box.GetTransform().SetParent(&body.GetTransform());
    RaycastHit hit[1];
    ASSERT_EQ(Physics().CastRay(Vec3(0), {1, 0, 0}, 100, LayerMask::All(), hit), 1);
    EXPECT_EQ(hit[0].Body(), &rigid);
    EXPECT_EQ(hit[0].HitTransform(), &body.GetTransform());
}

// An aim that ricochets between two plates, as the player's does: no leg may jump over the near plate to one behind it.
TEST(PhysicsScene, ChainsBounceBetweenPlates) {
    TestWorld world;
    AddBox({10, 2.6f, 0}, {.Size = {40, 0.2f, 2}});  // behind the upper plate, and older
    AddBox({10, -0.1f, 0}, {.Size = {40, 0.2f, 2}});
    AddBox({10, 1.1f, 0}, {.Size = {40, 0.2f, 2}});
    Vec3 from(0, 0.5f, 0), direction = glm::normalize(Vec3(1, 1, 0));
    float left = 20;
    int legs = 0;
    RaycastHit hits[16];
    while (left > 1e-4f && legs < 100) {
        const Quat orientation = Math::LookRotation(direction);
        const int count = Physics().SweepBox(from, {3, 0.05f, 0.05f}, direction, orientation, left, LayerMask::All(), hits);
        const auto hit = std::find_if(hits, hits + count, [](const RaycastHit& each) { return each.Point != Vec3(0); });
        ++legs;
        if (hit == hits + count) break;
        RaycastHit precise[4];
        const Vec3 origin(from.x, from.y, hit->Point.z);
        ASSERT_GE(Physics().CastRay(origin, direction, left + 1, LayerMask::All(), precise), 1);
        ASSERT_EQ(precise[0].Collider.Get(), hit->Collider.Get());
        const float way = std::min(precise[0].Distance, left);
        from += direction * way;
        EXPECT_GT(from.y, -1e-3f);
        EXPECT_LT(from.y, 1.001f);
        direction = glm::reflect(direction, precise[0].Normal);
        left -= way;
    }
    EXPECT_EQ(legs, 15);
}
