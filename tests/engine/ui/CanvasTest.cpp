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
    for (const Case& each :
         {Case{1080, 1920, {1080, 1920}, 1}, Case{1080, 2400, {1080, 2400}, 1}, Case{1536, 2048, {1440, 1920}, 1.0666667f}}) {
        SCOPED_TRACE(each.Width);
        UiWorld world;
        SetScreen({.Width = each.Width, .Height = each.Height});
        world.RunFrame();
        auto& rectangle = static_cast<RectTransform&>(world.Root->GetTransform());
        EXPECT_NEAR(rectangle.Size().x, each.Size.x, 0.01);
        EXPECT_NEAR(rectangle.Size().y, each.Size.y, 0.01);
        EXPECT_NEAR(world.Root->ScaleFactor(), each.ScaleFactor, 1e-5);
        EXPECT_EQ(world.Root->PixelWidth(), each.Width);
        ExpectNear(rectangle.PointToWorld({0, 0, 0}), {0, 0, 30});
        ExpectNear(world.Eye->WorldToScreen(rectangle.PointToWorld({-each.Size.x / 2, -each.Size.y / 2, 0})), {0, 0, 30});
        ExpectNear(world.Eye->WorldToScreen(rectangle.PointToWorld({each.Size.x / 2, each.Size.y / 2, 0})),
                   {static_cast<float>(each.Width), static_cast<float>(each.Height), 30});
    }
}

class Witness : public Component {
public:
    static void Describe(TypeBuilder<Witness>& type) { type.Base<Component>(); }
    void OnWake() override { Seen = RectTransform::From(&GetTransform())->Size(); }
    Vec2 Seen{0};
};

TEST(Canvas, HasItsSizeBeforeAnythingBelowWakes) {
    UiWorld world;
    Canvas& original = world.MakeCanvas("Sleeping", 0);
    original.GetSceneObject().SetActive(false);
    RectTransform& all = world.MakeRect("All", original, {0, 0, 0, 0});
    all.SetAnchorMin({0, 0});
    all.SetAnchorMax({1, 1});
    all.GetSceneObject().Add<Witness>();
    SetScreen({.Width = 1080, .Height = 2400});
    SceneObject& copy = *Instantiate(Ref(&original.GetSceneObject()));
    copy.SetActive(true);
    EXPECT_EQ(copy.GetTransform().Child(0).Get<Witness>()->Seen, Vec2(1080, 2400));
}

TEST(Canvas, KeepsItsLayoutWhileTheCameraDrawsASmallPicture) {
    UiWorld world;
    auto& rectangle = static_cast<RectTransform&>(world.Root->GetTransform());
    world.Eye->SetTarget(RenderTexture::Make(270, 480, 24));
    world.Eye->Render();
    EXPECT_EQ(rectangle.Size(), Vec2(1080, 1920));
}

TEST(Canvas, LeavingCameraModeFreezesItsPlace) {
    UiWorld world;
    Transform& place = world.Root->GetTransform();
    const Vec3 fitted = place.Position();
    world.Root->SetMode(Canvas::RenderMode::World);
    world.Eye->GetTransform().SetPosition({5, 0, 0});
    world.RunFrame();
    EXPECT_EQ(place.Position(), fitted);
    world.Root->SetMode(Canvas::RenderMode::Camera);
    EXPECT_EQ(place.Position(), fitted + Vec3(5, 0, 0));
}

TEST(Canvas, MissingRectangleIsNamed) {
    TestWorld world;
    SceneObject& plain = SceneObject::Make("Plain");
    auto& image = plain.Add<Image>();
    EXPECT_FALSE(world.ConsumeWarnings().empty());
    EXPECT_TRUE(world.HasLogged("[Graphic] 'Plain' has no rectangle"));
    EXPECT_THROW(image.SetNativeSize(), Error);
}

const CanvasBatcher& Drawn(UiWorld& world) {
    world.Eye->Render();
    return world.Root->Batcher();
}

