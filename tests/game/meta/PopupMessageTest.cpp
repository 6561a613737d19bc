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

struct Popups : testing::Test {
    Popups() {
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
    float Alpha(int popup) { return Root().Child(popup).Child(0).Get<CanvasGroup>()->Alpha(); }
    void Tap() {
        Pointer::Press({1, 1}, PointerButton::Primary);
        World.RunFrame();
        Pointer::Release({1, 1}, PointerButton::Primary);
    }

    TemporaryDataFolder Saves;
    TestWorld World{TestWorld::Content::Shipped};
    Ref<PopupMessageController> Template = Content::Load<PopupMessageController>("Hud/PopupMessage");
};

TEST_F(Popups, ComeOneAfterTheOther) {
    Show({.TitleLocalized = {"Window/Yes"}});
    Show();
    ASSERT_EQ(Root().ChildCount(), 2);
    EXPECT_EQ(Alpha(0), 0);
    World.RunFor(2);
    EXPECT_EQ(Alpha(0), 1);
    EXPECT_EQ(Alpha(1), 0);
    Tap();
    World.RunFor(0.5);
    EXPECT_EQ(Alpha(0), 0);
    EXPECT_EQ(Root().ChildCount(), 2) << "it goes a second later";
    World.RunFor(1.2);
    ASSERT_EQ(Root().ChildCount(), 1);
    EXPECT_EQ(Alpha(0), 1) << "the second one";

    DestroyNow(&Root().Child(0).GetSceneObject());
    Show();
    World.RunFor(2);
    EXPECT_EQ(Alpha(0), 1) << "nobody waits for a tap on one that is gone";
    EXPECT_EQ(World.ConsumeWarnings(), std::vector<std::string>());
}

TEST_F(Popups, StandStillBehindWindows) {
    Show();
    World.RunFor(0.3);
    const auto window = KelmarGame::WindowMgr()->OpenWindowOnRoot(Content::Load<WindowDefinition>("Windows/Settings"));
    const float frozen = Alpha(0);
    EXPECT_GT(frozen, 0);
    World.RunFor(2);
    EXPECT_EQ(Alpha(0), frozen);
    KelmarGame::WindowMgr()->CloseWindow(window);
    World.RunFor(2);
    EXPECT_EQ(Alpha(0), 1);
}

TEST_F(Popups, WaitForTheNextLevelWhileOneIsPlayed) {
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

TEST_F(Popups, TheIconFliesToItsTarget) {
    auto& target = *SceneObject::Make("Target", KelmarGame::WindowMgr()->MainUI(), true).Get<RectTransform>();
    int reached = 0;
    PopupMessageContext context;
    context.FlyInTarget = &target;
    context.FlyInTargetReachedCallback = [&] { ++reached; };
    Show(context);
    World.RunFor(2);
    target.SetAnchoredPosition({300, -200});  // the menu comes while the message is read
    Tap();
    World.RunFor(19 / 60.0);
    EXPECT_EQ(reached, 0);
    World.RunFor(3 / 60.0);
    EXPECT_EQ(reached, 1);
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
