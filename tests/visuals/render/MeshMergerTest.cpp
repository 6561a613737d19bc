#include <gtest/gtest.h>

#include <numeric>

#include "engine/content/Content.h"
#include "engine/core/Error.h"
#include "engine/core/Math.h"
#include "engine/platform/Device.h"
#include "engine/render/Camera.h"
#include "engine/render/Graphics.h"
#include "engine/render/Light.h"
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

// A fan of triangles whose vertices say which they are.
Held<Mesh> Fan(int vertices, float mark = 1) {
    const Held<Mesh> mesh = Mesh::Make("Fan");
    std::vector<Vec3> positions;
    std::vector<int> triangles;
    for (int i = 0; i < vertices; ++i) positions.emplace_back(mark, i % 997, 0);
    for (int i = 2; i < vertices; i += std::max(1, vertices / 3)) triangles.insert(triangles.end(), {0, i - 1, i});
    mesh->SetPositions(positions);
    mesh->SetNormals(std::vector<Vec3>(positions.size(), {0, 0, -1}));
    mesh->SetTextureCoordinates(0, std::vector<Vec2>(positions.size(), {mark, 0}));
    mesh->SetTriangles(0, triangles);
    return mesh;
}

struct MergerWorld {
    MergerWorld() { Merger.AutoApply = false; }
    std::vector<const Mesh*> Merged() const {
        MeshMerger::Filters filters;
        Merger.GetMergedMeshes(filters);
        std::vector<const Mesh*> meshes;
        for (const auto& filter : filters) meshes.push_back(filter->Mesh().Get());
        return meshes;
    }
    std::vector<int> Counts() const {
        std::vector<int> counts;
        for (const Mesh* mesh : Merged()) counts.push_back(mesh->VertexCount());
        return counts;
    }

    TestWorld World;
    Held<Material> Look = Material::Make(Ref<Shader>());
    MeshMerger& Merger = SceneObject::Make("Walls").Add<MeshMerger>();
};

using Counts = std::vector<int>;

}  // namespace

TEST(MeshMergerTest, FillsMergedMeshesUpToTheirLimit) {
    struct Case {
        Counts Sources, Merged;
    };
    const Case cases[] = {
        {{65534}, {65534}},
        {{65534, 1}, {65534, 1}},
        {{40000, 25534}, {65534}},
        {{40000, 25535, 100}, {40100, 25535}},  // the first that has room
    };
    for (const Case& each : cases) {
        MergerWorld world;
        for (const int count : each.Sources) EXPECT_TRUE(world.Merger.EnqueueMesh(world.Look, Fan(count), Mat4(1)).IsValid());
        world.Merger.Apply();
        EXPECT_EQ(world.Counts(), each.Merged);
        for (const Mesh* mesh : world.Merged()) EXPECT_TRUE(mesh->HasValidIndices());
    }
    MergerWorld world;
    EXPECT_THROW(world.Merger.EnqueueMesh(world.Look, Fan(65535), Mat4(1)), Error);
    world.Merger.Apply();
    EXPECT_EQ(world.Counts(), Counts());
}

