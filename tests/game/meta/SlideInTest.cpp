#include <gtest/gtest.h>

#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/ui/states/Toggles.h"
#include "game/flow/states/GameState.h"
#include "game/meta/kit/slides/SlideTriggers.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Kelmar;
using namespace Kelmar::UI;
using Kelmar::Gameplay::GameState;

namespace {

struct SlideInTest : testing::Test {
    SlideInTest() {
        SceneObject::Make("Game").Add<KelmarGame>();
        SceneObject& canvas = SceneObject::Make("Canvas", {}, true);
        canvas.Get<RectTransform>()->SetSizeDelta({1000, 1000});
        canvas.Add<Canvas>();
        Rectangle = SceneObject::Make("Panel", &canvas.GetTransform(), true).Get<RectTransform>();
        Rectangle->SetAnchoredPosition({-300, 0});
        Rectangle->SetSizeDelta({200, 100});
        Panel = &Rectangle->GetSceneObject().Add<SlideInHorizontal>();
        Panel->SignalStateChanged.AddListener([this](SlideState state) { StateLog += std::to_string(static_cast<int>(state)); });
    }
    template <class T> T& AddTrigger(std::initializer_list<std::pair<const char*, bool>> fields = {}) {
        SceneObject& object = Rectangle->GetSceneObject();
        object.SetActive(false);
        T& trigger = object.Add<T>();
        SetField(trigger, "SlideIn", Ref<SlideIn>(Panel));
        for (const auto& [name, value] : fields) SetField(trigger, name, value);
        object.SetActive(true);
        return trigger;
    }
    TestWorld World;
    RectTransform* Rectangle = nullptr;
    SlideIn* Panel = nullptr;
    std::string StateLog;
};

}  // namespace

TEST_F(SlideInTest, SlidesOutOverTheNearerEdgeAndBackIn) {
    Panel->TweenSlideIn();
    EXPECT_EQ(StateLog, "") << "the panel is already in";
    Panel->SetStateOut();
    EXPECT_FLOAT_EQ(Rectangle->AnchoredPosition().x, -550);
    Panel->TweenSlideIn();
    World.RunFor(0.25);
    Panel->TweenSlideOut();
    Panel->TweenSlideIn();
    World.RunFor(1);
    EXPECT_FLOAT_EQ(Rectangle->AnchoredPosition().x, -300);
    EXPECT_EQ(StateLog, "41312");
}

TEST_F(SlideInTest, SlidesAccordingToTheGameState) {
    AddTrigger<AutoSlideByGameState>({{"Playing", false}, {"Won", true}, {"VendorOnly", true}});
    World.RunFor(1);
    EXPECT_EQ(Panel->CurrentState(), SlideState::Out) << "no level has been loaded";
    EXPECT_NEAR(Panel->SlideInDelay, 0.2f * 0.12f + 0.5f * 0.33f, 1e-3f);
    GameState::SetState(GameState::Won());
    World.RunFor(1.5);
    EXPECT_EQ(Panel->CurrentState(), SlideState::Out);
    GameState::Won().HasVendor = true;
    GameState::SetState(GameState::Won());
    World.RunFor(1.5);
    EXPECT_EQ(Panel->CurrentState(), SlideState::In);
    GameState::SetState(GameState::Playing());
    World.RunFor(1.5);
    EXPECT_EQ(Panel->CurrentState(), SlideState::Out);
}

TEST_F(SlideInTest, ButtonsOpenAndCloseAPanel) {
    SceneObject& bar = SceneObject::Make("Bar", Rectangle->Parent(), true);
    bar.SetActive(false);
    SceneObject& object = SceneObject::Make("Drawer", &bar.GetTransform(), true);
    auto& drawer = *object.Get<RectTransform>();
    drawer.SetAnchoredPosition({-300, 0});
    drawer.SetSizeDelta({200, 100});
    Button* openButton = &SceneObject::Make("Open").Add<Button>();
    Button* closeButton = &SceneObject::Make("Close").Add<Button>();
    auto& trigger = bar.Add<SlideByOpenCloseButtons>();
    SetField(trigger, "_OpenButton", Ref(openButton));
    SetField(trigger, "_CloseButton", Ref(closeButton));
    SetField(trigger, "_TargetSlideIn", Ref<SlideIn>(&object.Add<SlideInHorizontal>()));
    SceneObject& light = SceneObject::Make("Light");
    auto& lightToggle = object.Add<Orvik::StateControls::Toggle::ToggleSceneObject>();
    lightToggle.OnSceneObject = &light;
    auto& toggleBySlideState = object.Add<ToggleBySlideInState>();
    SetField(toggleBySlideState, "_SlideIn", Ref<SlideIn>(object.Get<SlideIn>()));
    SetField(toggleBySlideState, "_ToggleState", Ref<Orvik::StateControls::Toggle::AToggleableBehaviour>(&lightToggle));
    SetField(toggleBySlideState, "_OnOut", ToggleBySlideInState::StateDefinition{true, false});
    SetField(toggleBySlideState, "_OnIn", ToggleBySlideInState::StateDefinition{true, true});
    bar.SetActive(true);
    EXPECT_FLOAT_EQ(drawer.AnchoredPosition().x, -550);
    EXPECT_FALSE(light.IsActive()) << "the light is off while the drawer is closed";
    for (const auto& [button, expectedX] : {std::pair(openButton, -300.f), std::pair(openButton, -300.f), std::pair(closeButton, -550.f)}) {
        button->SignalClicked().Dispatch();
        World.RunFor(1);
        EXPECT_FLOAT_EQ(drawer.AnchoredPosition().x, expectedX);
        EXPECT_EQ(light.IsActive(), button == openButton);
    }
}
