#pragma once
#include "framework/view/screen/ScreenController.h"

namespace Engine {
class CanvasGroup;
class PointerRaycaster;
}  // namespace Engine

// Views for the root objects of a screen's scene. These views are linked to the screen controller, which shows and hides them.
namespace Orvik::View::Screen::Behaviour {

bool LinkToScreenController(ABaseViewBehaviour& root);  // returns false if no root object of the scene has a screen controller

class ScreenRootBehaviour : public ABaseViewBehaviour, public IViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ScreenRootBehaviour>& type);
    bool FindAndLinkToScreenController() { return LinkToScreenController(*this); }

protected:
    void OnWake() override;
};

class ScreenRootDisableBehaviour : public ScreenRootBehaviour {  // disables components while the screen is hidden
public:
    static void Describe(Engine::TypeBuilder<ScreenRootDisableBehaviour>& type);
    void OnShowView(BaseParentViewBehaviour* parentView) override;
    void OnHideView(BaseParentViewBehaviour* parentView) override;

private:
    void SetComponentsEnabled(bool enabled);
    std::vector<Engine::Ref<Engine::Component>> ComponentsToDisable;
};

class ScreenRootParentBehaviour : public BaseParentViewBehaviour, public virtual IRootParentBehaviour, public IViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ScreenRootParentBehaviour>& type);
    bool FindAndLinkToScreenController() { return LinkToScreenController(*this); }

protected:
    void OnWake() override;
};

class ScreenRootCanvasBehaviour : public ScreenRootParentBehaviour {  // makes its canvas invisible while the screen is hidden
public:
    static void Describe(Engine::TypeBuilder<ScreenRootCanvasBehaviour>& type);
    void OnShowView(BaseParentViewBehaviour* parentView) override;
    void OnHideView(BaseParentViewBehaviour* parentView) override;

protected:
    void OnWake() override;

private:
    void SetCanvasShown(bool shown);
    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    Engine::Ref<Engine::PointerRaycaster> _graphicRaycaster;
};

class ScreenRootDeactivateBehaviour : public ScreenRootParentBehaviour {  // deactivates its scene object while the screen is hidden
public:
    static void Describe(Engine::TypeBuilder<ScreenRootDeactivateBehaviour>& type);
    void OnShowView(BaseParentViewBehaviour* parentView) override;
    void OnHideView(BaseParentViewBehaviour* parentView) override;
};

}  // namespace Orvik::View::Screen::Behaviour
