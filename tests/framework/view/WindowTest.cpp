#include <gtest/gtest.h>

#include "engine/platform/Application.h"
#include "framework/view/LowMemoryDetectionForPreload.h"
#include "tests/framework/view/ViewWorld.h"
#include "tests/support/AuthoredField.h"

using namespace Engine;
using namespace Orvik::View::Window;
using namespace Views;

namespace {

struct WindowTest : testing::Test, RefTarget {
    WindowManager::WindowPtr Open(std::string_view name, const Value& context = {}) {
        return World.Windows->OpenWindowOnRoot(World.Definition(name), context, {this, &WindowTest::OnClosed});
    }
    void OnClosed(const WindowReturnData& data) {
        std::string result = data.Result.IsNull() ? "none" : "other";
        int number = 0;
        if (data.TryCastResult(number)) result = std::to_string(number);
        Views::Log += "result" + result + " ";
        if (std::exchange(OpensAgain, false)) Open("A");
    }
    static CanvasGroup& GroupOf(const WindowManager::WindowPtr& window) { return *window->WindowController()->Get<CanvasGroup>(); }
    ViewWorld World;
    bool OpensAgain = false;  // whether the next closed window opens a new one in its callback
};

TEST_F(WindowTest, OpensAndClosesWithAResult) {
    EXPECT_TRUE(World.Windows->WindowsPreloadDone());
    std::string events;
    World.Windows->WindowEventSignal().AddListener(
        [&](WindowEventType type, WindowDetail*) { events += std::to_string(static_cast<int>(type)); });
    const auto window = Open("A", "!");
    EXPECT_EQ(TakeLog(), "prepare! A+f A.opened A.ready ");
    EXPECT_TRUE(GroupOf(window).IsInteractable());
    EXPECT_TRUE(World.Windows->ViewOccluded());
    const int id = window->UniqueID();
    window->WindowController()->CloseWindow(7);
    EXPECT_EQ(TakeLog(), "A.closing closed ?-f result7 ");
    EXPECT_EQ(events, "01234");
    EXPECT_FALSE(World.Windows->ViewOccluded());
    EXPECT_FALSE(World.Windows->CloseWindow("A"));
    EXPECT_EQ(Open("A")->UniqueID(), id) << "a pooled window must be used again";
    World.Windows->GetOpenedWindow("A")->WindowController()->HandleBackKeyPress();
    EXPECT_NE(TakeLog().find("resultother"), std::string::npos);
}

TEST_F(WindowTest, AWindowOccludesThoseBelowUntilItCloses) {
    const auto lower = Open("A");
    TakeLog();
    const auto upper = Open("B");
    EXPECT_EQ(TakeLog(), "prepare A-f B+f A.covered ");
    EXPECT_EQ(GroupOf(lower).Alpha(), 0);
    EXPECT_EQ(upper->State(), WindowState::Opening);
    EXPECT_FALSE(World.Windows->CloseWindow(upper)) << "a window cannot be closed while it opens";
    World.RunFrames(2);
    upper->RootSceneObject()->Get<SlowSegment>()->FinishRunningAnimation();
    EXPECT_EQ(TakeLog(), "B.opened B.ready ");

    upper->WindowController()->CloseWindow(1);
    EXPECT_EQ(TakeLog(), "B.closing A.free ");
    upper->WindowController()->CloseWindow(2, {this, &WindowTest::OnClosed});
    EXPECT_FALSE(World.Windows->CloseWindow(upper, 3));
    EXPECT_EQ(upper->State(), WindowState::Closing);
    upper->RootSceneObject()->Get<SlowSegment>()->FinishRunningAnimation();
    EXPECT_EQ(TakeLog(), "closed ?-f A+f result1 result1 ")
        << "further requests must not change the result, but their callbacks are called";
    EXPECT_EQ(GroupOf(lower).Alpha(), 1);
    EXPECT_TRUE(GroupOf(lower).IsInteractable() && GroupOf(lower).BlocksRaycasts());
    EXPECT_EQ(upper->RootSceneObject(), nullptr);
}

TEST_F(WindowTest, AWindowThatWasClosedWhileOccludedIsVisibleWhenItOpensAgain) {
    const auto lower = Open("A");
    Open("D");
    EXPECT_EQ(GroupOf(lower).Alpha(), 0);
    EXPECT_TRUE(World.Windows->CloseWindow(lower));
    EXPECT_EQ(Open("A"), lower);
    EXPECT_TRUE(GroupOf(lower).Alpha() == 1 && GroupOf(lower).IsInteractable() && GroupOf(lower).BlocksRaycasts());
    EXPECT_EQ(World.Windows->WindowDetailInFocus(), lower);
    World.Windows->CloseAllWindows();
    EXPECT_FALSE(World.Windows->ViewOccluded());
}

TEST_F(WindowTest, AWindowThatWasDisabledWhileOccludedIsUsableWhenItOpensAgain) {
    struct Case {
        const char* Name;
        WindowOccludedAction Action;
    };
    for (const auto& [name, action] : {Case{"A", WindowOccludedAction::Deactivate}, Case{"D", WindowOccludedAction::Hide}}) {
        const auto lower = Open(name);
        SetField(*lower->WindowController(), "ActionOnBeingOccluded", action);
        const auto upper = World.Windows->OpenWindowOnRoot(World.Definition(name));
        EXPECT_TRUE(World.Windows->CloseWindow(lower) && World.Windows->CloseWindow(upper));
        ASSERT_EQ(Open(name), lower);
        EXPECT_TRUE(lower->RootSceneObject()->IsActive()) << name;
        EXPECT_EQ(GroupOf(lower).Alpha(), 1) << name;
        EXPECT_TRUE(lower->RootSceneObject()->Get<PointerRaycaster>()->IsEnabled()) << name;
        EXPECT_TRUE(lower->HasFocus()) << name;
        World.Windows->CloseAllWindows();
    }
}

TEST_F(WindowTest, AClosingWindowIsClosedImmediatelyWhenANewWindowOccludesIt) {
    const auto leaving = Open("B");
    World.RunFrames(2);
    leaving->RootSceneObject()->Get<SlowSegment>()->FinishRunningAnimation();
    EXPECT_TRUE(World.Windows->CloseWindow(leaving));
    TakeLog();
    const auto window = Open("A");
    EXPECT_EQ(World.Windows->OpenedWindows(), std::vector{window});
    EXPECT_NE(TakeLog().find("closed resultnone"), std::string::npos);
    EXPECT_TRUE(window->HasFocus() && World.Windows->ViewOccluded());
}

TEST_F(WindowTest, AClosingWindowCanBeClosedByItsChildWhenBothBecomeOccluded) {
    const auto leaving = Open("B");
    World.RunFrames(2);
    leaving->RootSceneObject()->Get<SlowSegment>()->FinishRunningAnimation();
    World.Windows->OpenWindow(World.Definition("WindowPopDefinition"), leaving, {}, {},
                              [&](WindowDetail&) { World.Windows->CloseWindowImmediately(leaving); });
    World.Windows->CloseWindow(leaving);
    const auto cover = Open("A");
    EXPECT_EQ(World.Windows->OpenedWindows(), std::vector{cover});
}

TEST_F(WindowTest, AWindowThatIsOccludedWhileItOpensCanCloseTheWindowAbove) {
    const auto lower = Open("B");
    SetField(*lower->WindowController(), "WindowOccludesView", WindowOccludingView::Never);
    lower->AddOnOpened([this](WindowDetail&) { World.Windows->CloseWindow("A"); });
    Open("A");
    EXPECT_EQ(World.Windows->OpenedWindows(), std::vector{lower});
    EXPECT_EQ(GroupOf(lower).Alpha(), 1);
    EXPECT_TRUE(GroupOf(lower).IsInteractable() && GroupOf(lower).BlocksRaycasts() && lower->HasFocus());
    EXPECT_FALSE(World.Windows->ViewOccluded());
}

TEST_F(WindowTest, APooledWindowIsInteractiveAgainWhenItOpens) {
    const auto window = Open("A");
    window->WindowController()->SetInteractive(false);
    EXPECT_FALSE(GroupOf(window).IsInteractable());
    World.Windows->CloseWindow(window);
    ASSERT_EQ(Open("A"), window);
    EXPECT_TRUE(GroupOf(window).IsInteractable());
}

TEST_F(WindowTest, AWindowThatIsDeactivatedWhileOccludedDoesNotWaitForItsAnimation) {
    const auto lower = Open("B");
    SetField(*lower->WindowController(), "ActionOnBeingOccluded", WindowOccludedAction::Deactivate);
    const auto upper = Open("A");
    EXPECT_FALSE(lower->RootSceneObject()->IsActive());
    EXPECT_EQ(lower->State(), WindowState::Opened) << "animations do not run on inactive objects, so waiting for one would never end";
    World.Windows->CloseWindow(upper);
    EXPECT_TRUE(lower->RootSceneObject()->IsActive() && lower->HasFocus());
    Open("A");
    EXPECT_TRUE(World.Windows->CloseWindow(lower));
    EXPECT_EQ(World.Windows->OpenedWindows(), std::vector{upper});
}

TEST_F(WindowTest, ANewChildIsAboveItsOlderSiblings) {
    const auto parent = Open("A");
    const auto firstChild = World.Windows->OpenWindow(World.Definition("A"), parent);
    const auto secondChild = World.Windows->OpenWindow(World.Definition("D"), *parent->WindowController());
    EXPECT_EQ(World.Windows->WindowDetailInFocus(), secondChild);
    EXPECT_TRUE(GroupOf(secondChild).Alpha() == 1 && GroupOf(firstChild).Alpha() == 0 && GroupOf(parent).Alpha() == 0);
    const auto grandchild = World.Windows->OpenWindow(World.Definition("B"), firstChild);  // below secondChild, which occludes it
    World.RunFrames(2);
    grandchild->RootSceneObject()->Get<SlowSegment>()->FinishRunningAnimation();
    EXPECT_EQ(GroupOf(grandchild).Alpha(), 0);
    World.Windows->CloseWindow(secondChild);
    EXPECT_EQ(GroupOf(grandchild).Alpha(), 1);
    World.Windows->CloseWindowImmediately(parent);
    EXPECT_TRUE(World.Windows->OpenedWindows().empty());
}

TEST_F(WindowTest, AClosedParentCanOpenAgainAsAChildOfItsFormerChild) {
    const auto child = World.Windows->OpenWindow(World.Definition("D"), Open("A"));
    World.Windows->CloseWindow("A");
    World.Windows->OpenWindow(World.Definition("A"), child);
    World.Windows->CloseWindowImmediately(child);
    EXPECT_TRUE(World.Windows->OpenedWindows().empty());
}

TEST_F(WindowTest, ADestroyedWindowIsNotOpenedAgainByItsOwnCallback) {
    const auto window = Open("A");
    OpensAgain = true;
    World.Windows->DestroyWindow(window);
    EXPECT_FALSE(World.Windows->GetOpenedWindow("A") || World.Windows->ViewOccluded());
    EXPECT_TRUE(Open("A"));
}

TEST_F(WindowTest, PooledWindowsCanBeDestroyedAndOpenAgain) {
    const auto openWindow = Open("A");
    const auto pooledWindow = Open("D");
    World.Windows->CloseWindow(pooledWindow);
    World.Windows->DestroyPooledWindows();
    World.RunFrame();
    EXPECT_EQ(World.Windows->MainUI()->ChildCount(), 1) << "the open window must stay";
    EXPECT_TRUE(Open("D"));
    EXPECT_TRUE(openWindow->WindowController());
}

TEST_F(WindowTest, LowMemoryTurnsOffPreloadingUnlessThePlayerOverridesIt) {
    using Orvik::View::LowMemoryDetectionForPreload;
    SceneObject::Make("Watch").Add<LowMemoryDetectionForPreload>();
    for (const bool isOverridden : {true, false}) {
        LowMemoryDetectionForPreload::SetPreloadUserOverride(isOverridden);
        World.RunFrame();
        Application::SignalLowMemory().Dispatch();
        World.RunFrames(2);
        EXPECT_EQ(WindowManager::PreloadUserTurnedOn(), isOverridden);
        EXPECT_EQ(Orvik::View::Screen::ScreenManager::PreloadUserTurnedOn(), isOverridden);
        EXPECT_EQ(World.Windows->IsWindowPreloaded(World.Definition("A")), isOverridden);
    }
    World.Windows->CloseWindow(Open("A"));
    EXPECT_FALSE(World.Windows->IsWindowPreloaded(World.Definition("A")));
}

TEST_F(WindowTest, AnImmediateCloseEndsRunningAnimations) {
    const auto opening = Open("B");
    EXPECT_TRUE(World.Windows->CloseWindowImmediately("B"));
    TakeLog();
    World.RunFrames(4);
    EXPECT_EQ(TakeLog(), "") << "the opening must not continue after the window was closed";
    EXPECT_TRUE(World.Windows->OpenedWindows().empty());

    const auto closing = Open("B");
    World.RunFrames(2);
    closing->RootSceneObject()->Get<SlowSegment>()->FinishRunningAnimation();
    World.Windows->CloseWindow(closing);
    TakeLog();
    EXPECT_TRUE(World.Windows->CloseWindowImmediately(closing));
    EXPECT_EQ(TakeLog(), "closed ?-f resultnone ");
    EXPECT_TRUE(World.Windows->OpenedWindows().empty());
}

TEST_F(WindowTest, AWindowCanOpenAgainFromItsOwnClosedCallback) {
    Open("A");
    OpensAgain = true;
    World.Windows->CloseWindow("A", 3);
    ASSERT_TRUE(World.Windows->GetOpenedWindow("A"));
    EXPECT_TRUE(GroupOf(World.Windows->GetOpenedWindow("A")).BlocksRaycasts());
    TakeLog();
    World.Windows->CloseWindow("A", 4);
    EXPECT_NE(TakeLog().find("result4"), std::string::npos);
}

TEST_F(WindowTest, AWindowThatCannotOpenIsLoggedOnceAndTheNextOneOpens) {
    struct Case {
        std::string Definition, Context, ExpectedWarning;
    };
    for (const auto& [definition, context, expectedWarning] : {
             Case{"Gone", "", "'View/Nowhere'"},                    // the template does not exist
             Case{"Bad", "", "no window controller"},               // the template is no window
             Case{"Asset", "", "is not the template of a window"},  // the file contains no template
             Case{"A", "fail", "InvalidOperationError: no"},
         }) {
        EXPECT_EQ(Open(definition, context), nullptr) << definition;
        const std::vector<std::string> warnings = World.ConsumeWarnings();
        ASSERT_EQ(warnings.size(), 1u) << definition;
        EXPECT_NE(warnings.front().find(expectedWarning), std::string::npos) << warnings.front();
        EXPECT_TRUE(World.Windows->OpenedWindows().empty());
    }
    World.RunFrame();
    EXPECT_EQ(World.Windows->MainUI()->ChildCount(), 0) << "no part of the failed windows may remain";
    EXPECT_TRUE(Open("Cut")) << "the part of a template before a syntax error must be used";
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);
    SetField(*World.Windows, "_RethrowErrorInWindows", true);
    EXPECT_THROW(Open("A", "fail"), InvalidOperationError);
    EXPECT_EQ(World.Windows->OpenedWindows().size(), 1u);
    EXPECT_TRUE(Open("A"));
}

