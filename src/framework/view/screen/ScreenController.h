#pragma once
#include <vector>

#include "framework/view/ParentViewBehaviour.h"
#include "framework/view/window/WindowController.h"
#include "framework/view/window/WindowManager.h"

namespace Orvik::View::Screen {

using ScreenParams = std::vector<Engine::Value>;

enum class ScreenOcclusionMode : int { NoAction = 0, Hide = 1 };  // what an active screen does while windows occlude it
inline std::array<Engine::EnumName, 2> EnumNames(ScreenOcclusionMode) { return {{{"NoAction", 0}, {"Hide", 1}}}; }

class BaseScreenController;
class IOnScreenPrepareListener {  // implemented by components on root objects of a screen's scene
public:
    virtual ~IOnScreenPrepareListener() = default;
    virtual void OnScreenPrepare(BaseScreenController& screenController) = 0;
};
class IWindowManagerUpdateCallback {  // implemented by screen controllers that need all window events while their screen is active
public:
    virtual ~IWindowManagerUpdateCallback() = default;
    virtual void OnWindowManagerUpdate(Window::WindowEventType eventType, Window::WindowDetail* windowDetail) = 0;
};

// Base class of all screen controllers; goes on a root object of the screen's scene. Subclasses override the hooks, which are called in
// this order: OnScreenActiveChange(false) (only if the screen is hidden on load), InitializeScreen (only after the scene has been loaded),
// OnScreenActiveChange(true), PrepareScreen(parameters), OnScreenOpened, OnScreenReady (first focus), OnScreenClosing, OnScreenWillDestroy
// (only if the scene will be unloaded), OnScreenActiveChange(false).
class BaseScreenController : public BaseParentViewBehaviour, public virtual IRootParentBehaviour, public virtual IBackKeyHandler {
public:
    static void Describe(Engine::TypeBuilder<BaseScreenController>& type);

    virtual Engine::Routine InitializeScreen() { return {}; }
    virtual void PrepareScreen(const ScreenParams& /*parameters*/) {}
    virtual void OnScreenOpened() {}
    virtual void OnScreenReady() {}
    virtual void OnScreenClosing() { _firstFocus = false; }  // overrides must call this function
    virtual void OnScreenWillDestroy() {}
    virtual void OnScreenOccludedChange(bool /*occluded*/) {}
    virtual void OnScreenActiveChange(bool /*active*/) {}
    virtual void OnScreenFocusChange(bool /*hasFocus*/) {}
    void HandleBackKeyPress() override {}

    bool IsOccluded() const { return _isOccluded; }
    bool IsActive() const { return _isActive; }
    bool HasFocus() const { return _hasFocus; }
    bool HidesOnLoad() const { return HideScreenOnLoad; }

    void SetActive(bool active);
    void SetFocus(bool focus);
    void SetOccluded(bool occluded);
    void HideScreenAfterLoad();

    template <class T> static T GetParam(const ScreenParams& parameters) {  // returns the first parameter of type T, or T{}
        for (const Engine::Value& parameter : parameters)
            if (const T* found = parameter.As<T>()) return *found;
        return {};
    }

protected:
    virtual void ShowScreen() {}
    virtual void HideScreen() {}
    void ShowScreenInternal();
    void HideScreenInternal();

private:
    bool HideScreenOnLoad = true;
    ScreenOcclusionMode OcclusionMode = ScreenOcclusionMode::NoAction;
    bool _isOccluded = false, _hasFocus = false, _isActive = false;
    bool _firstFocus = false;  // true once OnScreenReady has been called, until the screen closes
};

}  // namespace Orvik::View::Screen
