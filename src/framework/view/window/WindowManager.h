#pragma once
#include <array>
#include <memory>
#include <optional>
#include <vector>

#include "engine/physics/Layers.h"
#include "framework/core/ServiceBases.h"
#include "framework/data/ScreenSpace.h"
#include "framework/view/window/WindowController.h"

namespace Engine {
class Camera;
class Canvas;
}  // namespace Engine

namespace Orvik::View::Window {

class WindowPositionTranslator : public Utils::ACanvasPositionTranslator {  // converts positions for the canvas of the windows
public:
    static void Describe(Engine::TypeBuilder<WindowPositionTranslator>& type);

protected:
    void RegisterService() override;
    void UnregisterService() override;
};

// AllClosed concerns no single window, so the WindowDetail of this event is null.
enum class WindowEventType : int { Opening = 0, Open = 1, Closing = 2, Closed = 3, AllClosed = 4 };
inline std::array<Engine::EnumName, 5> EnumNames(WindowEventType) {
    return {{{"Opening", 0}, {"Open", 1}, {"Closing", 2}, {"Closed", 3}, {"AllClosed", 4}}};
}

// Opens and closes all windows, pools closed windows for reuse, and decides which window has the focus and which windows are occluded.
//
//     AGame::Service<WindowManager>()->OpenWindowOnRoot(_Settings, {}, {this, &Shop::OnSettingsClosed});
//
// OpenWindow() does not wait for the opening animation. It returns null if the window could not be opened. Errors thrown by the hooks of a
// window are logged and sent to WindowErrorSignal(). If _RethrowErrorInWindows is true, they are also rethrown. Errors thrown by
// OnWindowClosed() are passed on to the caller instead.
class WindowManager : public Core::ALoadableServiceManager<WindowManager> {
public:
    using WindowPtr = std::shared_ptr<WindowDetail>;
    using OpenedCallback = Engine::Callback<void(WindowDetail&)>;
    static void Describe(Engine::TypeBuilder<WindowManager>& type);

    WindowPtr OpenWindowOnRoot(Engine::Ref<WindowDefinition> definition, const Engine::Value& context = {},
                               WindowDetail::ClosedCallback onClosed = {}, OpenedCallback onOpened = {});
    WindowPtr OpenWindow(Engine::Ref<WindowDefinition> definition, WindowPtr parent, const Engine::Value& context = {},
                         WindowDetail::ClosedCallback onClosed = {}, OpenedCallback onOpened = {});
    WindowPtr OpenWindow(Engine::Ref<WindowDefinition> definition, const BaseWindowController& parent, const Engine::Value& context = {},
                         WindowDetail::ClosedCallback onClosed = {}, OpenedCallback onOpened = {});

    bool CloseWindow(std::string_view windowID, const Engine::Value& result = {}) {
        return CloseWithResult(GetOpenedWindow(windowID), result);
    }
    bool CloseWindow(Engine::Ref<WindowDefinition> definition, const Engine::Value& result = {}) {
        return CloseWithResult(GetOpenedWindow(definition), result);
    }
    bool CloseWindow(const WindowPtr& window, const Engine::Value& result = {}) {
        return IsWindowOpened(window) && CloseWithResult(window, result);
    }
    bool CloseWindowImmediately(std::string_view windowID) { return CloseWindowImmediately(GetOpenedWindow(windowID)); }
    bool CloseWindowImmediately(Engine::Ref<WindowDefinition> definition) { return CloseWindowImmediately(GetOpenedWindow(definition)); }
    bool CloseWindowImmediately(const WindowPtr& window);
    void CloseAllWindows();
    void CloseAllWindowsImmediately();

