#pragma once
#include "framework/view/ParentViewBehaviour.h"
#include "framework/view/window/WindowAnimation.h"
#include "framework/view/window/WindowDetail.h"

namespace Engine {
class CanvasGroup;
class PointerRaycaster;
}  // namespace Engine

namespace Orvik::View {

class IBackKeyHandler {  // implemented by windows and screens
public:
    virtual ~IBackKeyHandler() = default;
    virtual void HandleBackKeyPress() = 0;
};

}  // namespace Orvik::View

namespace Orvik::View::Window {
class WindowManager;

class AWindowBlurredBackground : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AWindowBlurredBackground>& type);
    virtual void CreateBackground() = 0;  // called before the window opens; captures the current screen
    virtual void ReleaseBackground() = 0;
};

// Defines when a window starts to occlude everything below it.
enum class WindowOccludingView : int { Never = 0, SinceOpening = 1, SinceOpened = 2 };
inline std::array<Engine::EnumName, 3> EnumNames(WindowOccludingView) { return {{{"Never", 0}, {"SinceOpening", 1}, {"SinceOpened", 2}}}; }
enum class WindowOccludedAction : int { None = 0, Hide = 1, Deactivate = 2 };
inline std::array<Engine::EnumName, 3> EnumNames(WindowOccludedAction) { return {{{"None", 0}, {"Hide", 1}, {"Deactivate", 2}}}; }

// Base class of all windows. The controller belongs on the root object of the window's template. To close itself, a window calls
// CloseWindow(result). Subclasses override the hooks, which are called in this order:
//
//     PrepareToOpenWindow(context)
//     OnWindowOpening()
//     OnWindowOpened()           after the opening animation
//     OnWindowReady()            the window has opened and has the focus
//     OnWindowClosing()          before the closing animation
//     OnWindowClosed(onPreload)  also called with onPreload = true when the window has been preloaded
//     OnWindowWillBeDestroyed()  not called while the window is kept for reuse
class BaseWindowController : public BaseParentViewBehaviour, public virtual IRootParentBehaviour, public virtual IBackKeyHandler {
public:
    using ClosedCallback = WindowDetail::ClosedCallback;
    static void Describe(Engine::TypeBuilder<BaseWindowController>& type);

    void CloseWindow(const Engine::Value& result = {}, ClosedCallback onClosed = {}) {
        _onCloseRequestSignal.Dispatch(/*immediately=*/false, result, std::move(onClosed));
    }
    void CloseWindowImmediately(const Engine::Value& result = {}, ClosedCallback onClosed = {}) {
        _onCloseRequestSignal.Dispatch(/*immediately=*/true, result, std::move(onClosed));
    }
    std::shared_ptr<WindowDetail> GetOpenedWindowDetail() const;  // null if the window is not open

    bool IsOccluded() const { return _isOccluded; }
    void SetIsOccluded(bool occluded);
    bool HasFocus() const { return _hasFocus; }
    void SetHasFocus(bool hasFocus);
    WindowState State() const { return _state; }
    void SetState(WindowState state);
    bool Interactive() const { return _explicitInteractive; }
    void SetInteractive(bool interactive);
    int UniqueWindowID() const { return _uniqueWindowID; }
    void SetUniqueWindowID(int id) { _uniqueWindowID = id; }
    void SetCloseWindowOnBackPress(bool closes) { CloseWindowOnBackPress = closes; }
    Window::WindowOccludingView WindowOccludesView() const { return _WindowOccludesView; }
    Engine::Signal<bool, const Engine::Value&, ClosedCallback>& OnCloseRequestSignal() { return _onCloseRequestSignal; }
    Engine::Callback<void()> OpenFinishedCallback;  // called once when the window has opened

