#include "framework/view/screen/ScreenRoots.h"

#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "framework/core/SceneExtensions.h"

using namespace Engine;
using Orvik::Core::ExtensionMethods::SceneObjectExtensions;

namespace Orvik::View::Screen::Behaviour {

bool LinkToScreenController(ABaseViewBehaviour& root) {
    const Ref<Scene> scene = root.GetSceneObject().GetScene();
    if (!scene) return false;
    for (SceneObject* object : scene->Roots())
        if (auto* controller = object->Get<BaseScreenController>()) {
            controller->LinkViewBehavior(root);
            return true;
        }
    return false;
}

void ScreenRootBehaviour::Describe(TypeBuilder<ScreenRootBehaviour>& type) {
    type.Base<ABaseViewBehaviour>()
        .Field<&ScreenRootBehaviour::_linkType>("_linkType")
        .Field<&ScreenRootBehaviour::_parentType>("_parentType");
}
void ScreenRootBehaviour::OnWake() {
    if (_linkType == ViewBehaviourLinkType::Dynamic) FindAndLinkToScreenController();
}

void ScreenRootDisableBehaviour::Describe(TypeBuilder<ScreenRootDisableBehaviour>& type) {
    type.Base<ScreenRootBehaviour>().Field<&ScreenRootDisableBehaviour::ComponentsToDisable>("ComponentsToDisable");
}
void ScreenRootDisableBehaviour::SetComponentsEnabled(bool enabled) {
    for (const Ref<Component>& component : ComponentsToDisable)
        if (component) component->SetEnabled(enabled);
}
void ScreenRootDisableBehaviour::OnShowView(BaseParentViewBehaviour* parentView) {
    ScreenRootBehaviour::OnShowView(parentView);
    SetComponentsEnabled(true);
}
void ScreenRootDisableBehaviour::OnHideView(BaseParentViewBehaviour* parentView) {
    ScreenRootBehaviour::OnHideView(parentView);
    SetComponentsEnabled(false);
}

void ScreenRootParentBehaviour::Describe(TypeBuilder<ScreenRootParentBehaviour>& type) {
    type.Base<BaseParentViewBehaviour>()
        .Field<&ScreenRootParentBehaviour::_linkType>("_linkType")
        .Field<&ScreenRootParentBehaviour::_parentType>("_parentType");
}
void ScreenRootParentBehaviour::OnWake() {
    Init();
    if (_linkType == ViewBehaviourLinkType::Dynamic) FindAndLinkToScreenController();
}

void ScreenRootCanvasBehaviour::Describe(TypeBuilder<ScreenRootCanvasBehaviour>& type) { type.Base<ScreenRootParentBehaviour>(); }
void ScreenRootCanvasBehaviour::OnWake() {
    _canvasGroup = &SceneObjectExtensions::GetOrAddComponent<CanvasGroup>(GetSceneObject());
    _canvasGroup->SetAlpha(1);
    _graphicRaycaster = &SceneObjectExtensions::GetOrAddComponent<PointerRaycaster>(GetSceneObject());
    ScreenRootParentBehaviour::OnWake();
}
void ScreenRootCanvasBehaviour::SetCanvasShown(bool shown) {
    if (_canvasGroup) {
        _canvasGroup->SetAlpha(shown ? 1 : 0);
        _canvasGroup->SetInteractable(shown);
        _canvasGroup->SetBlocksRaycasts(shown);
    }
    if (_graphicRaycaster) _graphicRaycaster->SetEnabled(shown);
}
void ScreenRootCanvasBehaviour::OnShowView(BaseParentViewBehaviour* parentView) {
    ScreenRootParentBehaviour::OnShowView(parentView);
    SetCanvasShown(true);
}
void ScreenRootCanvasBehaviour::OnHideView(BaseParentViewBehaviour* parentView) {
    ScreenRootParentBehaviour::OnHideView(parentView);
    SetCanvasShown(false);
}

void ScreenRootDeactivateBehaviour::Describe(TypeBuilder<ScreenRootDeactivateBehaviour>& type) { type.Base<ScreenRootParentBehaviour>(); }
void ScreenRootDeactivateBehaviour::OnShowView(BaseParentViewBehaviour* parentView) {
    ScreenRootParentBehaviour::OnShowView(parentView);
    GetSceneObject().SetActive(true);
}
void ScreenRootDeactivateBehaviour::OnHideView(BaseParentViewBehaviour* parentView) {
    ScreenRootParentBehaviour::OnHideView(parentView);
    GetSceneObject().SetActive(false);
}

}  // namespace Orvik::View::Screen::Behaviour
