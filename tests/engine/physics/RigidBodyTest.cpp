#include "engine/physics/RigidBody.h"

#include <gtest/gtest.h>

#include "engine/core/Math.h"
#include "engine/core/Time.h"
#include "engine/physics/Layers.h"
#include "engine/physics/PhysicsScene.h"
#include "tests/engine/physics/Boxes.h"
#include "tests/support/Allocations.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

const int Ground = 11, Falling = 14, Crush = 15;

struct Crate {
    RigidBody& Body;
    BoxCollider& Box;
    Transform& Place;
};

Crate AddCrate(Vec3 position, bool isKinematic = false, BoxOptions options = {.Layer = Falling}, Ref<Transform> parent = {}) {
    BoxCollider& box = AddBox(position, options, parent);
    box.GetSceneObject().SetActive(false);
    RigidBody& body = box.GetSceneObject().Add<RigidBody>();
    body.SetKinematic(isKinematic);
    box.GetSceneObject().SetActive(true);
    return {body, box, box.GetTransform()};
}
BoxCollider& AddFloor(int layer = Ground) { return AddBox({0, -0.5f, 0}, {.Size = {200, 1, 20}, .Layer = layer}); }

// Writes down who called.
class Witness : public Component {
public:
    static void Describe(TypeBuilder<Witness>& type) { type.Base<Component>(); }
    std::vector<const BoxCollider*> Entered;
    std::vector<std::pair<const BoxCollider*, const BoxCollider*>> Begun;
    Vec3 Point{0};
    std::function<void()> OnEnter;

protected:
    void OnTriggerEntered(BoxCollider& other) override {
        Entered.push_back(&other);
        if (OnEnter) OnEnter();
    }
    void OnCollisionBegan(const Collision& collision) override {
        Begun.emplace_back(&collision.Own, &collision.Other);
        Point = collision.Point;
    }
};

}  // namespace

TEST(RigidBody, RestsAtTheSameHeightAtEverySpeedOfTime) {
    TestWorld world;
    AddFloor();
    const Crate crate = AddCrate({0, 2, 0});
    world.RunFor(0.1);
    EXPECT_NEAR(crate.Place.Position().y, 2 - 10 * 0.1f * 0.1f, 0.03f) << "falls with 20 units a second, each second";
    for (const float scale : {1.0f, 0.25f, 0.07f, 1.0f}) {
        Time::SetScale(scale);
        world.RunFor(scale == 1 ? 3 : 1);
        EXPECT_NEAR(crate.Place.Position().y, 0.5f, 0.01f) << scale;
        EXPECT_LT(Math::Angle(crate.Place.Rotation(), Quat(1, 0, 0, 0)), 0.5f);
    }
}

TEST(RigidBody, IsPushedInTheCallThatLetsItGo) {
    TestWorld world;
    AddFloor();
    const Crate crate = AddCrate({0, 5, 0}, true);
    crate.Body.ApplyImpulse({1000, 0, 0}, {0, 5, 0});  // kinematic: no effect
    world.RunFor(0.5);
    EXPECT_EQ(crate.Place.Position(), Vec3(0, 5, 0));

    crate.Body.SetKinematic(false);
    crate.Body.ApplyImpulse({30 * 4, 0, 0}, {0, 5, 0});
    crate.Body.ChangeVelocity({0, -10, 0});
    world.RunFor(0.2);
    EXPECT_NEAR(crate.Place.Position().x, 0.8f, 0.1f);
    EXPECT_NEAR(crate.Place.Position().y, 5 - 2 - 0.4f, 0.15f);

    crate.Body.SetKinematic(true);
    const Vec3 held = crate.Place.Position();
    world.RunFor(0.3);
    EXPECT_EQ(crate.Place.Position(), held);
    crate.Body.SetKinematic(false);
    world.RunFor(0.1);
    EXPECT_NEAR(crate.Place.Position().x, held.x, 1e-3f) << "the velocity is gone";
}

