#pragma once
#include "framework/view/screen/ScreenRoots.h"

namespace Engine {
class Animator;
class CanvasGroup;
class ClipAnimation;
class Light;
class ParticleSystem;
class RectMask;
class RichTextLabel;
class TrailRenderer;
}  // namespace Engine

namespace Orvik::View {

// Enables one component of the same scene object when the parent view shows this view, and disables the component when the parent hides
// this view. Force-hiding this view does not change the component.
template <class Target> class AComponentViewBehaviour : public AViewBehaviour {
public:
    void OnShowView(BaseParentViewBehaviour* parentView) override {
        SetTargetShown(true);
        AViewBehaviour::OnShowView(parentView);
    }
    void OnHideView(BaseParentViewBehaviour* parentView) override {
        SetTargetShown(false);
        AViewBehaviour::OnHideView(parentView);
    }

protected:
    virtual void SetTargetShown(bool shown);
};
template <class Target> void AComponentViewBehaviour<Target>::SetTargetShown(bool shown) {
    if (auto* target = this->template Get<Target>()) target->SetEnabled(shown);
}
// Instantiated in ComponentViewBehaviours.cpp, so that this header does not have to include the headers of the components.
extern template class AComponentViewBehaviour<Engine::Animator>;
extern template class AComponentViewBehaviour<Engine::CanvasGroup>;
extern template class AComponentViewBehaviour<Engine::ClipAnimation>;
extern template class AComponentViewBehaviour<Engine::Light>;
extern template class AComponentViewBehaviour<Engine::ParticleSystem>;
extern template class AComponentViewBehaviour<Engine::RectMask>;
extern template class AComponentViewBehaviour<Engine::RichTextLabel>;
extern template class AComponentViewBehaviour<Engine::TrailRenderer>;

class ViewAnimationBehaviour : public AComponentViewBehaviour<Engine::ClipAnimation> {
public:
    static void Describe(Engine::TypeBuilder<ViewAnimationBehaviour>& type);
};
class ViewRectMaskBehaviour : public AComponentViewBehaviour<Engine::RectMask> {
public:
    static void Describe(Engine::TypeBuilder<ViewRectMaskBehaviour>& type);
};
class ViewRichTextBehaviour : public AComponentViewBehaviour<Engine::RichTextLabel> {
public:
    static void Describe(Engine::TypeBuilder<ViewRichTextBehaviour>& type);
};
class ViewTrailRendererBehaviour : public AComponentViewBehaviour<Engine::TrailRenderer> {
public:
    static void Describe(Engine::TypeBuilder<ViewTrailRendererBehaviour>& type);
};

class ViewAnimatorBehaviour : public AComponentViewBehaviour<Engine::Animator> {
public:
    static void Describe(Engine::TypeBuilder<ViewAnimatorBehaviour>& type);

protected:
    void SetTargetShown(bool shown) override;

private:
    bool IgnoreViewVisibility = false;
};
class ViewParticlesBehaviour : public AComponentViewBehaviour<Engine::ParticleSystem> {
public:
    static void Describe(Engine::TypeBuilder<ViewParticlesBehaviour>& type);

protected:
    void SetTargetShown(bool shown) override;

private:
    bool IgnoreViewVisibility = false;
};
class ViewParticleSystemBehaviour : public AViewBehaviour {  // does nothing
public:
    static void Describe(Engine::TypeBuilder<ViewParticleSystemBehaviour>& type);
};

class ViewCanvasGroupBehaviour : public AComponentViewBehaviour<Engine::CanvasGroup> {
public:
    static void Describe(Engine::TypeBuilder<ViewCanvasGroupBehaviour>& type);

protected:
    void SetTargetShown(bool shown) override;

private:
    bool _interactable = true, _blocksRaycasts = true;  // settings of the CanvasGroup while the view is shown
};

// Enables the camera when its screen is shown, and disables the camera when the screen is hidden.
class ViewCameraBehaviour : public Screen::Behaviour::ScreenRootBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ViewCameraBehaviour>& type);
    void OnShowView(BaseParentViewBehaviour* parentView) override;
    void OnHideView(BaseParentViewBehaviour* parentView) override;
};

class ViewUniversalBehaviour : public AViewBehaviour {  // disables a list of components while its parent view is hidden
public:
    static void Describe(Engine::TypeBuilder<ViewUniversalBehaviour>& type);
    void OnShowView(BaseParentViewBehaviour* parentView) override;
    void OnHideView(BaseParentViewBehaviour* parentView) override;

private:
    void SetComponentsEnabled(bool enabled);
    std::vector<Engine::Ref<Engine::Component>> ComponentsToDisable;
};

}  // namespace Orvik::View
