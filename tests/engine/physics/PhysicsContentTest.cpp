#include <gtest/gtest.h>

#include "engine/core/Math.h"
#include "engine/json/JsonReader.h"
#include "engine/json/JsonWriter.h"
#include "engine/physics/Layers.h"
#include "engine/physics/PhysicsCheck.h"
#include "engine/physics/PhysicsScene.h"
#include "engine/physics/RigidBody.h"
#include "engine/scene/Instantiate.h"
#include "tests/engine/physics/Boxes.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

TEST(PhysicsContent, LayersCollideAsDefinedInContent) {
    TestWorld world;
    EXPECT_EQ(Layers::Find("Falling"), 14);
    EXPECT_EQ(Layers::Name(15), "Crush");
    EXPECT_EQ(Layers::Name(3), "");
    EXPECT_EQ(Layers::Find(""), -1);
    EXPECT_EQ(Layers::Find("Nowhere"), -1);
    EXPECT_EQ(Layers::CollidingWith(15), LayerMask{1u << 14})
        << "the trigger that crushes a character must not react to the character's own colliders";
    for (int a = 0; a < 32; ++a)
        for (int b = 0; b < 32; ++b) EXPECT_EQ(Layers::CanCollide(a, b), Layers::CanCollide(b, a));
    for (const char* groundLayer : {"Surface", "Ground", "Platform"})
        for (const char* bodyLayer : {"Head", "Body", "Falling", "Debris"})
            EXPECT_TRUE(Layers::CanCollide(Layers::Find(groundLayer), Layers::Find(bodyLayer)));
    EXPECT_FALSE(Layers::CanCollide(Layers::Find("Head"), Layers::Find("Body")));
}

TEST(PhysicsContent, LayerMasksAreSavedAsListsOfLayerNames) {
    TestWorld world;
    LayerMask mask;
    JsonReader reader(R"(["Head", 3, "Ground"])");
    ReadJson(reader, mask);
    EXPECT_EQ(mask, LayerMask{1u << 8 | 1u << 3 | 1u << 11});
    std::string text;
    JsonWriter writer(text);
    WriteJson(writer, mask);
    EXPECT_EQ(text, R"([3,"Head","Ground"])");
    for (const char* wrong : {R"(["Heap"])", "[32]", "[-1]", "\"Head\""}) {
        JsonReader faulty(wrong);
        EXPECT_THROW(ReadJson(faulty, mask), JsonError) << wrong;
    }
    EXPECT_EQ(mask, LayerMask{1u << 8 | 1u << 3 | 1u << 11}) << "an invalid text does not change the mask";
}

TEST(PhysicsContent, ComponentsCanBeLoadedFromContent) {
    TestWorld world;
    const Ref<SceneObject> original = Content::Load<SceneObject>("Physics/Leaning");
    ASSERT_TRUE(original);
    RaycastHit hits[4];
    EXPECT_EQ(PhysicsOf({}).CastRay({-9, 0.8f, 0}, {1, 0, 0}, 20, LayerMask::All(), hits), 0)
        << "queries do not find the colliders of templates";
    const SceneObject& copy = *Instantiate(original);
    ASSERT_EQ(PhysicsOf({}).CastRay({-9, 0.8f, 0}, {1, 0, 0}, 20, {1u << 10}, hits), 1);
    EXPECT_FLOAT_EQ(hits[0].Distance, 8);
    EXPECT_EQ(hits[0].Collider->Size(), Vec3(1, 2, 3));
    EXPECT_TRUE(hits[0].Collider->IsTrigger());
    EXPECT_EQ(hits[0].Body(), copy.Get<RigidBody>());
    EXPECT_EQ(hits[0].Body()->Mass(), 5);
    EXPECT_TRUE(hits[0].Body()->IsKinematic());
    EXPECT_TRUE(world.ConsumeWarnings().empty());
}

TEST(PhysicsContent, TheContentCheckFindsCollidersDistortedByTheirParent) {
    TestWorld world;
    std::vector<BoxCollider*> boxes;
    Content::Load<SceneObject>("Physics/Leaning")->GetAllInTree(boxes, true);
    EXPECT_EQ(boxes.size(), 3u);
    for (const BoxCollider* box : boxes) {
        std::vector<std::string> errors;
        CheckColliderShape(*box, errors);
        EXPECT_EQ(errors.size(), box->Name() == "Turned" ? 1u : 0u) << box->Name();
    }
}