TEST_F(WindowTest, AWindowThatThrowsWhileClosingIsClosedNevertheless) {
    for (const char* name : {"A", "D"}) {
        const auto window = Open(name);
        static_cast<LoggingWindow*>(window->WindowController())->FailsToClose = true;
        TakeLog();
        EXPECT_THROW(World.Windows->CloseWindow(window, 3), InvalidOperationError);
        EXPECT_EQ(World.ConsumeWarnings().size(), 1u);
        EXPECT_NE(TakeLog().find("result3"), std::string::npos);
        EXPECT_TRUE(World.Windows->OpenedWindows().empty());
        EXPECT_FALSE(World.Windows->ViewOccluded());
        static_cast<LoggingWindow*>(window->WindowController())->FailsToClose = false;
    }
}

TEST_F(WindowTest, AWindowThatThrowsWhileHidingIsHiddenNevertheless) {
    for (const char* name : {"A", "D"}) {
        const auto window = Open(name);
        static_cast<LoggingWindow*>(window->WindowController())->FailsToHide = true;
        EXPECT_TRUE(World.Windows->CloseWindow(window));
        EXPECT_TRUE(GroupOf(window).Alpha() == 0 || !window->RootSceneObject()->IsActive()) << name;
        EXPECT_FALSE(World.ConsumeWarnings().empty());
    }
}

