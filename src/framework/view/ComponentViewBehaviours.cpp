#include "framework/view/ComponentViewBehaviours.h"

#include "engine/motion/Animator.h"
#include "engine/motion/ClipAnimation.h"
#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/Ribbon.h"
#include "engine/text/Label.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RectMask.h"

using namespace Engine;

namespace Orvik::View {

template class AComponentViewBehaviour<Animator>;
template class AComponentViewBehaviour<CanvasGroup>;
template class AComponentViewBehaviour<ClipAnimation>;
template class AComponentViewBehaviour<Light>;
template class AComponentViewBehaviour<ParticleSystem>;
template class AComponentViewBehaviour<RectMask>;
template class AComponentViewBehaviour<RichTextLabel>;
template class AComponentViewBehaviour<TrailRenderer>;

void ViewAnimationBehaviour::Describe(TypeBuilder<ViewAnimationBehaviour>& type) { type.Base<AViewBehaviour>(); }
void ViewRectMaskBehaviour::Describe(TypeBuilder<ViewRectMaskBehaviour>& type) { type.Base<AViewBehaviour>(); }
void ViewRichTextBehaviour::Describe(TypeBuilder<ViewRichTextBehaviour>& type) { type.Base<AViewBehaviour>(); }
void ViewTrailRendererBehaviour::Describe(TypeBuilder<ViewTrailRendererBehaviour>& type) { type.Base<AViewBehaviour>(); }
void ViewParticleSystemBehaviour::Describe(TypeBuilder<ViewParticleSystemBehaviour>& type) { type.Base<AViewBehaviour>(); }

void ViewAnimatorBehaviour::Describe(TypeBuilder<ViewAnimatorBehaviour>& type) {
    type.Base<AViewBehaviour>().Field<&ViewAnimatorBehaviour::IgnoreViewVisibility>("IgnoreViewVisibility");
}
void ViewAnimatorBehaviour::SetTargetShown(bool shown) {
    if (!IgnoreViewVisibility) AComponentViewBehaviour::SetTargetShown(shown);
}
void ViewParticlesBehaviour::Describe(TypeBuilder<ViewParticlesBehaviour>& type) {
    type.Base<AViewBehaviour>().Field<&ViewParticlesBehaviour::IgnoreViewVisibility>("IgnoreViewVisibility");
}
void ViewParticlesBehaviour::SetTargetShown(bool shown) {
    if (!IgnoreViewVisibility) AComponentViewBehaviour::SetTargetShown(shown);
}

void ViewCanvasGroupBehaviour::Describe(TypeBuilder<ViewCanvasGroupBehaviour>& type) {
    type.Base<AViewBehaviour>()
        .Field<&ViewCanvasGroupBehaviour::_interactable>("_interactable")
        .Field<&ViewCanvasGroupBehaviour::_blocksRaycasts>("_blocksRaycasts");
}
void ViewCanvasGroupBehaviour::SetTargetShown(bool shown) {
    auto* group = Get<CanvasGroup>();
    if (!group) return;
    group->SetAlpha(shown ? 1 : 0);
    group->SetInteractable(shown && _interactable);
    group->SetBlocksRaycasts(shown && _blocksRaycasts);
}

void ViewCameraBehaviour::Describe(TypeBuilder<ViewCameraBehaviour>& type) { type.Base<ScreenRootBehaviour>(); }
void ViewCameraBehaviour::OnShowView(BaseParentViewBehaviour* parentView) {
    ScreenRootBehaviour::OnShowView(parentView);
    if (auto* camera = Get<Camera>()) camera->SetEnabled(true);
}
void ViewCameraBehaviour::OnHideView(BaseParentViewBehaviour* parentView) {
    ScreenRootBehaviour::OnHideView(parentView);
    if (auto* camera = Get<Camera>()) camera->SetEnabled(false);
}

void ViewUniversalBehaviour::Describe(TypeBuilder<ViewUniversalBehaviour>& type) {
    type.Base<AViewBehaviour>().Field<&ViewUniversalBehaviour::ComponentsToDisable>("ComponentsToDisable");
}
void ViewUniversalBehaviour::SetComponentsEnabled(bool enabled) {
    for (const Ref<Component>& component : ComponentsToDisable)
        if (component) component->SetEnabled(enabled);
}
void ViewUniversalBehaviour::OnShowView(BaseParentViewBehaviour* parentView) {
    AViewBehaviour::OnShowView(parentView);
    SetComponentsEnabled(true);
}
void ViewUniversalBehaviour::OnHideView(BaseParentViewBehaviour* parentView) {
    AViewBehaviour::OnHideView(parentView);
    SetComponentsEnabled(false);
}

}  // namespace Orvik::View
