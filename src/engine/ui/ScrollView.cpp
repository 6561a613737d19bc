#include "engine/ui/ScrollView.h"

#include <algorithm>

#include "engine/core/Math.h"
#include "engine/core/TypeBuilder.h"
#include "engine/render/Camera.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"

namespace Engine {

void ScrollView::Describe(TypeBuilder<ScrollView>& type) {
    type.Base<Component>()
        .Field<&ScrollView::_Content>("_Content")
        .Field<&ScrollView::_Horizontal>("_Horizontal")
        .Field<&ScrollView::_Vertical>("_Vertical");
}

void ScrollView::SetContent(Ref<RectTransform> content) {
    _Content = content;
    KeepInside();
}

ScrollView::Span ScrollView::SpanOf(int axis) const {
    const Rect view = RectTransform::Of(*this, "ScrollView").LocalRect();
    const float start = axis == 0 ? view.x : view.y, length = axis == 0 ? view.width : view.height;
    if (!_Content) return {start, length, start, length};
    const Rect content = _Content->LocalRect();  // its own turning is left out of account
    const float scale = _Content->LocalScale()[axis];
    return {start, length, _Content->LocalPosition()[axis] + (axis == 0 ? content.x : content.y) * scale,
            (axis == 0 ? content.width : content.height) * scale};
}

Vec2 ScrollView::NormalizedPosition() const {
    Vec2 position{0, 1};
    for (int axis = 0; axis < 2; ++axis)
        if (const Span span = SpanOf(axis); span.CanScroll()) position[axis] = (span.ViewStart - span.ContentStart) / span.Room();
    return position;
}

void ScrollView::SetNormalizedPosition(Vec2 position) {
    if (!_Content) return;
    LayOutMarked();  // rows that were just added count
    Vec2 by{0};
    for (int axis = 0; axis < 2; ++axis) {
        const Span span = SpanOf(axis);
        const float wanted = span.CanScroll() ? Math::Clamp01(position[axis]) : static_cast<float>(axis);
        by[axis] = span.ViewStart - wanted * span.Room() - span.ContentStart;
    }
    MoveContent(by);
}

void ScrollView::MoveContent(Vec2 by) {
    if (by != Vec2(0)) _Content->SetAnchoredPosition(_Content->AnchoredPosition() + by);
    Report();
}

void ScrollView::Report() {
    const Vec2 position = NormalizedPosition();
    if (std::abs(position.x - _reported.x) < 1e-5f && std::abs(position.y - _reported.y) < 1e-5f) return;
    _reported = position;
    _valueChanged.Dispatch(position);
}

// The content may have grown, shrunk or been moved by others.
void ScrollView::KeepInside() {
    if (!_Content) return;
    Vec2 by{0};
    for (int axis = 0; axis < 2; ++axis) {
        if (!(axis == 0 ? _Horizontal : _Vertical)) continue;
        const Span span = SpanOf(axis);
        if (!span.CanScroll())
            by[axis] = span.ViewStart - static_cast<float>(axis) * span.Room() - span.ContentStart;
        else
            by[axis] = std::clamp(span.ContentStart, span.ViewStart - span.Room(), span.ViewStart) - span.ContentStart;
    }
    MoveContent(by);
}

void ScrollView::OnLateFrame() { KeepInside(); }

bool ScrollView::WantsDrag() const { return (_Horizontal && SpanOf(0).CanScroll()) || (_Vertical && SpanOf(1).CanScroll()); }

void ScrollView::OnBeginDrag(PointerEvent& event) {
    const RectTransform& view = RectTransform::Of(*this, "ScrollView");
    Canvas* canvas = GetSceneObject().GetAbove<Canvas>(true);
    view.ScreenToLocal(event.Position - event.Delta, canvas ? canvas->Root().WorldCamera() : Ref<Camera>(), _finger);
}

void ScrollView::OnDrag(PointerEvent& event) {
    const RectTransform& view = RectTransform::Of(*this, "ScrollView");
    Canvas* canvas = GetSceneObject().GetAbove<Canvas>(true);
    Vec2 finger{0};
    if (!_Content || !view.ScreenToLocal(event.Position, canvas ? canvas->Root().WorldCamera() : Ref<Camera>(), finger)) return;
    const Vec2 way = finger - _finger;
    _finger = finger;
    _Content->SetAnchoredPosition(_Content->AnchoredPosition() + Vec2(_Horizontal ? way.x : 0, _Vertical ? way.y : 0));
    KeepInside();
}

void ScrollView::OnEndDrag(PointerEvent&) {}

}  // namespace Engine
