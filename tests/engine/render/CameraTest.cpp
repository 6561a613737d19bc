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

void ExpectNear(Vec3 found, Vec3 expected) {
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(found[i], expected[i], 1e-3f) << "axis " << i;
}

TEST(Camera, PlacesOnTheScreenLeadThereAndBackInBothProjections) {
    TestWorld world;
    Camera& camera = SceneObject::Make("Camera").Add<Camera>();
    camera.GetTransform().SetPosition({3, 2, -10});
    camera.GetTransform().SetRotation(Math::FromEuler({12, -10, 0}));
    camera.SetViewport({0.25f, 0.5f, 0.5f, 0.5f});
    for (const bool isFlat : {false, true}) {
        camera.SetOrthographic(isFlat);
        const Vec3 place(2, 1, 4);
        const Vec3 onScreen = camera.WorldToScreen(place);
        ExpectNear(camera.ScreenToWorld(onScreen), place);
        ExpectNear(camera.ViewportToWorld(camera.WorldToViewport(place)), place);

        // The device sees it where the camera says.
        const ViewPoint view = camera.MakeViewPoint();
        const Vec4 clip = view.ViewProjection * Vec4(place, 1);
        const Rect pixels = camera.PixelViewport();
        ExpectNear(Vec3(pixels.Min() + (Vec2(clip) / clip.w * 0.5f + 0.5f) * pixels.Size(), view.Depth(place)), onScreen);
        EXPECT_TRUE(view.IsSphereVisible(place, 0));
        EXPECT_FALSE(view.IsSphereVisible(camera.ViewportToWorld({1.3f, 0.5f, 10}), 0.1f));
    }
}

TEST(Camera, WhatNobodySeesIsNotDrawn) {
    TestWorld world;
    struct Painter : DrawSource {
        int Layer() const override { return 0; }
        void Collect(const Camera& camera, DrawList&) override { Seen += camera.GetSceneObject().Name(); }
        std::string Seen;
        std::string Take() { return std::exchange(Seen, {}); }
    } painter;
    Graphics::Add(painter);
    const auto add = [](const char* name, Camera::Clearing clearing) -> Camera& {
        auto& camera = SceneObject::Make(name).Add<Camera>();
        camera.SetClearingMode(clearing);
        return camera;
    };
    const Held<RenderTexture> picture = RenderTexture::Make(8, 8, 0);
    add("picture ", Camera::Clearing::Color).SetTarget(picture);
    add("backdrop ", Camera::Clearing::Color);
    Camera& level = add("level ", Camera::Clearing::Sky);
    Camera& canvas = add("canvas", Camera::Clearing::Depth);
    CameraDrawing::DrawAll();
    EXPECT_EQ(painter.Take(), "picture level canvas");

    Graphics::SkipCamerasBelow(canvas);
    CameraDrawing::DrawAll();
    EXPECT_EQ(painter.Take(), "picture canvas");
    level.Render();  // for a further picture of what lies behind
    EXPECT_EQ(painter.Take(), "level ");

    world.RunFor(0.1);
    level.SetViewport({0, 0, 1, 0.5f});
    CameraDrawing::DrawAll();
    EXPECT_EQ(painter.Take(), "picture backdrop level canvas");
    Graphics::Remove(painter);
}

TEST(Camera, TheAspectFollowsThePixelsUntilItIsSet) {
    TestWorld world;
    Camera& camera = SceneObject::Make("Camera").Add<Camera>();
    const Held<RenderTexture> wide = RenderTexture::Make(400, 100, 24);
    camera.SetTarget(wide);
    EXPECT_FLOAT_EQ(camera.Aspect(), 4);
    camera.SetViewport({0, 0, 0.5f, 1});
    EXPECT_FLOAT_EQ(camera.Aspect(), 2);
    camera.SetAspect(0.5f);
    camera.SetTarget({});
    EXPECT_FLOAT_EQ(camera.Aspect(), 0.5f);
}

TEST(Camera, AllAreListedInDrawingOrderAlsoDisabledOnes) {
    TestWorld world;
    Camera& first = SceneObject::Make("First").Add<Camera>();
    Camera& second = SceneObject::Make("Second").Add<Camera>();
    Camera& gone = SceneObject::Make("Gone").Add<Camera>();
    gone.GetSceneObject().SetActive(false);
    second.SetEnabled(false);
    EXPECT_EQ(Camera::All(), (std::vector<Ref<Camera>>{&first, &second}));
    const Held<RenderTexture> target = RenderTexture::Make(4, 4, 0);
    second.SetTarget(target);
    EXPECT_EQ(Camera::All(), (std::vector<Ref<Camera>>{&second, &first}));
    EXPECT_FALSE(Camera::Main());
}

