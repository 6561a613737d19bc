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
    BoxCollider& Collider;
    Transform& ObjectTransform;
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

// Records the colliders that have entered the trigger or touched the body of its object.
class ContactRecorder : public Component {
public:
    static void Describe(TypeBuilder<ContactRecorder>& type) { type.Base<Component>(); }
    std::vector<const BoxCollider*> Entered;
    std::vector<std::pair<const BoxCollider*, const BoxCollider*>> Collisions;  // own and other collider
    Vec3 LastPoint{0};
    std::function<void()> OnEnter;

protected:
    void OnTriggerEntered(BoxCollider& other) override {
        Entered.push_back(&other);
        if (OnEnter) OnEnter();
    }
    void OnCollisionBegan(const Collision& collision) override {
        Collisions.emplace_back(&collision.Own, &collision.Other);
        LastPoint = collision.Point;
    }
};

}  // namespace

TEST(RigidBody, RestsAtTheSameHeightWithEveryTimeScale) {
    TestWorld world;
    AddFloor();
    const Crate crate = AddCrate({0, 2, 0});
    world.RunFor(0.1);
    EXPECT_NEAR(crate.ObjectTransform.Position().y, 2 - 10 * 0.1f * 0.1f, 0.03f) << "gravity is 20 units per second squared";
    for (const float scale : {1.0f, 0.25f, 0.07f, 1.0f}) {
        Time::SetScale(scale);
        world.RunFor(scale == 1 ? 3 : 1);
        EXPECT_NEAR(crate.ObjectTransform.Position().y, 0.5f, 0.01f) << scale;
        EXPECT_LT(Math::Angle(crate.ObjectTransform.Rotation(), Quat(1, 0, 0, 0)), 0.5f);
    }
}

TEST(RigidBody, CanBePushedImmediatelyAfterItBecomesDynamic) {
    TestWorld world;
    AddFloor();
    const Crate crate = AddCrate({0, 5, 0}, true);
    crate.Body.ApplyImpulse({1000, 0, 0}, {0, 5, 0});  // has no effect on a kinematic body
    world.RunFor(0.5);
    EXPECT_EQ(crate.ObjectTransform.Position(), Vec3(0, 5, 0));

    crate.Body.SetKinematic(false);
    crate.Body.ApplyImpulse({30 * 4, 0, 0}, {0, 5, 0});
    crate.Body.ChangeVelocity({0, -10, 0});
    world.RunFor(0.2);
    EXPECT_NEAR(crate.ObjectTransform.Position().x, 0.8f, 0.1f);
    EXPECT_NEAR(crate.ObjectTransform.Position().y, 5 - 2 - 0.4f, 0.15f);

    crate.Body.SetKinematic(true);
    const Vec3 kinematicPosition = crate.ObjectTransform.Position();
    world.RunFor(0.3);
    EXPECT_EQ(crate.ObjectTransform.Position(), kinematicPosition);
    crate.Body.SetKinematic(false);
    world.RunFor(0.1);
    EXPECT_NEAR(crate.ObjectTransform.Position().x, kinematicPosition.x, 1e-3f) << "the body has lost its velocity";
}

