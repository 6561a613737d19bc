#include "engine/render/SkinnedRenderer.h"

#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/core/Math.h"
#include "engine/render/Mesh.h"
#include "engine/render/MeshShape.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

void ExpectNear(Vec3 found, Vec3 expected) {
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(found[i], expected[i], 1e-4f) << "axis " << i;
}

TEST(SkinnedRenderer, BakesInItsOwnPlaceWithItsScaleAndTurnsMirroredFronts) {
    TestWorld world;
    SceneObject& body = SceneObject::Make("Body");
    SceneObject& arm = SceneObject::Make("Arm", &body.GetTransform());
    body.GetTransform().SetPosition({10, 20, 30});
    body.GetTransform().SetRotation(Math::FromEuler({0, 90, 0}));
    body.GetTransform().SetLocalScale({-2, 2, 2});
    arm.GetTransform().SetLocalPosition({0, 1, 0});
    arm.GetTransform().SetLocalRotation(Math::FromEuler({0, 0, 90}));

    const Held<Mesh> mesh = Mesh::Make("Two points and one that hangs on nothing");
    mesh->SetPositions({{1, 0, 0}, {1, 0, 0}, {1, 0, 0}});
    mesh->SetNormals({{1, 0, 0}, {1, 0, 0}, {1, 0, 0}});
    mesh->SetBoneIndices({0, 1, 2});
    mesh->SetTriangles(0, {0, 1, 2});
    SkinnedRenderer& renderer = body.Add<SkinnedRenderer>();
    renderer.SetBones({&body.GetTransform(), &arm.GetTransform(), {}});
    renderer.SetMesh(mesh);

    const Held<Mesh> baked = Mesh::Make("Baked");
    renderer.Bake(*baked);
    ExpectNear(baked->Positions()[0], {-2, 0, 0});
    ExpectNear(baked->Positions()[1], {0, 4, 0});  // up the arm: (0, 1, 0) and one more, twice as large
    ExpectNear(baked->Normals()[0], {-1, 0, 0});
    ExpectNear(baked->Normals()[1], {0, 1, 0});
    EXPECT_EQ(baked->Triangles(0), (std::vector{0, 2, 1}));
    ExpectNear(renderer.WorldBounds().max, {10, 24, 32});
}

TEST(SkinnedRenderer, FindsItsBonesByTheMeshsNames) {
    TestWorld world;
    SkinnedRenderer& hero = *Instantiate(Content::Load<SkinnedRenderer>("Bodies/Hero"));
    ASSERT_EQ(hero.Bones().size(), hero.Mesh()->BoneNames().size());
    for (std::size_t i = 0; i < hero.Bones().size(); ++i) {
        ASSERT_TRUE(hero.Bones()[i]) << hero.Mesh()->BoneNames()[i];
        EXPECT_EQ(hero.Bones()[i]->Name(), hero.Mesh()->BoneNames()[i]);
    }
    const Bounds bounds = hero.WorldBounds();
    EXPECT_NEAR(bounds.min.y, 0, 0.1f);
    EXPECT_NEAR(bounds.max.y, 1.95f, 0.1f);
}

// Fronts are clockwise, and an outline grows outwards: on every closed shape, mirrored or not.
TEST(MeshShape, FrontsAndOutlinesLookOutwards) {
    TestWorld world;
    const std::vector<std::string> bones = {"HandL", "HandR"};
    MeshShape box, ball, limb, tube;
    box.Box = ball.Ball = Vec3(0.5f, 1, 0.25f);
    limb.Limb = tube.Tube = {{-0.25f, -1, 0}, {0.25f, 1, 0}};
    for (MeshShape* shape : {&box, &ball, &limb, &tube}) {
        shape->At = {4, 0, 0};
        shape->Turn = {20, 30, 40};
        shape->Bone = "HandR";
        shape->Mirror = true;
        const Held<Mesh> mesh = Mesh::Make("Shape");
        EXPECT_TRUE(BuildMesh(*mesh, {shape, 1}, bones).empty());
        int inwards = 0;
        const std::vector<int>& triangles = mesh->Triangles(0);
        for (std::size_t i = 0; i < triangles.size(); i += 3) {
            const auto corner = [&](std::size_t at) { return mesh->Positions()[static_cast<std::size_t>(triangles[i + at])]; };
            const auto first = static_cast<std::size_t>(triangles[i]);
            const Vec3 middle(mesh->BoneIndices()[first] == 0 ? -4 : 4, 0, 0);
            const Vec3 front = glm::cross(corner(1) - corner(0), corner(2) - corner(0));
            inwards += glm::dot(front, (corner(0) + corner(1) + corner(2)) / 3.0f - middle) <= 0;
            inwards += glm::dot(Vec3(mesh->Tangents()[first]), corner(0) - middle) <= 0;
        }
        EXPECT_EQ(inwards, 0);
        EXPECT_GT(triangles.size(), 70u);
    }
    MeshShape wrong;
    EXPECT_EQ(BuildMesh(*Mesh::Make("Nothing"), {&wrong, 1}, bones).size(), 1u);
}

}  // namespace
