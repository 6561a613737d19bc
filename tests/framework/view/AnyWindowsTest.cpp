#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "tests/framework/view/ViewWorld.h"
#include "tests/support/AuthoredField.h"

using namespace Engine;
using namespace Orvik::View::Window;
using namespace Views;

namespace {

// Windows with any settings, opened and closed in any order, also in one another and from their own callbacks.
class AnyWindows {
public:
    explicit AnyWindows(unsigned seed) : _random(seed) {
        _world.Windows->DestroyPooledWindows();
        for (const char* name : Names) {
            const auto definition = _world.Definition(name);
            definition->PoolingBehaviour = static_cast<WindowHidingBehaviour>(Pick(2));
            definition->PreloadSetting = static_cast<WindowPreloadSetting>(1 + Pick(2));
            auto& controller = *Content::Load<SceneObject>(definition->ResourcePath)->Get<BaseWindowController>();
            SetField(controller, "ActionOnBeingOccluded", static_cast<WindowOccludedAction>(Pick(3)));
            SetField(controller, "WindowOccludesView", static_cast<WindowOccludingView>(Pick(3)));
        }
    }
    void Act() {
        const WindowManager::WindowPtr any = AnyOpen();
        switch (Pick(8)) {
            case 0:
            case 1:
            case 2:
                return Open();
            case 3:
            case 4:
                if (any) _world.Windows->CloseWindow(any, 1);
                return;
            case 5:
                if (any) _world.Windows->CloseWindowImmediately(any);
                return;
            case 6:
                return _world.RunFrame();
            default:
                Rest();
        }
    }
    void Rest() {  // until nothing moves; then the top ones up to the first that covers are whole, and the uppermost has the focus
        for (int i = 0; i < 8; ++i) {
            _world.RunFor(0.3);
            for (const auto& window : std::vector(_world.Windows->OpenedWindows()))
                if (auto* slow = window->RootSceneObject()->Get<SlowSegment>(); slow && slow->IsAnimating()) slow->End();
        }
        auto windows = _world.Windows->OpenedWindows();
        std::ranges::sort(windows, std::greater(), [](const auto& each) { return each->RootSceneObject()->GetTransform().SiblingIndex(); });
        bool isCovered = false;
        for (const auto& window : windows) {
            const BaseWindowController& controller = *window->WindowController();
            const auto& group = *controller.Get<CanvasGroup>();
            EXPECT_EQ(window->State(), WindowState::Opened);
            EXPECT_EQ(window->HasFocus(), window == windows.front());
            EXPECT_EQ(controller.IsOccluded(), isCovered);
            EXPECT_TRUE(isCovered || (controller.IsVisible() && group.Alpha() == 1 && group.IsInteractable() && group.BlocksRaycasts() &&
                                      controller.Get<PointerRaycaster>()->IsEnabled()));
            isCovered |= controller.WindowOccludesView() != WindowOccludingView::Never;
        }
        EXPECT_EQ(_world.Windows->ViewOccluded(), isCovered);
    }
    void End() {
        _isEnding = true;
        _world.Windows->CloseAllWindows();
        Rest();
        EXPECT_TRUE(_world.Windows->OpenedWindows().empty());
        EXPECT_EQ(_closed, _opened) << "each is told once";
        EXPECT_TRUE(_world.ConsumeWarnings().empty());
    }

private:
    int Pick(int count) { return static_cast<int>(_random() % static_cast<unsigned>(count)); }
    WindowManager::WindowPtr AnyOpen() {
        const auto& windows = _world.Windows->OpenedWindows();
        return windows.empty() ? nullptr : windows[static_cast<std::size_t>(Pick(static_cast<int>(windows.size())))];
    }
    void Open() {
        ++_opened;
        const auto onClosed = [this, opensAgain = Pick(8) == 0](const WindowReturnData&) {
            ++_closed;
            if (opensAgain && !_isEnding) Open();
        };
        const auto parent = Pick(3) == 0 ? AnyOpen() : nullptr;
        EXPECT_TRUE(_world.Windows->OpenWindow(_world.Definition(Names[Pick(5)]), parent, {}, onClosed));
    }

    static constexpr const char* Names[] = {"A", "B", "D", "WindowPopDefinition", "Segments"};
    ViewWorld _world;
    std::mt19937 _random;
    int _opened = 0, _closed = 0;
    bool _isEnding = false;
};

TEST(AnyWindowsTest, TheTopOneIsWholeAndHasTheFocus) {
    for (unsigned seed = 0; seed < 200 && !HasFailure(); ++seed) {
        SCOPED_TRACE(seed);
        AnyWindows windows(seed);
        for (int i = 0; i < 40; ++i) windows.Act();
        windows.Rest();
        windows.End();
    }
}

}  // namespace
