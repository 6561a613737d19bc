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

class WindowPositionTranslator : public Utils::ACanvasPositionTranslator {  // for the canvas of the windows
public:
    static void Describe(Engine::TypeBuilder<WindowPositionTranslator>& type);

protected:
    void RegisterService() override;
    void UnregisterService() override;
};

enum class WindowEventType : int { Opening = 0, Open = 1, Closing = 2, Closed = 3, AllClosed = 4 };  // AllClosed comes without a window
inline std::array<Engine::EnumName, 5> EnumNames(WindowEventType) {
    return {{{"Opening", 0}, {"Open", 1}, {"Closing", 2}, {"Closed", 3}, {"AllClosed", 4}}};
}

// Opens and closes all windows, pools closed windows for reuse, and decides which window has the focus and which are occluded.
//
//     AGame::Service<WindowManager>()->OpenWindowOnRoot(_Settings, {}, {this, &Shop::OnSettingsClosed});
//
// OpenWindow returns the window before its opening animation has finished, or null if the window could not be opened. Errors thrown by a
// window go to WindowErrorSignal and the log; they do not affect other windows.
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
    Engine::Routine PreloadWindowsAsync(Engine::Callback<void()> onFinished, Engine::Callback<void(float)> onProgress);
    Engine::Routine LoadWindowAsync(Engine::Ref<WindowDefinition> definition, bool isPreload);  // isPreload: pools it until it is opened
    WindowPtr PreloadWindow(Engine::Ref<WindowDefinition> definition);
    WindowPtr PreloadWindowOnce(Engine::Ref<WindowDefinition> definition);
    void DestroyWindow(const WindowPtr& window);
    void DestroyPooledWindows();  // the next opening loads them again

    static void DispatchException(const std::exception& error);   // to the log and WindowErrorSignal; call it in a catch block
    template <class Hook> static void TryOrLogError(Hook hook) {  // errors of the hook go to DispatchException
        try {
            hook();
        } catch (const std::exception& error) {
            DispatchException(error);
        }
    }
    void AddViewToTopUI(Engine::Ref<Engine::Transform> root, Engine::Ref<EventBehaviour> rootBehaviour, bool asFirstChild);
    void RemoveViewFromTopUI(Engine::Ref<EventBehaviour> rootBehaviour);

    // Return a world position on the canvas of the windows or on TopUI; zero without a WindowPositionTranslator. With clampToZPlane, the
    // depth is that of TopUI instead of screenPosition.z.
    Engine::Vec3 TransformScreenPositionToWindowSpace(Engine::Vec3 screenPosition) const;
    Engine::Vec3 TransformScreenPositionToTopUI(Engine::Vec3 screenPosition, bool clampToZPlane = true) const;
    Engine::Vec3 TransformWorldPositionToWindowSpace(Engine::Vec3 worldPosition, const Engine::Camera& worldCamera) const;

    static bool PreloadUserTurnedOn();  // saved on this device
    static void SetPreloadUserTurnedOn(bool on);

    const std::vector<WindowPtr>& OpenedWindows() const { return _openedWindows; }  // in order of opening
    WindowPtr WindowDetailInFocus() const { return _windowDetailInFocus; }
    const std::vector<Engine::Ref<WindowDefinition>>& WindowDefinitions() const { return _WindowDefinitions; }
    bool WindowsPreloadDone() const { return _windowsPreloadDone; }
    bool ViewOccluded() const { return _viewOccluded; }
    bool DisableBlurredBackgrounds() const { return _DisableBlurredBackgrounds; }
    Engine::LayerMask BlurredBackgroundIgnoreLayers() const { return _BlurredBackgroundIgnoreLayers; }
    Engine::Ref<Engine::Camera> MainCamera() const { return _MainCamera; }
    Engine::Ref<Engine::Transform> TopUI() const { return _TopUI; }
    Engine::Ref<Engine::Transform> MainUI() const { return _MainUI; }
    Engine::Ref<Engine::Transform> BottomUI() const { return _BottomUI; }
    Engine::Ref<Window::WindowPositionTranslator> WindowPositionTranslator() const { return _WindowPositionTranslator; }
    EventBehaviour* RootViewEventBehaviour() const { return _rootLayerViewEvents.Get(); }  // forwards the windows' events to the screen

    Engine::Signal<WindowEventType, WindowDetail*>& WindowEventSignal() { return _windowEventSignal; }
    Engine::Signal<>& WindowsPreloadedSignal() { return _windowsPreloadedSignal; }
    Engine::Signal<bool>& ViewOcclusionChangeSignal() { return _viewOcclusionChangeSignal; }
    Engine::Signal<const std::exception&>& WindowErrorSignal() { return _windowErrorSignal; }

protected:
    Engine::Routine ServiceLoadingRoutine() override;

private:
    bool IsPoolingAllowed() const { return _PreloadEnabled && PreloadUserTurnedOn(); }
    WindowPtr LoadWindow(Engine::Ref<WindowDefinition> definition);
    WindowPtr RegisterWindow(WindowPtr window);
    void MoveToPool(WindowDetail& window);
    WindowPtr OpenWindowInternal(Engine::Ref<WindowDefinition> definition, const WindowPtr& parent, const Engine::Value& context,
                                 WindowDetail::ClosedCallback onClosed, OpenedCallback onOpened);
    void AddWindowToParentView(WindowDetail& window, const WindowPtr& parent);
    void OnWindowOpened(WindowDetail& window);
    void ClearWindow(const WindowPtr& window);
    bool CloseWithResult(const WindowPtr& window, const Engine::Value& result);
    bool CloseWindowInternal(const WindowPtr& window);
    void DispatchEvent(WindowEventType event, WindowDetail* window);
    void BeginClosing(WindowDetail& window, BaseWindowController& controller);
    void CleanupClosedWindow(const WindowPtr& window);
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
    WindowPtr _windowDetailInFocus;
    Engine::Ref<BaseParentViewBehaviour> _topLayerParentView;
    Engine::Ref<EventBehaviour> _mainLayerViewEvents, _rootLayerViewEvents;
    bool _windowsPreloadDone = false, _viewOccluded = false;
    int _occlusionUpdateCount = 0;
    Engine::Signal<WindowEventType, WindowDetail*> _windowEventSignal;
    Engine::Signal<> _windowsPreloadedSignal;
    Engine::Signal<bool> _viewOcclusionChangeSignal;
    Engine::Signal<const std::exception&> _windowErrorSignal;
};

}  // namespace Orvik::View::Window
