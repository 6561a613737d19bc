#pragma once
#include "framework/view/screen/ScreenController.h"

namespace Engine {
class CanvasGroup;
class PointerRaycaster;
}  // namespace Engine

// View behaviours on the other root objects of a screen's scene. They link themselves to its controller, which shows and hides them.
namespace Orvik::View::Screen::Behaviour {

bool LinkToScreenController(ABaseViewBehaviour& root);  // false: no root object of its scene has one

class ScreenRootBehaviour : public ABaseViewBehaviour, public virtual IViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ScreenRootBehaviour>& type);
    ViewBehaviourLinkType LinkType() const override { return _linkType; }
    void SetLinkType(ViewBehaviourLinkType type) override { _linkType = type; }
    ViewBehaviourParentType ParentType() const override { return _parentType; }
    void SetParentType(ViewBehaviourParentType type) override { _parentType = type; }
    bool FindAndLinkToScreenController() { return LinkToScreenController(*this); }

protected:
    void OnWake() override;

private:
    ViewBehaviourLinkType _linkType = ViewBehaviourLinkType::Dynamic;
    ViewBehaviourParentType _parentType = ViewBehaviourParentType::Immediate;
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

class ScreenRootParentBehaviour : public BaseParentViewBehaviour, public virtual IRootParentBehaviour, public virtual IViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ScreenRootParentBehaviour>& type);
    ViewBehaviourLinkType LinkType() const override { return _linkType; }
    void SetLinkType(ViewBehaviourLinkType type) override { _linkType = type; }
    ViewBehaviourParentType ParentType() const override { return _parentType; }
    void SetParentType(ViewBehaviourParentType type) override { _parentType = type; }
    bool FindAndLinkToScreenController() { return LinkToScreenController(*this); }

protected:
    void OnWake() override;

private:
    ViewBehaviourLinkType _linkType = ViewBehaviourLinkType::Dynamic;
    ViewBehaviourParentType _parentType = ViewBehaviourParentType::Immediate;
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