// Whatever comes and goes, the merged mesh is the one that its remaining sources would make anew.
TEST(MeshMergerTest, ClosesTheGapOfWhatIsTakenOut) {
    MergerWorld world;
    const auto add = [&](int vertices, float mark) {
        const Held<Mesh> source = Fan(vertices, mark);
        if (mark == 2) source->SetColors(std::vector<Rgba8>(static_cast<std::size_t>(vertices), Color(1, 0, 0)));
        if (mark == 3) source->SetTextureCoordinates(1, std::vector<Vec2>(static_cast<std::size_t>(vertices), {0.25f, 0.75f}));
        if (mark == 4) source->SetNormals({});
        return world.Merger.EnqueueMesh(world.Look, source, glm::translate(Mat4(1), Vec3(0, 0, mark)));
    };
    const MergedMeshID first = add(4, 1), second = add(5, 2);
    add(6, 3);
    world.Merger.Apply();
    EXPECT_EQ(world.Counts(), Counts{15});

    EXPECT_TRUE(world.Merger.EnqueueMeshRemoval(first));
    EXPECT_FALSE(world.Merger.EnqueueMeshRemoval(first)) << "it is gone already";
    EXPECT_FALSE(world.Merger.EnqueueMeshRemoval(MergedMeshID::GetInvalid()));
    add(7, 4);
    world.Merger.Apply();

    const Mesh& merged = *world.Merged().front();
    ASSERT_EQ(merged.VertexCount(), 18);
    ASSERT_EQ(merged.Colors().size(), 18u);
    ASSERT_EQ(merged.TextureCoordinates(1).size(), 18u);
    ASSERT_EQ(merged.Normals().size(), 18u);
    for (std::size_t i = 0; i < 18; ++i) {
        const float mark = i < 5 ? 2 : i < 11 ? 3 : 4;
        EXPECT_EQ(merged.Positions()[i].x, mark) << i;
        EXPECT_EQ(merged.Positions()[i].z, mark) << i;
        EXPECT_EQ(merged.Normals()[i], Vec3(0, 0, -1)) << i;
        EXPECT_EQ(merged.Colors()[i], Rgba8(mark == 2 ? Color(1, 0, 0) : Color(1, 1, 1))) << i;
        EXPECT_EQ(merged.TextureCoordinates(1)[i], mark == 3 ? Vec2(0.25f, 0.75f) : Vec2(0.5f)) << i;
    }
    const std::vector<int>& triangles = merged.Triangles(0);
    for (std::size_t i = 0; i + 2 < triangles.size(); i += 3)
        for (const std::size_t corner : {i + 1, i + 2})
            EXPECT_EQ(merged.Positions()[static_cast<std::size_t>(triangles[corner])].x,
                      merged.Positions()[static_cast<std::size_t>(triangles[i])].x)
                << "a triangle between two sources";

    EXPECT_TRUE(world.Merger.EnqueueMeshRemoval(second));
    world.Merger.Apply();
    EXPECT_EQ(world.Counts(), Counts{13});
}

TEST(MeshMergerTest, ADestroyedMergedMeshTakesNothingWithIt) {
    MergerWorld world;
    world.Merger.EnqueueMesh(world.Look, Fan(4), Mat4(1));
    world.Merger.Apply();
    MeshMerger::Filters filters;
    world.Merger.GetMergedMeshes(filters);
    DestroyNow(&filters.front()->GetSceneObject());
    world.Merger.EnqueueMesh(world.Look, Fan(5), Mat4(1));
    world.Merger.Apply();
    filters.clear();
    world.Merger.GetMergedMeshes(filters);
    EXPECT_EQ(filters.back()->Mesh()->VertexCount(), 5);
}

TEST(MeshMergerTest, TakesOnlyWhatIsDrawnFromContentAndDoesToItWhatIsAsked) {
    MergerWorld world;
    const auto wall = [] {
        SceneObject& object = SceneObject::Make("Wall");
        object.Add<MeshHolder>().SetMesh(Content::Load<Mesh>("Meshes/Girder"));
        return Ref(object.Get<MeshHolder>());
    };
    EXPECT_FALSE(world.Merger.EnqueueFilter(wall()).IsValid()) << "nobody draws it";
    const Ref<MeshHolder> made = wall(), girder = wall();
    made->GetSceneObject().Add<MeshRenderer>();
    made->MakeMeshUnique();
    EXPECT_FALSE(world.Merger.EnqueueFilter(made).IsValid()) << "made at run time";

    auto& renderer = girder->GetSceneObject().Add<MeshRenderer>();
    EXPECT_TRUE(world.Merger.EnqueueFilter(girder).IsValid());
    EXPECT_THROW(world.Merger.Apply(static_cast<OnMergeAction>(4)), ArgumentRangeError);
    EXPECT_EQ(world.Counts(), Counts{0}) << "it still waits";
    world.Merger.Apply(OnMergeAction::DisableRenderer);
    EXPECT_EQ(world.Counts(), Counts{girder->Mesh()->VertexCount()});
    EXPECT_FALSE(renderer.IsEnabled());

    auto& once = SceneObject::Make("Once").Add<MergedMesh>();
    once.EnqueueFilter(girder).EnqueueFilter(girder).MergeEnqueued(OnMergeAction::DeactivateParentObject);
    ASSERT_EQ(once.GetTransform().ChildCount(), 1);
    const Ref<Mesh> merged = once.GetTransform().Child(0).Get<MeshHolder>()->Mesh();
    EXPECT_EQ(merged->VertexCount(), 2 * girder->Mesh()->VertexCount());
    EXPECT_EQ(merged->BoneIndices().back(), 1);
    EXPECT_FALSE(girder->GetSceneObject().IsActive());
    once.Clear();
    world.World.RunFrame();
    EXPECT_EQ(once.GetTransform().ChildCount(), 0);
}

