#include <gtest/gtest.h>

#include <numeric>

#include "engine/content/Content.h"
#include "engine/core/Error.h"
#include "engine/core/Math.h"
#include "engine/platform/Device.h"
#include "engine/render/Camera.h"
#include "engine/render/Graphics.h"
#include "engine/render/MeshHolder.h"
#include "engine/render/Texture.h"
#include "engine/scene/Loop.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "tests/support/HiddenHost.h"
#include "tests/support/TestWorld.h"
#include "visuals/render/MergedMesh.h"
#include "visuals/render/MeshMerger.h"
#include "visuals/render/MeshModifications.h"

using namespace Engine;
using namespace Orvik::Render;
using namespace Orvik::Render::MeshMerge;
using namespace Orvik::Render::MeshModification;

namespace {

// Makes a mesh with a few triangles. The x coordinate of all its positions and texture coordinates is `mark`, so that a test can recognise
// the vertices of this mesh in a merged mesh.
StrongRef<Mesh> MakeMarkedMesh(int vertexCount, float mark = 1) {
    std::vector<Vec3> positions;
    for (int i = 0; i < vertexCount; ++i) {
        const int y = i % 997;  // only makes neighbouring positions differ
        positions.emplace_back(mark, y, 0);
    }

    // A few triangles are enough. Their vertices are distributed over the whole mesh.
    std::vector<int> triangles;
    const int triangleStep = std::max(1, vertexCount / 3);
    for (int i = 2; i < vertexCount; i += triangleStep) triangles.insert(triangles.end(), {0, i - 1, i});

    const StrongRef<Mesh> mesh = Mesh::Make("Marked");
    mesh->SetPositions(positions);
    mesh->SetNormals(std::vector<Vec3>(positions.size(), {0, 0, -1}));
    mesh->SetTextureCoordinates(0, std::vector<Vec2>(positions.size(), {mark, 0}));
    mesh->SetTriangles(0, triangles);
    return mesh;
}

struct MergerWorld {
    MergerWorld() { Merger.AutoApply = false; }
    std::vector<const Mesh*> MergedMeshes() const {
        MeshMerger::Filters filters;
        Merger.GetMergedMeshes(filters);
        std::vector<const Mesh*> meshes;
        for (const auto& filter : filters) meshes.push_back(filter->Mesh().Get());
        return meshes;
    }
    std::vector<int> VertexCounts() const {
        std::vector<int> counts;
        for (const Mesh* mesh : MergedMeshes()) counts.push_back(mesh->VertexCount());
        return counts;
    }

    TestWorld World;
    StrongRef<Material> SharedMaterial = Material::Make(Ref<Shader>());
    MeshMerger& Merger = SceneObject::Make("Walls").Add<MeshMerger>();
};

using Counts = std::vector<int>;

}  // namespace

TEST(MeshMergerTest, FillsMergedMeshesUpToTheirLimit) {
    struct Case {
        Counts SourceVertices, MergedVertices;
    };
    const Case cases[] = {
        {{65534}, {65534}},
        {{65534, 1}, {65534, 1}},
        {{40000, 25534}, {65534}},
        {{40000, 25535, 100}, {40100, 25535}},  // a source is added to the first merged mesh with enough room
    };
    for (const Case& testCase : cases) {
        MergerWorld world;
        for (const int count : testCase.SourceVertices)
            EXPECT_TRUE(world.Merger.EnqueueMesh(world.SharedMaterial, MakeMarkedMesh(count), Mat4(1)).IsValid());
        world.Merger.Apply();
        EXPECT_EQ(world.VertexCounts(), testCase.MergedVertices);
        for (const Mesh* mesh : world.MergedMeshes()) EXPECT_TRUE(mesh->HasValidIndices());
    }
    MergerWorld world;
    EXPECT_THROW(world.Merger.EnqueueMesh(world.SharedMaterial, MakeMarkedMesh(65535), Mat4(1)), Error);
    world.Merger.Apply();
    EXPECT_EQ(world.VertexCounts(), Counts());
}

