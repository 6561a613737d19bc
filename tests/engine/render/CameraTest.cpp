#include "engine/render/Camera.h"

#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/core/Math.h"
#include "engine/render/CameraDrawing.h"
#include "engine/render/Graphics.h"
#include "engine/render/Material.h"
#include "engine/render/MeshHolder.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shader.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "tests/support/Allocations.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

void ExpectNear(Vec3 actual, Vec3 expected) {
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(actual[i], expected[i], 1e-3f) << "axis " << i;
}

TEST(Camera, ConvertsBetweenWorldAndScreenInBothProjections) {
    TestWorld world;
    Camera& camera = SceneObject::Make("Camera").Add<Camera>();
    camera.GetTransform().SetPosition({3, 2, -10});
    camera.GetTransform().SetRotation(Math::FromEuler({12, -10, 0}));
    camera.SetViewport({0.25f, 0.5f, 0.5f, 0.5f});
    for (const bool isOrthographic : {false, true}) {
        camera.SetOrthographic(isOrthographic);
        const Vec3 point(2, 1, 4);
        const Vec3 screenPoint = camera.WorldToScreen(point);
        ExpectNear(camera.ScreenToWorld(screenPoint), point);
        ExpectNear(camera.ViewportToWorld(camera.WorldToViewport(point)), point);

        // The matrix that the graphics device uses must lead to the same position on the screen.
        const ViewPoint view = camera.MakeViewPoint();
        const Vec4 clipPosition = view.ViewProjection * Vec4(point, 1);
        const Vec2 viewportPosition = Vec2(clipPosition) / clipPosition.w * 0.5f + 0.5f;
        const Rect pixels = camera.PixelViewport();
        ExpectNear(Vec3(pixels.Min() + viewportPosition * pixels.Size(), view.Depth(point)), screenPoint);
        EXPECT_TRUE(view.IsSphereVisible(point, 0));
        EXPECT_FALSE(view.IsSphereVisible(camera.ViewportToWorld({1.3f, 0.5f, 10}), 0.1f));

        // A tower beside the view is out of view, even though its height exceeds the distance. If it lies on its side, it reaches into the
        // view.
        const Bounds tower{{-0.1f, -20, -0.1f}, {0.1f, 20, 0.1f}};
        const Mat4 besideView =
            glm::translate(Mat4(1), camera.ViewportToWorld({1.3f, 0.5f, 10})) * glm::mat4_cast(camera.GetTransform().Rotation());
        EXPECT_FALSE(view.IsBoxVisible(tower, besideView));
        EXPECT_TRUE(view.IsBoxVisible(tower, besideView * glm::mat4_cast(Math::FromEuler({0, 0, 90}))));

        // The outline of a mesh reaches into the view, even though the mesh itself ends just beside the view.
        EXPECT_TRUE(view.IsBoxVisible({}, glm::translate(Mat4(1), camera.ViewportToWorld({1.01f, 0.5f, 10}))));
    }
}

TEST(Camera, SkipsCamerasWhoseViewIsCoveredByOthers) {
    TestWorld world;
    struct CameraLog : DrawSource {
        int Layer() const override { return 0; }
        void AddToDrawList(const Camera& camera, DrawList&) override { Names += camera.GetSceneObject().Name(); }
        std::string Names;  // of the cameras that have drawn, in order
        std::string Consume() { return std::exchange(Names, {}); }
    } drawnCameras;
    Graphics::Add(drawnCameras);
    const auto addCamera = [](const char* name, Camera::Clearing clearing) -> Camera& {
        auto& camera = SceneObject::Make(name).Add<Camera>();
        camera.SetClearingMode(clearing);
        return camera;
    };
    const StrongRef<RenderTexture> target = RenderTexture::Make(8, 8, 0);
    addCamera("picture ", Camera::Clearing::Color).SetTarget(target);
    addCamera("backdrop ", Camera::Clearing::Color);
    Camera& level = addCamera("level ", Camera::Clearing::Sky);
    Camera& canvas = addCamera("canvas", Camera::Clearing::Depth);
    CameraDrawing::DrawAll();
    EXPECT_EQ(drawnCameras.Consume(), "picture level canvas");

    Graphics::SkipBelow(canvas, *target);
    CameraDrawing::DrawAll();
    EXPECT_EQ(drawnCameras.Consume(), "picture canvas");
    level.Render();  // called directly, a skipped camera still draws
    EXPECT_EQ(drawnCameras.Consume(), "level ");

    world.RunFor(0.1);
    level.SetViewport({0, 0, 1, 0.5f});
    CameraDrawing::DrawAll();
    EXPECT_EQ(drawnCameras.Consume(), "picture backdrop level canvas");
    Graphics::Remove(drawnCameras);
}

