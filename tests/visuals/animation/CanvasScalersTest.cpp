#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/render/Camera.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "tests/support/TestWorld.h"
#include "visuals/animation/CanvasScalers.h"

using namespace Engine;
using namespace Brindle::Framework;

// Without a host, the screen has 540 × 960 pixels. This is also the default reference size of the canvas.
TEST(CanvasScalersTest, KeepsTheAspectRatioOfTheCanvasWithinItsLimits) {
    struct Case {
        const char* Description;
        float MaxAspectRatio, MinAspectRatio, ShiftYTop;
        Vec2 ExpectedScale, ExpectedMargin;
        float ExpectedY;
        int ExpectedBorderCount;
    };
    const Case cases[] = {
        {"aspect ratio within the limits", 2, 0.4f, 0, {1, 1}, {0, 0}, 0, 0},
        {"screen too wide", 0.5f, 0.4f, 0, {0.5f / 0.5625f, 1}, {30, 0}, 0, 2},
        {"screen too high", 2, 0.75f, 0, {1, 0.75f}, {0, 120}, 0, 2},
        {"free strip at the top", 2, 0.4f, 96, {1, 0.9f}, {0, 48}, -48, 1},
    };
    for (const Case& testCase : cases) {
        TestWorld world;
        SceneObject& object = SceneObject::Make("Canvas", {}, true);
        auto& scaler = object.Add<CanvasScalerCustom>();
        world.RunFrame();
        EXPECT_EQ(world.ConsumeWarnings().size(), 1u) << "the camera, canvas and settings are missing";
        EXPECT_EQ(ScreenSizeHelper::GetCanvasScale(), Vec3(1));

        auto& settings = Content::Make<CanvasScalerSettings>();
        settings.MaximumAspectRatio = testCase.MaxAspectRatio;
        settings.MinimumAspectRatio = testCase.MinAspectRatio;
        settings.ShiftYTop = testCase.ShiftYTop;
        settings.BlackBorder = true;
        scaler.Settings = &settings;
        scaler._Camera = &SceneObject::Make("Eye").Add<Camera>();
        scaler._Canvas = &object.Add<Canvas>();
        scaler.Refresh();
        EXPECT_NEAR(glm::distance(Vec2(object.GetTransform().LocalScale()), testCase.ExpectedScale), 0, 1e-3f) << testCase.Description;
        EXPECT_NEAR(scaler._DefaultOffsetX, testCase.ExpectedMargin.x, 0.01f) << testCase.Description;
        EXPECT_NEAR(scaler._DefaultOffsetY, testCase.ExpectedMargin.y, 0.01f) << testCase.Description;
        EXPECT_NEAR(object.GetTransform().LocalPosition().y, testCase.ExpectedY, 0.01f) << testCase.Description;
        EXPECT_EQ(object.GetTransform().ChildCount(), testCase.ExpectedBorderCount) << testCase.Description;
    }
}

TEST(CanvasScalersTest, AFullscreenImageFillsTheScreenWithAnyAnchors) {
    TestWorld world;
    SceneObject& object = SceneObject::Make("Canvas", {}, true);
    SceneObject& picture = SceneObject::Make("Background", &object.GetTransform(), true);
    picture.SetActive(false);
    const Image& image = picture.Add<Image>();
    image.Rectangle().SetAnchorMin({0, 0});
    image.Rectangle().SetAnchorMax({1, 1});
    picture.Add<ScaleImageFullscreen>().AutoUpdate = false;
    picture.SetActive(true);  // the image is activated before a scaler exists
    auto& scaler = object.Add<CanvasScalerCustom>();
    scaler.Settings = &Content::Make<CanvasScalerSettings>();
    scaler.Settings->MinimumAspectRatio = 0.4f;
    scaler._Camera = &SceneObject::Make("Eye").Add<Camera>();
    scaler._Canvas = &object.Add<Canvas>();
    world.RunFrame();
    EXPECT_EQ(image.Rectangle().Size(), Vec2(540, 960));
}
