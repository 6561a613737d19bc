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

TEST(Blur, ShowsOnlyTheCamerasOfTheLayerMask) {
    const HiddenHost host{64, 96};
    const auto addCamera = [](Color background, int layer) -> Camera& {
        SceneObject& object = SceneObject::Make("Camera");
        object.SetLayer(layer);
        auto& camera = object.Add<Camera>();
        camera.SetClearingMode(Camera::Clearing::Color);
        camera.SetBackground(background);
        return camera;
    };
    Camera& redCamera = addCamera({1, 0, 0}, 3);
    addCamera({0, 0, 1}, 4);
    addCamera({0, 1, 0}, 3).SetViewport({0, 0.5f, 1, 0.5f});  // covers the upper half
    const StrongRef<RenderTexture> originalTarget = RenderTexture::Make(8, 8, 0);
    redCamera.SetTarget(originalTarget);

    int signalCount = 0;
    CachedRenderTextures::SignalWillRenderBlurredBackground().AddListener([&] { ++signalCount; });
    CachedRenderTextures::BlurSettings blur{.Iterations = 1, .KernelSize = CachedRenderTextures::BlurKernelSize::Small};
    EXPECT_FALSE(CachedRenderTextures::CreateBackground(blur, LayerMask::All()));
    blur.BlurMaterial = Content::Load<Material>("Materials/Blur");
    StrongRef<RenderTexture> background = CachedRenderTextures::CreateBackground(blur, {1u << 3});
    StrongRef<RenderTexture> screenshot = CachedRenderTextures::CreateScreenshot(1, true, {1u << 3});
    EXPECT_EQ(signalCount, 1);
    EXPECT_EQ(Vec2(background->Width(), background->Height()), Vec2(64, 96));
    EXPECT_EQ(Vec2(screenshot->Width(), screenshot->Height()), Vec2(32, 48));
    EXPECT_EQ(redCamera.Target(), originalTarget);
    EXPECT_EQ(redCamera.CullingMask(), LayerMask::All());
    for (const auto& texture : {background, screenshot}) {
        RenderTexture::SetActive(texture);
        const StrongRef<PixelTexture> pixels = PixelTexture::Make(1, 2);
        pixels->ReadRenderTarget(16, 4, 1, 1, 0, 0);
        pixels->ReadRenderTarget(16, texture->Height() - 4, 1, 1, 0, 1);
        EXPECT_EQ(pixels->PixelData()[0], Rgba8(Color(1, 0, 0)));
        EXPECT_EQ(pixels->PixelData()[1], Rgba8(Color(0, 1, 0)));
    }
    RenderTexture::SetActive({});
    CachedRenderTextures::ReleaseBackground(background);
    CachedRenderTextures::ReleaseScreenshot(screenshot);
    EXPECT_TRUE(CachedRenderTextures::ActiveRenderTextures().empty());
}

TEST(Blur, IsShownBehindItsWindowWhileTheWindowIsOpen) {
    Views::ViewWorld world;
    const auto window = world.Windows->OpenWindowOnRoot(world.Definition("Blurred"));
    ASSERT_TRUE(window);
    const auto* image = window->RootSceneObject()->GetTransform().Child(0).Get<RawImage>();
    EXPECT_TRUE(image->Texture());
    int renderedBackgrounds = 0;
    CachedRenderTextures::SignalWillRenderBlurredBackground().AddListener([&] { ++renderedBackgrounds; });
    world.RunFrames(2);
    EXPECT_EQ(renderedBackgrounds, 2);
    EXPECT_EQ(CachedRenderTextures::ActiveRenderTextures().size(), 1u);
    const auto windowAbove = world.Windows->OpenWindowOnRoot(world.Definition("WindowPopDefinition"));
    world.RunFrames(2);
    EXPECT_EQ(renderedBackgrounds, 2)
        << "the background must not be updated while another window is above, because it would show that window";
    world.Windows->CloseWindowImmediately(windowAbove);

    // While the background is opaque, the cameras behind it are not rendered.
    Camera& levelCamera = SceneObject::Make("Level").Add<Camera>();
    Camera& canvasCamera = SceneObject::Make("Canvas").Add<Camera>();
    canvasCamera.SetClearingMode(Camera::Clearing::Depth);
    world.Windows->MainUI()->GetSceneObject().Get<Canvas>()->SetWorldCamera(&canvasCamera);
    struct CameraWatcher : DrawSource {
        int Layer() const override { return 0; }
        void AddToDrawList(const Camera& camera, DrawList&) override {
            if (&camera == WatchedCamera) IsRendered = true;
        }
        const Camera* WatchedCamera;
        bool IsRendered = false;
    } watcher;
    watcher.WatchedCamera = &levelCamera;
    const auto isLevelDrawn = [&] {
        world.RunFrames(1);
        watcher.IsRendered = false;
        CameraDrawing::DrawAll();
        return watcher.IsRendered;
    };
    Graphics::Add(watcher);
    EXPECT_FALSE(isLevelDrawn());
    window->WindowController()->Get<CanvasGroup>()->SetAlpha(0.9f);
    EXPECT_TRUE(isLevelDrawn());
    window->WindowController()->Get<CanvasGroup>()->SetAlpha(1);
    Graphics::Remove(watcher);

    world.Windows->CloseWindow(window);
    EXPECT_FALSE(image->Texture());
    EXPECT_TRUE(CachedRenderTextures::ActiveRenderTextures().empty());
}

TEST(Blur, IsRenderedAgainAfterTheGraphicsDeviceWasLost) {
    HiddenHost host{64, 96};
    Views::ViewWorld world;
    int renderedBackgrounds = 0;
    CachedRenderTextures::SignalWillRenderBlurredBackground().AddListener([&] { ++renderedBackgrounds; });
    const auto countAfterTwoFrames = [&] {
        world.RunFrames(2);
        return renderedBackgrounds;
    };
    ASSERT_TRUE(world.Windows->OpenWindowOnRoot(world.Definition("Still")));
    EXPECT_EQ(countAfterTwoFrames(), 1);
    host.LoseGraphics();
    EXPECT_EQ(countAfterTwoFrames(), 1);
    ASSERT_TRUE(host.RestoreGraphics());
    EXPECT_EQ(countAfterTwoFrames(), 2);
}

TEST(Blur, DoesNotShowClosingWindows) {
    Views::ViewWorld world;
    const auto closingWindow = world.Windows->OpenWindowOnRoot(world.Definition("B"));
    const auto* group = closingWindow->RootSceneObject()->Get<CanvasGroup>();
    closingWindow->RootSceneObject()->Get<Views::SlowSegment>()->FinishRunningAnimation();
    world.Windows->CloseWindow(closingWindow);
    ASSERT_EQ(closingWindow->State(), WindowState::Closing);
    std::vector<float> alphas;
    const auto recordAlpha = [&](auto&&...) { alphas.push_back(group->Alpha()); };
    CachedRenderTextures::SignalWillRenderBlurredBackground().AddListener(recordAlpha);
    world.Windows->WindowEventSignal().AddListener(recordAlpha);
    world.Windows->OpenWindowOnRoot(world.Definition("Blurred"));
    ASSERT_GE(alphas.size(), 2u);
    EXPECT_EQ(Vec2(alphas[0], alphas[1]), Vec2(0, 1)) << "the closing window must be invisible only while the background is rendered";
}

}  // namespace
