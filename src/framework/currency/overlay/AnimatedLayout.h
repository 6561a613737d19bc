#pragma once
#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"

namespace Engine {
class CanvasGroup;
class LayoutElement;
class RectTransform;
}  // namespace Engine
namespace Orvik::CurrencySystem::Overlay {

// Slides and fades an element of a layout in and out, while the other elements make room. The time scale does not affect the animation.
// The element starts hidden. While it is hidden, it receives no taps.
class AnimatedLayout : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AnimatedLayout>& type);
    // Both end an animation that is still running, without calling its `onComplete`. AnimateIn lets it jump to its end; AnimateOut does so
    // only if `completePreviousAnimation` is set.
    void AnimateIn(Engine::Callback<void()> onComplete = {});
    void AnimateOut(Engine::Callback<void()> onComplete = {}, bool completePreviousAnimation = false);

protected:
    void OnWake() override;

private:
    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    Engine::Ref<Engine::RectTransform> AnimatedTransform;
    Engine::Vec2 PreferredSize{0};  // while the element is shown
    float AnimateInDuration = 0.5f, AnimateOutDuration = 0.5f, SizeAnimationDelay = 0.2f;
    float FadeAnimationRatio = 0.7f;  // duration of the fade, relative to AnimateOutDuration
    float MoveDeltaY = 30;            // anchored y position of the hidden element

    Engine::Ref<Engine::LayoutElement> _layoutElement;
    Engine::TweenSequence _currentSequence;
};

}  // namespace Orvik::CurrencySystem::Overlay
