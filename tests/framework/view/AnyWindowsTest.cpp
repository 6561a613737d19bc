#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "tests/framework/view/ViewWorld.h"
#include "tests/support/AuthoredField.h"

using namespace Engine;
using namespace Orvik::View::Window;
using namespace Views;

namespace {

// Opens and closes windows with random settings in random order, also as children of one another and from their own callbacks.
class RandomWindows {
public:
    explicit RandomWindows(unsigned seed) : _random(seed) {
        _world.Windows->DestroyPooledWindows();
        for (const char* name : Names) {
            const auto definition = _world.Definition(name);
            definition->PoolingBehaviour = static_cast<WindowHidingBehaviour>(PickIndex(2));
            definition->PreloadSetting = static_cast<WindowPreloadSetting>(1 + PickIndex(2));
            auto& controller = *Content::Load<SceneObject>(definition->ResourcePath)->Get<BaseWindowController>();
            SetField(controller, "ActionOnBeingOccluded", static_cast<WindowOccludedAction>(PickIndex(3)));
            SetField(controller, "WindowOccludesView", static_cast<WindowOccludingView>(PickIndex(3)));
        }
    }

    void DoRandomAction() {
        const WindowManager::WindowPtr window = PickOpenWindow();
        switch (PickIndex(8)) {
            case 0:
            case 1:
            case 2:
                OpenRandomWindow();
                break;
            case 3:
            case 4:
                if (window) _world.Windows->CloseWindow(window, 1);
                break;
            case 5:
                if (window) _world.Windows->CloseWindowImmediately(window);
                break;
            case 6:
                _world.RunFrame();
                break;
            default:
                FinishAnimations();
                CheckOpenWindows();
        }
    }

    void FinishAnimations() {
        for (int i = 0; i < 8; ++i) {
            _world.RunFor(0.3);
            for (const auto& window : std::vector(_world.Windows->OpenedWindows())) {
                auto* slowSegment = window->RootSceneObject()->Get<SlowSegment>();
                if (slowSegment && slowSegment->IsAnimating()) slowSegment->FinishRunningAnimation();
            }
        }
    }

    // Expects that the top window has the focus, and that all windows are usable that are not hidden behind a full-screen window.
    void CheckOpenWindows() const {
        auto windows = _world.Windows->OpenedWindows();
        const auto siblingIndex = [](const auto& window) { return window->RootSceneObject()->GetTransform().SiblingIndex(); };
        std::ranges::sort(windows, std::greater(), siblingIndex);  // from top to bottom
        bool isOccluded = false;
        for (const auto& window : windows) {
            const BaseWindowController& controller = *window->WindowController();
            const auto& group = *controller.Get<CanvasGroup>();
            EXPECT_EQ(window->State(), WindowState::Opened);
            EXPECT_EQ(window->HasFocus(), window == windows.front());
            EXPECT_EQ(controller.IsOccluded(), isOccluded);
            if (!isOccluded) {
                EXPECT_TRUE(controller.IsVisible());
                EXPECT_EQ(group.Alpha(), 1);
                EXPECT_TRUE(group.IsInteractable() && group.BlocksRaycasts() && controller.Get<PointerRaycaster>()->IsEnabled());
            }
            if (controller.WindowOccludesView() != WindowOccludingView::Never) isOccluded = true;
        }
        EXPECT_EQ(_world.Windows->ViewOccluded(), isOccluded);
    }

    void CloseAll() {
        _isClosingAll = true;
        _world.Windows->CloseAllWindows();
        FinishAnimations();
        CheckOpenWindows();
        EXPECT_TRUE(_world.Windows->OpenedWindows().empty());
        EXPECT_EQ(_closedCount, _openedCount) << "the callback of each window must be called once";
        EXPECT_TRUE(_world.ConsumeWarnings().empty());
    }

private:
    int PickIndex(int count) { return static_cast<int>(_random() % static_cast<unsigned>(count)); }
    WindowManager::WindowPtr PickOpenWindow() {  // null if no window is open
        const auto& windows = _world.Windows->OpenedWindows();
        if (windows.empty()) return nullptr;
        return windows[static_cast<std::size_t>(PickIndex(static_cast<int>(windows.size())))];
    }
    void OpenRandomWindow() {
        ++_openedCount;
        const bool opensAnother = PickIndex(8) == 0;
        const auto onClosed = [this, opensAnother](const WindowReturnData&) {
            ++_closedCount;
            if (opensAnother && !_isClosingAll) OpenRandomWindow();
        };
        const auto parent = PickIndex(3) == 0 ? PickOpenWindow() : nullptr;
        const auto definition = _world.Definition(Names[PickIndex(5)]);
        EXPECT_TRUE(_world.Windows->OpenWindow(definition, parent, {}, onClosed));
    }

    static constexpr const char* Names[] = {"A", "B", "D", "WindowPopDefinition", "Segments"};
    ViewWorld _world;
    std::mt19937 _random;
    int _openedCount = 0, _closedCount = 0;
    bool _isClosingAll = false;
};

TEST(AnyWindowsTest, TheTopWindowIsUsableAndHasTheFocus) {
    for (unsigned seed = 0; seed < 200 && !HasFailure(); ++seed) {
        SCOPED_TRACE(seed);
        RandomWindows windows(seed);
        for (int i = 0; i < 40; ++i) windows.DoRandomAction();
        windows.FinishAnimations();
        windows.CheckOpenWindows();
        windows.CloseAll();
    }
}

}  // namespace
