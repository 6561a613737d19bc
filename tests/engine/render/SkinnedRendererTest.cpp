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

void ExpectNear(Vec3 actual, Vec3 expected) {
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(actual[i], expected[i], 1e-4f) << "axis " << i;
}

TEST(SkinnedRenderer, BakesThePoseWithItsScaleAndReversesMirroredTriangles) {
    TestWorld world;
    SceneObject& body = SceneObject::Make("Body");
    SceneObject& arm = SceneObject::Make("Arm", &body.GetTransform());
    body.GetTransform().SetPosition({10, 20, 30});
    body.GetTransform().SetRotation(Math::FromEuler({0, 90, 0}));
    body.GetTransform().SetLocalScale({-2, 2, 2});
    arm.GetTransform().SetLocalPosition({0, 1, 0});
    arm.GetTransform().SetLocalRotation(Math::FromEuler({0, 0, 90}));

    const StrongRef<Mesh> mesh = Mesh::Make("Vertices of the body, the arm and a missing bone");
    mesh->SetPositions({{1, 0, 0}, {1, 0, 0}, {1, 0, 0}});
    mesh->SetNormals({{1, 0, 0}, {1, 0, 0}, {1, 0, 0}});
    mesh->SetBoneIndices({0, 1, 2});
    mesh->SetTriangles(0, {0, 1, 2});
    SkinnedRenderer& renderer = body.Add<SkinnedRenderer>();
    renderer.SetBones({&body.GetTransform(), &arm.GetTransform(), {}});
    renderer.SetMesh(mesh);

    const StrongRef<Mesh> baked = Mesh::Make("Baked");
    renderer.Bake(*baked);
    ExpectNear(baked->Positions()[0], {-2, 0, 0});
    ExpectNear(baked->Positions()[1], {0, 4, 0});  // one unit above the arm, which is at (0, 1, 0), and scaled by 2
    ExpectNear(baked->Normals()[0], {-1, 0, 0});
    ExpectNear(baked->Normals()[1], {0, 1, 0});
    EXPECT_EQ(baked->Triangles(0), (std::vector{0, 2, 1}));
    ExpectNear(renderer.WorldBounds().max, {10, 24, 32});
}

TEST(SkinnedRenderer, FindsItsBonesByTheNamesInTheMesh) {
    TestWorld world;
    SkinnedRenderer& hero = *Instantiate(Content::Load<SkinnedRenderer>("Bodies/Hero"));
    ASSERT_EQ(hero.Bones().size(), hero.Mesh()->BoneNames().size());
    for (std::size_t i = 0; i < hero.Bones().size(); ++i) {
        ASSERT_TRUE(hero.Bones()[i]) << hero.Mesh()->BoneNames()[i];
        EXPECT_EQ(hero.Bones()[i]->Name(), hero.Mesh()->BoneNames()[i]);
    }
    const Bounds bounds = hero.WorldBounds();
    EXPECT_NEAR(bounds.min.y, 0, 0.1f);
    EXPECT_NEAR(bounds.max.y, 2.19f, 0.1f);  // the tips of the wings on his head
}

TEST(SkinnedRenderer, BendsAShapeWithAChainOfBones) {
    TestWorld world;
    SceneObject& thigh = SceneObject::Make("Thigh");
    SceneObject& shin = SceneObject::Make("Shin", &thigh.GetTransform());
    shin.GetTransform().SetLocalPosition({0, -1, 0});
    shin.GetTransform().SetLocalRotation(Math::FromEuler({0, 0, 90}));

    MeshShape leg, ball;
    leg.Limb = {{0, 0, 0}, {0, -1, 0}, {0, -2, 0}};
    leg.Radius = {0.1f, 0.1f, 0.1f};
    leg.Bone = "Thigh";
    leg.BoneOffset = {0, -1, 0};
    ball.Ball = Vec3(0.05f);
    ball.Position = {0, -4, 0};
    ball.Bone = "Shin";
    const StrongRef<Mesh> mesh = Mesh::Make("Leg and ball");
    EXPECT_TRUE(BuildMesh(*mesh, std::vector{leg, ball}, std::vector<std::string>{"Thigh", "Shin"}).empty());
    SkinnedRenderer& renderer = thigh.Add<SkinnedRenderer>();
    renderer.SetBones({&thigh.GetTransform(), &shin.GetTransform()});
    renderer.SetMesh(mesh);

    const StrongRef<Mesh> baked = Mesh::Make("Baked");
    renderer.Bake(*baked);
    ExpectNear(baked->Positions().back(), {3.95f, -1, 0});  // the ball's upper pole, which has turned with the shin
    EXPECT_NEAR(baked->LocalBounds().min.y, -1.1f, 0.01f);  // the shin is horizontal
}