TEST(MeshMergerTest, AMergedMeshContainsExactlyTheVerticesOfItsRemainingSources) {
    // Each source mesh has a different x coordinate, so that its vertices can be recognised in the merged mesh.
    constexpr float Plain = 1, Coloured = 2, WithSecondTexture = 3, WithoutNormals = 4;
    MergerWorld world;
    const auto add = [&](int vertexCount, float mark) {
        const StrongRef<Mesh> source = MakeMarkedMesh(vertexCount, mark);
        const auto count = static_cast<std::size_t>(vertexCount);
        if (mark == Coloured) source->SetColors(std::vector<Rgba8>(count, Color(1, 0, 0)));
        if (mark == WithSecondTexture) source->SetTextureCoordinates(1, std::vector<Vec2>(count, {0.25f, 0.75f}));
        if (mark == WithoutNormals) source->SetNormals({});
        return world.Merger.EnqueueMesh(world.SharedMaterial, source, glm::translate(Mat4(1), Vec3(0, 0, mark)));
    };
    const MergedMeshID first = add(4, Plain), second = add(5, Coloured);
    add(6, WithSecondTexture);
    world.Merger.Apply();
    EXPECT_EQ(world.VertexCounts(), Counts{15});

    EXPECT_TRUE(world.Merger.EnqueueMeshRemoval(first));
    EXPECT_FALSE(world.Merger.EnqueueMeshRemoval(first)) << "it is already removed";
    EXPECT_FALSE(world.Merger.EnqueueMeshRemoval(MergedMeshID::GetInvalid()));
    add(7, WithoutNormals);
    world.Merger.Apply();

    const Mesh& merged = *world.MergedMeshes().front();
    ASSERT_EQ(merged.VertexCount(), 18);
    ASSERT_EQ(merged.Colors().size(), 18u);
    ASSERT_EQ(merged.TextureCoordinates(1).size(), 18u);
    ASSERT_EQ(merged.Normals().size(), 18u);
    std::vector<float> expectedMarks(5, Coloured);
    expectedMarks.insert(expectedMarks.end(), 6, WithSecondTexture);
    expectedMarks.insert(expectedMarks.end(), 7, WithoutNormals);
    for (std::size_t i = 0; i < 18; ++i) {
        const float mark = expectedMarks[i];
        EXPECT_EQ(merged.Positions()[i].x, mark) << i;
        EXPECT_EQ(merged.Positions()[i].z, mark) << i;
        EXPECT_EQ(merged.Normals()[i], Vec3(0, 0, -1)) << i;
        EXPECT_EQ(merged.Colors()[i], Rgba8(mark == Coloured ? Color(1, 0, 0) : Color(1, 1, 1))) << i;
        EXPECT_EQ(merged.TextureCoordinates(1)[i], mark == WithSecondTexture ? Vec2(0.25f, 0.75f) : Vec2(0.5f)) << i;
    }

    const std::vector<int>& indices = merged.Triangles(0);
    const auto markAt = [&](std::size_t corner) { return merged.Positions()[static_cast<std::size_t>(indices[corner])].x; };
    for (std::size_t i = 0; i + 2 < indices.size(); i += 3) {
        EXPECT_EQ(markAt(i + 1), markAt(i)) << "a triangle connects two sources";
        EXPECT_EQ(markAt(i + 2), markAt(i)) << "a triangle connects two sources";
    }

    EXPECT_TRUE(world.Merger.EnqueueMeshRemoval(second));
    world.Merger.Apply();
    EXPECT_EQ(world.VertexCounts(), Counts{13});
}

TEST(MeshMergerTest, MergingContinuesAfterAMergedMeshWasDestroyed) {
    MergerWorld world;
    world.Merger.EnqueueMesh(world.SharedMaterial, MakeMarkedMesh(4), Mat4(1));
    world.Merger.Apply();
    MeshMerger::Filters filters;
    world.Merger.GetMergedMeshes(filters);
    DestroyNow(&filters.front()->GetSceneObject());
    world.Merger.EnqueueMesh(world.SharedMaterial, MakeMarkedMesh(5), Mat4(1));
    world.Merger.Apply();
    filters.clear();
    world.Merger.GetMergedMeshes(filters);
    EXPECT_EQ(filters.back()->Mesh()->VertexCount(), 5);
}