TEST(RigidBody, ForcesAreTakenByTheirMeasure) {
    struct Case {
        const char* Name;
        void (*Push)(RigidBody&);
        Vec3 Velocity;
    };
    const Case cases[] = {
        {"force",
         [](RigidBody& body) {
             body.ApplyForce({30 * 100, 0, 0});
         },
         {2, 0, 0}},
        {"force in the body's own space",
         [](RigidBody& body) {
             body.ApplyForce({0, 0, 30 * 100}, false);
         },
         {2, 0, 0}},
        {"impulse",
         [](RigidBody& body) {
             body.ApplyImpulse({0, 0, 60}, body.GetTransform().Position());
         },
         {0, 0, 2}},
        {"impulse on a body that has grown heavier",
         [](RigidBody& body) {
             body.SetMass(60);
             body.ApplyImpulse({0, 0, 60}, body.GetTransform().Position());
         },
         {0, 0, 1}},
        {"change of velocity",
         [](RigidBody& body) {
             body.ChangeVelocity({0, -3, 0});
         },
         {0, -3, 0}},
        {"explosion half way out",
         [](RigidBody& body) {
             body.ApplyExplosion(120, {-5, 50, 0}, 10, 0);
         },
         {2, 0, 0}},
        {"explosion lifted",
         [](RigidBody& body) {
             body.ApplyExplosion(120 * std::sqrt(2.0f), {-5, 50, 0}, 10, 5);
         },
         {2, 2, 0}},
        {"explosion out of reach",
         [](RigidBody& body) {
             body.ApplyExplosion(120, {-11, 50, 0}, 10, 0);
         },
         {0, 0, 0}},
    };
    for (const Case& each : cases) {
        TestWorld world;
        const Crate crate = AddCrate({0, 50, 0});
        crate.Body.SetUseGravity(false);
        crate.Place.SetRotation(Math::FromEuler({0, 90, 0}));
        each.Push(crate.Body);
        world.RunFor(1);
        EXPECT_LT(glm::distance(crate.Place.Position() - Vec3(0, 50, 0), each.Velocity), 0.05f) << each.Name;
    }
}

TEST(RigidBody, FallsThroughWhatItDoesNotMeet) {
    TestWorld world;
    BoxCollider& floor = AddFloor();
    const Crate standing = AddCrate({0, 1, 0}), ignoring = AddCrate({5, 1, 0});
    const Crate stranger = AddCrate({10, 1, 0}, false, {.Layer = Layers::Find("Hero")});
    const Crate ghost = AddCrate({15, 1, 0}, false, {.IsTrigger = true, .Layer = Falling});
    IgnoreCollisions(ignoring.Box, floor);
    world.RunFor(1);
    EXPECT_NEAR(standing.Place.Position().y, 0.5f, 0.01f);
    for (const Crate* each : {&ignoring, &stranger, &ghost}) EXPECT_LT(each->Place.Position().y, -5);

    const Crate second = AddCrate({20, 0.5f, 0});
    world.RunFor(3);
    IgnoreCollisions(floor, second.Box);
    standing.Box.GetSceneObject().SetLayer(Layers::Find("Hero"));
    world.RunFor(1);
    EXPECT_LT(standing.Place.Position().y, -5) << "another layer counts at once";
    EXPECT_LT(second.Place.Position().y, -5);
}

// Bodies fall asleep where they rest; whatever changes below must wake them.
TEST(RigidBody, FallsWhenItsFloorGoes) {
    const std::vector<std::pair<const char*, void (*)(BoxCollider&)>> ways = {
        {"switched off", [](BoxCollider& floor) { floor.SetEnabled(false); }},
        {"destroyed", [](BoxCollider& floor) { DestroyNow(&floor.GetSceneObject()); }},
        {"moved",
         [](BoxCollider& floor) {
             floor.GetTransform().SetPosition({0, -3, 0});
         }},
        {"flattened",
         [](BoxCollider& floor) {
             floor.GetTransform().SetLocalScale({0, 1, 1});
         }},
        {"on a layer that bodies do not meet", [](BoxCollider& floor) { floor.GetSceneObject().SetLayer(Layers::Find("Hero")); }},
    };
    for (const auto& [name, takeAway] : ways) {
        TestWorld world;
        BoxCollider& floor = AddFloor();
        const Crate lower = AddCrate({0, 0.5f, 0}), upper = AddCrate({0, 1.5f, 0});
        world.RunFor(6);
        EXPECT_NEAR(upper.Place.Position().y, 1.5f, 0.02f) << name;
        takeAway(floor);
        world.RunFor(0.4);
        EXPECT_LT(lower.Place.Position().y, -0.8f) << name;
        EXPECT_LT(upper.Place.Position().y, 0.2f) << name;
    }
}

TEST(RigidBody, FollowsWhoWritesItsTransformAndKeepsItsVelocity) {
    TestWorld world;
    SceneObject& section = SceneObject::Make("Section");
    section.GetTransform().SetPosition({3, 1, 0});
    section.GetTransform().SetLocalScale({-2, 2, 2});
    const Crate crate = AddCrate({0, 50, 0});
    crate.Body.SetUseGravity(false);
    crate.Body.ChangeVelocity({1, 0, 0});
    world.RunFor(1);
    const Vec3 before = crate.Place.Position();
    crate.Place.SetParent(&section.GetTransform());
    EXPECT_LT(glm::distance(crate.Place.Position(), before), 1e-4f);
    world.RunFor(1);
    EXPECT_LT(glm::distance(crate.Place.Position(), before + Vec3(1, 0, 0)), 0.03f) << "another parent changes nothing";
    crate.Place.SetPosition({0, 20, 0});
    world.RunFor(1);
    EXPECT_LT(glm::distance(crate.Place.Position(), Vec3(1, 20, 0)), 0.03f);
}

