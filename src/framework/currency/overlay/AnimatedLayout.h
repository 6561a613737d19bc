#pragma once
#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"

namespace Engine {
class CanvasGroup;
class LayoutElement;
class RectTransform;
}  // namespace Engine
namespace Orvik::CurrencySystem::Overlay {

// Lets an element of a layout slide in and out: it fades, and the others make room. In real time. It begins hidden, and
// what is hidden takes no taps.
class AnimatedLayout : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AnimatedLayout>& type);
    // A running animation never calls back: it jumps to its end, or stops where it is.
    void AnimateIn(Engine::Callback<void()> onComplete = {});
    void AnimateOut(Engine::Callback<void()> onComplete = {}, bool completePreviousAnimation = false);

protected:
    void OnWake() override;

private:
    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    Engine::Ref<Engine::RectTransform> AnimatedTransform;
    Engine::Vec2 PreferredSize{0};  // of a shown element
    float AnimateInDuration = 0.5f, AnimateOutDuration = 0.5f, SizeAnimationDelay = 0.2f;
    float FadeAnimationRatio = 0.7f;  // of the time out
    float MoveDeltaY = 30;            // where a hidden one stands

    Engine::Ref<Engine::LayoutElement> _layoutElement;
    Engine::TweenSequence _currentSequence;
};

}  // namespace Orvik::CurrencySystem::Overlay