TEST_F(WindowTest, AWindowWhoseListenersThrowIsClosedNevertheless) {
    World.Windows->WindowEventSignal().AddListener([](WindowEventType, WindowDetail*) { throw InvalidOperationError("no"); });
    World.Windows->ViewOcclusionChangeSignal().AddListener([](bool) { throw InvalidOperationError("no"); });
    const auto window = Open("A");
    ASSERT_TRUE(window);
    EXPECT_TRUE(GroupOf(window).IsInteractable());
    window->AddOnClosed([](const WindowReturnData&) { throw InvalidOperationError("no"); });
    window->AddOnClosed({this, &WindowTest::OnClosed});
    EXPECT_TRUE(World.Windows->CloseWindow(window, 6));
    EXPECT_TRUE(TakeLog().ends_with("result6 result6 "));
    EXPECT_TRUE(World.Windows->OpenedWindows().empty());
    EXPECT_EQ(GroupOf(window).Alpha(), 0);
    EXPECT_EQ(World.ConsumeWarnings().size(), 8u);
}

TEST_F(WindowTest, AListenerOfWindowEventsCanCloseTheWindowImmediately) {
    for (const WindowEventType closingEvent : {WindowEventType::Opening, WindowEventType::Open, WindowEventType::Closing}) {
        int allClosedCount = 0;
        const auto onWindowEvent = [&, closingEvent](WindowEventType type, WindowDetail* window) {
            if (type == closingEvent) window->WindowController()->CloseWindowImmediately();
            if (type == WindowEventType::AllClosed) ++allClosedCount;
        };
        World.Windows->WindowEventSignal().AddListener({this, onWindowEvent});
        const auto window = Open("A");
        World.Windows->CloseWindow(window);
        World.Windows->WindowEventSignal().RemoveAllListeners();
        EXPECT_TRUE(World.Windows->OpenedWindows().empty());
        EXPECT_FALSE(World.Windows->WindowDetailInFocus() || World.Windows->ViewOccluded());
        EXPECT_EQ(GroupOf(window).Alpha(), 0);
        EXPECT_EQ(allClosedCount, 1);
        const std::string log = TakeLog();
        EXPECT_EQ(log.find("result"), log.rfind("result")) << log;
    }
}