// The picture must turn the way the body does, also below mirrored parents and with a mirrored object.
TEST(RigidBody, TurnsAlikeBelowMirroredParents) {
    const auto tumble = [](Vec3 parentScale, Vec3 ownScale) {
        TestWorld world;
        SceneObject& parent = SceneObject::Make("Parent");
        parent.GetTransform().SetLocalScale(parentScale);
        parent.GetTransform().SetLocalRotation(Math::FromEuler({0, 0, 20}));
        const Crate crate = AddCrate({0, 50, 0}, true, {.Layer = Falling}, &parent.GetTransform());
        crate.Place.SetLocalScale(ownScale);
        crate.Place.SetRotation(Quat(1, 0, 0, 0));
        const glm::mat3 before(crate.Place.LocalToWorld());
        crate.Body.SetKinematic(false);
        crate.Body.ApplyImpulse({5, 0, 3}, {0, 50.5f, 0.2f});
        world.RunFor(0.5);
        return glm::mat3(crate.Place.LocalToWorld()) * glm::inverse(before);  // how it turned
    };
    const glm::mat3 plain = tumble(Vec3(1), Vec3(1));
    EXPECT_GT(glm::distance(plain[1], Vec3(0, 1, 0)), 0.1f);
    const std::pair<Vec3, Vec3> scales[] = {{{-1, 1, 1}, Vec3(1)}, {Vec3(1), {-1, 1, 1}}, {{-1, 1, 1}, {1, 1, -1}}};
    for (const auto& [parentScale, ownScale] : scales) {
        const glm::mat3 mirrored = tumble(parentScale, ownScale);
        for (int i = 0; i < 3; ++i) EXPECT_LT(glm::distance(mirrored[i], plain[i]), 1e-3f) << parentScale.x << ownScale.x << ownScale.z;
    }
}

// A character falls as one piece with its boxes; a hat with a body of its own does not hold on to it.
TEST(RigidBody, BoxesBelowFallWithIt) {
    TestWorld world;
    AddFloor();
    SceneObject& body = SceneObject::Make("Body");
    body.GetTransform().SetPosition({0, 2, 0});
    RigidBody& rigid = body.Add<RigidBody>();
    rigid.SetKinematic(true);
    BoxCollider& torso = AddBox({0, 2.7f, 0}, {.Size = {0.6f, 1.4f, 0.6f}, .Layer = 9}, &body.GetTransform());
    BoxCollider& head = AddBox({0, 3.6f, 0}, {.Size = Vec3(0.4f), .Layer = 8}, &body.GetTransform());
    const Crate hat = AddCrate({0, 3.9f, 0}, true, {.Size = Vec3(0.2f), .Layer = 16}, &body.GetTransform());
    rigid.SetKinematic(false);
    hat.Body.SetKinematic(false);
    rigid.ApplyImpulse({150, 0, 0}, head.WorldCenter());
    world.RunFor(4);
    EXPECT_NEAR(torso.WorldCenter().y, 0.3f, 0.05f) << "lies on its side";
    EXPECT_NEAR(glm::distance(torso.WorldCenter(), head.WorldCenter()), 0.9f, 1e-3f);
    EXPECT_NEAR(hat.Place.Position().y, 0.1f, 0.05f);
    EXPECT_GT(torso.WorldCenter().x, 1);
    EXPECT_LT(torso.WorldCenter().x, 8);

    DestroyNow(&body);  // with all that falls below it
    world.RunFor(0.1);
}

TEST(Trigger, IsEnteredOnceByWhatFallsIn) {
    RegisterType<Witness>();
    TestWorld world;
    AddFloor();
    SceneObject& enemy = SceneObject::Make("Enemy");
    RigidBody& own = enemy.Add<RigidBody>();
    own.SetKinematic(true);
    AddBox({0, 0.9f, 0}, {.Size = {0.7f, 1.8f, 0.7f}, .Layer = Falling}, &enemy.GetTransform());
    BoxCollider& crush = AddBox({0, 1, 0}, {.Size = {0.8f, 2, 0.8f}, .IsTrigger = true, .Layer = Crush}, &enemy.GetTransform());
    AddBox({0, 1, 0}, {.Layer = Falling});  // another's, but nothing that moves: with the own body it counts
    Witness& witness = crush.GetSceneObject().Add<Witness>();
    world.RunFrame();
    ASSERT_EQ(witness.Entered.size(), 1u) << "the own body never enters";
    witness.Entered.clear();

    AddCrate({0.3f, 5, 0}, false, {.Size = Vec3(0.2f), .Layer = 16});
    const Crate crate = AddCrate({-0.1f, 5, 0});
    world.RunFor(2);
    ASSERT_EQ(witness.Entered.size(), 1u);
    EXPECT_EQ(witness.Entered[0], &crate.Box);
}