TEST(SkinnedRenderer, AShapeKeepsItsFormOnAStraightChainOfBones) {
    TestWorld world;
    std::vector<std::string> names;
    std::vector<Ref<Transform>> bones;
    for (const char* name : {"Scarf1", "Scarf2", "Scarf3", "Scarf4"}) {
        SceneObject& bone = SceneObject::Make(name, bones.empty() ? Ref<Transform>() : bones.back());
        if (!bones.empty()) bone.GetTransform().SetLocalPosition({0, -1, 0});
        names.emplace_back(name);
        bones.emplace_back(&bone.GetTransform());
    }

    // The shape has no points between the first and the third joint, so no vertex follows only Scarf2.
    MeshShape scarf;
    scarf.Limb = {{0, 0, 0}, {0, -1, 0}, {0, -3, 0}, {0, -3.5f, 0}};
    scarf.Radius = {0.1f, 0.1f, 0.1f, 0.1f};
    scarf.Bone = "Scarf1";
    scarf.BoneOffset = {0, -1, 0};
    const StrongRef<Mesh> mesh = Mesh::Make("Scarf");
    EXPECT_TRUE(BuildMesh(*mesh, {&scarf, 1}, names).empty());
    SkinnedRenderer& renderer = bones.front()->GetSceneObject().Add<SkinnedRenderer>();
    renderer.SetBones(bones);
    renderer.SetMesh(mesh);

    const StrongRef<Mesh> baked = Mesh::Make("Baked");
    renderer.Bake(*baked);
    for (std::size_t i = 0; i < baked->Positions().size(); ++i) ExpectNear(baked->Positions()[i], mesh->Positions()[i]);
}

TEST(MeshShape, ACurvedLimbIsCurvedInAllDetails) {
    TestWorld world;
    MeshShape limb;
    limb.Limb = {{0, 2, 0}, {2, 0, 0}, {0, -2, 0}};
    limb.Radius = {0.1f, 0.1f, 0.1f};
    for (const MeshDetail detail : {MeshDetail::Silhouette, MeshDetail::Normal, MeshDetail::CloseUp}) {
        const StrongRef<Mesh> mesh = Mesh::Make("Limb");
        BuildMesh(*mesh, {&limb, 1}, {}, detail);
        EXPECT_NEAR(mesh->LocalBounds().max.x, 2.1f, 0.02f);
    }
}

// All triangles of a closed shape must face outwards, and its ink outline must grow outwards, even on the mirrored copy.
TEST(MeshShape, TrianglesAndOutlinesFaceOutwards) {
    TestWorld world;
    const std::vector<std::string> bones = {"HandL", "HandR"};
    MeshShape box, ball, limb, curvedLimb, tube;
    box.Box = ball.Ball = Vec3(0.5f, 1, 0.25f);
    limb.Limb = tube.Tube = {{-0.25f, -1, 0}, {0.25f, 1, 0}};
    curvedLimb.Limb = {{-0.25f, -1, 0}, {0, 0, 0.05f}, {0.25f, 1, 0}};
    curvedLimb.Radius = {0.2f, 0.4f, 0.1f};
    for (MeshShape* shape : {&box, &ball, &limb, &curvedLimb, &tube}) {
        shape->Position = {4, 0, 0};
        shape->Rotation = {20, 30, 40};
        shape->Bone = "HandR";
        shape->Mirror = true;
        const StrongRef<Mesh> mesh = Mesh::Make("Shape");
        EXPECT_TRUE(BuildMesh(*mesh, {shape, 1}, bones).empty());
        int inwardCount = 0;
        const std::vector<int>& triangles = mesh->Triangles(0);
        for (std::size_t i = 0; i < triangles.size(); i += 3) {
            const auto corner = [&](std::size_t index) { return mesh->Positions()[static_cast<std::size_t>(triangles[i + index])]; };
            const auto firstVertex = static_cast<std::size_t>(triangles[i]);
            const bool isMirroredCopy = mesh->BoneIndices()[firstVertex] == 0;  // belongs to HandL instead of HandR
            const Vec3 shapeCenter(isMirroredCopy ? -4 : 4, 0, 0);
            const Vec3 triangleCenter = (corner(0) + corner(1) + corner(2)) / 3.0f;
            const Vec3 normal = glm::cross(corner(1) - corner(0), corner(2) - corner(0));
            const Vec3 outlineDirection(mesh->Tangents()[firstVertex]);
            inwardCount += glm::dot(normal, triangleCenter - shapeCenter) <= 0;
            inwardCount += glm::dot(outlineDirection, corner(0) - shapeCenter) <= 0;
        }
        EXPECT_EQ(inwardCount, 0);
        EXPECT_GT(triangles.size(), 70u);
    }
    MeshShape withoutGeometry;
    EXPECT_EQ(BuildMesh(*Mesh::Make("Nothing"), {&withoutGeometry, 1}, bones).size(), 1u);
}

}  // namespace
