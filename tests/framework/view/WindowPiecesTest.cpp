#include <gtest/gtest.h>

#include "engine/platform/Phone.h"
#include "engine/text/Label.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "framework/view/window/ConfirmationWindow.h"
#include "framework/view/window/TweenWindowAnimation.h"
#include "tests/framework/view/ViewWorld.h"
#include "tests/support/AuthoredField.h"

using namespace Engine;
using namespace Orvik::View::Window;
using namespace Views;

namespace {

struct WindowPiecesTest : testing::Test, RefTarget {
    WindowManager::WindowPtr Open(std::string_view name, const Value& context = {}) {
        return World.Windows->OpenWindowOnRoot(World.Definition(name), context, {this, &WindowPiecesTest::OnClosed});
    }
    void OnClosed(const WindowReturnData& data) { Result = data.Result; }
    static Transform& ChildOf(const WindowManager::WindowPtr& window, int index) {
        return window->RootSceneObject()->GetTransform().Child(index);
    }
    static void Click(Transform& button) { button.Get<Button>()->SignalClicked().Dispatch(); }
    ViewWorld World;
    Value Result;
};

TEST_F(WindowPiecesTest, AnAnimationPresetIsReversedForClosing) {
    const auto window = Open("WindowPopDefinition");
    const auto scale = [&] { return ChildOf(window, 1).LocalScale().x; };
    EXPECT_EQ(scale(), 0.5f) << "the animation must start from the closed state";
    World.RunFor(0.45);
    EXPECT_EQ(window->State(), WindowState::Opened);
    EXPECT_EQ(scale(), 1);
    EXPECT_EQ(ChildOf(window, 0).Get<Image>()->Color().a, 1);
    World.Windows->CloseWindow(window, 4);
    World.RunFor(0.1);
    EXPECT_EQ(window->State(), WindowState::Closing);
    EXPECT_TRUE(scale() < 1 && scale() > 0.5f);
    World.RunFor(0.2);
    EXPECT_EQ(Result.Get<int>(), 4);
    EXPECT_EQ(window->State(), WindowState::Pooled);

    for (const bool isClosing : {false, true}) {
        Open("WindowPopDefinition");
        if (isClosing) {
            World.RunFor(0.45);
            World.Windows->CloseWindow(window, 5);
            World.RunFor(0.05);
        }
        Result = {};
        TakeLog();
        World.Windows->CloseWindowImmediately(window);
        EXPECT_TRUE(World.Windows->OpenedWindows().empty());
        EXPECT_EQ(Result.Get<int>(), isClosing ? 5 : 0);
        TakeLog();
        World.RunFor(0.5);
        EXPECT_EQ(TakeLog(), "") << "the animation must not continue after the window was closed";
    }
}

TEST_F(WindowPiecesTest, AWindowWithOnlyAClosingAnimationOpensFullyVisible) {
    const auto window = Open("WindowPopDefinition");
    World.RunFor(0.45);
    auto& animation = *window->RootSceneObject()->Get<Animation::Tweening::WindowAnimationPresetsController>();
    SetField(animation, "OpenAnimationPreset", Ref<Animation::Tweening::TweenWindowAnimationPreset>());
    SetField(animation, "CloseAnimationPreset", Content::Load<Animation::Tweening::TweenWindowAnimationPreset>("View/Pop"));
    SetField(animation, "FlipCloseAnimation", true);
    World.Windows->CloseWindow(window);
    World.RunFor(0.45);
    EXPECT_EQ(window->State(), WindowState::Pooled);
    EXPECT_EQ(Open("WindowPopDefinition")->State(), WindowState::Opened);
    EXPECT_EQ(ChildOf(window, 1).LocalScale().x, 1);
}

TEST_F(WindowPiecesTest, AWindowThatFadesStaysHiddenBelowAnother) {
    using namespace Animation::Tweening;
    const auto window = Open("WindowPopDefinition");
    World.Windows->CloseWindowImmediately(window);
    auto& fade = Content::Make<TweenWindowAnimationPreset>();
    fade.Content = {&Content::Make<Base::TweenCanvasGroupAnimation>()};
    auto& animation = *window->RootSceneObject()->Get<WindowAnimationPresetsController>();
    SetField(animation, "Content", Ref(window->RootSceneObject()));
    SetField(animation, "OpenAnimationPreset", Ref(&fade));
    const auto& group = *window->RootSceneObject()->Get<CanvasGroup>();

    Open("WindowPopDefinition");
    World.RunFor(0.3);
    EXPECT_TRUE(group.Alpha() > 0 && group.Alpha() < 1);
    const auto cover = Open("A");
    World.RunFor(0.3);
    EXPECT_EQ(group.Alpha(), 0) << "the window was covered while it opened";
    World.Windows->CloseWindow(window);
    World.RunFor(0.3);
    EXPECT_EQ(group.Alpha(), 0) << "the window was closed while it was covered";
    EXPECT_EQ(World.Windows->OpenedWindows(), std::vector{cover});
}

TEST_F(WindowPiecesTest, AnOpenedCallbackIsNotCalledForALaterOpening) {
    int opened = 0;
    World.Windows->OpenWindowOnRoot(World.Definition("WindowPopDefinition"), {}, {}, [&](WindowDetail&) { ++opened; });
    World.Windows->CloseWindowImmediately("Pop");
    EXPECT_TRUE(Open("WindowPopDefinition"));
    World.RunFor(0.45);
    EXPECT_EQ(opened, 0);
}

TEST_F(WindowPiecesTest, AWindowCanOpenAgainAfterItWasDestroyedDuringItsAnimation) {
    const auto window = Open("WindowPopDefinition");
    World.RunFor(0.45);
    World.Windows->CloseWindow(window);
    World.RunFor(0.05);
    DestroyNow(window->RootSceneObject());
    EXPECT_TRUE(World.Windows->OpenedWindows().empty());
    EXPECT_TRUE(Open("WindowPopDefinition"));
    World.RunFor(0.45);
    EXPECT_EQ(World.Windows->OpenedWindows().front()->State(), WindowState::Opened);
}

TEST_F(WindowPiecesTest, AnAnimationWithoutSuitableTargetIsLogged) {
    EXPECT_FALSE(Open("WindowBadPopDefinition"));
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);
    EXPECT_TRUE(Open("Confirm"));
}

