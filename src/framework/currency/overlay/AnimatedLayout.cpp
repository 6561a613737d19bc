#include "framework/currency/overlay/AnimatedLayout.h"

#include "engine/motion/Tweens.h"
#include "engine/motion/UiTweens.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"

using namespace Engine;

namespace Orvik::CurrencySystem::Overlay {

void AnimatedLayout::Describe(TypeBuilder<AnimatedLayout>& type) {
    type.Base<Component>()
        .Field<&AnimatedLayout::_canvasGroup>("_canvasGroup")
        .Field<&AnimatedLayout::AnimatedTransform>("AnimatedTransform")
        .Field<&AnimatedLayout::PreferredSize>("PreferredSize")
        .Field<&AnimatedLayout::AnimateInDuration>("AnimateInDuration")
        .Field<&AnimatedLayout::AnimateOutDuration>("AnimateOutDuration")
        .Field<&AnimatedLayout::SizeAnimationDelay>("SizeAnimationDelay")
        .Field<&AnimatedLayout::FadeAnimationRatio>("FadeAnimationRatio")
        .Field<&AnimatedLayout::MoveDeltaY>("MoveDeltaY");
}
void AnimatedLayout::OnWake() {
    _layoutElement = Get<LayoutElement>();
    AnimatedTransform->SetAnchoredPosition({AnimatedTransform->AnchoredPosition().x, MoveDeltaY});
}
void AnimatedLayout::AnimateIn(Callback<void()> onComplete) {
    _currentSequence.Complete(/*withCallbacks=*/false);
    _canvasGroup->SetBlocksRaycasts(true);

    // The element moves to its place and fades in, while the layout makes room for it. Fading in takes as long as fading out.
    const float fadeDuration = AnimateOutDuration * FadeAnimationRatio;
    const float resizeDuration = AnimateInDuration - SizeAnimationDelay;
    _currentSequence = Tweens::Sequence(*this);
    _currentSequence.Append(Tweens::AnchoredMoveY(*AnimatedTransform, 0, AnimateInDuration).SetEase(Ease::InQuad));
    _currentSequence.Insert(AnimateOutDuration - fadeDuration, Tweens::Fade(*_canvasGroup, 1, fadeDuration));
    _currentSequence.Insert(0, Tweens::PreferredSize(*_layoutElement, PreferredSize, resizeDuration).SetEase(Ease::InOutQuad));
    _currentSequence.SetUnscaled().OnComplete(std::move(onComplete));
}
void AnimatedLayout::AnimateOut(Callback<void()> onComplete, bool completePreviousAnimation) {
    if (completePreviousAnimation)
        _currentSequence.Complete(/*withCallbacks=*/false);
    else
        _currentSequence.Kill();  // the element leaves from its current position
    _canvasGroup->SetBlocksRaycasts(false);

    // The element moves away and fades out. A little later, the layout closes the gap.
    const float fadeDuration = AnimateOutDuration * FadeAnimationRatio;
    const float resizeDuration = AnimateOutDuration - SizeAnimationDelay;
    const Vec2 hiddenSize(0);
    _currentSequence = Tweens::Sequence(*this);
    _currentSequence.Append(Tweens::AnchoredMoveY(*AnimatedTransform, MoveDeltaY, AnimateOutDuration).SetEase(Ease::OutQuad));
    _currentSequence.Insert(0, Tweens::Fade(*_canvasGroup, 0, fadeDuration));
    _currentSequence.Insert(SizeAnimationDelay,
                            Tweens::PreferredSize(*_layoutElement, hiddenSize, resizeDuration).SetEase(Ease::InOutQuad));
    _currentSequence.SetUnscaled().OnComplete(std::move(onComplete));
}

}  // namespace Orvik::CurrencySystem::Overlay