TEST(MeshMergerTest, ModificationsRewriteCoordinates) {
    const Vec2 scale{2, 2}, offset{0.5f, 0};
    struct Case {
        const char* What;
        std::shared_ptr<IMeshModification> Modification;
        Vec2 First, Second, Third;  // of (1, 0), standing at (4, 1, -6)
    };
    const Vec2 own{0.5f, 0.5f}, pivot{4, -6};
    const Case cases[] = {
        {"scale and offset", std::make_shared<MeshUVModification>(scale, offset), {2.5f, 0}, own, {}},
        {"offset apart", std::make_shared<MeshUVScaleModification>(scale, offset), {2, 0}, own, offset},
        {"pivot", std::make_shared<MeshUV1AndUV2Modification>(scale, offset), {2.5f, 0}, pivot, {}},
        {"pivot and height", std::make_shared<MeshUV123Modification>(scale, Vec2(3, 7), 2.f), {2, 0}, pivot, {3, 2}},
        {"pivot alone", std::make_shared<MeshUV2Modification>(), {1, 0}, pivot, {}},
    };
    for (const Case& each : cases) {
        MergerWorld world;
        world.Merger.EnqueueMesh(world.Look, Fan(4), glm::translate(Mat4(1), Vec3(4, 1, -6)), each.Modification);
        world.Merger.Apply();
        const Mesh& merged = *world.Merged().front();
        const auto at = [&](int channel, Vec2 missing) {
            return merged.TextureCoordinates(channel).empty() ? missing : merged.TextureCoordinates(channel).back();
        };
        EXPECT_EQ(at(0, {}), each.First) << each.What;
        EXPECT_EQ(at(1, own), each.Second) << each.What;
        EXPECT_EQ(at(2, {}), each.Third) << each.What;
    }

    const TestWorld world;
    auto& filter = SceneObject::Make("Wall").Add<MeshHolder>();
    const Held<Mesh> original = Fan(4);
    filter.SetMesh(original);
    const MeshUVModification modification(scale, offset);
    modification.Apply(filter);
    modification.Apply(filter);
    EXPECT_EQ(filter.Mesh()->TextureCoordinates(0).front(), Vec2(2.5f, 0)) << "from the shared mesh each time";
    EXPECT_EQ(original->TextureCoordinates(0).front(), Vec2(1, 0));
    modification.Reset(filter);
    EXPECT_EQ(filter.Mesh()->TextureCoordinates(0).front(), Vec2(1, 0));
    EXPECT_THROW(MeshUV2Modification().Apply(filter), NotImplementedError);
}

