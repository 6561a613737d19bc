#include "engine/motion/UiTweens.h"

#include "engine/motion/TweenProperty.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Layout.h"

namespace Engine::Tweens {
namespace {

constexpr int Y = 1, Alpha = 3;  // indices in TweenValue::Numbers

constexpr const TweenProperty& AnchoredPosition = PropertyOf<&RectTransform::AnchoredPosition, &RectTransform::SetAnchoredPosition>;
constexpr const TweenProperty& RectSize = PropertyOf<&RectTransform::SizeDelta, &RectTransform::SetSizeDelta>;
constexpr const TweenProperty& LayoutSize = PropertyOf<&LayoutElement::PreferredSize, &LayoutElement::SetPreferredSize>;
constexpr const TweenProperty& GroupAlpha = PropertyOf<&CanvasGroup::Alpha, &CanvasGroup::SetAlpha>;
constexpr const TweenProperty& GraphicColor = PropertyOf<&Graphic::Color, &Graphic::SetColor>;

}  // namespace

Tween AnchoredMove(RectTransform& target, Vec2 to, float duration) { return AnchoredPosition.To(target, TweenValue(to), duration); }
Tween AnchoredMoveY(RectTransform& target, float to, float duration) { return AnchoredPosition[Y].To(target, TweenValue(to), duration); }
Tween SizeDelta(RectTransform& target, Vec2 to, float duration) { return RectSize.To(target, TweenValue(to), duration); }
Tween PreferredSize(LayoutElement& target, Vec2 to, float duration) { return LayoutSize.To(target, TweenValue(to), duration); }
Tween Fade(CanvasGroup& target, float alpha, float duration) { return GroupAlpha.To(target, TweenValue(alpha), duration); }
Tween Fade(Graphic& target, float alpha, float duration) { return GraphicColor[Alpha].To(target, TweenValue(alpha), duration); }
Tween Color(Graphic& target, Engine::Color to, float duration) { return GraphicColor.To(target, TweenValue(to), duration); }

}  // namespace Engine::Tweens
