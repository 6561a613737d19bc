#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/render/MeshHolder.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "framework/ui/widgets/CanvasMeshRendering.h"
#include "tests/support/Allocations.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::CustomUI::CanvasMeshRendering;

namespace {

// Makes a mesh with one triangle at each depth. Triangles with clockwise vertices face the viewer.
StrongRef<Mesh> MakeTriangles(std::initializer_list<float> depths, bool facesAway = false) {
    const StrongRef<Mesh> mesh = Mesh::Make("Triangles");
    std::vector<Vec3> positions;
    std::vector<int> indices;
    for (const float depth : depths) {
        const int first = static_cast<int>(positions.size());
        positions.insert(positions.end(), {{0, 0, depth}, {0, 1, depth}, {1, 0, depth}});
        if (facesAway)
            indices.insert(indices.end(), {first, first + 2, first + 1});
        else
            indices.insert(indices.end(), {first, first + 1, first + 2});
    }
    mesh->SetPositions(positions);
    mesh->SetTriangles(0, indices);
    return mesh;
}

struct TestMeshRenderer : CanvasMeshRenderer {
    static void Describe(TypeBuilder<TestMeshRenderer>& type) { type.Base<CanvasMeshRenderer>(); }
    const VertexStream& MakeVertices() {
        OnPopulateMesh(Stream);
        return Stream;
    }
    std::vector<int> DrawOrder() {  // the index of the first vertex of each triangle
        std::vector<int> order;
        MakeVertices().ForEachQuad([&](int firstVertex, int, int, int) { order.push_back(firstVertex); });
        return order;
    }
    VertexStream Stream;
};

struct CanvasMeshTest : testing::Test {
    CanvasMeshTest() {
        RegisterType<TestMeshRenderer>();
        Provider.SetMesh(MakeTriangles({1}));
        Renderer.MeshProviders() = {&Provider};
        RectTransform::From(&Renderer.GetTransform())->SetSizeDelta({200, 100});
    }
    TestWorld World;
    TestMeshRenderer& Renderer = SceneObject::Make("Picture", {}, true).Add<TestMeshRenderer>();
    CanvasMeshProvider& Provider = SceneObject::Make("Model").Add<CanvasMeshProvider>();
};

}  // namespace

TEST_F(CanvasMeshTest, AModelIsFlattenedAndScaledToItsRectangle) {
    for (const float scale : {1.f, 2.f}) {
        Renderer.SetExplicitScale(scale);
        const VertexStream& vertices = Renderer.MakeVertices();
        ASSERT_EQ(vertices.Count(), 3);
        EXPECT_EQ(vertices.Get(1).Position, Vec3(0, 50 * scale, 0));
    }
    const CanvasVertex corner = Renderer.MakeVertices().Get(0);
    EXPECT_GT(corner.Normal.z, 0) << "a missing normal must get a default value";
    EXPECT_GT(corner.Tangent.x, 0);
    EXPECT_EQ(corner.UV[0], Vec4(0));

    Renderer.MeshProviders().clear();
    EXPECT_EQ(Renderer.MakeVertices().Count(), 0);
    RectTransform::From(&Renderer.GetTransform())->SetSizeDelta({0, 100});
    Renderer.MeshProviders() = {&Provider, {}};
    EXPECT_EQ(Renderer.MakeVertices().Count(), 0) << "a model in an empty rectangle must not be drawn";
}

TEST_F(CanvasMeshTest, TrianglesAreSortedFromBackToFrontWithoutBackFaces) {
    Provider.SetMesh(MakeTriangles({1, 3, 2}));
    EXPECT_EQ(Renderer.DrawOrder(), (std::vector<int>{3, 6, 0}));

    const StrongRef<Mesh> twoSubmeshes = MakeTriangles({1, 3});
    twoSubmeshes->SetTriangles(1, twoSubmeshes->Triangles(0));
    twoSubmeshes->SetTriangles(0, {0, 1, 2});
    twoSubmeshes->SetTriangles(1, {3, 4, 5});
    Provider.SetMesh(twoSubmeshes);
    EXPECT_EQ(Renderer.DrawOrder(), (std::vector<int>{0, 3})) << "each submesh must be sorted separately";

    Provider.SetMesh(MakeTriangles({1}, true));
    EXPECT_EQ(Renderer.DrawOrder().size(), 0u);
    EXPECT_EQ(Renderer.MakeVertices().Count(), 3) << "the vertices of back faces stay in the stream";
    Provider.InkWidth = 4;
    EXPECT_EQ(Renderer.DrawOrder(), std::vector<int>{3}) << "the enlarged back face must be drawn as the outline";
}

TEST_F(CanvasMeshTest, AnAnimatedCharacterIsDrawnWithoutAllocations) {
    SceneObject& canvas = SceneObject::Make("Canvas", {}, true);
    canvas.Add<Canvas>();
    SceneObject& character = *Instantiate(Content::Load<SceneObject>("Bodies/Hero"));
    SceneObject& object = SceneObject::Make("Figure", &canvas.GetTransform(), true);
    auto& renderer = object.Add<TestMeshRenderer>();
    renderer.SetColor({1, 1, 1, 0.5f});
    renderer.SetRootTransform(&character.GetTransform());
    EXPECT_EQ(renderer.MeshProviders().size(), 2u) << "the character consists of a body and a scarf";
    const VertexStream& vertices = renderer.MakeVertices();
    ASSERT_GT(vertices.Count(), 500);
    Vec2 lowest(1e9f), highest(-1e9f);
    for (int i = 0; i < vertices.Count(); ++i) {
        lowest = glm::min(lowest, Vec2(vertices.Get(i).Position));
        highest = glm::max(highest, Vec2(vertices.Get(i).Position));
        EXPECT_NEAR(vertices.Get(i).Color.a, 128, 1);
    }
    EXPECT_NEAR(lowest.y, 0, 5);
    EXPECT_NEAR(highest.y, 50 * 2, 12) << "the character is two units high, and a unit is half the rectangle's shorter side";

    const auto drawFrame = [&] {
        World.RunFrame();
        renderer.Shape();
    };
    for (int i = 0; i < 3; ++i) drawFrame();
    const Allocations allocations;
    for (int i = 0; i < 5; ++i) drawFrame();
    EXPECT_EQ(allocations.Count(), 0);
}
