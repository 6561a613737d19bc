#include "game/meta/LoadingOverlay.h"

#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/scene/Instantiate.h"
#include "engine/ui/Image.h"
#include "framework/core/game/KelmarGame.h"
#include "game/meta/kit/ViewExtensions.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Kelmar;

TEST(LoadingOverlay, StaysVisibleWhileAnyObjectRequestsIt) {
    TestWorld world;
    SceneObject::Make("Game").Add<KelmarGame>();
    auto& views = SceneObject::Make("Views").Add<ViewExtensions>();
    SceneObject &overlay = SceneObject::Make("Overlay"), &first = SceneObject::Make("One"), &second = SceneObject::Make("Other");
    overlay.SetActive(false);
    SetField(views, "_LoadingOverlay", Ref<SceneObject>(&overlay));
    views.ShowLoadingOverlay(&first);
    views.ShowLoadingOverlay(&first);
    views.ShowLoadingOverlay(&second);
    views.HideLoadingOverlay(&first);
    views.HideLoadingOverlay(&first);
    world.RunFrame();
    EXPECT_TRUE(overlay.IsActive());
    DestroyNow(&second);  // a destroyed object no longer requests the overlay
    world.RunFrame();
    EXPECT_FALSE(overlay.IsActive());
}

TEST(LoadingOverlay, FadesInEachTimeItIsShown) {
    TestWorld world;
    SceneObject& overlay = *Instantiate(Content::Load<SceneObject>("Hud/Loading"));
    const Image& background = *overlay.GetTransform().Child(0).Get<Image>();
    for (const double visibleSeconds : {0.03, 1., 1.}) {  // the first time, the overlay is hidden before it has faded in
        overlay.SetActive(true);
        world.RunFor(0.05);
        EXPECT_TRUE(background.GetSceneObject().IsActiveInHierarchy());
        EXPECT_GT(background.Color().a, 0);
        EXPECT_LT(background.Color().a, 0.9f);
        world.RunFor(visibleSeconds);
        overlay.SetActive(false);
    }
}

TEST(LoadingOverlay, TheLastFadeRequestWins) {
    TestWorld world;
    SceneObject& background = SceneObject::Make("Picture", {}, true);
    auto& image = background.Add<Image>();
    SceneObject& object = SceneObject::Make("Overlay");
    object.SetActive(false);
    auto& overlay = object.Add<LoadingOverlay>();
    SetField(overlay, "background", Ref<Image>(&image));
    object.SetActive(true);
    EXPECT_FALSE(background.IsActive());
    overlay.FadeIn();
    world.RunFor(0.1);
    overlay.FadeOut();
    EXPECT_TRUE(overlay.IsFading());
    world.RunFor(0.3);
    overlay.FadeIn();
    world.RunFor(1);
    EXPECT_TRUE(background.IsActive());
    EXPECT_EQ(image.Color().a, 1);
    overlay.FadeOut();
    world.RunFor(1);
    EXPECT_FALSE(background.IsActive());
    EXPECT_FALSE(overlay.IsFading());
}