    virtual void PrepareToOpenWindow(const Engine::Value& /*context*/) {}
    virtual void OnWindowFocusChange(bool /*hasFocus*/) {}
    virtual void OnWindowOccludedChange(bool /*isOccluded*/) {}
    virtual void OnWindowStateChange() {}
    virtual void OnWindowOpening() {}
    virtual void OnWindowOpened() {}
    virtual void OnWindowReady() {}
    virtual void OnWindowClosed(bool /*onPreload*/) {}
    virtual void OnWindowClosing() {}
    virtual void OnWindowWillBeDestroyed() {}
    void HandleBackKeyPress() override;

    // WindowManager and WindowDetail call the following functions.
    void WindowWillOpen(WindowHidingBehaviour hidingBehaviour);
    bool WindowOpeningHandler(Engine::Callback<void()> onOpened);  // returns false if the window cannot be animated
    void WindowOpeningImmediatelyHandler(Engine::Callback<void()> onOpened);
    void WindowClosingHandler(Engine::Callback<void()> onClosed);
    void WindowClosingImmediatelyHandler(Engine::Callback<void()> onClosed);
    void EndClosingInProgress();
    void HideWindowInternal();
    void ShowWindowInternal();
    void ActivateWindowInternal();
    void DeactivateWindowInternal();

protected:
    void OnWake() override;
    void OnDestroy() override;
    void HandleGameEvent(const std::string& eventID, bool& stopPropagation, const Engine::Value& param) override;
    virtual void DeactivateWindow();
    virtual void ActivateWindow();
    virtual void HideWindow() {}
    virtual void ShowWindow() {}

private:
    void OnWindowOpenAnimationFinished();
    void OnWindowCloseAnimationFinished();
    using CanvasGroupAlpha = std::pair<Engine::Ref<Engine::CanvasGroup>, float>;
    void CreateBlurredBackground(const WindowManager* manager);
    std::vector<CanvasGroupAlpha> FindGroupsHiddenInBackground(const WindowManager* manager) const;
    bool CanAnimate() const;
    bool FinishAnimationBeforeHiding();
    void HideOccludedWindow();
    void ShowAfterOcclusion();
    void BlockRaycasts();
    void CheckReadyState();
    void UpdateInteractiveState();
    void SetBackgroundEnabled(bool enabled);

    float WindowTimeScale = 1;  // unused
    bool CloseWindowOnBackPress = false;
    Engine::Ref<ACustomReturnValue> ReturnValue;
    Engine::Ref<Animation::AWindowAnimationController> AnimationController;
    Engine::Ref<AWindowBlurredBackground> BlurredBackground;
    Window::WindowOccludingView _WindowOccludesView = Window::WindowOccludingView::SinceOpened;
    WindowOccludedAction ActionOnBeingOccluded = WindowOccludedAction::Hide;

    Engine::Signal<bool, const Engine::Value&, ClosedCallback> _onCloseRequestSignal;
    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    Engine::Ref<Engine::PointerRaycaster> _graphicRaycaster;
    Engine::Callback<void()> _openFinishedInternalCallback;
    WindowState _state = WindowState::Undefined;
    int _uniqueWindowID = -1;
    bool _isOccluded = false, _hasFocus = false, _explicitInteractive = true, _windowReady = false, _previousBlocksRaycasts = true;
};

// Parameter of the game event that closes the window of its sender.
struct CloseWindowEvent {
    static constexpr std::string_view EventName = "__WndClose__";
    bool Immediately = false;
    Engine::Value Result;
};

class ABaseWindowBehaviour : public ABaseViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ABaseWindowBehaviour>& type);
    void CloseWindow(bool immediately, const Engine::Value& result = {});
};

class AWindowBehaviour : public ABaseWindowBehaviour, public IViewBehaviour {  // base class of buttons and other views inside a window
public:
    static void Describe(Engine::TypeBuilder<AWindowBehaviour>& type);

protected:
    void OnWake() override;
    void OnParentChanged() override;

private:
    bool RelinkOnParentChange = false;
};

}  // namespace Orvik::View::Window
