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
void AnimatedLayout::EndCurrentAnimation(bool jumpToEnd) {
    if (jumpToEnd)
        _currentSequence.Complete(/*withCallbacks=*/false);
    else
        _currentSequence.Kill();
}
void AnimatedLayout::AnimateIn(Callback<void()> onComplete) {
    EndCurrentAnimation(/*jumpToEnd=*/true);
    _canvasGroup->SetBlocksRaycasts(true);

    // The element moves to its place and fades in, while the layout makes room for it.
    const float fadeStartTime = AnimateOutDuration - FadeDuration();
    const float resizeDuration = AnimateInDuration - SizeAnimationDelay;
    _currentSequence = Tweens::Sequence(*this);
    _currentSequence.Append(Tweens::AnchoredMoveY(*AnimatedTransform, 0, AnimateInDuration).SetEase(Ease::InQuad));
    _currentSequence.Insert(fadeStartTime, Tweens::Fade(*_canvasGroup, 1, FadeDuration()));
    _currentSequence.Insert(0, Tweens::PreferredSize(*_layoutElement, PreferredSize, resizeDuration).SetEase(Ease::InOutQuad));
    _currentSequence.SetUnscaled().OnComplete(std::move(onComplete));
}
void AnimatedLayout::AnimateOut(Callback<void()> onComplete, bool completePreviousAnimation) {
    EndCurrentAnimation(/*jumpToEnd=*/completePreviousAnimation);
    _canvasGroup->SetBlocksRaycasts(false);

    // The element moves away and fades out. A little later, the layout closes the gap.
    const float resizeDuration = AnimateOutDuration - SizeAnimationDelay;
    const Vec2 hiddenSize(0);
    _currentSequence = Tweens::Sequence(*this);
    _currentSequence.Append(Tweens::AnchoredMoveY(*AnimatedTransform, MoveDeltaY, AnimateOutDuration).SetEase(Ease::OutQuad));
    _currentSequence.Insert(0, Tweens::Fade(*_canvasGroup, 0, FadeDuration()));
    _currentSequence.Insert(SizeAnimationDelay,
                            Tweens::PreferredSize(*_layoutElement, hiddenSize, resizeDuration).SetEase(Ease::InOutQuad));
    _currentSequence.SetUnscaled().OnComplete(std::move(onComplete));
}

}  // namespace Orvik::CurrencySystem::Overlay
