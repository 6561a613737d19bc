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

TEST(LoadingOverlay, StaysUntilNobodyNeedsIt) {
    TestWorld world;
    SceneObject::Make("Game").Add<KelmarGame>();
    auto& views = SceneObject::Make("Views").Add<ViewExtensions>();
    SceneObject &overlay = SceneObject::Make("Overlay"), &one = SceneObject::Make("One"), &other = SceneObject::Make("Other");
    overlay.SetActive(false);
    SetField(views, "_LoadingOverlay", Ref<SceneObject>(&overlay));
    views.ShowLoadingOverlay(&one);
    views.ShowLoadingOverlay(&one);
    views.ShowLoadingOverlay(&other);
    views.HideLoadingOverlay(&one);
    views.HideLoadingOverlay(&one);
    world.RunFrame();
    EXPECT_TRUE(overlay.IsActive());
    DestroyNow(&other);  // it cannot say so any more
    world.RunFrame();
    EXPECT_FALSE(overlay.IsActive());
}

TEST(LoadingOverlay, FadesInEachTimeItIsShown) {
    TestWorld world;
    SceneObject& overlay = *Instantiate(Content::Load<SceneObject>("Hud/Loading"));
    const Image& paper = *overlay.GetTransform().Child(0).Get<Image>();
    for (const double seconds : {0.03, 1., 1.}) {  // at first it goes before it is there
        overlay.SetActive(true);
        world.RunFor(0.05);
        EXPECT_TRUE(paper.GetSceneObject().IsActiveInHierarchy() && paper.Color().a > 0 && paper.Color().a < 0.9f) << paper.Color().a;
        world.RunFor(seconds);
        overlay.SetActive(false);
    }
}

TEST(LoadingOverlay, WhoChangesHisMindSeesTheLastWord) {
    TestWorld world;
    SceneObject& picture = SceneObject::Make("Picture", {}, true);
    auto& image = picture.Add<Image>();
    SceneObject& object = SceneObject::Make("Overlay");
    object.SetActive(false);
    auto& overlay = object.Add<LoadingOverlay>();
    SetField(overlay, "background", Ref<Image>(&image));
    object.SetActive(true);
    EXPECT_FALSE(picture.IsActive());
    overlay.FadeIn();
    world.RunFor(0.1);
    overlay.FadeOut();
    EXPECT_TRUE(overlay.IsFading());
    world.RunFor(0.3);
    overlay.FadeIn();
    world.RunFor(1);
    EXPECT_TRUE(picture.IsActive());
    EXPECT_EQ(image.Color().a, 1);
    overlay.FadeOut();
    world.RunFor(1);
    EXPECT_FALSE(picture.IsActive());
    EXPECT_FALSE(overlay.IsFading());
}
