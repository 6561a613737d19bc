#pragma once
#include "framework/view/screen/ScreenController.h"

namespace Engine {
class CanvasGroup;
class PointerRaycaster;
}  // namespace Engine

// View behaviours on the other root objects of a screen's scene. They link themselves to its controller, which shows and hides them.
namespace Orvik::View::Screen::Behaviour {

bool LinkToScreenController(ABaseViewBehaviour& root);  // false: no root object of its scene has one

class ScreenRootBehaviour : public ABaseViewBehaviour, public IViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ScreenRootBehaviour>& type);
    bool FindAndLinkToScreenController() { return LinkToScreenController(*this); }

protected:
    void OnWake() override;
};

class ScreenRootDisableBehaviour : public ScreenRootBehaviour {  // switches components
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

class ScreenRootCanvasBehaviour : public ScreenRootParentBehaviour {  // a canvas: alpha, interactivity and hits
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

class ScreenRootDeactivateBehaviour : public ScreenRootParentBehaviour {  // its whole object
public:
    static void Describe(Engine::TypeBuilder<ScreenRootDeactivateBehaviour>& type);
    void OnShowView(BaseParentViewBehaviour* parentView) override;
    void OnHideView(BaseParentViewBehaviour* parentView) override;
};

}  // namespace Orvik::View::Screen::Behaviour
