#pragma once
#include <memory>

#include "engine/core/Routine.h"
#include "engine/core/Signal.h"
#include "framework/view/window/WindowDefinition.h"

namespace Engine {
class RectTransform;
class SceneObject;
class Transform;
}  // namespace Engine

namespace Orvik::View::Window {
class BaseWindowController;

enum class WindowState : int { Undefined = 0, Closed = 1, Opening = 2, Opened = 3, Closing = 4, Pooled = 5 };

// One instance of a window: its objects, state, result and callbacks.
class WindowDetail : public Engine::RefTarget {
public:
    using ClosedCallback = Engine::Callback<void(const WindowReturnData&)>;

    // Asks the WindowManager to close a window; the second argument is true if the window must be closed immediately.
    static Engine::Signal<WindowDetail&, bool>& WindowCloseRequest();
    static void ResetStaticSignal() { WindowCloseRequest().RemoveAllListeners(); }

    bool LoadWindow(Engine::Ref<Window::WindowDefinition> definition, Engine::Transform& parent);
    Engine::Routine LoadWindowAsync(Engine::Ref<Window::WindowDefinition> definition, Engine::Ref<Engine::Transform> parent);

    WindowState State() const { return _state; }
    void SetState(WindowState state);
    bool HasFocus() const { return _hasFocus; }
    void SetHasFocus(bool hasFocus);
    BaseWindowController* WindowController() const { return _windowController.Get(); }
    Engine::SceneObject* RootSceneObject() const { return _rootSceneObject.Get(); }
    Engine::Ref<Window::WindowDefinition> WindowDefinition() const { return _windowDefinition; }
    int UniqueID() const { return _uniqueID; }

    // OnOpened, OnClosing and OnClosed callbacks are called at most once. OnStateChange callbacks are called for every change until the
    // window is closed. If the window is already open, AddOnOpened() calls the callback immediately.
    void AddOnOpened(Engine::Callback<void(WindowDetail&)> callback);
    void AddOnClosing(Engine::Callback<void(WindowDetail&, const WindowReturnData&)> callback);
    void AddOnClosed(ClosedCallback callback);
    void AddOnStateChange(Engine::Callback<void(WindowDetail&)> callback) { _onStateChange.Add(std::move(callback)); }
    void RemoveOnOpened(const Engine::Callback<void(WindowDetail&)>& callback) { _onOpened.Remove(callback); }
    void RemoveOnClosing(const Engine::Callback<void(WindowDetail&, const WindowReturnData&)>& callback) { _onClosing.Remove(callback); }
    void RemoveOnClosed(const ClosedCallback& callback) { _onClosed->Remove(callback); }
    void RemoveOnStateChange(const Engine::Callback<void(WindowDetail&)>& callback) { _onStateChange.Remove(callback); }

    void SetWindowResult(Engine::Value result);
    // The OnClosed callbacks and their argument. The callbacks are moved out of the WindowDetail, because the window may be opened again
    // before Dispatch() is called.
    struct ClosedNotification {
        WindowReturnData Data;
        std::shared_ptr<Engine::CallbackList<const WindowReturnData&>> OnClosed;
        void Dispatch() const;
    };
    ClosedNotification ExtractClosedNotification();

    void OpenBehavior();                  // shows or activates the window
    void ClosedBehavior(bool isPreload);  // hides or deactivates the window, then calls OnWindowClosed()
    void Recycle();                       // resets all members, without calling any callbacks
    void Clear();                         // resets only the scene object, the controller and the state

private:
    bool InstantiateLoadedWindow(Engine::Ref<Window::WindowDefinition> definition, Engine::Transform& parent,
                                 Engine::SceneObject& windowTemplate);
    void InitializeInstance(Engine::Ref<Window::WindowDefinition> definition, Engine::SceneObject& root, BaseWindowController& controller);
    void SetController(BaseWindowController* controller);
    void CallOrClearCallbacks(WindowState newState);
    WindowReturnData GetReturnData() const;  // has an empty result if none was set
    void OnCloseRequest(bool immediately, const Engine::Value& result, ClosedCallback onClosed);

    Engine::Ref<Engine::SceneObject> _rootSceneObject;
    Engine::Ref<BaseWindowController> _windowController;
    Engine::Ref<Window::WindowDefinition> _windowDefinition;
    std::unique_ptr<WindowReturnData> _returnData;
    int _uniqueID = 0;
    bool _hasFocus = false;
    WindowState _state = WindowState::Undefined;
    Engine::CallbackList<WindowDetail&> _onOpened, _onStateChange;
    Engine::CallbackList<WindowDetail&, const WindowReturnData&> _onClosing;
    std::shared_ptr<Engine::CallbackList<const WindowReturnData&>> _onClosed =
        std::make_shared<Engine::CallbackList<const WindowReturnData&>>();
};

}  // namespace Orvik::View::Window