TEST_F(WindowTest, AWindowCanCloseAllOthersWhileItIsPrepared) {
    Open("A");
    const auto window = Open("D", "alone");
    EXPECT_EQ(World.Windows->OpenedWindows(), std::vector{window});
    EXPECT_EQ(window->State(), WindowState::Opened);
}

TEST_F(WindowTest, AWindowWhoseObjectWasDestroyedCanStillBeClosed) {
    const auto window = Open("A");
    DestroyNow(window->RootSceneObject());
    int allClosedCount = 0;
    World.Windows->WindowEventSignal().AddListener([&](WindowEventType type, WindowDetail*) {
        if (type == WindowEventType::AllClosed) ++allClosedCount;
    });
    EXPECT_TRUE(World.Windows->CloseWindow("A"));
    EXPECT_EQ(allClosedCount, 1);
    EXPECT_TRUE(World.Windows->OpenedWindows().empty());

    const auto lower = Open("A");
    SetField(*lower->WindowController(), "ActionOnBeingOccluded", WindowOccludedAction::Deactivate);
    DestroyNow(Open("D")->RootSceneObject());
    EXPECT_TRUE(World.Windows->CloseWindow("D"));
    EXPECT_TRUE(lower->RootSceneObject()->IsActive() && lower->HasFocus()) << "the window that was occluded must be active again";
}

TEST_F(WindowTest, APooledWindowIsActivatedAndCanBeClosedByItsOwnViews) {
    const auto window = Open("D");
    EXPECT_TRUE(GroupOf(window).IsInteractable());
    EXPECT_TRUE(window->RootSceneObject()->GetTransform().Child(0).Get<CloseThing>()->IsVisible());
    TakeLog();
    window->RootSceneObject()->GetTransform().Child(0).Get<CloseThing>()->CloseWindow(false, 5);
    EXPECT_EQ(TakeLog(), "D.closing closed ?-f result5 ");
    EXPECT_FALSE(window->RootSceneObject()->IsActive());
}

}  // namespace
