#include "engine/motion/UiTweens.h"

#include "engine/motion/TweenProperty.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Layout.h"

namespace Engine::Tweens {
namespace {

constexpr const TweenProperty& Place = PropertyOf<&RectTransform::AnchoredPosition, &RectTransform::SetAnchoredPosition>;
constexpr const TweenProperty& Size = PropertyOf<&RectTransform::SizeDelta, &RectTransform::SetSizeDelta>;
constexpr const TweenProperty& Preferred = PropertyOf<&LayoutElement::PreferredSize, &LayoutElement::SetPreferredSize>;
constexpr const TweenProperty& GroupAlpha = PropertyOf<&CanvasGroup::Alpha, &CanvasGroup::SetAlpha>;
constexpr const TweenProperty& GraphicColor = PropertyOf<&Graphic::Color, &Graphic::SetColor>;

}  // namespace

Tween AnchoredMove(RectTransform& target, Vec2 to, float duration) { return Place.To(target, TweenValue(to), duration); }
Tween AnchoredMoveY(RectTransform& target, float to, float duration) { return Place[1].To(target, TweenValue(to), duration); }
Tween SizeDelta(RectTransform& target, Vec2 to, float duration) { return Size.To(target, TweenValue(to), duration); }
Tween PreferredSize(LayoutElement& target, Vec2 to, float duration) { return Preferred.To(target, TweenValue(to), duration); }
Tween Fade(CanvasGroup& target, float alpha, float duration) { return GroupAlpha.To(target, TweenValue(alpha), duration); }
Tween Fade(Graphic& target, float alpha, float duration) { return GraphicColor[3].To(target, TweenValue(alpha), duration); }
Tween Color(Graphic& target, Engine::Color to, float duration) { return GraphicColor.To(target, TweenValue(to), duration); }

}  // namespace Engine::Tweens
