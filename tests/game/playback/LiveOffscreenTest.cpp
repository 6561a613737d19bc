#include <gtest/gtest.h>

#include "engine/render/Camera.h"
#include "engine/render/Texture.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Image.h"
#include "framework/view/ParentViewBehaviour.h"
#include "game/playback/render/LiveOffscreenRenderer.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/HiddenHost.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

// A live offscreen renderer may render only once in several frames. A new renderer, or one that has lost its texture, must not wait.
TEST(LiveOffscreen, IsDrawnInTheFirstFrameAfterAGraphicsReset) {
    HiddenHost host{64, 96};
    TestWorld world;
    SceneObject& card = SceneObject::Make("Card", {}, true);
    auto& parent = card.Add<Orvik::View::BaseParentViewBehaviour>();
    auto& image = card.Add<RawImage>();
    image.Rectangle().SetSizeDelta({16, 16});
    auto& live = card.Add<Kelmar::LiveOffscreenRenderer>();
    SetField(live, "outputImage", Ref(&image));
    SetField(live, "renderCamera", Ref(&SceneObject::Make("Camera").Add<Camera>()));
    SetField(live, "framesPerPicture", 1000);
    parent.OnShowView(nullptr);
    const auto isDrawnAfterFrame = [&] {
        world.RunFrame();
        return !Cast<RenderTexture>(image.Texture().Get())->IsBlank();
    };
    EXPECT_TRUE(isDrawnAfterFrame());
    host.LoseGraphics();
    ASSERT_TRUE(host.RestoreGraphics());
    EXPECT_TRUE(isDrawnAfterFrame());
}
