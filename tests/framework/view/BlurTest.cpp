#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/render/Camera.h"
#include "engine/render/CameraDrawing.h"
#include "engine/render/Graphics.h"
#include "engine/render/Material.h"
#include "engine/ui/Image.h"
#include "framework/view/window/WindowBlurredBackground.h"
#include "tests/framework/view/ViewWorld.h"
#include "tests/support/HiddenHost.h"

using namespace Engine;
using namespace Orvik::View::Window;

namespace {

TEST(Blur, ShowsTheCamerasOfTheMaskAndNothingElse) {
    const HiddenHost host{64, 96};
    const auto addCamera = [](Color background, int layer) -> Camera& {
        SceneObject& object = SceneObject::Make("Camera");
        object.SetLayer(layer);
        auto& camera = object.Add<Camera>();
        camera.SetClearingMode(Camera::Clearing::Color);
        camera.SetBackground(background);
        return camera;
    };
    Camera& seen = addCamera({1, 0, 0}, 3);
    addCamera({0, 0, 1}, 4);
    addCamera({0, 1, 0}, 3).SetViewport({0, 0.5f, 1, 0.5f});  // above the other one
    const Held<RenderTexture> own = RenderTexture::Make(8, 8, 0);
    seen.SetTarget(own);

    int announced = 0;
    CachedRenderTextures::SignalWillRenderBlurredBackground().AddListener([&] { ++announced; });
    CachedRenderTextures::BlurSettings blur{.Iterations = 1, .KernelSize = CachedRenderTextures::BlurKernelSize::Small};
    EXPECT_FALSE(CachedRenderTextures::CreateBackground(blur, LayerMask::All()));
    blur.BlurMaterial = Content::Load<Material>("Materials/Blur");
    Held<RenderTexture> background = CachedRenderTextures::CreateBackground(blur, {1u << 3});
    Held<RenderTexture> screenshot = CachedRenderTextures::CreateScreenshot(1, true, {1u << 3});
    EXPECT_EQ(announced, 1);
    EXPECT_EQ(Vec2(background->Width(), background->Height()), Vec2(64, 96));
    EXPECT_EQ(Vec2(screenshot->Width(), screenshot->Height()), Vec2(32, 48));
    EXPECT_EQ(seen.Target(), own);
    EXPECT_EQ(seen.CullingMask(), LayerMask::All());
    for (const auto& texture : {background, screenshot}) {
        RenderTexture::SetActive(texture);
        const Held<PixelTexture> picture = PixelTexture::Make(1, 2);
        picture->ReadTarget(16, 4, 1, 1, 0, 0);
        picture->ReadTarget(16, texture->Height() - 4, 1, 1, 0, 1);
        EXPECT_EQ(picture->PixelData()[0], Rgba8(Color(1, 0, 0)));
        EXPECT_EQ(picture->PixelData()[1], Rgba8(Color(0, 1, 0)));
    }
    RenderTexture::SetActive({});
    CachedRenderTextures::ReleaseBackground(background);
    CachedRenderTextures::ReleaseScreenshot(screenshot);
    EXPECT_TRUE(CachedRenderTextures::ActiveRenderTextures().empty());
}

TEST(Blur, StandsBehindItsWindowWhileThatIsOpen) {
    Views::ViewWorld world;
    const auto window = world.Windows->OpenWindowOnRoot(world.Definition("Blurred"));
    ASSERT_TRUE(window);
    const auto* image = window->RootSceneObject()->GetTransform().Child(0).Get<RawImage>();
    EXPECT_TRUE(image->Texture());
    int pictures = 0;
    CachedRenderTextures::SignalWillRenderBlurredBackground().AddListener([&] { ++pictures; });
    world.Frames(2);
    EXPECT_EQ(pictures, 2);
    EXPECT_EQ(CachedRenderTextures::ActiveRenderTextures().size(), 1u);
    const auto above = world.Windows->OpenWindowOnRoot(world.Definition("WindowPopDefinition"));
    world.Frames(2);
    EXPECT_EQ(pictures, 2) << "what stands above it is not behind it";
    world.Windows->CloseWindowImmediately(above);

    // What it hides rests, but not while it fades.
    Camera &level = SceneObject::Make("Level").Add<Camera>(), &canvas = SceneObject::Make("Canvas").Add<Camera>();
    canvas.SetClearingMode(Camera::Clearing::Depth);
    world.Windows->MainUI()->GetSceneObject().Get<Canvas>()->SetWorldCamera(&canvas);
    struct Painter : DrawSource {
        int Layer() const override { return 0; }
        void Collect(const Camera& camera, DrawList&) override { IsLevelSeen |= &camera == Level; }
        const Camera* Level;
        bool IsLevelSeen = false;
    } painter;
    painter.Level = &level;
    const auto isLevelDrawn = [&] {
        world.Frames(1);
        painter.IsLevelSeen = false;
        CameraDrawing::DrawAll();
        return painter.IsLevelSeen;
    };
    Graphics::Add(painter);
    EXPECT_FALSE(isLevelDrawn());
    window->WindowController()->Get<CanvasGroup>()->SetAlpha(0.9f);
    EXPECT_TRUE(isLevelDrawn());
    window->WindowController()->Get<CanvasGroup>()->SetAlpha(1);
    Graphics::Remove(painter);

    world.Windows->CloseWindow(window);
    EXPECT_FALSE(image->Texture());
    EXPECT_TRUE(CachedRenderTextures::ActiveRenderTextures().empty());
}

TEST(Blur, IsDrawnOnceOnEachDevice) {
    HiddenHost host{64, 96};
    Views::ViewWorld world;
    int pictures = 0;
    CachedRenderTextures::SignalWillRenderBlurredBackground().AddListener([&] { ++pictures; });
    const auto picturesAfterFrames = [&] { return world.Frames(2), pictures; };
    ASSERT_TRUE(world.Windows->OpenWindowOnRoot(world.Definition("Still")));
    EXPECT_EQ(picturesAfterFrames(), 1);
    host.LoseGraphics();
    EXPECT_EQ(picturesAfterFrames(), 1);
    ASSERT_TRUE(host.RestoreGraphics());
    EXPECT_EQ(picturesAfterFrames(), 2);
}

TEST(Blur, KeepsNoWindowThatIsLeaving) {
    Views::ViewWorld world;
    const auto leaving = world.Windows->OpenWindowOnRoot(world.Definition("B"));
    const auto* group = leaving->RootSceneObject()->Get<CanvasGroup>();
    leaving->RootSceneObject()->Get<Views::SlowSegment>()->End();
    world.Windows->CloseWindow(leaving);
    ASSERT_EQ(leaving->State(), WindowState::Closing);
    std::vector<float> alphas;
    const auto look = [&](auto&&...) { alphas.push_back(group->Alpha()); };
    CachedRenderTextures::SignalWillRenderBlurredBackground().AddListener(look);
    world.Windows->WindowEventSignal().AddListener(look);
    world.Windows->OpenWindowOnRoot(world.Definition("Blurred"));
    ASSERT_GE(alphas.size(), 2u);
    EXPECT_EQ(Vec2(alphas[0], alphas[1]), Vec2(0, 1)) << "in the picture, and afterwards";
}

}  // namespace
