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

// The screen of a test has 540 × 960 pixels.
TEST(CanvasScalersTest, FitsTheCanvasBetweenItsLimits) {
    struct Case {
        const char* What;
        float Highest, Lowest, Top;
        Vec2 Scale, Margin;
        float Shift;
        int Borders;
    };
    const Case cases[] = {
        {"as the reference", 2, 0.4f, 0, {1, 1}, {0, 0}, 0, 0},
        {"too wide", 0.5f, 0.4f, 0, {0.5f / 0.5625f, 1}, {30, 0}, 0, 2},
        {"too high", 2, 0.75f, 0, {1, 0.75f}, {0, 120}, 0, 2},
        {"a strip at the top", 2, 0.4f, 96, {1, 0.9f}, {0, 48}, -48, 1},
    };
    for (const Case& each : cases) {
        TestWorld world;
        SceneObject& object = SceneObject::Make("Canvas", {}, true);
        auto& scaler = object.Add<CanvasScalerCustom>();
        world.RunFrame();
        EXPECT_EQ(world.ConsumeWarnings().size(), 1u) << "it says what is missing";
        EXPECT_EQ(ScreenSizeHelper::GetCanvasScale(), Vec3(1));

        auto& settings = Content::Make<CanvasScalerSettings>();
        settings.MaximumAspectRatio = each.Highest;
        settings.MinimumAspectRatio = each.Lowest;
        settings.ShiftYTop = each.Top;
        settings.BlackBorder = true;
        scaler.Settings = &settings;
        scaler._Camera = &SceneObject::Make("Eye").Add<Camera>();
        scaler._Canvas = &object.Add<Canvas>();
        scaler.Refresh();
        EXPECT_NEAR(glm::distance(Vec2(object.GetTransform().LocalScale()), each.Scale), 0, 1e-3f) << each.What;
        EXPECT_NEAR(scaler._DefaultOffsetX, each.Margin.x, 0.01f) << each.What;
        EXPECT_NEAR(scaler._DefaultOffsetY, each.Margin.y, 0.01f) << each.What;
        EXPECT_NEAR(object.GetTransform().LocalPosition().y, each.Shift, 0.01f) << each.What;
        EXPECT_EQ(object.GetTransform().ChildCount(), each.Borders) << each.What;
    }
}

TEST(CanvasScalersTest, ABackgroundFillsTheScreenWhateverItsAnchorsAre) {
    TestWorld world;
    SceneObject& object = SceneObject::Make("Canvas", {}, true);
    SceneObject& picture = SceneObject::Make("Background", &object.GetTransform(), true);
    picture.SetActive(false);
    const Image& image = picture.Add<Image>();
    image.Rectangle().SetAnchorMin({0, 0});
    image.Rectangle().SetAnchorMax({1, 1});
    picture.Add<ScaleImageFullscreen>().AutoUpdate = false;
    picture.SetActive(true);  // before there is a scaler
    auto& scaler = object.Add<CanvasScalerCustom>();
    scaler.Settings = &Content::Make<CanvasScalerSettings>();
    scaler.Settings->MinimumAspectRatio = 0.4f;
    scaler._Camera = &SceneObject::Make("Eye").Add<Camera>();
    scaler._Canvas = &object.Add<Canvas>();
    world.RunFrame();
    EXPECT_EQ(image.Rectangle().Size(), Vec2(540, 960));
}
