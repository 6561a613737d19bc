#include <gtest/gtest.h>

#include "engine/ui/Canvas.h"

#include "engine/core/Error.h"
#include "engine/render/Material.h"
#include "engine/render/Sprite.h"
#include "engine/render/Texture.h"
#include "engine/scene/Instantiate.h"
#include "engine/text/Label.h"
#include "engine/ui/CanvasBatcher.h"
#include "engine/ui/CanvasMaterial.h"
#include "engine/ui/RectMask.h"
#include "tests/engine/ui/UiWorld.h"
#include "tests/support/Allocations.h"

namespace Engine {
namespace {

void ExpectNear(Vec3 actual, Vec3 expected) {
    for (int axis = 0; axis < 3; ++axis) EXPECT_NEAR(actual[axis], expected[axis], 1e-3) << "axis " << axis;
}

TEST(Canvas, FillsTheViewOfItsCamera) {
    struct Case {
        int Width, Height;
        Vec2 Size;
        float ScaleFactor;
    };
    for (const Case& testCase :
         {Case{1080, 1920, {1080, 1920}, 1}, Case{1080, 2400, {1080, 2400}, 1}, Case{1536, 2048, {1440, 1920}, 1.0666667f}}) {
        SCOPED_TRACE(testCase.Width);
        UiWorld world;
        SetScreen({.Width = testCase.Width, .Height = testCase.Height});
        world.RunFrame();
        auto& rectangle = static_cast<RectTransform&>(world.RootCanvas->GetTransform());
        EXPECT_NEAR(rectangle.Size().x, testCase.Size.x, 0.01);
        EXPECT_NEAR(rectangle.Size().y, testCase.Size.y, 0.01);
        EXPECT_NEAR(world.RootCanvas->ScaleFactor(), testCase.ScaleFactor, 1e-5);
        EXPECT_EQ(world.RootCanvas->PixelWidth(), testCase.Width);
        ExpectNear(rectangle.PointToWorld({0, 0, 0}), {0, 0, 30});
        ExpectNear(world.UiCamera->WorldToScreen(rectangle.PointToWorld({-testCase.Size.x / 2, -testCase.Size.y / 2, 0})), {0, 0, 30});
        ExpectNear(world.UiCamera->WorldToScreen(rectangle.PointToWorld({testCase.Size.x / 2, testCase.Size.y / 2, 0})),
                   {static_cast<float>(testCase.Width), static_cast<float>(testCase.Height), 30});
    }
}

class SizeRecorder : public Component {
public:
    static void Describe(TypeBuilder<SizeRecorder>& type) { type.Base<Component>(); }
    void OnWake() override { SizeAtWake = RectTransform::From(&GetTransform())->Size(); }
    Vec2 SizeAtWake{0};
};

TEST(Canvas, HasItsSizeBeforeItsDescendantsWake) {
    UiWorld world;
    Canvas& inactiveCanvas = world.MakeCanvas("Sleeping", 0);
    inactiveCanvas.GetSceneObject().SetActive(false);
    RectTransform& stretched = world.MakeRect("All", inactiveCanvas, {0, 0, 0, 0});
    stretched.SetAnchorMin({0, 0});
    stretched.SetAnchorMax({1, 1});
    stretched.GetSceneObject().Add<SizeRecorder>();
    SetScreen({.Width = 1080, .Height = 2400});
    SceneObject& copy = *Instantiate(Ref(&inactiveCanvas.GetSceneObject()));
    copy.SetActive(true);
    EXPECT_EQ(copy.GetTransform().Child(0).Get<SizeRecorder>()->SizeAtWake, Vec2(1080, 2400));
}

TEST(Canvas, KeepsItsSizeWhileTheCameraDrawsToASmallTexture) {
    UiWorld world;
    auto& rectangle = static_cast<RectTransform&>(world.RootCanvas->GetTransform());
    world.UiCamera->SetTarget(RenderTexture::Make(270, 480, 24));
    world.UiCamera->Render();
    EXPECT_EQ(rectangle.Size(), Vec2(1080, 1920));
}

TEST(Canvas, StopsFollowingTheCameraInWorldMode) {
    UiWorld world;
    Transform& transform = world.RootCanvas->GetTransform();
    const Vec3 initialPosition = transform.Position();
    world.RootCanvas->SetMode(Canvas::RenderMode::World);
    world.UiCamera->GetTransform().SetPosition({5, 0, 0});
    world.RunFrame();
    EXPECT_EQ(transform.Position(), initialPosition);
    world.RootCanvas->SetMode(Canvas::RenderMode::Camera);
    EXPECT_EQ(transform.Position(), initialPosition + Vec3(5, 0, 0));
}

TEST(Canvas, ReportsGraphicsWithoutARectTransform) {
    TestWorld world;
    SceneObject& objectWithoutRect = SceneObject::Make("Plain");
    auto& image = objectWithoutRect.Add<Image>();
    EXPECT_FALSE(world.ConsumeWarnings().empty());
    EXPECT_TRUE(world.HasLogged("[Graphic] 'Plain' has no rectangle"));
    EXPECT_THROW(image.SetNativeSize(), Error);
}

const CanvasBatcher& DrawCanvas(UiWorld& world) {
    world.UiCamera->Render();
    return world.RootCanvas->Batcher();
}

TEST(CanvasPicture, DrawsImagesAndTextsInOneCallUnlessTheirTexturesDiffer) {
    UiWorld world;
    world.MakeImage("Back", *world.RootCanvas, {-100, -100, 200, 200});
    auto& label = world.MakeRect("Label", *world.RootCanvas, {-100, -20, 200, 40}).GetSceneObject().Add<TextLabel>();
    label.SetText("Play");
    world.MakeImage("Front", *world.RootCanvas, {0, 0, 50, 50});
    EXPECT_EQ(DrawCanvas(world).DrawCalls().size(), 1u);
    EXPECT_EQ(DrawCanvas(world).QuadCount(), 6);

    const StrongRef<PixelTexture> picture = PixelTexture::Make(4, 4);
    auto& raw = world.MakeRect("Raw", *world.RootCanvas, {0, 0, 50, 50}).GetSceneObject().Add<RawImage>();
    EXPECT_EQ(DrawCanvas(world).QuadCount(), 6);  // a RawImage without a texture is not drawn
    raw.SetTexture(picture);
    const StrongRef<PixelTexture> other = PixelTexture::Make(4, 4);
    world.MakeRect("Raw", *world.RootCanvas, {0, 0, 50, 50}).GetSceneObject().Add<RawImage>().SetTexture(other);
    EXPECT_EQ(DrawCanvas(world).DrawCalls().size(), 2u);  // the first texture shares a draw call with plain images and texts
}

TEST(CanvasPicture, IsRebuiltOnlyAfterAVisibleChange) {
    UiWorld world;
    RectTransform& window = world.MakeRect("Window", *world.RootCanvas, {-200, -200, 400, 400});
    Image& image = world.MakeImage("Image", window, {-50, -50, 100, 100});
    auto& group = window.GetSceneObject().Add<CanvasGroup>();
    int previousCount = DrawCanvas(world).RebuildCount();
    const auto expectRebuild = [&](const char* change, bool expected) {
        const int count = DrawCanvas(world).RebuildCount();
        EXPECT_EQ(count - previousCount, expected ? 1 : 0) << change;
        previousCount = count;
    };
    expectRebuild("no change", false);
    image.SetColor(image.Color());
    expectRebuild("setting the same colour again", false);
    world.RootCanvas->GetTransform().SetPosition({1, 2, 3});
    expectRebuild("moving the canvas", false);
    image.SetColor({1, 0, 0});
    expectRebuild("another colour", true);
    window.SetAnchoredPosition({3, 0});
    expectRebuild("moving the parent", true);
    window.SetLocalRotation(Quat(0, 0, 0, 1));
    expectRebuild("rotating the parent", true);
    group.SetAlpha(0.5f);
    expectRebuild("alpha of the CanvasGroup", true);
    image.GetSceneObject().SetActive(false);
    expectRebuild("deactivating the image", true);
    world.MakeImage("New", window, {0, 0, 10, 10});
    expectRebuild("a new child", true);
    window.Child(1).SetSiblingIndex(0);
    expectRebuild("order of the children", true);
    DestroyNow(&window.Child(0).GetSceneObject());
    expectRebuild("destroying a child", true);
}

TEST(CanvasPicture, HidesGraphicsOfInvisibleGroupsAndDisabledCanvases) {
    UiWorld world;
    RectTransform& window = world.MakeRect("Window", *world.RootCanvas, {-200, -200, 400, 400});
    world.MakeImage("Image", window, {-50, -50, 100, 100});
    auto& group = window.GetSceneObject().Add<CanvasGroup>();
    group.SetAlpha(0);
    EXPECT_EQ(DrawCanvas(world).QuadCount(), 0);
    group.SetAlpha(1);
    EXPECT_EQ(DrawCanvas(world).QuadCount(), 1);
    auto& nested = window.GetSceneObject().Add<Canvas>();
    nested.SetSortingLayer(5);
    EXPECT_EQ(DrawCanvas(world).DrawCalls()[0].SortingLayer, 5);
    nested.SetEnabled(false);
    EXPECT_EQ(DrawCanvas(world).QuadCount(), 0);
}

TEST(CanvasPicture, MasksClipAndFadeTheirDescendants) {
    UiWorld world;
    RectTransform& view = world.MakeRect("View", *world.RootCanvas, {-100, -100, 200, 200});
    auto& mask = view.GetSceneObject().Add<RectMask>();
    Image& image = world.MakeImage("Row", view, {-150, -20, 300, 40});
    const auto expectVisibleRange = [&](float expectedLeft, float expectedRight) {
        float left = 1e9f, right = -1e9f;
        for (const CanvasShape::Corner& corner : DrawCanvas(world).Corners()) {
            left = std::min(left, corner.Position.x);
            right = std::max(right, corner.Position.x);
        }
        EXPECT_NEAR(left, expectedLeft, 1e-3);
        EXPECT_NEAR(right, expectedRight, 1e-3);
    };
    expectVisibleRange(-100, 100);
    mask.SetInsets({-10, 0, 30, 0});
    expectVisibleRange(-110, 70);
    mask.SetInsets({0, 0, 0, 0});
    mask.SetSoftness({20, 0});
    expectVisibleRange(-100, 100);
    for (const CanvasShape::Corner& corner : DrawCanvas(world).Corners())
        EXPECT_EQ(corner.Color.a, std::abs(corner.Position.x) > 99 ? 0 : 255) << corner.Position.x;
    mask.SetEnabled(false);
    expectVisibleRange(-150, 150);
    mask.SetEnabled(true);
    static_cast<RectTransform&>(image.GetTransform()).SetAnchoredPosition({0, 200});
    EXPECT_EQ(DrawCanvas(world).QuadCount(), 0);
}

TEST(CanvasPicture, FramesWithoutChangesAllocateNoMemory) {
    UiWorld world;
    RectTransform& window = world.MakeRect("Window", *world.RootCanvas, {-200, -200, 400, 400});
    for (int i = 0; i < 20; ++i) world.MakeImage("Image", window, {0, 0, 10, 10});
    SceneObject::Make("Plain", &window);
    for (int i = 0; i < 3; ++i) {
        world.RunFrame();
        world.UiCamera->Render();
    }
    const Allocations allocations;
    world.RunFrame();
    world.UiCamera->Render();
    EXPECT_EQ(allocations.Count(), 0);
}

TEST(Image, ShowsAPlaceholderIfItsTextureIsDestroyed) {
    UiWorld world;
    Image& image = world.MakeImage("Image", *world.RootCanvas, {0, 0, 10, 10});
    const StrongRef<PixelTexture> texture = PixelTexture::Make(4, 4);
    const StrongRef<Sprite> sprite = Sprite::Make(texture, {0, 0, 4, 4}, {0.5f, 0.5f}, 100);
    image.SetSprite(sprite);
    EXPECT_EQ(DrawCanvas(world).DrawCalls()[0].Texture, texture);
    DestroyNow(texture);
    for (float alpha : {0.5f, 1.0f}) {
        image.SetColor({1, 1, 1, alpha});
        EXPECT_TRUE(DrawCanvas(world).DrawCalls()[0].Texture);
    }
    EXPECT_EQ(world.ConsumeWarnings().size(), 1u);
}

class ShiftEffect : public Component, public virtual IMeshEffect {
public:
    static void Describe(TypeBuilder<ShiftEffect>& type) { type.Base<Component>(); }
    void ModifyMesh(VertexStream& vertices) override {
        for (int i = 0; i < vertices.Count(); ++i) {
            CanvasVertex vertex = vertices.Get(i);
            vertex.Position.x += 1000;
            vertices.Set(i, vertex);
        }
    }
};

TEST(Graphic, EffectsModifyItsMeshWithAndWithoutACustomMaterial) {
    UiWorld world;
    Image& image = world.MakeImage("Image", *world.RootCanvas, {0, 0, 10, 10});
    auto& effect = image.GetSceneObject().Add<ShiftEffect>();
    EXPECT_EQ(DrawCanvas(world).Corners()[0].Position.x, 1000);
    const StrongRef<Material> custom = Material::Make(*DefaultUiMaterial());
    image.SetMaterial(custom);
    world.MakeImage("Other", *world.RootCanvas, {0, 0, 10, 10});
    ASSERT_EQ(DrawCanvas(world).DrawCalls().size(), 2u);
    EXPECT_TRUE(DrawCanvas(world).DrawCalls()[0].UsesOwnMaterial);
    EXPECT_EQ(DrawCanvas(world).DrawCalls()[0].Material, custom);
    EXPECT_EQ(image.Shape().Stream().Get(0).Position.x, 995);
    effect.SetEnabled(false);
    image.SetMaterial({});
    EXPECT_EQ(image.Material(), DefaultUiMaterial());
    EXPECT_EQ(DrawCanvas(world).DrawCalls().size(), 1u);
    EXPECT_EQ(DrawCanvas(world).Corners()[0].Position.x, 0);
}

}  // namespace
}  // namespace Engine
