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
    int Change(const std::string& name) {  // answers the frames
        EXPECT_TRUE(World.Screens->ChangeScreen(name));
        int frames = 0;
        for (; frames < 60 && World.Screens->IsChanging(); ++frames) World.RunFrame();
        return frames;
    }
    ViewWorld World;
};

TEST_F(TransitionTest, ACoverHidesTheWholeChange) {
    EXPECT_LT(Change("First"), 10) << "no preset";
    int seen = 0;
    World.Screens->OnNewScreenShownSignal().AddListener([&](ScreenDetail&) {
        const Image* cover = ScreenTransitionUtils::GetOrCreateImage();
        EXPECT_TRUE(cover->IsEnabled() && cover->Color() == Color(0, 0, 0, 1));
        ++seen;
    });
    EXPECT_GT(Change("Second"), 12);
    EXPECT_EQ(seen, 1);
    EXPECT_FALSE(ScreenTransitionUtils::GetOrCreateImage()->IsEnabled());
    EXPECT_EQ(World.Windows->BottomUI()->ChildCount(), 1);

    Change("Nowhere");
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);
    EXPECT_FALSE(ScreenTransitionUtils::GetOrCreateImage()->IsEnabled()) << "the old screen is to be seen again";
}

TEST_F(TransitionTest, APictureOfTheOldScreenMovesOutAndGoes) {
    Change("Second");
    World.Screens->ChangeScreen("First");
    const RawImage* picture = ScreenTransitionUtils::GetOrCreateRawImage();
    EXPECT_TRUE(picture->IsEnabled() && picture->Texture());
    for (int i = 0; i < 30; ++i) World.RunFrame();
    EXPECT_FALSE(picture->IsEnabled() || picture->Texture());
    EXPECT_TRUE(Orvik::View::Window::CachedRenderTextures::ActiveRenderTextures().empty());
    Change("Kept");
    EXPECT_EQ(World.Screens->CurrentScreenID(), "Kept") << "screens without swipe controllers just change";
    Change("First");
    EXPECT_EQ(World.Screens->CurrentScreenID(), "First") << "a preset without transition";
}

TEST_F(TransitionTest, SwipesCutBothScreensAtOneEdge) {
    using namespace Swipe;
    SceneObject& object = SceneObject::Make("Swipe");
    const Camera& camera = object.Add<Camera>();
    auto& cutout = object.Add<Orvik::Utils::CameraCutout>();
    auto& live = object.Add<CameraSwipeTransitionController>();
    SetField(live, "_cameraCutout", Ref<Orvik::Utils::CameraCutout>(&cutout));
    ImageSwipeTransitionController image;
    live.PrepareAnimation();
    image.PrepareAnimation();
    const RectTransform& picture = ScreenTransitionUtils::GetOrCreateRawImage()->Rectangle();
    struct Case {
        SwipeDirection Direction;
        SwipeMode Mode;
        Rect Screen, Part;
        Vec2 Anchor;
    };
    const Rect whole{0, 0, 1, 1};
    for (const auto& [direction, mode, screen, part, anchor] : {
             Case{SwipeDirection::Left, SwipeMode::Leaving, {0, 0, 0.75f, 1}, {0.25f, 0, 0.75f, 1}, {-0.25f, 0}},
             Case{SwipeDirection::Left, SwipeMode::Arriving, {0.75f, 0, 0.25f, 1}, {0, 0, 0.25f, 1}, {0.75f, 0}},
             Case{SwipeDirection::Right, SwipeMode::Leaving, {0.25f, 0, 0.75f, 1}, {0, 0, 0.75f, 1}, {0.25f, 0}},
             Case{SwipeDirection::Up, SwipeMode::Arriving, {0, 0, 1, 0.25f}, {0, 0.75f, 1, 0.25f}, {0, -0.75f}},
             Case{SwipeDirection::Down, SwipeMode::Leaving, {0, 0, 1, 0.75f}, {0, 0.25f, 1, 0.75f}, {0, -0.25f}},
         }) {
        cutout.ViewportCutoutRect = cutout.CameraCutoutRect = whole;
        live.Direction = image.Direction = direction;
        live.Mode = image.Mode = mode;
        live.Animate(0.25f);
        image.Animate(0.25f);
        EXPECT_EQ(cutout.ViewportCutoutRect, screen) << static_cast<int>(direction);
        EXPECT_EQ(cutout.CameraCutoutRect, part) << static_cast<int>(direction);
        EXPECT_EQ(picture.AnchorMin(), anchor);
        EXPECT_EQ(picture.AnchorMax(), anchor + Vec2(1));
    }
    live.CleanUpAfterAnimation();
    image.CleanUpAfterAnimation();
    EXPECT_EQ(camera.Viewport(), whole);
    EXPECT_EQ(picture.AnchorMin(), Vec2(0));
    live.Direction = static_cast<SwipeDirection>(9);
    EXPECT_THROW(live.Animate(0.5f), ArgumentRangeError);
}

}  // namespace