TEST(MeshMergerTest, AcceptsOnlyRenderedMeshesFromContentAndAppliesTheMergeAction) {
    MergerWorld world;
    const auto makeWall = [] {
        SceneObject& object = SceneObject::Make("Wall");
        object.Add<MeshHolder>().SetMesh(Content::Load<Mesh>("Meshes/Girder"));
        return Ref(object.Get<MeshHolder>());
    };
    EXPECT_FALSE(world.Merger.EnqueueFilter(makeWall()).IsValid()) << "there is no renderer";
    const Ref<MeshHolder> uniqueWall = makeWall(), wall = makeWall();
    uniqueWall->GetSceneObject().Add<MeshRenderer>();
    uniqueWall->MakeMeshUnique();
    EXPECT_FALSE(world.Merger.EnqueueFilter(uniqueWall).IsValid()) << "made at run time";

    auto& renderer = wall->GetSceneObject().Add<MeshRenderer>();
    EXPECT_TRUE(world.Merger.EnqueueFilter(wall).IsValid());
    const auto unknownAction = static_cast<OnMergeAction>(4);
    EXPECT_THROW(world.Merger.Apply(unknownAction), ArgumentRangeError);
    EXPECT_EQ(world.VertexCounts(), Counts{0}) << "the wall is not merged yet";
    world.Merger.Apply(OnMergeAction::DisableRenderer);
    EXPECT_EQ(world.VertexCounts(), Counts{wall->Mesh()->VertexCount()});
    EXPECT_FALSE(renderer.IsEnabled());

    auto& mergedMesh = SceneObject::Make("Merged").Add<MergedMesh>();
    mergedMesh.EnqueueFilter(wall).EnqueueFilter(wall).MergeEnqueued(OnMergeAction::DeactivateParentObject);
    ASSERT_EQ(mergedMesh.GetTransform().ChildCount(), 1);
    const Ref<Mesh> merged = mergedMesh.GetTransform().Child(0).Get<MeshHolder>()->Mesh();
    EXPECT_EQ(merged->VertexCount(), 2 * wall->Mesh()->VertexCount());
    EXPECT_EQ(merged->BoneIndices().back(), 1);
    EXPECT_FALSE(wall->GetSceneObject().IsActive());
    mergedMesh.Clear();
    world.World.RunFrame();
    EXPECT_EQ(mergedMesh.GetTransform().ChildCount(), 0);
}

TEST(MeshMergerTest, ModificationsChangeTextureCoordinates) {
    const Vec2 scale{2, 2}, offset{0.5f, 0}, pivot{4, -6};
    const Vec2 defaultChannel1{0.5f, 0.5f};  // expected if the merged mesh has no texture coordinates in channel 1
    struct Case {
        const char* Description;
        std::shared_ptr<IMeshModification> Modification;
        Vec2 Channel0, Channel1, Channel2;  // expected texture coordinates; before the modification, channel 0 is (1, 0)
    };
    const Case cases[] = {
        {"scale and offset", std::make_shared<MeshUVModification>(scale, offset), {2.5f, 0}, defaultChannel1, {}},
        {"scale, and offset in channel 2", std::make_shared<MeshUVScaleModification>(scale, offset), {2, 0}, defaultChannel1, offset},
        {"pivot", std::make_shared<MeshUV1AndUV2Modification>(scale, offset), {2.5f, 0}, pivot, {}},
        {"pivot and height", std::make_shared<MeshUV123Modification>(scale, Vec2(3, 7), 2.f), {2, 0}, pivot, {3, 2}},
        {"pivot alone", std::make_shared<MeshUV2Modification>(), {1, 0}, pivot, {}},
    };
    for (const Case& testCase : cases) {
        MergerWorld world;
        const Mat4 transform = glm::translate(Mat4(1), Vec3(pivot.x, 1, pivot.y));
        world.Merger.EnqueueMesh(world.SharedMaterial, MakeMarkedMesh(4), transform, testCase.Modification);
        world.Merger.Apply();
        const Mesh& merged = *world.MergedMeshes().front();
        const auto coordinates = [&](int channel, Vec2 defaultValue) {
            return merged.TextureCoordinates(channel).empty() ? defaultValue : merged.TextureCoordinates(channel).back();
        };
        EXPECT_EQ(coordinates(0, {}), testCase.Channel0) << testCase.Description;
        EXPECT_EQ(coordinates(1, defaultChannel1), testCase.Channel1) << testCase.Description;
        EXPECT_EQ(coordinates(2, {}), testCase.Channel2) << testCase.Description;
    }

    const TestWorld world;
    auto& filter = SceneObject::Make("Wall").Add<MeshHolder>();
    const StrongRef<Mesh> original = MakeMarkedMesh(4);
    filter.SetMesh(original);
    const MeshUVModification modification(scale, offset);
    modification.Apply(filter);
    modification.Apply(filter);
    EXPECT_EQ(filter.Mesh()->TextureCoordinates(0).front(), Vec2(2.5f, 0)) << "each modification starts from the original mesh";
    EXPECT_EQ(original->TextureCoordinates(0).front(), Vec2(1, 0));
    modification.Reset(filter);
    EXPECT_EQ(filter.Mesh()->TextureCoordinates(0).front(), Vec2(1, 0));
    EXPECT_THROW(MeshUV2Modification().Apply(filter), NotImplementedError);
}