TEST(CanvasPicture, JoinsImagesAndTextsAndPartsOnlyAtOtherTextures) {
    UiWorld world;
    world.MakeImage("Back", *world.Root, {-100, -100, 200, 200});
    auto& label = world.MakeRect("Label", *world.Root, {-100, -20, 200, 40}).GetSceneObject().Add<TextLabel>();
    label.SetText("Play");
    world.MakeImage("Front", *world.Root, {0, 0, 50, 50});
    EXPECT_EQ(Drawn(world).DrawCalls().size(), 1u);
    EXPECT_EQ(Drawn(world).QuadCount(), 6);

    const Held<PixelTexture> picture = PixelTexture::Make(4, 4);
    auto& raw = world.MakeRect("Raw", *world.Root, {0, 0, 50, 50}).GetSceneObject().Add<RawImage>();
    EXPECT_EQ(Drawn(world).QuadCount(), 6);  // nothing without a texture
    raw.SetTexture(picture);
    const Held<PixelTexture> other = PixelTexture::Make(4, 4);
    world.MakeRect("Raw", *world.Root, {0, 0, 50, 50}).GetSceneObject().Add<RawImage>().SetTexture(other);
    EXPECT_EQ(Drawn(world).DrawCalls().size(), 2u);  // blocks and glyphs share a call with the first
}

TEST(CanvasPicture, IsMadeAnewOnlyAfterAChangeBelow) {
    UiWorld world;
    RectTransform& window = world.MakeRect("Window", *world.Root, {-200, -200, 400, 400});
    Image& image = world.MakeImage("Image", window, {-50, -50, 100, 100});
    auto& group = window.GetSceneObject().Add<CanvasGroup>();
    int rebuilds = Drawn(world).RebuildCount();
    const auto expectRebuild = [&](const char* change, bool expected) {
        const int now = Drawn(world).RebuildCount();
        EXPECT_EQ(now - rebuilds, expected ? 1 : 0) << change;
        rebuilds = now;
    };
    expectRebuild("nothing", false);
    image.SetColor(image.Color());
    expectRebuild("an equal colour", false);
    world.Root->GetTransform().SetPosition({1, 2, 3});
    expectRebuild("the canvas moves", false);
    image.SetColor({1, 0, 0});
    expectRebuild("a colour", true);
    window.SetAnchoredPosition({3, 0});
    expectRebuild("a move above the graphic", true);
    window.SetLocalRotation(Quat(0, 0, 0, 1));
    expectRebuild("a turn", true);
    group.SetAlpha(0.5f);
    expectRebuild("a group's alpha", true);
    image.GetSceneObject().SetActive(false);
    expectRebuild("activity", true);
    world.MakeImage("New", window, {0, 0, 10, 10});
    expectRebuild("a new child", true);
    window.Child(1).SetSiblingIndex(0);
    expectRebuild("the order", true);
    DestroyNow(&window.Child(0).GetSceneObject());
    expectRebuild("a destroyed child", true);
}

TEST(CanvasPicture, HidesWhatGroupsAndCanvasesHide) {
    UiWorld world;
    RectTransform& window = world.MakeRect("Window", *world.Root, {-200, -200, 400, 400});
    world.MakeImage("Image", window, {-50, -50, 100, 100});
    auto& group = window.GetSceneObject().Add<CanvasGroup>();
    group.SetAlpha(0);
    EXPECT_EQ(Drawn(world).QuadCount(), 0);
    group.SetAlpha(1);
    EXPECT_EQ(Drawn(world).QuadCount(), 1);
    auto& nested = window.GetSceneObject().Add<Canvas>();
    nested.SetSortingLayer(5);
    EXPECT_EQ(Drawn(world).DrawCalls()[0].SortingLayer, 5);
    nested.SetEnabled(false);
    EXPECT_EQ(Drawn(world).QuadCount(), 0);
}