    WindowPtr GetOpenedWindow(int uniqueID) const;
    WindowPtr GetOpenedWindow(std::string_view windowID) const;
    WindowPtr GetOpenedWindow(Engine::Ref<WindowDefinition> definition) const;
    bool IsWindowOpened(const WindowPtr& window) const;
    bool IsWindowOpened(Engine::Ref<WindowDefinition> definition) const { return GetOpenedWindow(definition) != nullptr; }
    WindowPtr GetPreloadedWindow(Engine::Ref<WindowDefinition> definition) const;
    bool IsWindowPreloaded(Engine::Ref<WindowDefinition> definition) const { return GetPreloadedWindow(definition) != nullptr; }
    WindowDefinition* GetWindowDefinitionFromID(std::string_view id) const;
    static WindowPtr GetParentWindowDetail(const Engine::SceneObject& object);
    WindowPtr GetTopWindow(const std::vector<std::string>& windowsToIgnore = {}) const;

    void PreloadWindows();
    // Calls onFinished at the end, or immediately if preloading is turned off. Does nothing if the windows have already been preloaded.
    Engine::Routine PreloadWindowsAsync(Engine::Callback<void()> onFinished, Engine::Callback<void(float)> onProgress);
    // Puts the loaded window into the pool if isPreload is true.
    Engine::Routine LoadWindowAsync(Engine::Ref<WindowDefinition> definition, bool isPreload);
    WindowPtr PreloadWindow(Engine::Ref<WindowDefinition> definition);
    WindowPtr PreloadWindowOnce(Engine::Ref<WindowDefinition> definition);
    void DestroyWindow(const WindowPtr& window);
    void DestroyPooledWindows();  // pooled windows are loaded again when they are opened the next time

    // Logs the error and sends it to WindowErrorSignal(). Must be called in a catch block, since the function may rethrow the exception.
    static void DispatchException(const std::exception& error);
    template <class Hook> static void TryOrLogError(Hook hook) {
        try {
            hook();
        } catch (const std::exception& error) {
            DispatchException(error);
        }
    }
    void AddViewToTopUI(Engine::Ref<Engine::Transform> root, Engine::Ref<EventBehaviour> rootBehaviour, bool asFirstChild);
    void RemoveViewFromTopUI(Engine::Ref<EventBehaviour> rootBehaviour);

    // These functions return world positions. Without a WindowPositionTranslator, the result is zero. If clampToZPlane is true, the local z
    // coordinate of TopUI replaces screenPosition.z.
    Engine::Vec3 TransformScreenPositionToWindowSpace(Engine::Vec3 screenPosition) const;
    Engine::Vec3 TransformScreenPositionToTopUI(Engine::Vec3 screenPosition, bool clampToZPlane = true) const;
    Engine::Vec3 TransformWorldPositionToWindowSpace(Engine::Vec3 worldPosition, const Engine::Camera& worldCamera) const;

    static bool PreloadUserTurnedOn();  // false if preloading has been turned off on this device
    static void SetPreloadUserTurnedOn(bool on);

    const std::vector<WindowPtr>& OpenedWindows() const { return _openedWindows; }  // in the order in which they were opened
    WindowPtr WindowDetailInFocus() const { return _focusedWindow; }
    const std::vector<Engine::Ref<WindowDefinition>>& WindowDefinitions() const { return _WindowDefinitions; }
    bool WindowsPreloadDone() const { return _hasPreloadedWindows; }
    bool ViewOccluded() const { return _viewOccluded; }
    bool DisableBlurredBackgrounds() const { return _DisableBlurredBackgrounds; }
    Engine::LayerMask BlurredBackgroundIgnoreLayers() const { return _BlurredBackgroundIgnoreLayers; }
    Engine::Ref<Engine::Camera> MainCamera() const { return _MainCamera; }
    Engine::Ref<Engine::Transform> TopUI() const { return _TopUI; }
    Engine::Ref<Engine::Transform> MainUI() const { return _MainUI; }
    Engine::Ref<Engine::Transform> BottomUI() const { return _BottomUI; }
    Engine::Ref<Window::WindowPositionTranslator> WindowPositionTranslator() const { return _WindowPositionTranslator; }
    // The active screen receives the game events of windows from this object.
    EventBehaviour* RootViewEventBehaviour() const { return _rootLayerViewEvents.Get(); }

