#include "engine/motion/UiTweens.h"

#include "engine/motion/Tweens.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Layout.h"

namespace Engine::Tweens {

Tween AnchoredMove(RectTransform& target, Vec2 to, float duration) {
    return To(
        target, [&target] { return target.AnchoredPosition(); }, [&target](Vec2 at) { target.SetAnchoredPosition(at); }, to, duration);
}
Tween AnchoredMoveY(RectTransform& target, float to, float duration) {
    const auto set = [&target](float y) { target.SetAnchoredPosition({target.AnchoredPosition().x, y}); };
    return To(
        target, [&target] { return target.AnchoredPosition().y; }, set, to, duration);
}
Tween SizeDelta(RectTransform& target, Vec2 to, float duration) {
    return To(
        target, [&target] { return target.SizeDelta(); }, [&target](Vec2 size) { target.SetSizeDelta(size); }, to, duration);
}
Tween PreferredSize(LayoutElement& target, Vec2 to, float duration) {
    return To(
        target, [&target] { return target.PreferredSize(); }, [&target](Vec2 size) { target.SetPreferredSize(size); }, to, duration);
}

Tween Fade(CanvasGroup& target, float alpha, float duration) {
    return To(
        target, [&target] { return target.Alpha(); }, [&target](float value) { target.SetAlpha(value); }, alpha, duration);
}
Tween Fade(Graphic& target, float alpha, float duration) {
    const auto set = [&target](float value) {
        Engine::Color color = target.Color();
        color.a = value;
        target.SetColor(color);
    };
    return To(
        target, [&target] { return target.Color().a; }, set, alpha, duration);
}
Tween Color(Graphic& target, Engine::Color to, float duration) {
    return To(
        target, [&target] { return target.Color(); }, [&target](Engine::Color color) { target.SetColor(color); }, to, duration);
}

}  // namespace Engine::Tweens
