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

// Clockwise triangles face the viewer.
Held<Mesh> Triangles(std::initializer_list<float> depths, bool facesAway = false) {
    const Held<Mesh> mesh = Mesh::Make("Triangles");
    std::vector<Vec3> positions;
    std::vector<int> indices;
    for (const float depth : depths) {
        const int first = static_cast<int>(positions.size());
        positions.insert(positions.end(), {{0, 0, depth}, {0, 1, depth}, {1, 0, depth}});
        indices.insert(indices.end(), {first, first + (facesAway ? 2 : 1), first + (facesAway ? 1 : 2)});
    }
    mesh->SetPositions(positions);
    mesh->SetTriangles(0, indices);
    return mesh;
}

struct Shown : CanvasMeshRenderer {
    static void Describe(TypeBuilder<Shown>& type) { type.Base<CanvasMeshRenderer>(); }
    const VertexStream& Fill() {
        OnPopulateMesh(Stream);
        return Stream;
    }
    std::vector<int> Order() {  // the first corner of each triangle that is drawn
        std::vector<int> order;
        Fill().ForEachQuad([&](int a, int, int, int) { order.push_back(a); });
        return order;
    }
    VertexStream Stream;
};

struct CanvasMeshTest : testing::Test {
    CanvasMeshTest() {
        RegisterType<Shown>();
        Provider.SetMesh(Triangles({1}));
        Picture.MeshProviders() = {&Provider};
        RectTransform::From(&Picture.GetTransform())->SetSizeDelta({200, 100});
    }
    TestWorld World;
    Shown& Picture = SceneObject::Make("Picture", {}, true).Add<Shown>();
    CanvasMeshProvider& Provider = SceneObject::Make("Model").Add<CanvasMeshProvider>();
};

}  // namespace

TEST_F(CanvasMeshTest, AModelLiesFlatAndFitsItsRectangle) {
    for (const float scale : {1.f, 2.f}) {
        Picture.SetExplicitScale(scale);
        const VertexStream& vertices = Picture.Fill();
        ASSERT_EQ(vertices.Count(), 3);
        EXPECT_EQ(vertices.Get(1).Position, Vec3(0, 50 * scale, 0));
    }
    const CanvasVertex corner = Picture.Fill().Get(0);
    EXPECT_GT(corner.Normal.z, 0) << "what the mesh lacks";
    EXPECT_GT(corner.Tangent.x, 0);
    EXPECT_EQ(corner.UV[0], Vec4(0));

    Picture.MeshProviders().clear();
    EXPECT_EQ(Picture.Fill().Count(), 0);
    RectTransform::From(&Picture.GetTransform())->SetSizeDelta({0, 100});
    Picture.MeshProviders() = {&Provider, {}};
    EXPECT_EQ(Picture.Fill().Count(), 0) << "no room, no model";
}

TEST_F(CanvasMeshTest, FarTrianglesComeFirstAndBacksNotAtAll) {
    Provider.SetMesh(Triangles({1, 3, 2}));
    EXPECT_EQ(Picture.Order(), (std::vector<int>{3, 6, 0}));

    const Held<Mesh> parts = Triangles({1, 3});
    parts->SetTriangles(1, parts->Triangles(0));
    parts->SetTriangles(0, {0, 1, 2});
    parts->SetTriangles(1, {3, 4, 5});
    Provider.SetMesh(parts);
    EXPECT_EQ(Picture.Order(), (std::vector<int>{0, 3})) << "each part by itself";

    Provider.SetMesh(Triangles({1}, true));
    EXPECT_EQ(Picture.Order().size(), 0u);
    EXPECT_EQ(Picture.Fill().Count(), 3) << "its corners stay";
    Provider.InkWidth = 4;
    EXPECT_EQ(Picture.Order(), std::vector<int>{3}) << "its widened back is the outline";
}

TEST_F(CanvasMeshTest, AFigureShowsWithItsPoseAndColoursWithoutAllocating) {
    SceneObject& canvas = SceneObject::Make("Canvas", {}, true);
    canvas.Add<Canvas>();
    SceneObject& figure = *Instantiate(Content::Load<SceneObject>("Bodies/Hero"));
    SceneObject& object = SceneObject::Make("Figure", &canvas.GetTransform(), true);
    auto& shown = object.Add<Shown>();
    shown.SetColor({1, 1, 1, 0.5f});
    shown.SetRootTransform(&figure.GetTransform());
    EXPECT_EQ(shown.MeshProviders().size(), 2u) << "body and scarf";
    const VertexStream& vertices = shown.Fill();
    ASSERT_GT(vertices.Count(), 500);
    Vec2 lowest(1e9f), highest(-1e9f);
    for (int i = 0; i < vertices.Count(); ++i) {
        lowest = glm::min(lowest, Vec2(vertices.Get(i).Position));
        highest = glm::max(highest, Vec2(vertices.Get(i).Position));
        EXPECT_NEAR(vertices.Get(i).Color.a, 128, 1);
    }
    EXPECT_NEAR(lowest.y, 0, 5);
    EXPECT_NEAR(highest.y, 50 * 2, 12) << "two units high";

    const auto show = [&] {
        World.RunFrame();
        shown.Shape();
    };
    for (int i = 0; i < 3; ++i) show();
    const Allocations allocations;
    for (int i = 0; i < 5; ++i) show();
    EXPECT_EQ(allocations.Count(), 0);
}
