#include "engine/ui/Scroller.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Time.h"
#include "engine/core/Type.h"
#include "engine/motion/Tweens.h"
#include "engine/platform/Device.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"

namespace Engine {

void Scroller::MoveTo(float position) {
    _position = position;
    _valueChanged(position);
}
void Scroller::SetPosition(float position) {
    _glide.Kill();
    MoveTo(position);
}
void Scroller::ScrollTo(int index, float seconds) {
    _glide.Kill();
    if (!IsActiveAndEnabled()) return;
    _glide = Tweens::To(
        *this, [this] { return _position; }, [this](float position) { MoveTo(position); }, static_cast<float>(index), seconds);
    _glide.SetEase(Ease::OutCubic).SetUnscaled();
}
void Scroller::GlideToNearest() { GlideTo(std::round(_position)); }
void Scroller::GlideTo(float item) {
    constexpr float Seconds = 0.2f;
    if (item != _position) ScrollTo(static_cast<int>(item), Seconds);
}

void Scroller::OnBeginDrag(PointerEvent&) {
    _glide.Kill();
    _dragStartTime = Time::UnscaledNow();
}
void Scroller::OnDrag(PointerEvent& event) {
    const Canvas* canvas = GetSceneObject().FindUpwards<Canvas>(true);
    const float width = RectTransform::Require(*this, "Scroller").Size().x * (canvas ? canvas->ScaleFactor() : 1);
    if (width > 0 && _count > 0) MoveTo(std::clamp(_position - event.Delta.x / width, 0.f, static_cast<float>(_count - 1)));
}
void Scroller::OnEndDrag(PointerEvent& event) {
    constexpr double MaxFlickDuration = 0.3;   // seconds
    constexpr float MinFlickDistance = 0.07f;  // fraction of the screen's width
    const Vec2 offset = event.Position - event.PressPosition;
    const float minOffset = std::max(MinFlickDistance * static_cast<float>(Screen().Width), std::abs(offset.y));
    if (Time::UnscaledNow() - _dragStartTime > MaxFlickDuration || std::abs(offset.x) < minOffset) return GlideToNearest();
    GlideTo(offset.x < 0 ? std::ceil(_position) : std::floor(_position));
}

}  // namespace Engine