TEST(Camera, TheAspectIsThatOfTheViewportUnlessItIsSet) {
    TestWorld world;
    Camera& camera = SceneObject::Make("Camera").Add<Camera>();
    const StrongRef<RenderTexture> wide = RenderTexture::Make(400, 100, 24);
    camera.SetTarget(wide);
    EXPECT_FLOAT_EQ(camera.Aspect(), 4);
    camera.SetViewport({0, 0, 0.5f, 1});
    EXPECT_FLOAT_EQ(camera.Aspect(), 2);
    camera.SetAspect(0.5f);
    camera.SetTarget({});
    EXPECT_FLOAT_EQ(camera.Aspect(), 0.5f);
}

TEST(Camera, AllListsActiveCamerasInDrawingOrder) {
    TestWorld world;
    Camera& first = SceneObject::Make("First").Add<Camera>();
    Camera& second = SceneObject::Make("Second").Add<Camera>();
    Camera& inactive = SceneObject::Make("Gone").Add<Camera>();
    inactive.GetSceneObject().SetActive(false);
    second.SetEnabled(false);
    EXPECT_EQ(Camera::All(), (std::vector<Ref<Camera>>{&first, &second}));
    const StrongRef<RenderTexture> target = RenderTexture::Make(4, 4, 0);
    second.SetTarget(target);
    EXPECT_EQ(Camera::All(), (std::vector<Ref<Camera>>{&second, &first}));
    EXPECT_FALSE(Camera::Main());
}

// Places triangles at different depths in front of a camera at the origin, and examines the list of what the camera draws.
class DrawingOrder : public testing::Test {
protected:
    DrawingOrder() : MainCamera(SceneObject::Make("Camera").Add<Camera>()), Triangle(Mesh::Make("Triangle")) {
        Triangle->SetPositions({{0, 0, 0}, {0, 1, 0}, {1, 1, 0}});
        Triangle->SetTriangles(0, {0, 1, 2});
    }
    MeshRenderer& AddTriangle(const char* name, float depth, const StrongRef<Material>& material, int sortingOrder = 0,
                              Ref<Transform> parent = {}) {
        SceneObject& object = SceneObject::Make(name, parent);
        object.GetTransform().SetPosition({0, 0, depth});
        object.Add<MeshHolder>().SetMesh(Triangle);
        MeshRenderer& renderer = object.Add<MeshRenderer>();
        renderer.SetMaterial(material);
        renderer.SetSortingOrder(sortingOrder);
        return renderer;
    }
    std::vector<int> CollectOpaqueDepths() {
        CameraDrawing::AddToDrawList(MainCamera, List);
        return DepthsOf(List.Opaque());
    }
    std::vector<int> CollectBlendedDepths() {
        CameraDrawing::AddToDrawList(MainCamera, List);
        return DepthsOf(List.Blended());
    }

    TestWorld World;
    Camera& MainCamera;
    StrongRef<Mesh> Triangle;
    StrongRef<Material> OpaqueMaterial = Material::Make(Shader::Find("Comic/Surface"));
    StrongRef<Material> BlendedMaterial = Material::Make(Shader::Find("Sprites/Default"));
    DrawList List;

private:
    std::vector<int> DepthsOf(std::span<const std::uint64_t> keys) const {
        std::vector<int> depths;
        for (const std::uint64_t key : keys) {
            const Mat4& localToWorld = *List.LocalToWorldOf(List.At(key));
            depths.push_back(static_cast<int>(localToWorld[3].z));
        }
        return depths;
    }
};

