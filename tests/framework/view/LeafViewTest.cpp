#include <gtest/gtest.h>

#include "engine/motion/Animator.h"
#include "engine/platform/Device.h"
#include "engine/render/Camera.h"
#include "engine/render/ParticleSystem.h"
#include "engine/scene/RectTransform.h"
#include "engine/text/Label.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "framework/core/AGame.h"
#include "framework/view/ComponentViewBehaviours.h"
#include "framework/view/GlobalCamera.h"
#include "framework/view/ModularDisplay.h"
#include "framework/view/SafeAreaController.h"
#include "framework/view/SingleButtonViewBehaviour.h"
#include "framework/view/ViewIdentifier.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::View;

namespace {

TEST(LeafViews, EnableTheirComponentsWhileTheirParentShowsThem) {
    TestWorld world;
    SceneObject& object = SceneObject::Make("Thing", {}, true);
    const std::vector<Component*> targets = {&object.Add<Animator>(), &object.Add<RichTextLabel>(), &object.Add<ParticleSystem>()};
    auto& group = object.Add<CanvasGroup>();
    const std::vector<ABaseViewBehaviour*> views = {&object.Add<ViewAnimatorBehaviour>(), &object.Add<ViewRichTextBehaviour>(),
                                                    &object.Add<ViewParticlesBehaviour>(), &object.Add<ViewCanvasGroupBehaviour>(),
                                                    &object.Add<ViewUniversalBehaviour>()};
    SetField(*views[2], "IgnoreViewVisibility", true);
    SetField(*views[3], "_interactable", false);
    const Ref<Component> button = &object.Add<Button>();
    SetField(*views[4], "ComponentsToDisable", std::vector{button});

    for (ABaseViewBehaviour* view : views) view->OnHideView(nullptr);
    EXPECT_FALSE(targets[0]->IsEnabled() || targets[1]->IsEnabled() || button->IsEnabled());
    EXPECT_TRUE(targets[2]->IsEnabled()) << "IgnoreViewVisibility keeps the particles enabled";
    EXPECT_EQ(group.Alpha(), 0);
    for (ABaseViewBehaviour* view : views) view->OnShowView(nullptr);
    EXPECT_TRUE(targets[0]->IsEnabled() && targets[1]->IsEnabled() && button->IsEnabled());
    EXPECT_TRUE(group.Alpha() == 1 && group.BlocksRaycasts() && !group.IsInteractable());
    views[1]->SetForceHidden(true);
    EXPECT_TRUE(targets[1]->IsEnabled()) << "force-hiding the view must not change its component";
}

TEST(LeafViews, ReportTheirVisibilityAndClicks) {
    TestWorld world;
    auto& identifier = Objects::Make<ViewIdentifier>(Origin::Loaded);
    SceneObject& object = SceneObject::Make("View");
    auto& notifier = object.Add<ViewStateNotifier>();
    SetField(notifier, "identifier", Ref<ViewIdentifier>(&identifier));
    notifier.OnHideView(nullptr);  // does not count as a visit
    notifier.OnShowView(nullptr);
    EXPECT_TRUE(identifier.IsFirstTimeVisible());
    notifier.OnHideView(nullptr);
    EXPECT_FALSE(identifier.IsVisible());
    notifier.OnShowView(nullptr);
    EXPECT_TRUE(identifier.IsVisible() && !identifier.IsFirstTimeVisible());

    int clicks = 0;
    auto& view = object.Add<SingleButtonViewBehaviour>();
    view.Button = &object.Add<Button>();
    view.ClickEvent.Add([&] { ++clicks; });
    view.Button->SignalClicked().Dispatch();
    view.OnShowView(nullptr);
    view.Button->SignalClicked().Dispatch();
    view.OnHideView(nullptr);
    view.Button->SignalClicked().Dispatch();
    EXPECT_EQ(clicks, 1);
}

TEST(LeafViews, StayWithinTheSafeArea) {
    TestWorld world;
    ScreenInfo screenInfo;
    screenInfo.Width = 100;
    screenInfo.Height = 200;
    screenInfo.SafeArea = {10, 20, 80, 150};
    SetScreen(screenInfo);
    RectTransform& screen = *SceneObject::Make("Screen", {}, true).Get<RectTransform>();
    screen.SetSizeDelta({100, 200});
    SceneObject& object = SceneObject::Make("Area", &screen, true);
    object.Add<SafeAreaController>();
    const auto& rectangle = *object.Get<RectTransform>();
    EXPECT_EQ(rectangle.AnchorMin(), Vec2(0, 0.1f));
    EXPECT_EQ(rectangle.AnchorMax(), Vec2(1, 0.85f));

    // The screen and its safe area change while the game runs.
    screenInfo.Height = 400;
    screenInfo.SafeArea = {0, 0, 100, 300};
    SetScreen(screenInfo);
    screen.SetSizeDelta({100, 400});
    EXPECT_EQ(rectangle.AnchorMin(), Vec2(0));
    EXPECT_EQ(rectangle.AnchorMax(), Vec2(1, 0.75f));
    SetScreen({});
}

using Data = std::shared_ptr<int>;
std::string Log;
class Display : public AModularDisplay<Data> {
public:
    static void Describe(TypeBuilder<Display>& type) { type.Base<AModularDisplay<Data>>(); }

protected:
    void OnDataWillUnlink(const Data& data) override { Log += "-" + std::to_string(*data) + " "; }
};
class Element : public AModularDisplayElement<Data> {
public:
    static void Describe(TypeBuilder<Element>& type) { type.Base<AModularDisplayElement<Data>>(); }

protected:
    void OnLinkedDataChanged(const Data& data) override { Log += (data ? std::to_string(*data) : "none") + " "; }
};

TEST(LeafViews, ElementsShowTheDataOfTheirDisplay) {
    TestWorld world;
    SceneObject& object = SceneObject::Make("Display");
    auto& display = object.Add<Display>();
    auto& element = object.Add<Element>();
    SetField(element, "_parentModularDisplay", Ref<Component>(&display));
    const Data first = std::make_shared<int>(1);
    Log.clear();
    display.LinkData(first);
    element.OnShowView(nullptr);
    display.LinkData(first);
    display.LinkData(std::make_shared<int>(2));
    display.LinkData(nullptr);
    element.OnHideView(nullptr);
    display.LinkData(first);
    EXPECT_EQ(Log, "1 -1 2 -2 none ");
}

struct GlobalCameraTest : testing::Test {
    GlobalCameraTest() {
        SceneObject::Make("Game").Add<Orvik::Core::DefaultGame>();
        SceneObject& object = SceneObject::Make("Global");
        Default = &object.Add<Camera>();
        Global = &object.Add<GlobalCamera>();
        SetField(*Global, "DefaultBaseCamera", Ref<Camera>(Default));
    }
    GlobalCameraOverride& MakeOverride(Camera& camera) {
        SceneObject& object = SceneObject::Make("Override");
        object.SetActive(false);  // TargetCamera has to be set before the component is enabled
        auto& cameraOverride = object.Add<GlobalCameraOverride>();
        SetField(cameraOverride, "TargetCamera", Ref<Camera>(&camera));
        object.SetActive(true);
        return cameraOverride;
    }
    TestWorld World;
    Camera* Default;
    GlobalCamera* Global;
};

TEST_F(GlobalCameraTest, TheLatestOverrideIsActive) {
    Camera &cameraA = SceneObject::Make("A").Add<Camera>(), &cameraB = SceneObject::Make("B").Add<Camera>();
    SceneObject& canvasObject = SceneObject::Make("Canvas", {}, true);
    auto& canvas = canvasObject.Add<Canvas>();
    canvasObject.Add<GlobalCameraLinkToCanvas>();
    World.RunFrame();
    EXPECT_EQ(canvas.WorldCamera().Get(), Default);
    GlobalCameraOverride &overrideA = MakeOverride(cameraA), &overrideB = MakeOverride(cameraB);
    overrideA.SetEnabled(false);
    EXPECT_EQ(canvas.WorldCamera().Get(), &cameraB);
    EXPECT_FALSE(Default->IsEnabled());

    auto& layers = SceneObject::Make("Layers").Add<GlobalCameraLayerBehaviour>();
    SetField(layers, "mask", LayerMask{8});
    cameraB.SetCullingMask({3});
    layers.OnShowView(nullptr);
    EXPECT_EQ(cameraB.CullingMask().Bits, 11u);
    cameraA.SetCullingMask({9});
    Global->SetOverrideBaseCamera(&cameraA);
    layers.OnHideView(nullptr);
    EXPECT_EQ(cameraB.CullingMask().Bits, 3u);
    layers.OnShowView(nullptr);
    layers.OnHideView(nullptr);
    EXPECT_EQ(cameraA.CullingMask().Bits, 9u) << "hiding the view must remove only the layers that showing it has added";
    Global->SetOverrideBaseCamera(&cameraB);

    DestroyNow(&cameraB.GetSceneObject());  // while the override still refers to it
    overrideB.SetEnabled(false);
    EXPECT_TRUE(Default->IsEnabled());
    EXPECT_EQ(canvas.WorldCamera().Get(), Default);
}

}  // namespace
