#include "game/meta/kit/messages/PopupMessage.h"

#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Pointer.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/data/Variables.h"
#include "framework/sequencing/sequencer/Sequencer.h"
#include "framework/view/window/WindowManager.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/meta/kit/ViewExtensions.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Kelmar;
using namespace Kelmar::UI;
using Orvik::DataStructures::Variables::BoolVariable;
using Orvik::View::Window::WindowDefinition;
using Orvik::View::Window::WindowManager;

namespace {

struct PopupMessageTest : testing::Test {
    PopupMessageTest() {
        SceneObject::Make("Game").Add<KelmarGame>();
        SceneObject::Make("Sequencer").Add<Orvik::SequenceActions::RegisterISequencer>();
        auto& windows = *Instantiate(Content::Load<WindowManager>("Managers/Windows"));
        windows.StartRoutine(windows.LoadingRoutine());
        World.RunUntil([] { return KelmarGame::WindowMgr() != nullptr; });
    }
    void Show(PopupMessageContext context = {}) {
        Orvik::Core::AGame::Service<ViewExtensions>()->ShowPopupMessage(Template, std::move(context));
    }
    static Transform& Root() { return Scenes::FindObject("Messages")->GetTransform(); }
    static float Alpha(int popupIndex) { return Root().Child(popupIndex).Child(0).Get<CanvasGroup>()->Alpha(); }
    void TapScreen() {
        Pointer::Press({1, 1}, PointerButton::Primary);
        World.RunFrame();
        Pointer::Release({1, 1}, PointerButton::Primary);
    }

    TemporaryDataFolder Saves;
    TestWorld World{TestWorld::Content::Shipped};
    Ref<PopupMessageController> Template = Content::Load<PopupMessageController>("Hud/PopupMessage");
};

TEST_F(PopupMessageTest, AppearOneAfterAnother) {
    Show({.TitleLocalized = {"Window/Yes"}});
    Show();
    ASSERT_EQ(Root().ChildCount(), 2);
    EXPECT_EQ(Alpha(0), 0);
    World.RunFor(2);
    EXPECT_EQ(Alpha(0), 1);
    EXPECT_EQ(Alpha(1), 0);
    TapScreen();
    World.RunFor(0.5);
    EXPECT_EQ(Alpha(0), 0);
    EXPECT_EQ(Root().ChildCount(), 2) << "a hidden message is destroyed a second later";
    World.RunFor(1.2);
    ASSERT_EQ(Root().ChildCount(), 1);
    EXPECT_EQ(Alpha(0), 1) << "the second message appears";

    DestroyNow(&Root().Child(0).GetSceneObject());
    Show();
    World.RunFor(2);
    EXPECT_EQ(Alpha(0), 1) << "a destroyed message does not block the next one";
    EXPECT_EQ(World.ConsumeWarnings(), std::vector<std::string>());
}

TEST_F(PopupMessageTest, PauseWhileAWindowIsOpen) {
    Show();
    World.RunFor(0.3);
    const auto window = KelmarGame::WindowMgr()->OpenWindowOnRoot(Content::Load<WindowDefinition>("Windows/Settings"));
    const float pausedAlpha = Alpha(0);
    EXPECT_GT(pausedAlpha, 0);
    World.RunFor(2);
    EXPECT_EQ(Alpha(0), pausedAlpha);
    KelmarGame::WindowMgr()->CloseWindow(window);
    World.RunFor(2);
    EXPECT_EQ(Alpha(0), 1);
}

TEST_F(PopupMessageTest, WaitForTheNextLevelDuringGameplay) {
    auto& gameplay = SceneObject::Make("Gameplay").Add<Gameplay::GameplayManager>();
    SetField(gameplay, "_IsGameplayInProgress", Ref<BoolVariable>(&Content::Make<BoolVariable>()));
    gameplay.SetIsGameplayInProgress(true);
    Show();
    EXPECT_EQ(Root().ChildCount(), 0);
    gameplay.SetIsGameplayInProgress(false);
    gameplay.SignalLevelInitialized.Dispatch();
    gameplay.SignalLevelInitialized.Dispatch();
    EXPECT_EQ(Root().ChildCount(), 1);
}

TEST_F(PopupMessageTest, TheIconFliesToItsTarget) {
    auto& target = *SceneObject::Make("Target", KelmarGame::WindowMgr()->MainUI(), true).Get<RectTransform>();
    int reachedCount = 0;
    PopupMessageContext context;
    context.FlyInTarget = &target;
    context.FlyInTargetReachedCallback = [&] { ++reachedCount; };
    Show(context);
    World.RunFor(2);
    target.SetAnchoredPosition({300, -200});  // the target moves while the message is visible
    TapScreen();
    World.RunFor(19 / 60.0);
    EXPECT_EQ(reachedCount, 0);
    World.RunFor(3 / 60.0);
    EXPECT_EQ(reachedCount, 1);
    EXPECT_LT(target.LocalScale().x, 1);
    const RectTransform* icon = nullptr;
    for (Transform& child : Root().Child(0).Children())
        if (child.Name() == "Icon") icon = RectTransform::From(&child);
    EXPECT_LT(glm::distance(icon->AnchoredPosition(), Vec2(300, -200)), 0.1f);
    World.RunFor(3);
    EXPECT_EQ(target.LocalScale(), Vec3(1));
    EXPECT_EQ(Root().ChildCount(), 0);
}

}  // namespace
