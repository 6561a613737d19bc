#pragma once
#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"

namespace Engine {
class CanvasGroup;
class LayoutElement;
class RectTransform;
}  // namespace Engine
namespace Orvik::CurrencySystem::Overlay {

// Slides and fades an element of a layout in and out. The animation ignores the time scale. The element must start hidden: with an alpha of
// 0, a preferred size of 0, and without blocking raycasts.
class AnimatedLayout : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AnimatedLayout>& type);
    // Both functions replace a running animation without calling its `onComplete`. AnimateIn() first jumps to the end of the old animation.
    // AnimateOut() continues from the current state, unless `completePreviousAnimation` is true.
    void AnimateIn(Engine::Callback<void()> onComplete = {});
    void AnimateOut(Engine::Callback<void()> onComplete = {}, bool completePreviousAnimation = false);

protected:
    void OnWake() override;

private:
    float FadeDuration() const { return AnimateOutDuration * FadeAnimationRatio; }  // for fading in and for fading out
    void EndCurrentAnimation(bool jumpToEnd);  // without jumpToEnd, the element keeps its current position, size and alpha

    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    Engine::Ref<Engine::RectTransform> AnimatedTransform;
    Engine::Vec2 PreferredSize{0};  // size of the visible element in the layout
    float AnimateInDuration = 0.5f, AnimateOutDuration = 0.5f, SizeAnimationDelay = 0.2f;
    float FadeAnimationRatio = 0.7f;  // duration of the fade in and out, relative to AnimateOutDuration
    float MoveDeltaY = 30;            // anchored y position of the hidden element; the visible element is at 0

    Engine::Ref<Engine::LayoutElement> _layoutElement;
    Engine::TweenSequence _currentSequence;
};

}  // namespace Orvik::CurrencySystem::Overlay