// A death: the handler switches its own object off, wakes a body and destroys whoever else came in.
TEST(Trigger, HandlersMayChangeEverything) {
    RegisterType<Witness>();
    TestWorld world;
    BoxCollider& crush = AddBox({0, 1, 0}, {.Size = Vec3(2), .IsTrigger = true, .Layer = Crush});
    Witness& witness = crush.GetSceneObject().Add<Witness>();
    const Crate first = AddCrate({0, 1, 0}, true), second = AddCrate({0.2f, 1, 0}, true), weapon = AddCrate({9, 9, 0}, true);
    const Ref<SceneObject> other = &second.Box.GetSceneObject();
    witness.OnEnter = [&] {
        crush.GetSceneObject().SetActive(false);
        weapon.Body.SetKinematic(false);
        weapon.Body.ChangeVelocity({0, -10, 0});
        DestroyNow(other);
    };
    world.RunFor(0.5);
    EXPECT_EQ(witness.Entered, std::vector<const BoxCollider*>{&first.Box});
    EXPECT_LT(weapon.Place.Position().y, 5);
}

TEST(Collision, BeginsOnceForBothSides) {
    RegisterType<Witness>();
    TestWorld world;
    BoxCollider& floor = AddFloor();
    Witness& below = floor.GetSceneObject().Add<Witness>();
    const Crate crate = AddCrate({3, 2, 0});
    Witness& falling = crate.Body.GetSceneObject().Add<Witness>();
    world.RunFor(0.2);
    EXPECT_TRUE(falling.Begun.empty());
    world.RunFor(2);
    using Sides = std::vector<std::pair<const BoxCollider*, const BoxCollider*>>;
    EXPECT_EQ(falling.Begun, (Sides{{&crate.Box, &floor}}));
    EXPECT_EQ(below.Begun, (Sides{{&floor, &crate.Box}}));
    EXPECT_NEAR(falling.Point.y, 0, 0.1f);
    EXPECT_NEAR(falling.Point.x, 3, 0.6f);
    crate.Body.ChangeVelocity({0, 6, 0});
    world.RunFor(2);
    EXPECT_EQ(falling.Begun.size(), 2u) << "jumped and came back";
}

// Queries, triggers with listeners and hopping crates, once their lists have grown.
TEST(Physics, ASteadyFrameAllocatesNothing) {
    RegisterType<Witness>();
    TestWorld world;
    AddFloor();
    const Crate crate = AddCrate({0, 0.5f, 0}), moving = AddCrate({5, 3, 0}, true);
    BoxCollider& crush = AddBox({0, 1, 0}, {.Size = Vec3(2), .IsTrigger = true, .Layer = Crush});
    crush.GetSceneObject().Add<Witness>();
    RaycastHit hits[16];
    Ref<BoxCollider> near[16];
    int seen = 0;
    const auto frame = [&] {
        crate.Body.ChangeVelocity({0, 0.1f, 0});
        moving.Place.SetPosition({5, 3 + 0.1f * static_cast<float>(seen % 5), 0});
        PhysicsScene& physics = PhysicsOf({});
        seen += physics.SweepBox({-9, 0.5f, 0}, {0.1f, 0.1f, 3}, {1, 0.1f, 0}, Quat(1, 0, 0, 0), 20, LayerMask::All(), hits);
        seen += physics.CastRay({-9, 0.5f, 0}, {1, 0, 0}, 20, LayerMask::All(), hits);
        seen += physics.OverlapSphere({0, 0, 0}, 20, LayerMask::All(), near);
        world.RunFrame();
    };
    for (int i = 0; i < 60; ++i) frame();
    const Allocations allocations;
    for (int i = 0; i < 60; ++i) frame();
    EXPECT_EQ(allocations.Count(), 0);
#ifdef __SANITIZE_ADDRESS__
    AddCrate({0, 9, 0});
    EXPECT_GT(allocations.Count(), 0) << "nobody counts";
#endif
    EXPECT_GT(seen, 60 * 2 * 5);
}
