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

// Views that enable or disable components, mostly one on the same object, when their parent shows or hides them. Force-hiding such a view
// or deactivating its object does not change the components.
namespace Orvik::View {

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
    virtual void SetTargetShown(bool shown);  // enables or disables the component
};
template <class Target> void AComponentViewBehaviour<Target>::SetTargetShown(bool shown) {
    if (auto* target = this->template Get<Target>()) target->SetEnabled(shown);
}
// Instantiated in ComponentViewBehaviours.cpp, so that only that file includes the headers of the components.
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
class ViewParticlesBehaviour : public AComponentViewBehaviour<Engine::ParticleSystem> {  // for particles in the user interface
public:
    static void Describe(Engine::TypeBuilder<ViewParticlesBehaviour>& type);

protected:
    void SetTargetShown(bool shown) override;

private:
    bool IgnoreViewVisibility = false;
};
class ViewParticleSystemBehaviour : public AViewBehaviour {  // for particles in the world; they keep playing while the view is hidden
public:
    static void Describe(Engine::TypeBuilder<ViewParticleSystemBehaviour>& type);
};

class ViewCanvasGroupBehaviour : public AComponentViewBehaviour<Engine::CanvasGroup> {
public:
    static void Describe(Engine::TypeBuilder<ViewCanvasGroupBehaviour>& type);

protected:
    void SetTargetShown(bool shown) override;

private:
    bool _interactable = true, _blocksRaycasts = true;  // values while the view is shown
};

class ViewCameraBehaviour : public Screen::Behaviour::ScreenRootBehaviour {  // controlled directly by the screen controller
public:
    static void Describe(Engine::TypeBuilder<ViewCameraBehaviour>& type);
    void OnShowView(BaseParentViewBehaviour* parentView) override;
    void OnHideView(BaseParentViewBehaviour* parentView) override;
};

class ViewUniversalBehaviour : public AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ViewUniversalBehaviour>& type);
    void OnShowView(BaseParentViewBehaviour* parentView) override;
    void OnHideView(BaseParentViewBehaviour* parentView) override;

private:
    void SetComponentsEnabled(bool enabled);
    std::vector<Engine::Ref<Engine::Component>> ComponentsToDisable;
};

}  // namespace Orvik::View