    Engine::Signal<WindowEventType, WindowDetail*>& WindowEventSignal() { return _windowEventSignal; }
    Engine::Signal<>& WindowsPreloadedSignal() { return _windowsPreloadedSignal; }
    Engine::Signal<bool>& ViewOcclusionChangeSignal() { return _viewOcclusionChangeSignal; }
    Engine::Signal<const std::exception&>& WindowErrorSignal() { return _windowErrorSignal; }

protected:
    Engine::Routine ServiceLoadingRoutine() override;

private:
    void ConnectGameEvents();
    void PrepareCanvases();
    Engine::Routine PreloadWindowsAtStartup();
    bool IsPoolingAllowed() const { return _PreloadEnabled && PreloadUserTurnedOn(); }
    WindowPtr LoadWindow(Engine::Ref<WindowDefinition> definition);
    void MoveToPool(WindowDetail& window);
    WindowPtr OpenWindowInternal(Engine::Ref<WindowDefinition> definition, const WindowPtr& parent, const Engine::Value& context,
                                 WindowDetail::ClosedCallback onClosed, OpenedCallback onOpened);
    void OpenLoadedWindow(const WindowPtr& window, const WindowPtr& parent, const Engine::Value& context);
    void StartOpening(const WindowPtr& window, BaseWindowController& controller);
    void AddWindowToParentView(WindowDetail& window, const WindowPtr& parent);
    void OnWindowOpened(WindowDetail& window);
    void ClearWindow(const WindowPtr& window);
    bool CloseWithResult(const WindowPtr& window, const Engine::Value& result);
    bool CloseWindowInternal(const WindowPtr& window);
    void DispatchEvent(WindowEventType event, WindowDetail* window);
    void BeginClosing(WindowDetail& window, BaseWindowController& controller);
    void FinishClosingImmediately(const WindowPtr& window, BaseWindowController& controller);
    void CleanupClosedWindow(const WindowPtr& window);
    void RemoveFromOpenedWindows(const WindowPtr& window, BaseWindowController& controller);
    void PoolOrDestroyClosedWindow(const WindowPtr& window, BaseWindowController& controller);
    void MoveChildWindowsToMainLayer(BaseWindowController& parent);
    void DestroyClosedWindow(const WindowPtr& window, BaseWindowController& controller);
    void OnWindowCloseRequest(WindowDetail& window, bool immediately);
    void UpdateFocus();
    void UpdateOcclusionStates();
    void SetViewOccluded(bool occluded);

    Engine::Ref<Engine::Camera> _MainCamera;
    bool _PreloadEnabled = true, _PreloadWindowsOnStart = true, _PreloadInRoutine = false, _MoveCanvasesToRoot = true;
    Engine::Ref<Engine::Transform> _TopUI, _MainUI, _BottomUI;
    Engine::Ref<Window::WindowPositionTranslator> _WindowPositionTranslator;
    std::vector<Engine::Ref<WindowDefinition>> _WindowDefinitions;
    bool _RethrowErrorInWindows = false, _HideBottomUIWhenOccluded = true, _DisableBlurredBackgrounds = false;
    Engine::LayerMask _BlurredBackgroundIgnoreLayers;

    std::vector<WindowPtr> _allWindows, _openedWindows;
    WindowPtr _focusedWindow;
    Engine::Ref<BaseParentViewBehaviour> _topLayerParentView;
    Engine::Ref<EventBehaviour> _mainLayerViewEvents, _rootLayerViewEvents;
    bool _hasPreloadedWindows = false, _viewOccluded = false;
    int _occlusionUpdateCount = 0;  // number of calls of UpdateOcclusionStates()
    Engine::Signal<WindowEventType, WindowDetail*> _windowEventSignal;
    Engine::Signal<> _windowsPreloadedSignal;
    Engine::Signal<bool> _viewOcclusionChangeSignal;
    Engine::Signal<const std::exception&> _windowErrorSignal;
};

}  // namespace Orvik::View::Window
