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
class IOnScreenPrepareListener {  // for components on root objects of a screen's scene; called after PrepareScreen()
public:
    virtual ~IOnScreenPrepareListener() = default;
    virtual void OnScreenPrepare(BaseScreenController& screenController) = 0;
};
class IWindowManagerUpdateCallback {  // for screen controllers that need all window events while their screen is active
public:
    virtual ~IWindowManagerUpdateCallback() = default;
    virtual void OnWindowManagerUpdate(Window::WindowEventType eventType, Window::WindowDetail* windowDetail) = 0;
};

// Base class of all screen controllers. The controller belongs on a root object of the screen's scene. Subclasses override the hooks, which
// are called in this order:
//
//     OnScreenActiveChange(false)  if the screen is hidden after loading
//     InitializeScreen()           after loading
//     OnScreenActiveChange(true)   the screen is shown
//     PrepareScreen(parameters)
//     OnScreenOpened()             the screen change has finished
//     OnScreenReady()              the screen has the focus for the first time since it was opened
//     OnScreenClosing()            a screen change begins
//     OnScreenWillDestroy()        unless the screen stays loaded when it is closed
//     OnScreenActiveChange(false)  the screen has been hidden; not called if the active screen is reloaded
class BaseScreenController : public BaseParentViewBehaviour, public virtual IRootParentBehaviour, public virtual IBackKeyHandler {
public:
    static void Describe(Engine::TypeBuilder<BaseScreenController>& type);

    virtual Engine::Routine InitializeScreen() { return {}; }
    virtual void PrepareScreen(const ScreenParams& /*parameters*/) {}
    virtual void OnScreenOpened() {}
    virtual void OnScreenReady() {}
    virtual void OnScreenClosing() { _firstFocus = false; }  // overrides must call this base function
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
    // True from the first focus after opening until OnScreenClosing(), so that OnScreenReady() is called only once in this time.
    bool _firstFocus = false;
};

}  // namespace Orvik::View::Screen