TEST(CanvasPicture, MasksCutAndFade) {
    UiWorld world;
    RectTransform& view = world.MakeRect("View", *world.Root, {-100, -100, 200, 200});
    auto& mask = view.GetSceneObject().Add<RectMask>();
    Image& image = world.MakeImage("Row", view, {-150, -20, 300, 40});
    const auto expectSpan = [&](float from, float to) {
        float low = 1e9f, high = -1e9f;
        for (const CanvasShape::Corner& corner : Drawn(world).Corners()) {
            low = std::min(low, corner.Position.x);
            high = std::max(high, corner.Position.x);
        }
        EXPECT_NEAR(low, from, 1e-3);
        EXPECT_NEAR(high, to, 1e-3);
    };
    expectSpan(-100, 100);
    mask.SetInsets({-10, 0, 30, 0});
    expectSpan(-110, 70);
    mask.SetInsets({0, 0, 0, 0});
    mask.SetSoftness({20, 0});
    expectSpan(-100, 100);
    for (const CanvasShape::Corner& corner : Drawn(world).Corners())
        EXPECT_EQ(corner.Color.a, std::abs(corner.Position.x) > 99 ? 0 : 255) << corner.Position.x;
    mask.SetEnabled(false);
    expectSpan(-150, 150);
    mask.SetEnabled(true);
    static_cast<RectTransform&>(image.GetTransform()).SetAnchoredPosition({0, 200});
    EXPECT_EQ(Drawn(world).QuadCount(), 0);
}

TEST(CanvasPicture, AnUnchangedFrameAllocatesNothing) {
    UiWorld world;
    RectTransform& window = world.MakeRect("Window", *world.Root, {-200, -200, 400, 400});
    for (int i = 0; i < 20; ++i) world.MakeImage("Image", window, {0, 0, 10, 10});
    SceneObject::Make("Plain", &window);
    for (int i = 0; i < 3; ++i) world.RunFrame(), world.Eye->Render();
    const Allocations allocations;
    world.RunFrame();
    world.Eye->Render();
    EXPECT_EQ(allocations.Count(), 0);
}

TEST(Image, ShowsAStandInForALostPicture) {
    UiWorld world;
    Image& image = world.MakeImage("Image", *world.Root, {0, 0, 10, 10});
    const Held<PixelTexture> texture = PixelTexture::Make(4, 4);
    const Held<Sprite> sprite = Sprite::Make(texture, {0, 0, 4, 4}, {0.5f, 0.5f}, 100);
    image.SetSprite(sprite);
    EXPECT_EQ(Drawn(world).DrawCalls()[0].Texture, texture);
    DestroyNow(texture);
    for (float alpha : {0.5f, 1.0f}) {
        image.SetColor({1, 1, 1, alpha});
        EXPECT_TRUE(Drawn(world).DrawCalls()[0].Texture);
    }
    EXPECT_EQ(world.ConsumeWarnings().size(), 1u);
}

class Shift : public Component, public virtual IMeshEffect {
public:
    static void Describe(TypeBuilder<Shift>& type) { type.Base<Component>(); }
    void ModifyMesh(VertexStream& vertices) override {
        for (int i = 0; i < vertices.Count(); ++i) {
            CanvasVertex vertex = vertices.Get(i);
            vertex.Position.x += 1000;
            vertices.Set(i, vertex);
        }
    }
};

TEST(Graphic, EffectsChangeItsMeshAndAMaterialGetsItWhole) {
    UiWorld world;
    Image& image = world.MakeImage("Image", *world.Root, {0, 0, 10, 10});
    auto& shift = image.GetSceneObject().Add<Shift>();
    EXPECT_EQ(Drawn(world).Corners()[0].Position.x, 1000);
    const Held<Material> own = Material::Make(*DefaultUiMaterial());
    image.SetMaterial(own);
    world.MakeImage("Other", *world.Root, {0, 0, 10, 10});
    ASSERT_EQ(Drawn(world).DrawCalls().size(), 2u);
    EXPECT_TRUE(Drawn(world).DrawCalls()[0].UsesOwnMaterial);
    EXPECT_EQ(Drawn(world).DrawCalls()[0].Material, own);
    EXPECT_EQ(image.Shape().Stream().Get(0).Position.x, 995);
    shift.SetEnabled(false);
    image.SetMaterial({});
    EXPECT_EQ(image.Material(), DefaultUiMaterial());
    EXPECT_EQ(Drawn(world).DrawCalls().size(), 1u);
    EXPECT_EQ(Drawn(world).Corners()[0].Position.x, 0);
}

}  // namespace
}  // namespace Engine