TEST(MeshMergerTest, OneModifiedCopyServesAllThatShowItsOriginal) {
    TestWorld world;
    const Held<Mesh> original = Fan(4), modified = Fan(5), other = Fan(6);
    auto& object = SceneObject::Make("Wall");
    object.Add<MeshHolder>().SetMesh(original);
    auto& wrapper = object.Add<MeshModificationWrapper>();
    const auto shown = [&] { return object.Get<MeshHolder>()->Mesh(); };

    EXPECT_FALSE(CachedMeshModifications::TrySetCachedModifiedMesh(wrapper));
    CachedMeshModifications::CacheModifiedMesh(original, modified);
    CachedMeshModifications::CacheModifiedMeshAdvanced(original, other, 7);
    EXPECT_TRUE(CachedMeshModifications::TrySetCachedModifiedMesh(wrapper));
    EXPECT_EQ(shown(), Ref<Mesh>(modified));
    EXPECT_FALSE(CachedMeshModifications::TrySetCachedModifiedMeshAdvanced(wrapper, 8));
    EXPECT_TRUE(CachedMeshModifications::TrySetCachedModifiedMeshAdvanced(wrapper, 7));
    wrapper.RestoreOriginalMesh(false);
    EXPECT_EQ(shown(), Ref<Mesh>(original));
    wrapper.RestoreOriginalMesh(true);
    EXPECT_TRUE(CachedMeshModifications::TrySetCachedModifiedMeshAdvanced(wrapper, 7));
    wrapper.RestoreOriginalMesh(true);
    world.RunFrame();
    EXPECT_FALSE(CachedMeshModifications::TrySetCachedModifiedMeshAdvanced(wrapper, 7)) << "it was destroyed";
    EXPECT_EQ(shown(), Ref<Mesh>(original));
    CachedMeshModifications::ClearCache(true);
    world.RunFrame();
    EXPECT_TRUE(original);
    EXPECT_FALSE(modified || other);
}

// Houses that are mirrored, turned and stretched look the same from one mesh.
TEST(MeshMergerPictureTest, LooksTheSameBeforeAndAfter) {
    const HiddenHost host(320, 480);
    Camera& eye = SceneObject::Make("Camera").Add<Camera>();
    eye.GetTransform().SetPosition({0, 2, -16});
    // Dots travel with their object, which is another one afterwards: a shade like the light has none.
    CurrentRenderSettings().AmbientLight = {1, 1, 1, 1};
    SceneObject::Make("Light").Add<Light>().SetColor({1, 1, 1, 1});
    auto& merger = SceneObject::Make("Street").Add<MeshMerger>();
    merger.AutoApply = false;
    merger.GetTransform().SetPosition({1, 2, 3});

    int number = 0;
    for (const Vec3& scale : {Vec3(1), Vec3(-1, 1, 1), Vec3(-1, 1.5f, 0.5f), Vec3(1, -1, 1)}) {
        SceneObject& object = SceneObject::Make("House", &merger.GetTransform());
        object.GetTransform().SetPosition({static_cast<float>(number % 2) * 6 - 3, static_cast<float>(number / 2) * 6 - 1, 0});
        object.GetTransform().SetRotation(Math::FromEuler({0, static_cast<float>(number) * 20, 0}));
        object.GetTransform().SetLocalScale(scale * 0.7f);
        object.Add<MeshHolder>().SetMesh(Content::Load<Mesh>(number % 2 ? "Meshes/WaterTower" : "Meshes/Coolers"));
        object.Add<MeshRenderer>().SetMaterial(Content::Load<Material>("Materials/Scenery"));
        ++number;
    }
    const Held<PixelTexture> before = Graphics::ReadScreen();
    const int drawsBefore = Graphics::LastFrameCounts().Draws;

    std::vector<MeshHolder*> sources;
    merger.GetSceneObject().GetAllInTree(sources);
    for (MeshHolder* source : sources) merger.EnqueueFilter(source);
    merger.Apply(OnMergeAction::DisableRenderer);
    Loop::Step(0.01);
    const Held<PixelTexture> after = Graphics::ReadScreen();
    EXPECT_LT(Graphics::LastFrameCounts().Draws, drawsBefore);

    int different = 0, drawn = 0;
    for (std::size_t i = 0; i < before->PixelData().size(); ++i) {
        const Vec4 a = Color(before->PixelData()[i]), b = Color(after->PixelData()[i]);
        different += glm::distance(a, b) > 0.1f;
        drawn += before->PixelData()[i] != before->PixelData().front();
    }
    EXPECT_GT(drawn, 5000) << "something stands there";
    EXPECT_LT(different, drawn / 200);
}