TEST_F(WindowPiecesTest, AWindowIsOpenedWhenAllItsAnimationSegmentsHaveFinished) {
    const auto window = Open("Segments");
    World.RunFor(0.2);
    EXPECT_EQ(window->State(), WindowState::Opening);
    World.RunFor(0.2);
    EXPECT_EQ(window->State(), WindowState::Opened);
    World.Windows->CloseWindow(window);
    World.RunFor(0.05);
    World.Windows->CloseWindowImmediately(window);
    EXPECT_EQ(ChildOf(window, 0).LocalScale().x, 0.5f);
    EXPECT_TRUE(World.Windows->OpenedWindows().empty());
}

TEST_F(WindowPiecesTest, AConfirmationReturnsTheChoiceOfItsButtonsAndTheBackKey) {
    const auto openConfirmation = [&](const Value& context) { return Open("Confirm", context); };
    auto window = openConfirmation("Really?");
    EXPECT_EQ(ChildOf(window, 0).Get<RichTextLabel>()->Text(), "Really?");
    window->WindowController()->HandleBackKeyPress();
    EXPECT_TRUE(Result.As<bool>() && !Result.Get<bool>()) << "the back key must mean 'no' even without a ConfirmationWindowSetup";

    window = openConfirmation(Content::Load<Util::ConfirmationWindowSetup>("View/Question"));
    EXPECT_EQ(ChildOf(window, 0).Get<RichTextLabel>()->Color(), Color(16 / 255.f, 32 / 255.f, 48 / 255.f));
    EXPECT_EQ(ChildOf(window, 0).Get<RichTextLabel>()->Text(), "Sure");
    EXPECT_FALSE(ChildOf(window, 1).Get<Image>()->IsEnabled());
    EXPECT_FALSE(ChildOf(window, 3).GetSceneObject().IsActive()) << "a setup without 'no' must hide that button";
    EXPECT_EQ(ChildOf(window, 2).Get<Image>()->Color(), Color(152 / 255.f, 232 / 255.f, 0));
    Click(ChildOf(window, 2));
    EXPECT_TRUE(Result.Get<bool>());
    Result = {};
    Click(ChildOf(window, 2));
    EXPECT_TRUE(Result.IsNull()) << "the buttons of a closed window must have no effect";
    World.ConsumeWarnings();
}

TEST_F(WindowPiecesTest, ButtonsCanCloseAndOpenWindowsAndQuitTheGame) {
    struct CountingPhone : Phone {
        explicit CountingPhone(int& quitCount) : QuitCount(quitCount) {}
        bool MoveToBackground() override {
            ++QuitCount;
            return true;
        }
        int& QuitCount;
    };
    int quitCount = 0;
    Phone::Use(std::make_unique<CountingPhone>(quitCount));
    const auto window = Open("Buttons");
    TakeLog();
    Click(ChildOf(window, 1));
    auto confirmation = World.Windows->GetOpenedWindow("Confirm");
    ASSERT_TRUE(confirmation);
    EXPECT_EQ(ChildOf(confirmation, 0).Get<RichTextLabel>()->Text(), "Sure");
    World.Windows->CloseWindow(confirmation, true);
    const std::string log = TakeLog();
    EXPECT_LT(log.find("hello Confirm"), log.find("bye Confirm"))
        << "callbacks that are set in content must be called with the window: " << log;
    for (const bool isConfirmed : {false, true}) {
        Click(ChildOf(window, 2));
        confirmation = World.Windows->GetOpenedWindow("Confirm");
        ASSERT_TRUE(confirmation);
        Click(ChildOf(confirmation, isConfirmed ? 3 : 2));
        EXPECT_EQ(quitCount, isConfirmed);
    }
    Click(ChildOf(window, 0));
    EXPECT_EQ(Result.Get<int>(), 3);
    Phone::Use({});
    World.ConsumeWarnings();
}

}  // namespace