TEST(RigidBody, ForcesAndImpulsesChangeTheVelocity) {
    struct Case {
        const char* Name;
        void (*Push)(RigidBody&);
        Vec3 ExpectedVelocity;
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
        {"impulse after an increase of the mass",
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
        {"explosion at half its radius",
         [](RigidBody& body) {
             body.ApplyExplosion(120, {-5, 50, 0}, 10, 0);
         },
         {2, 0, 0}},
        {"explosion with upward modifier",
         [](RigidBody& body) {
             body.ApplyExplosion(120 * std::sqrt(2.0f), {-5, 50, 0}, 10, 5);
         },
         {2, 2, 0}},
        {"explosion outside its radius",
         [](RigidBody& body) {
             body.ApplyExplosion(120, {-11, 50, 0}, 10, 0);
         },
         {0, 0, 0}},
    };
    for (const Case& testCase : cases) {
        TestWorld world;
        const Crate crate = AddCrate({0, 50, 0});
        crate.Body.SetUseGravity(false);
        crate.ObjectTransform.SetRotation(Math::FromEuler({0, 90, 0}));
        testCase.Push(crate.Body);
        world.RunFor(1);
        EXPECT_LT(glm::distance(crate.ObjectTransform.Position() - Vec3(0, 50, 0), testCase.ExpectedVelocity), 0.05f) << testCase.Name;
    }
}

TEST(RigidBody, FallsThroughCollidersThatItDoesNotCollideWith) {
    TestWorld world;
    BoxCollider& floor = AddFloor();
    const Crate standing = AddCrate({0, 1, 0}), ignoring = AddCrate({5, 1, 0});
    const Crate onOtherLayer = AddCrate({10, 1, 0}, false, {.Layer = Layers::Find("Hero")});
    const Crate trigger = AddCrate({15, 1, 0}, false, {.IsTrigger = true, .Layer = Falling});
    IgnoreCollisions(ignoring.Collider, floor);
    world.RunFor(1);
    EXPECT_NEAR(standing.ObjectTransform.Position().y, 0.5f, 0.01f);
    for (const Crate* crate : {&ignoring, &onOtherLayer, &trigger}) EXPECT_LT(crate->ObjectTransform.Position().y, -5);

    const Crate second = AddCrate({20, 0.5f, 0});
    world.RunFor(3);
    IgnoreCollisions(floor, second.Collider);
    standing.Collider.GetSceneObject().SetLayer(Layers::Find("Hero"));
    world.RunFor(1);
    EXPECT_LT(standing.ObjectTransform.Position().y, -5) << "a change of the layer takes effect immediately";
    EXPECT_LT(second.ObjectTransform.Position().y, -5);
}

// The simulation skips bodies that are at rest. It must include them again when the floor below them changes.
TEST(RigidBody, FallsWhenItsFloorIsRemoved) {
    const std::vector<std::pair<const char*, void (*)(BoxCollider&)>> cases = {
        {"disabled", [](BoxCollider& floor) { floor.SetEnabled(false); }},
        {"destroyed", [](BoxCollider& floor) { DestroyNow(&floor.GetSceneObject()); }},
        {"moved",
         [](BoxCollider& floor) {
             floor.GetTransform().SetPosition({0, -3, 0});
         }},
        {"flattened",
         [](BoxCollider& floor) {
             floor.GetTransform().SetLocalScale({0, 1, 1});
         }},
        {"on a layer that does not collide", [](BoxCollider& floor) { floor.GetSceneObject().SetLayer(Layers::Find("Hero")); }},
    };
    for (const auto& [name, removeFloor] : cases) {
        TestWorld world;
        BoxCollider& floor = AddFloor();
        const Crate lower = AddCrate({0, 0.5f, 0}), upper = AddCrate({0, 1.5f, 0});
        world.RunFor(6);
        EXPECT_NEAR(upper.ObjectTransform.Position().y, 1.5f, 0.02f) << name;
        removeFloor(floor);
        world.RunFor(0.4);
        EXPECT_LT(lower.ObjectTransform.Position().y, -0.8f) << name;
        EXPECT_LT(upper.ObjectTransform.Position().y, 0.2f) << name;
    }
}

TEST(RigidBody, KeepsItsVelocityWhenOtherCodeSetsItsTransform) {
    TestWorld world;
    SceneObject& section = SceneObject::Make("Section");
    section.GetTransform().SetPosition({3, 1, 0});
    section.GetTransform().SetLocalScale({-2, 2, 2});
    const Crate crate = AddCrate({0, 50, 0});
    crate.Body.SetUseGravity(false);
    crate.Body.ChangeVelocity({1, 0, 0});
    world.RunFor(1);
    const Vec3 before = crate.ObjectTransform.Position();
    crate.ObjectTransform.SetParent(&section.GetTransform());
    EXPECT_LT(glm::distance(crate.ObjectTransform.Position(), before), 1e-4f);
    world.RunFor(1);
    EXPECT_LT(glm::distance(crate.ObjectTransform.Position(), before + Vec3(1, 0, 0)), 0.03f)
        << "a new parent does not change the movement";
    crate.ObjectTransform.SetPosition({0, 20, 0});
    world.RunFor(1);
    EXPECT_LT(glm::distance(crate.ObjectTransform.Position(), Vec3(1, 20, 0)), 0.03f);
}

// What is drawn must rotate in the same direction as the simulated body, even if the object or its parent has a negative scale.
TEST(RigidBody, RotatesTheSameWayBelowMirroredParents) {
    const auto simulateRotation = [](Vec3 parentScale, Vec3 ownScale) {
        TestWorld world;
        SceneObject& parent = SceneObject::Make("Parent");
        parent.GetTransform().SetLocalScale(parentScale);
        parent.GetTransform().SetLocalRotation(Math::FromEuler({0, 0, 20}));
        const Crate crate = AddCrate({0, 50, 0}, true, {.Layer = Falling}, &parent.GetTransform());
        crate.ObjectTransform.SetLocalScale(ownScale);
        crate.ObjectTransform.SetRotation(Quat(1, 0, 0, 0));
        const glm::mat3 before(crate.ObjectTransform.LocalToWorld());
        crate.Body.SetKinematic(false);
        crate.Body.ApplyImpulse({5, 0, 3}, {0, 50.5f, 0.2f});
        world.RunFor(0.5);
        return glm::mat3(crate.ObjectTransform.LocalToWorld()) * glm::inverse(before);  // the rotation since the start
    };
    const glm::mat3 unmirrored = simulateRotation(Vec3(1), Vec3(1));
    EXPECT_GT(glm::distance(unmirrored[1], Vec3(0, 1, 0)), 0.1f);
    const std::pair<Vec3, Vec3> scales[] = {{{-1, 1, 1}, Vec3(1)}, {Vec3(1), {-1, 1, 1}}, {{-1, 1, 1}, {1, 1, -1}}};
    for (const auto& [parentScale, ownScale] : scales) {
        const glm::mat3 mirrored = simulateRotation(parentScale, ownScale);
        for (int i = 0; i < 3; ++i)
            EXPECT_LT(glm::distance(mirrored[i], unmirrored[i]), 1e-3f) << parentScale.x << ownScale.x << ownScale.z;
    }
}

// The colliders of a falling character move together. His hat has its own body, so it falls separately.
TEST(RigidBody, MovesTheCollidersOfItsDescendants) {
    TestWorld world;
    AddFloor();
    SceneObject& character = SceneObject::Make("Body");
    character.GetTransform().SetPosition({0, 2, 0});
    RigidBody& body = character.Add<RigidBody>();
    body.SetKinematic(true);
    BoxCollider& torso = AddBox({0, 2.7f, 0}, {.Size = {0.6f, 1.4f, 0.6f}, .Layer = 9}, &character.GetTransform());
    BoxCollider& head = AddBox({0, 3.6f, 0}, {.Size = Vec3(0.4f), .Layer = 8}, &character.GetTransform());
    const Crate hat = AddCrate({0, 3.9f, 0}, true, {.Size = Vec3(0.2f), .Layer = 16}, &character.GetTransform());
    body.SetKinematic(false);
    hat.Body.SetKinematic(false);
    body.ApplyImpulse({150, 0, 0}, head.WorldCenter());
    world.RunFor(4);
    EXPECT_NEAR(torso.WorldCenter().y, 0.3f, 0.05f) << "the character lies on his side";
    EXPECT_NEAR(glm::distance(torso.WorldCenter(), head.WorldCenter()), 0.9f, 1e-3f);
    EXPECT_NEAR(hat.ObjectTransform.Position().y, 0.1f, 0.05f);
    EXPECT_GT(torso.WorldCenter().x, 1);
    EXPECT_LT(torso.WorldCenter().x, 8);

    DestroyNow(&character);  // also destroys the hat, whose body is still simulated
    world.RunFor(0.1);
}

TEST(Trigger, IsEnteredOnceByABodyThatFallsIntoIt) {
    RegisterType<ContactRecorder>();
    TestWorld world;
    AddFloor();
    SceneObject& enemy = SceneObject::Make("Enemy");
    enemy.Add<RigidBody>().SetKinematic(true);
    AddBox({0, 0.9f, 0}, {.Size = {0.7f, 1.8f, 0.7f}, .Layer = Falling}, &enemy.GetTransform());
    BoxCollider& crush = AddBox({0, 1, 0}, {.Size = {0.8f, 2, 0.8f}, .IsTrigger = true, .Layer = Crush}, &enemy.GetTransform());
    AddBox({0, 1, 0}, {.Layer = Falling});  // has no body, but counts because the trigger belongs to a body
    ContactRecorder& recorder = crush.GetSceneObject().Add<ContactRecorder>();
    world.RunFrame();
    ASSERT_EQ(recorder.Entered.size(), 1u) << "the colliders of the trigger's own body do not count";
    recorder.Entered.clear();

    AddCrate({0.3f, 5, 0}, false, {.Size = Vec3(0.2f), .Layer = 16});
    const Crate crate = AddCrate({-0.1f, 5, 0});
    world.RunFor(2);
    ASSERT_EQ(recorder.Entered.size(), 1u);
    EXPECT_EQ(recorder.Entered[0], &crate.Collider);
}

// The handler deactivates its own trigger, lets another body fall and destroys an object that is also in the trigger.
TEST(Trigger, HandlersMayDeactivateAndDestroyObjects) {
    RegisterType<ContactRecorder>();
    TestWorld world;
    BoxCollider& crush = AddBox({0, 1, 0}, {.Size = Vec3(2), .IsTrigger = true, .Layer = Crush});
    ContactRecorder& recorder = crush.GetSceneObject().Add<ContactRecorder>();
    const Crate first = AddCrate({0, 1, 0}, true), second = AddCrate({0.2f, 1, 0}, true), weapon = AddCrate({9, 9, 0}, true);
    const Ref<SceneObject> otherEntered = &second.Collider.GetSceneObject();
    recorder.OnEnter = [&] {
        crush.GetSceneObject().SetActive(false);
        weapon.Body.SetKinematic(false);
        weapon.Body.ChangeVelocity({0, -10, 0});
        DestroyNow(otherEntered);
    };
    world.RunFor(0.5);
    EXPECT_EQ(recorder.Entered, std::vector<const BoxCollider*>{&first.Collider});
    EXPECT_LT(weapon.ObjectTransform.Position().y, 5);
}

TEST(Collision, IsReportedOnceToBothObjects) {
    RegisterType<ContactRecorder>();
    TestWorld world;
    BoxCollider& floor = AddFloor();
    ContactRecorder& floorRecorder = floor.GetSceneObject().Add<ContactRecorder>();
    const Crate crate = AddCrate({3, 2, 0});
    ContactRecorder& crateRecorder = crate.Body.GetSceneObject().Add<ContactRecorder>();
    world.RunFor(0.2);
    EXPECT_TRUE(crateRecorder.Collisions.empty());
    world.RunFor(2);
    using ColliderPairs = std::vector<std::pair<const BoxCollider*, const BoxCollider*>>;
    EXPECT_EQ(crateRecorder.Collisions, (ColliderPairs{{&crate.Collider, &floor}}));
    EXPECT_EQ(floorRecorder.Collisions, (ColliderPairs{{&floor, &crate.Collider}}));
    EXPECT_NEAR(crateRecorder.LastPoint.y, 0, 0.1f);
    EXPECT_NEAR(crateRecorder.LastPoint.x, 3, 0.6f);
    crate.Body.ChangeVelocity({0, 6, 0});
    world.RunFor(2);
    EXPECT_EQ(crateRecorder.Collisions.size(), 2u) << "the crate has left the floor and landed again";
}

// Covers queries, triggers with listeners and moving bodies. The internal lists may still grow in the first frames.
TEST(Physics, AllocatesNoMemoryAfterTheFirstFrames) {
    RegisterType<ContactRecorder>();
    TestWorld world;
    AddFloor();
    const Crate crate = AddCrate({0, 0.5f, 0}), moving = AddCrate({5, 3, 0}, true);
    BoxCollider& crush = AddBox({0, 1, 0}, {.Size = Vec3(2), .IsTrigger = true, .Layer = Crush});
    crush.GetSceneObject().Add<ContactRecorder>();
    RaycastHit hits[16];
    Ref<BoxCollider> overlapping[16];
    int hitCount = 0;
    const auto runFrame = [&] {
        crate.Body.ChangeVelocity({0, 0.1f, 0});
        moving.ObjectTransform.SetPosition({5, 3 + 0.1f * static_cast<float>(hitCount % 5), 0});
        PhysicsScene& physics = PhysicsOf({});
        hitCount += physics.SweepBox({-9, 0.5f, 0}, {0.1f, 0.1f, 3}, {1, 0.1f, 0}, Quat(1, 0, 0, 0), 20, LayerMask::All(), hits);
        hitCount += physics.CastRay({-9, 0.5f, 0}, {1, 0, 0}, 20, LayerMask::All(), hits);
        hitCount += physics.OverlapSphere({0, 0, 0}, 20, LayerMask::All(), overlapping);
        world.RunFrame();
    };
    for (int i = 0; i < 60; ++i) runFrame();
    const Allocations allocations;
    for (int i = 0; i < 60; ++i) runFrame();
    EXPECT_EQ(allocations.Count(), 0);
#ifdef __SANITIZE_ADDRESS__
    AddCrate({0, 9, 0});
    EXPECT_GT(allocations.Count(), 0) << "allocations are counted at all";
#endif
    EXPECT_GT(hitCount, 60 * 2 * 5);
}
