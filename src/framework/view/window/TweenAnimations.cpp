#include "framework/view/window/TweenAnimations.h"

#include <algorithm>

#include "engine/core/Error.h"
#include "engine/core/Math.h"
#include "engine/motion/TransformTweens.h"
#include "engine/motion/Tweens.h"
#include "engine/motion/UiTweens.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "framework/data/TweenExtensions.h"

using namespace Engine;
using Orvik::Utils::GraphicExtensionMethods;

namespace Orvik::View::Window::Animation::Tweening {
namespace Base {

void ATweenAnimation::Describe(TypeBuilder<ATweenAnimation>& type) {
    type.Base<DataAsset>()
        .Field<&ATweenAnimation::Duration>("Duration")
        .Field<&ATweenAnimation::ReverseDelay>("ReverseDelay")
        .Field<&ATweenAnimation::TimeScaleIndependent>("TimeScaleIndependent")
        .Field<&ATweenAnimation::OpenEaseType>("OpenEaseType")
        .Field<&ATweenAnimation::OpenCurve>("OpenCurve")
        .Field<&ATweenAnimation::OpenEase>("OpenEase");
}

Tween ATweenAnimation::SetupAnimation(SceneObject& target, float timeScale) const {
    SetToStartState(target);
    const float startTime = std::max(Duration.Min, 0.f);
    const float duration = std::max(Duration.Max - startTime, 0.f);
    Tween tween = Animate(target, duration * timeScale);
    tween.SetUnscaled(TimeScaleIndependent).SetDelay(startTime * timeScale);
    return OpenEaseType == EaseType::Curve ? tween.SetEase(OpenCurve) : tween.SetEase(OpenEase);
}

Tween ATweenAnimation::Animate(SceneObject& target, Callback<void()> onComplete, float timeScale) const {
    Tween tween = SetupAnimation(target, timeScale);
    return tween.OnComplete(onComplete).OnKilled(onComplete);
}

Tween ATweenAnimation::AnimateBack(SceneObject& target, Callback<void()> onComplete, float timeScale) const {
    Tween tween = SetupAnimation(target, timeScale);

    // Jump to the end state, from which the tween then plays backwards. Without SetAutoRemove(false), Complete() would remove the tween.
    tween.SetAutoRemove(false);
    tween.Complete(/*withCallbacks=*/false);

    // The animation has finished when the tween is back at its start.
    tween.OnRewound(onComplete).OnKilled(onComplete);
    tween.PlayBackwards(ReverseDelay);
    return tween.SetAutoRemove(true);
}

// ---- Transforms

void ATweenTransformAnimation::Describe(TypeBuilder<ATweenTransformAnimation>& type) {
    type.Base<ATweenAnimation>()
        .Field<&ATweenTransformAnimation::StartState>("StartState")
        .Field<&ATweenTransformAnimation::EndState>("EndState");
}

static RectTransform& RectTransformOf(SceneObject& target) {
    RectTransform* rectTransform = RectTransform::From(&target.GetTransform());
    if (!rectTransform) throw InvalidCastError("'" + target.Name() + "' has no RectTransform that an animation could move");
    return *rectTransform;
}

void TweenAnchoredPos3DAnimation::Describe(TypeBuilder<TweenAnchoredPos3DAnimation>& type) { type.Base<ATweenTransformAnimation>(); }
void TweenAnchoredPos3DAnimation::SetState(SceneObject& target, Vec3 state) const { RectTransformOf(target).SetAnchoredPosition3D(state); }
Tween TweenAnchoredPos3DAnimation::Animate(SceneObject& target, float duration) const {
    RectTransform& rectTransform = RectTransformOf(target);
    return Tweens::To(
        rectTransform, [&rectTransform] { return rectTransform.AnchoredPosition3D(); },
        [&rectTransform](Vec3 position) { rectTransform.SetAnchoredPosition3D(position); }, EndState, duration);
}

void TweenRotateAnimation::Describe(TypeBuilder<TweenRotateAnimation>& type) {
    type.Base<ATweenTransformAnimation>().Field<&TweenRotateAnimation::RotateMode>("RotateMode");
}
void TweenRotateAnimation::SetState(SceneObject& target, Vec3 state) const {
    target.GetTransform().SetLocalRotation(Math::FromEuler(state));
}
Tween TweenRotateAnimation::Animate(SceneObject& target, float duration) const {
    return Tweens::LocalRotate(target.GetTransform(), EndState, duration, RotateMode);
}

void TweenScaleAnimation::Describe(TypeBuilder<TweenScaleAnimation>& type) { type.Base<ATweenTransformAnimation>(); }
void TweenScaleAnimation::SetState(SceneObject& target, Vec3 state) const { target.GetTransform().SetLocalScale(state); }
Tween TweenScaleAnimation::Animate(SceneObject& target, float duration) const {
    return Tweens::Scale(target.GetTransform(), EndState, duration);
}

void TweenTranslateAnimation::Describe(TypeBuilder<TweenTranslateAnimation>& type) { type.Base<ATweenTransformAnimation>(); }
void TweenTranslateAnimation::SetState(SceneObject& target, Vec3 state) const { target.GetTransform().SetLocalPosition(state); }
Tween TweenTranslateAnimation::Animate(SceneObject& target, float duration) const {
    return Tweens::LocalMove(target.GetTransform(), EndState, duration);
}

// ---- Alpha

template <class T> static T& ComponentOf(SceneObject& target, const char* typeName) {
    T* component = target.Get<T>();
    if (!component) throw NullReferenceError("'" + target.Name() + "' has no " + typeName + " that an animation could fade");
    return *component;
}
static CanvasGroup& CanvasGroupOf(SceneObject& target) { return ComponentOf<CanvasGroup>(target, "CanvasGroup"); }
static Graphic& GraphicOf(SceneObject& target) { return ComponentOf<Graphic>(target, "Graphic"); }

void TweenCanvasGroupAnimation::Describe(TypeBuilder<TweenCanvasGroupAnimation>& type) {
    type.Base<ATweenAnimation>()
        .Field<&TweenCanvasGroupAnimation::StartAlpha>("StartAlpha")
        .Field<&TweenCanvasGroupAnimation::EndAlpha>("EndAlpha");
}
void TweenCanvasGroupAnimation::SetToStartState(SceneObject& target) const { CanvasGroupOf(target).SetAlpha(StartAlpha); }
void TweenCanvasGroupAnimation::SetToEndState(SceneObject& target) const { CanvasGroupOf(target).SetAlpha(EndAlpha); }
Tween TweenCanvasGroupAnimation::Animate(SceneObject& target, float duration) const {
    return Tweens::Fade(CanvasGroupOf(target), EndAlpha, duration);
}

void TweenGraphicAlphaAnimation::Describe(TypeBuilder<TweenGraphicAlphaAnimation>& type) {
    type.Base<ATweenAnimation>()
        .Field<&TweenGraphicAlphaAnimation::StartAlpha>("StartAlpha")
        .Field<&TweenGraphicAlphaAnimation::EndAlpha>("EndAlpha");
}
void TweenGraphicAlphaAnimation::SetToStartState(SceneObject& target) const {
    GraphicExtensionMethods::SetAlpha(GraphicOf(target), StartAlpha);
}
void TweenGraphicAlphaAnimation::SetToEndState(SceneObject& target) const {
    GraphicExtensionMethods::SetAlpha(GraphicOf(target), EndAlpha);
}
Tween TweenGraphicAlphaAnimation::Animate(SceneObject& target, float duration) const {
    return Tweens::Fade(GraphicOf(target), EndAlpha, duration);
}

}  // namespace Base

void TweenWindowAnimationPreset::Describe(TypeBuilder<TweenWindowAnimationPreset>& type) {
    type.Base<DataAsset>()
        .Field<&TweenWindowAnimationPreset::Content>("Content")
        .Field<&TweenWindowAnimationPreset::Background>("Background")
        .Field<&TweenWindowAnimationPreset::Foreground>("Foreground");
}

}  // namespace Orvik::View::Window::Animation::Tweening
