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

void Scroller::ChangePosition(float position) {
    _position = position;
    _positionCallback(position);
}

void Scroller::SetPosition(float position) {
    _glideTween.Kill();
    ChangePosition(position);
}

void Scroller::ScrollTo(int index, float seconds) {
    _glideTween.Kill();
    if (!IsActiveAndEnabled()) return;
    const auto getPosition = [this] { return _position; };
    const auto setPosition = [this](float position) { ChangePosition(position); };
    _glideTween = Tweens::To(*this, getPosition, setPosition, static_cast<float>(index), seconds);
    _glideTween.SetEase(Ease::OutCubic).SetUnscaled();
}

void Scroller::ScrollToNearestItem() { ScrollToItem(static_cast<int>(std::round(_position))); }

void Scroller::ScrollToItem(int index) {
    constexpr float glideSeconds = 0.2f;
    const bool isAtItem = static_cast<float>(index) == _position;
    if (!isAtItem) ScrollTo(index, glideSeconds);
}

void Scroller::OnBeginDrag(PointerEvent&) {
    _glideTween.Kill();
    _dragStartTime = Time::UnscaledNow();
}

void Scroller::OnDrag(PointerEvent& event) {
    const bool inactiveToo = true;
    const Canvas* canvas = GetSceneObject().FindUpwards<Canvas>(inactiveToo);
    const float itemWidth = RectTransform::Require(*this, "Scroller").Size().x * (canvas ? canvas->ScaleFactor() : 1);  // in screen pixels
    if (itemWidth <= 0 || _count <= 0) return;
    const float lastItem = static_cast<float>(_count - 1);
    ChangePosition(std::clamp(_position - event.Delta.x / itemWidth, 0.f, lastItem));
}

// A flick is a fast horizontal drag.
static bool IsFlick(Vec2 offset, double seconds) {
    constexpr double maxFlickSeconds = 0.3;
    constexpr float minFlickDistance = 0.07f;  // fraction of the screen's width
    const bool isFast = seconds <= maxFlickSeconds;
    const bool isLong = std::abs(offset.x) >= minFlickDistance * static_cast<float>(Screen().Width);
    const bool isHorizontal = std::abs(offset.x) >= std::abs(offset.y);
    return isFast && isLong && isHorizontal;
}

void Scroller::OnEndDrag(PointerEvent& event) {
    const Vec2 offset = event.Position - event.PressPosition;
    if (!IsFlick(offset, Time::UnscaledNow() - _dragStartTime)) {
        ScrollToNearestItem();
        return;
    }

    const float nextItem = offset.x < 0 ? std::ceil(_position) : std::floor(_position);  // dragging to the left shows the next item
    ScrollToItem(static_cast<int>(nextItem));
}

}  // namespace Engine
