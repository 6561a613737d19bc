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

static constexpr Vec2 FittingPosition{0, 1};  // normalized position of content that fits into the view

void ScrollView::Describe(TypeBuilder<ScrollView>& type) {
    type.Base<Component>()
        .Field<&ScrollView::_Content>("_Content")
        .Field<&ScrollView::_Horizontal>("_Horizontal")
        .Field<&ScrollView::_Vertical>("_Vertical");
}

void ScrollView::SetContent(Ref<RectTransform> content) {
    _Content = content;
    ClampContent();
}

ScrollView::Extents ScrollView::ExtentsOn(int axis) const {
    const Rect view = RectTransform::Require(*this, "ScrollView").LocalRect();
    const float start = axis == 0 ? view.x : view.y, length = axis == 0 ? view.width : view.height;
    if (!_Content) return {start, length, start, length};
    const Rect content = _Content->LocalRect();  // a rotation of the content is ignored
    const float scale = _Content->LocalScale()[axis];
    return {start, length, _Content->LocalPosition()[axis] + (axis == 0 ? content.x : content.y) * scale,
            (axis == 0 ? content.width : content.height) * scale};
}

Vec2 ScrollView::NormalizedPosition() const {
    Vec2 position = FittingPosition;
    for (int axis = 0; axis < 2; ++axis)
        if (const Extents extents = ExtentsOn(axis); extents.CanScroll())
            position[axis] = (extents.ViewStart - extents.ContentStart) / extents.ScrollRange();
    return position;
}

void ScrollView::SetNormalizedPosition(Vec2 position) {
    if (!_Content) return;
    LayOutMarkedGroups();  // includes rows that were just added
    Vec2 offset{0};
    for (int axis = 0; axis < 2; ++axis) {
        const Extents extents = ExtentsOn(axis);
        offset[axis] = extents.OffsetTo(extents.CanScroll() ? Math::Clamp01(position[axis]) : FittingPosition[axis]);
    }
    MoveContent(offset);
}

void ScrollView::MoveContent(Vec2 offset) {
    if (offset != Vec2(0)) _Content->SetAnchoredPosition(_Content->AnchoredPosition() + offset);
    ReportPosition();
}

void ScrollView::ReportPosition() {
    const Vec2 position = NormalizedPosition();
    if (std::abs(position.x - _reportedPosition.x) < 1e-5f && std::abs(position.y - _reportedPosition.y) < 1e-5f) return;
    _reportedPosition = position;
    _valueChanged.Dispatch(position);
}

// Also runs in every frame, because the content may have been resized or moved by other code.
void ScrollView::ClampContent() {
    if (!_Content) return;
    Vec2 offset{0};
    for (int axis = 0; axis < 2; ++axis) {
        const bool isScrollable = axis == 0 ? _Horizontal : _Vertical;
        if (!isScrollable) continue;
        const Extents extents = ExtentsOn(axis);
        if (!extents.CanScroll())
            offset[axis] = extents.OffsetTo(FittingPosition[axis]);
        else
            offset[axis] =
                std::clamp(extents.ContentStart, extents.ViewStart - extents.ScrollRange(), extents.ViewStart) - extents.ContentStart;
    }
    MoveContent(offset);
}

void ScrollView::OnLateFrame() { ClampContent(); }

bool ScrollView::WantsDrag() const { return (_Horizontal && ExtentsOn(0).CanScroll()) || (_Vertical && ExtentsOn(1).CanScroll()); }

void ScrollView::OnBeginDrag(PointerEvent& event) {
    const RectTransform& view = RectTransform::Require(*this, "ScrollView");
    Canvas* canvas = GetSceneObject().FindUpwards<Canvas>(true);
    view.ScreenToLocal(event.Position - event.Delta, canvas ? canvas->Root().WorldCamera() : Ref<Camera>(), _fingerPosition);
}

void ScrollView::OnDrag(PointerEvent& event) {
    const RectTransform& view = RectTransform::Require(*this, "ScrollView");
    Canvas* canvas = GetSceneObject().FindUpwards<Canvas>(true);
    Vec2 finger{0};
    if (!_Content || !view.ScreenToLocal(event.Position, canvas ? canvas->Root().WorldCamera() : Ref<Camera>(), finger)) return;
    const Vec2 movement = finger - _fingerPosition;
    _fingerPosition = finger;
    _Content->SetAnchoredPosition(_Content->AnchoredPosition() + Vec2(_Horizontal ? movement.x : 0, _Vertical ? movement.y : 0));
    ClampContent();
}

void ScrollView::OnEndDrag(PointerEvent&) {}

}  // namespace Engine