TEST_F(DrawingOrder, OpaqueObjectsAreDrawnNearToFarAndBlendedOnesFarToNear) {
    for (const float depth : {5.0f, 9.0f, 2.0f}) {
        AddTriangle("Solid", depth, OpaqueMaterial);
        AddTriangle("Flat", depth, BlendedMaterial);
    }
    AddTriangle("Behind all", 1, BlendedMaterial, -3);
    AddTriangle("Before all", 20, BlendedMaterial, 2);
    EXPECT_EQ(CollectOpaqueDepths(), (std::vector{2, 5, 9}));
    EXPECT_EQ(CollectBlendedDepths(), (std::vector{1, 9, 5, 2, 20}));
}

TEST_F(DrawingOrder, ObjectsAtTheSameDepthAreDrawnInHierarchyOrder) {
    MeshRenderer& late = AddTriangle("Late", 5, BlendedMaterial);
    MeshRenderer& early = AddTriangle("Early", 5, BlendedMaterial);
    MeshRenderer& child = AddTriangle("Child", 5, BlendedMaterial, 0, &early.GetTransform());
    early.GetTransform().SetSiblingIndex(0);
    CameraDrawing::AddToDrawList(MainCamera, List);
    std::vector<const Mat4*> matrices, expected;
    for (const std::uint64_t key : List.Blended()) matrices.push_back(List.LocalToWorldOf(List.At(key)));
    for (const MeshRenderer* renderer : {&early, &child, &late}) expected.push_back(&renderer->GetTransform().LocalToWorld());
    EXPECT_EQ(matrices, expected);
}

TEST_F(DrawingOrder, ACameraDrawsOnlyObjectsInItsMaskSceneAndView) {
    AddTriangle("Seen", 3, OpaqueMaterial);
    AddTriangle("Masked", 4, OpaqueMaterial).GetSceneObject().SetLayer(5);
    AddTriangle("Disabled", 5, OpaqueMaterial).SetEnabled(false);
    AddTriangle("Behind the camera", -6, OpaqueMaterial);
    MeshRenderer& inOtherScene = AddTriangle("Staged", 7, OpaqueMaterial);
    EXPECT_EQ(CollectOpaqueDepths(), (std::vector{3, 4, 7}));

    MainCamera.SetCullingMask({~(1u << 5)});
    EXPECT_EQ(CollectOpaqueDepths(), (std::vector{3, 7}));
    Scene& otherScene = Scenes::Create("Stage");
    Scenes::Move(inOtherScene.GetSceneObject(), &otherScene);
    MainCamera.ShowOnly(&otherScene);
    EXPECT_EQ(CollectOpaqueDepths(), (std::vector{7}));
}

TEST_F(DrawingOrder, AMeshWithAnInvalidVertexIndexIsSkippedAndReportedOnce) {
    AddTriangle("Broken", 3, OpaqueMaterial);
    Triangle->SetTriangles(0, {0, 1, 3});
    World.ConsumeWarnings();
    EXPECT_TRUE(CollectOpaqueDepths().empty());
    EXPECT_TRUE(CollectOpaqueDepths().empty());
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);
}

TEST_F(DrawingOrder, CollectingAgainAllocatesNoMemory) {
    for (const float depth : {5.0f, 9.0f, 2.0f}) AddTriangle("Solid", depth, OpaqueMaterial);
    Instantiate(Content::Load<SceneObject>("Bodies/Hero"));
    CollectOpaqueDepths();
    CollectOpaqueDepths();
    const Allocations allocations;
    CameraDrawing::AddToDrawList(MainCamera, List);
    EXPECT_EQ(allocations.Count(), 0);
}

TEST_F(DrawingOrder, InkOutlinesDependOnTheLevelOfDetail) {
    EXPECT_TRUE(OpaqueMaterial->Shader()->DrawsOutline());
    OpaqueMaterial->Shader()->SetMaximumDetail(150);
    EXPECT_FALSE(OpaqueMaterial->Shader()->DrawsOutline());
}

}  // namespace
