#include <gtest/gtest.h>

#include "engine/core/Error.h"
#include "engine/render/Camera.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Image.h"
#include "framework/view/screen/transitions/SwipeTransitions.h"
#include "framework/view/window/CachedRenderTextures.h"
#include "tests/framework/view/ViewWorld.h"
#include "tests/support/AuthoredField.h"

using namespace Engine;
using namespace Orvik::View::Screen;
using namespace Orvik::View::Screen::Transitions;
using Views::ViewWorld;

namespace {

struct TransitionTest : testing::Test {
    TransitionTest() { Instantiate(Content::Load<SceneObject>("View/Transitions")); }
    int ChangeScreen(const std::string& name) {  // returns the number of frames that the change took
        EXPECT_TRUE(World.Screens->ChangeScreen(name));
        int frameCount = 0;
        while (frameCount < 60 && World.Screens->IsChanging()) {
            World.RunFrame();
            ++frameCount;
        }
        return frameCount;
    }
    ViewWorld World;
};

TEST_F(TransitionTest, AnImageCoversTheScreenDuringAChange) {
    EXPECT_LT(ChangeScreen("First"), 10) << "a change without preset must be immediate";
    int shownScreens = 0;
    World.Screens->OnNewScreenShownSignal().AddListener([&](ScreenDetail&) {
        const Image* cover = ScreenTransitionUtils::GetOrCreateImage();
        EXPECT_TRUE(cover->IsEnabled() && cover->Color() == Color(0, 0, 0, 1));
        ++shownScreens;
    });
    EXPECT_GT(ChangeScreen("Second"), 12);
    EXPECT_EQ(shownScreens, 1);
    EXPECT_FALSE(ScreenTransitionUtils::GetOrCreateImage()->IsEnabled());
    EXPECT_EQ(World.Windows->BottomUI()->ChildCount(), 1);

    ChangeScreen("Nowhere");
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);
    EXPECT_FALSE(ScreenTransitionUtils::GetOrCreateImage()->IsEnabled()) << "the old screen must be visible again";
}

TEST_F(TransitionTest, AScreenshotOfTheOldScreenMovesOutOfView) {
    ChangeScreen("Second");
    World.Screens->ChangeScreen("First");
    const RawImage* screenshot = ScreenTransitionUtils::GetOrCreateRawImage();
    EXPECT_TRUE(screenshot->IsEnabled() && screenshot->Texture());
    World.RunFrames(30);
    EXPECT_FALSE(screenshot->IsEnabled() || screenshot->Texture());
    EXPECT_TRUE(Orvik::View::Window::CachedRenderTextures::ActiveRenderTextures().empty());
    ChangeScreen("Kept");
    EXPECT_EQ(World.Screens->CurrentScreenID(), "Kept") << "a screen without swipe controller must change without transition";
    ChangeScreen("First");
    EXPECT_EQ(World.Screens->CurrentScreenID(), "First") << "a preset without transition must work, too";
}

TEST_F(TransitionTest, ASwipeCutsBothScreensAtTheSameEdge) {
    using namespace Swipe;
    SceneObject& object = SceneObject::Make("Swipe");
    const Camera& camera = object.Add<Camera>();
    auto& cutout = object.Add<Orvik::Utils::CameraCutout>();
    auto& cameraSwipe = object.Add<CameraSwipeTransitionController>();
    SetField(cameraSwipe, "_cameraCutout", Ref<Orvik::Utils::CameraCutout>(&cutout));
    ImageSwipeTransitionController imageSwipe;
    cameraSwipe.PrepareAnimation();
    imageSwipe.PrepareAnimation();
    const RectTransform& imageRectangle = ScreenTransitionUtils::GetOrCreateRawImage()->Rectangle();
    struct Case {
        SwipeDirection Direction;
        SwipeMode Mode;
        Rect Viewport;     // where on the screen the camera draws
        Rect VisiblePart;  // the part of the camera's full image that appears in Viewport
        Vec2 ImageAnchor;
    };
    const Rect fullRect{0, 0, 1, 1};
    for (const auto& [direction, mode, viewport, visiblePart, anchor] : {
             Case{SwipeDirection::Left, SwipeMode::Leaving, {0, 0, 0.75f, 1}, {0.25f, 0, 0.75f, 1}, {-0.25f, 0}},
             Case{SwipeDirection::Left, SwipeMode::Arriving, {0.75f, 0, 0.25f, 1}, {0, 0, 0.25f, 1}, {0.75f, 0}},
             Case{SwipeDirection::Right, SwipeMode::Leaving, {0.25f, 0, 0.75f, 1}, {0, 0, 0.75f, 1}, {0.25f, 0}},
             Case{SwipeDirection::Up, SwipeMode::Arriving, {0, 0, 1, 0.25f}, {0, 0.75f, 1, 0.25f}, {0, -0.75f}},
             Case{SwipeDirection::Down, SwipeMode::Leaving, {0, 0, 1, 0.75f}, {0, 0.25f, 1, 0.75f}, {0, -0.25f}},
         }) {
        cutout.ViewportCutoutRect = cutout.CameraCutoutRect = fullRect;
        cameraSwipe.Direction = imageSwipe.Direction = direction;
        cameraSwipe.Mode = imageSwipe.Mode = mode;
        cameraSwipe.Animate(0.25f);
        imageSwipe.Animate(0.25f);
        EXPECT_EQ(cutout.ViewportCutoutRect, viewport) << static_cast<int>(direction);
        EXPECT_EQ(cutout.CameraCutoutRect, visiblePart) << static_cast<int>(direction);
        EXPECT_EQ(imageRectangle.AnchorMin(), anchor);
        EXPECT_EQ(imageRectangle.AnchorMax(), anchor + Vec2(1));
    }
    cameraSwipe.CleanUpAfterAnimation();
    imageSwipe.CleanUpAfterAnimation();
    EXPECT_EQ(camera.Viewport(), fullRect);
    EXPECT_EQ(imageRectangle.AnchorMin(), Vec2(0));
    cameraSwipe.Direction = static_cast<SwipeDirection>(9);
    EXPECT_THROW(cameraSwipe.Animate(0.5f), ArgumentRangeError);
}

}  // namespace