// Things in a row before a camera at the origin, and the list it makes of them.
class DrawingOrder : public testing::Test {
protected:
    DrawingOrder() : Eye(SceneObject::Make("Camera").Add<Camera>()), Plate(Mesh::Make("Plate")) {
        Plate->SetPositions({{0, 0, 0}, {0, 1, 0}, {1, 1, 0}});
        Plate->SetTriangles(0, {0, 1, 2});
    }
    MeshRenderer& Add(const char* name, float depth, const Held<Material>& look, int order = 0, Ref<Transform> parent = {}) {
        SceneObject& object = SceneObject::Make(name, parent);
        object.GetTransform().SetPosition({0, 0, depth});
        object.Add<MeshHolder>().SetMesh(Plate);
        MeshRenderer& renderer = object.Add<MeshRenderer>();
        renderer.SetMaterial(look);
        renderer.SetSortingOrder(order);
        return renderer;
    }
    // By their depth.
    std::vector<int> Collected(bool blended) {
        CameraDrawing::Collect(Eye, List);
        std::vector<int> depths;
        for (const std::uint64_t key : blended ? List.Blended() : List.Opaque())
            depths.push_back(static_cast<int>((*List.LocalToWorldOf(List.At(key)))[3].z));
        return depths;
    }

    TestWorld World;
    Camera& Eye;
    Held<Mesh> Plate;
    Held<Material> Solid = Material::Make(Shader::Find("Comic/Surface")), Flat = Material::Make(Shader::Find("Sprites/Default"));
    DrawList List;
};

TEST_F(DrawingOrder, SolidThingsComeNearToFarAndOthersByOrderThenFarToNear) {
    for (const float depth : {5.0f, 9.0f, 2.0f}) {
        Add("Solid", depth, Solid);
        Add("Flat", depth, Flat);
    }
    Add("Behind all", 1, Flat, -3);
    Add("Before all", 20, Flat, 2);
    EXPECT_EQ(Collected(false), (std::vector{2, 5, 9}));
    EXPECT_EQ(Collected(true), (std::vector{1, 9, 5, 2, 20}));
}

TEST_F(DrawingOrder, EqualOnesFollowTheHierarchy) {
    MeshRenderer& late = Add("Late", 5, Flat);
    MeshRenderer& early = Add("Early", 5, Flat);
    MeshRenderer& child = Add("Child", 5, Flat, 0, &early.GetTransform());
    early.GetTransform().SetSiblingIndex(0);
    CameraDrawing::Collect(Eye, List);
    std::vector<const Mat4*> places, expected;
    for (const std::uint64_t key : List.Blended()) places.push_back(List.LocalToWorldOf(List.At(key)));
    for (const MeshRenderer* renderer : {&early, &child, &late}) expected.push_back(&renderer->GetTransform().LocalToWorld());
    EXPECT_EQ(places, expected);
}

TEST_F(DrawingOrder, ACameraSeesWhatItsMaskItsSceneAndItsBordersHold) {
    Add("Seen", 3, Solid);
    Add("Masked", 4, Solid).GetSceneObject().SetLayer(5);
    Add("Disabled", 5, Solid).SetEnabled(false);
    Add("Behind the camera", -6, Solid);
    MeshRenderer& staged = Add("Staged", 7, Solid);
    EXPECT_EQ(Collected(false), (std::vector{3, 4, 7}));

    Eye.SetCullingMask({~(1u << 5)});
    EXPECT_EQ(Collected(false), (std::vector{3, 7}));
    Scene& stage = Scenes::Create("Stage");
    Scenes::Move(staged.GetSceneObject(), &stage);
    Eye.ShowOnly(&stage);
    EXPECT_EQ(Collected(false), (std::vector{7}));
}

TEST_F(DrawingOrder, AMeshWithATriangleOutOfRangeIsSkippedWithOneError) {
    Add("Broken", 3, Solid);
    Plate->SetTriangles(0, {0, 1, 3});
    World.ConsumeWarnings();
    EXPECT_TRUE(Collected(false).empty());
    EXPECT_TRUE(Collected(false).empty());
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);
}

TEST_F(DrawingOrder, ASteadyPictureAllocatesNothing) {
    for (const float depth : {5.0f, 9.0f, 2.0f}) Add("Solid", depth, Solid);
    Instantiate(Content::Load<SceneObject>("Bodies/Hero"));
    Collected(false);
    Collected(false);
    const Allocations allocations;
    CameraDrawing::Collect(Eye, List);
    EXPECT_EQ(allocations.Count(), 0);
}

TEST_F(DrawingOrder, TheInkGoesWithTheLevelOfDetail) {
    EXPECT_TRUE(Solid->Shader()->DrawsOutline());
    Solid->Shader()->SetMaximumDetail(150);
    EXPECT_FALSE(Solid->Shader()->DrawsOutline());
}

}  // namespace
