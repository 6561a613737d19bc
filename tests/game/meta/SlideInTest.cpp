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
        Place = SceneObject::Make("Panel", &canvas.GetTransform(), true).Get<RectTransform>();
        Place->SetAnchoredPosition({-300, 0});
        Place->SetSizeDelta({200, 100});
        Panel = &Place->GetSceneObject().Add<SlideInHorizontal>();
        Panel->SignalStateChanged.AddListener([this](SlideState state) { Log += std::to_string(static_cast<int>(state)); });
    }
    template <class T> T& Trigger(std::initializer_list<std::pair<const char*, bool>> states = {}) {
        SceneObject& object = Place->GetSceneObject();
        object.SetActive(false);
        T& trigger = object.Add<T>();
        SetField(trigger, "SlideIn", Ref<SlideIn>(Panel));
        for (const auto& [name, value] : states) SetField(trigger, name, value);
        object.SetActive(true);
        return trigger;
    }
    TestWorld World;
    RectTransform* Place = nullptr;
    SlideIn* Panel = nullptr;
    std::string Log;
};

}  // namespace

TEST_F(SlideInTest, LeavesOverTheNearerEdgeAndComesBack) {
    Panel->TweenSlideIn();
    EXPECT_EQ(Log, "") << "it is there";
    Panel->SetStateOut();
    EXPECT_FLOAT_EQ(Place->AnchoredPosition().x, -550);
    Panel->TweenSlideIn();
    World.RunFor(0.25);
    Panel->TweenSlideOut();
    Panel->TweenSlideIn();
    World.RunFor(1);
    EXPECT_FLOAT_EQ(Place->AnchoredPosition().x, -300);
    EXPECT_EQ(Log, "41312");
}

TEST_F(SlideInTest, FollowsTheGame) {
    Trigger<AutoSlideByGameState>({{"Playing", false}, {"Won", true}, {"VendorOnly", true}});
    World.RunFor(1);
    EXPECT_EQ(Panel->CurrentState(), SlideState::Out) << "no level yet";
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

TEST_F(SlideInTest, TwoButtonsMoveADrawerThatWakesAfterThem) {
    SceneObject& bar = SceneObject::Make("Bar", Place->Parent(), true);
    bar.SetActive(false);
    SceneObject& object = SceneObject::Make("Drawer", &bar.GetTransform(), true);
    auto& drawer = *object.Get<RectTransform>();
    drawer.SetAnchoredPosition({-300, 0});
    drawer.SetSizeDelta({200, 100});
    Button *open = &SceneObject::Make("Open").Add<Button>(), *close = &SceneObject::Make("Close").Add<Button>();
    auto& trigger = bar.Add<SlideByOpenCloseButtons>();
    SetField(trigger, "_OpenButton", Ref(open));
    SetField(trigger, "_CloseButton", Ref(close));
    SetField(trigger, "_TargetSlideIn", Ref<SlideIn>(&object.Add<SlideInHorizontal>()));
    SceneObject& light = SceneObject::Make("Light");
    auto& lamp = object.Add<Orvik::StateControls::Toggle::ToggleSceneObject>();
    lamp.OnSceneObject = &light;
    auto& follower = object.Add<ToggleBySlideInState>();
    SetField(follower, "_SlideIn", Ref<SlideIn>(object.Get<SlideIn>()));
    SetField(follower, "_ToggleState", Ref<Orvik::StateControls::Toggle::AToggleableBehaviour>(&lamp));
    SetField(follower, "_OnOut", ToggleBySlideInState::StateDefinition{true, false});
    SetField(follower, "_OnIn", ToggleBySlideInState::StateDefinition{true, true});
    bar.SetActive(true);
    EXPECT_FLOAT_EQ(drawer.AnchoredPosition().x, -550);
    EXPECT_FALSE(light.IsActive()) << "it follows the drawer from the beginning";
    for (const auto& [button, place] : {std::pair(open, -300.f), std::pair(open, -300.f), std::pair(close, -550.f)}) {
        button->SignalClicked().Dispatch();
        World.RunFor(1);
        EXPECT_FLOAT_EQ(drawer.AnchoredPosition().x, place);
        EXPECT_EQ(light.IsActive(), button == open);
    }
}