TEST(MeshMergerTest, ObjectsWithTheSameOriginalMeshUseTheCachedModification) {
    TestWorld world;
    const StrongRef<Mesh> original = MakeMarkedMesh(4), modified = MakeMarkedMesh(5), hashedModified = MakeMarkedMesh(6);
    constexpr int Hash = 7, UnknownHash = 8;
    auto& object = SceneObject::Make("Wall");
    object.Add<MeshHolder>().SetMesh(original);
    auto& wrapper = object.Add<MeshModificationWrapper>();
    const auto currentMesh = [&] { return object.Get<MeshHolder>()->Mesh(); };

    EXPECT_FALSE(CachedMeshModifications::TrySetCachedModifiedMesh(wrapper));
    CachedMeshModifications::CacheModifiedMesh(original, modified);
    CachedMeshModifications::CacheModifiedMeshAdvanced(original, hashedModified, Hash);
    EXPECT_TRUE(CachedMeshModifications::TrySetCachedModifiedMesh(wrapper));
    EXPECT_EQ(currentMesh(), Ref<Mesh>(modified));
    EXPECT_FALSE(CachedMeshModifications::TrySetCachedModifiedMeshAdvanced(wrapper, UnknownHash));
    EXPECT_TRUE(CachedMeshModifications::TrySetCachedModifiedMeshAdvanced(wrapper, Hash));
    wrapper.RestoreOriginalMesh(false);
    EXPECT_EQ(currentMesh(), Ref<Mesh>(original));
    wrapper.RestoreOriginalMesh(true);
    EXPECT_TRUE(CachedMeshModifications::TrySetCachedModifiedMeshAdvanced(wrapper, Hash));
    wrapper.RestoreOriginalMesh(true);
    world.RunFrame();
    EXPECT_FALSE(CachedMeshModifications::TrySetCachedModifiedMeshAdvanced(wrapper, Hash)) << "the cached mesh was destroyed";
    EXPECT_EQ(currentMesh(), Ref<Mesh>(original));
    CachedMeshModifications::ClearCache(true);
    world.RunFrame();
    EXPECT_TRUE(original);
    EXPECT_FALSE(modified || hashedModified);
}

TEST(MeshMergerPictureTest, MirroredRotatedAndStretchedHousesLookTheSameWhenMerged) {
    const HiddenHost host(320, 480);
    Camera& camera = SceneObject::Make("Camera").Add<Camera>();
    camera.GetTransform().SetPosition({0, 2, -16});
    auto& merger = SceneObject::Make("Street").Add<MeshMerger>();
    merger.AutoApply = false;
    merger.GetTransform().SetPosition({1, 2, 3});

    int index = 0;
    for (const Vec3& scale : {Vec3(1), Vec3(-1, 1, 1), Vec3(-1, 1.5f, 0.5f), Vec3(1, -1, 1)}) {
        SceneObject& object = SceneObject::Make("House", &merger.GetTransform());
        const int column = index % 2, row = index / 2;
        object.GetTransform().SetPosition({static_cast<float>(column) * 6 - 3, static_cast<float>(row) * 6 - 1, 0});
        object.GetTransform().SetRotation(Math::FromEuler({0, static_cast<float>(index) * 20, 0}));
        object.GetTransform().SetLocalScale(scale * 0.7f);
        object.Add<MeshHolder>().SetMesh(Content::Load<Mesh>(column == 1 ? "Meshes/WaterTower" : "Meshes/Coolers"));
        object.Add<MeshRenderer>().SetMaterial(Content::Load<Material>("Materials/Scenery"));
        ++index;
    }
    const StrongRef<PixelTexture> before = Graphics::ReadScreen();
    const int drawsBefore = Graphics::LastFrameCounts().Draws;

    std::vector<MeshHolder*> sources;
    merger.GetSceneObject().GetAllInTree(sources);
    for (MeshHolder* source : sources) merger.EnqueueFilter(source);
    merger.Apply(OnMergeAction::DisableRenderer);
    Loop::Step(0.01);
    const StrongRef<PixelTexture> after = Graphics::ReadScreen();
    EXPECT_LT(Graphics::LastFrameCounts().Draws, drawsBefore);

    int changedPixels = 0, housePixels = 0;
    const Rgba8 background = before->PixelData().front();
    for (std::size_t i = 0; i < before->PixelData().size(); ++i) {
        const Vec4 colorBefore = Color(before->PixelData()[i]), colorAfter = Color(after->PixelData()[i]);
        if (glm::distance(colorBefore, colorAfter) > 0.1f) ++changedPixels;
        if (before->PixelData()[i] != background) ++housePixels;
    }
    EXPECT_GT(housePixels, 5000) << "the houses are visible";
    EXPECT_LT(changedPixels, housePixels / 200);
}
