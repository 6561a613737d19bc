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

// The normalized position on the axes on which the content fits into the view.
static constexpr Vec2 TopLeft{0, 1};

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
    const float viewStart = view.Min()[axis], viewLength = view.Size()[axis];
    if (!_Content) return {viewStart, viewLength, viewStart, viewLength};
    const Rect content = _Content->LocalRect();  // a rotation of the content is ignored
    const float scale = _Content->LocalScale()[axis];
    const float contentStart = _Content->LocalPosition()[axis] + content.Min()[axis] * scale;
    return {viewStart, viewLength, contentStart, content.Size()[axis] * scale};
}

Vec2 ScrollView::NormalizedPosition() const {
    Vec2 position = TopLeft;
    for (int axis = 0; axis < 2; ++axis) {
        const Extents extents = ExtentsOn(axis);
        if (extents.CanScroll()) position[axis] = (extents.ViewStart - extents.ContentStart) / extents.ScrollRange();
    }
    return position;
}

void ScrollView::SetNormalizedPosition(Vec2 position) {
    if (!_Content) return;
    LayOutMarkedGroups();  // updates the size of the content, to which rows may have been added
    Vec2 offset{0};
    for (int axis = 0; axis < 2; ++axis) {
        const Extents extents = ExtentsOn(axis);
        const float normalizedPosition = extents.CanScroll() ? Math::Clamp01(position[axis]) : TopLeft[axis];
        offset[axis] = extents.OffsetTo(normalizedPosition);
    }
    MoveContentAndNotify(offset);
}

void ScrollView::MoveContentAndNotify(Vec2 offset) {
    if (offset != Vec2(0)) _Content->SetAnchoredPosition(_Content->AnchoredPosition() + offset);
    NotifyIfPositionChanged();
}

void ScrollView::NotifyIfPositionChanged() {
    constexpr float tolerance = 1e-5f;
    const Vec2 position = NormalizedPosition();
    const Vec2 change = position - _reportedPosition;
    if (std::abs(change.x) < tolerance && std::abs(change.y) < tolerance) return;
    _reportedPosition = position;
    _valueChanged.Dispatch(position);
}

float ScrollView::Extents::OffsetIntoView(float positionIfFitting) const {
    if (!CanScroll()) return OffsetTo(positionIfFitting);
    const float minStart = ViewStart - ScrollRange(), maxStart = ViewStart;
    return std::clamp(ContentStart, minStart, maxStart) - ContentStart;
}

// Moves the content back if it was moved too far in a direction that scrolls. Also reports a changed position.
void ScrollView::ClampContent() {
    if (!_Content) return;
    Vec2 offset{0};
    if (_Horizontal) offset.x = ExtentsOn(0).OffsetIntoView(TopLeft.x);
    if (_Vertical) offset.y = ExtentsOn(1).OffsetIntoView(TopLeft.y);
    MoveContentAndNotify(offset);
}

void ScrollView::OnLateFrame() { ClampContent(); }  // other code may have moved or resized the content

bool ScrollView::WantsDrag() const {
    const bool canScrollHorizontally = _Horizontal && ExtentsOn(0).CanScroll();
    const bool canScrollVertically = _Vertical && ExtentsOn(1).CanScroll();
    return canScrollHorizontally || canScrollVertically;
}

// Converts a screen point to the view's local space. Returns false if the camera does not see the plane of the view at this point.
bool ScrollView::ScreenToView(Vec2 screenPoint, Vec2& viewPoint) const {
    const RectTransform& view = RectTransform::Require(*this, "ScrollView");
    const bool inactiveToo = true;
    const Canvas* canvas = GetSceneObject().FindUpwards<Canvas>(inactiveToo);
    return view.ScreenToLocal(screenPoint, canvas ? canvas->Root().WorldCamera() : Ref<Camera>(), viewPoint);
}

void ScrollView::OnBeginDrag(PointerEvent& event) {
    const Vec2 previousPosition = event.Position - event.Delta;  // OnDrag() is called next and scrolls from here
    ScreenToView(previousPosition, _fingerPosition);
}

void ScrollView::OnDrag(PointerEvent& event) {
    Vec2 newFingerPosition{0};
    if (!_Content || !ScreenToView(event.Position, newFingerPosition)) return;
    const Vec2 movement = newFingerPosition - _fingerPosition;
    _fingerPosition = newFingerPosition;
    const Vec2 offset(_Horizontal ? movement.x : 0, _Vertical ? movement.y : 0);
    _Content->SetAnchoredPosition(_Content->AnchoredPosition() + offset);
    ClampContent();
}

void ScrollView::OnEndDrag(PointerEvent&) {}

}  // namespace Engine
