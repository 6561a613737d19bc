#include "engine/scene/RectTransform.h"

#include "engine/core/Error.h"
#include "engine/core/TypeBuilder.h"
#include "engine/scene/SceneInternals.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Layout.h"

namespace Engine {

void RectTransform::Describe(TypeBuilder<RectTransform>& type) {
    type.Base<Transform>()
        .Field<&RectTransform::_AnchorMin>("_AnchorMin")
        .Field<&RectTransform::_AnchorMax>("_AnchorMax")
        .Field<&RectTransform::_AnchoredPosition>("_AnchoredPosition")
        .Field<&RectTransform::_SizeDelta>("_SizeDelta")
        .Field<&RectTransform::_Pivot>("_Pivot")
        .AfterFieldsLoaded<&RectTransform::UpdateRect>();
}

RectTransform* RectTransform::From(Transform* transform) {
    const bool isRectTransform = transform && &transform->GetType() == &TypeOf<RectTransform>();
    return isRectTransform ? static_cast<RectTransform*>(transform) : nullptr;
}

RectTransform& RectTransform::Require(const Component& component, std::string_view kind) {
    RectTransform* rectangle = From(&component.GetTransform());
    if (!rectangle) throw InvalidOperationError("[" + std::string(kind) + "] '" + component.Name() + "' has no rectangle");
    return *rectangle;
}

RectTransform* RectTransform::ParentRectangle() const { return From(Parent()); }

Vec2 RectTransform::AnchorPoint() const {
    const RectTransform* parent = ParentRectangle();
    if (!parent) return Vec2(0);
    return parent->_size * (_AnchorMin + (_AnchorMax - _AnchorMin) * _Pivot - parent->_Pivot);
}

static Vec2 ComputeSize(const RectTransform& rectangle) {
    // The anchors are fractions of the parent's size. The rectangle grows with the distance between the anchors.
    const RectTransform* parent = rectangle.ParentRectangle();
    const Vec2 anchorDistance = parent ? parent->Size() * (rectangle.AnchorMax() - rectangle.AnchorMin()) : Vec2(0);
    return rectangle.SizeDelta() + anchorDistance;
}

void RectTransform::UpdateRect() {
    const Vec2 newSize = ComputeSize(*this);
    const bool isResized = newSize != _size;
    _size = newSize;

    // SetLocalPosition() would compute a new anchored position, so only store the local position.
    const Vec3 newPosition(AnchorPoint() + _AnchoredPosition, LocalPosition().z);
    if (newPosition != LocalPosition()) StoreLocalPosition(newPosition);

    if (isResized) {
        UpdateChildRects();
        SceneInternals::CallOnRectSizeChanged(GetSceneObject());
        MarkForLayout(*this);
    }
    MarkParentCanvasForRebuild();
}

// Marks the outermost canvas above this object for a rebuild. Moving that canvas itself needs no rebuild, because the draw calls are in the
// local space of the canvas.
void RectTransform::MarkParentCanvasForRebuild() {
    if (Parent()) MarkCanvasForRebuild(*Parent());
}

void RectTransform::UpdateChildRects() {
    for (Transform& transform : Children())
        if (RectTransform* child = From(&transform)) child->UpdateRect();
}

void RectTransform::SetAnchorMin(Vec2 anchor) {
    _AnchorMin = anchor;
    UpdateRect();
}

void RectTransform::SetAnchorMax(Vec2 anchor) {
    _AnchorMax = anchor;
    UpdateRect();
}

void RectTransform::SetAnchoredPosition(Vec2 position) {
    if (position == _AnchoredPosition) return;
    _AnchoredPosition = position;
    UpdateRect();
}

void RectTransform::SetAnchoredPosition3D(Vec3 position) {
    StoreLocalPosition({Vec2(LocalPosition()), position.z});
    _AnchoredPosition = Vec2(position);
    UpdateRect();
}

void RectTransform::SetSizeDelta(Vec2 size) {
    if (size == _SizeDelta) return;
    _SizeDelta = size;
    UpdateRect();
}

void RectTransform::SetPivot(Vec2 pivot) {
    if (pivot == _Pivot) return;
    _Pivot = pivot;
    UpdateRect();
    UpdateChildRects();  // the positions of the children are relative to the pivot
    SceneInternals::CallOnRectSizeChanged(GetSceneObject());
}

void RectTransform::SetOffsetMin(Vec2 offset) {
    const Vec2 change = offset - OffsetMin();
    _SizeDelta -= change;
    _AnchoredPosition += change * (Vec2(1) - _Pivot);
    UpdateRect();
}

void RectTransform::SetOffsetMax(Vec2 offset) {
    const Vec2 change = offset - OffsetMax();
    _SizeDelta += change;
    _AnchoredPosition += change * _Pivot;
    UpdateRect();
}

Rect RectTransform::LocalRect() const {
    const Vec2 corner = -_size * _Pivot;
    return {corner.x, corner.y, _size.x, _size.y};
}

void RectTransform::OnEnable() {
    MarkCanvasForRebuild(*this);
    MarkForLayout(*this);
}

void RectTransform::OnDisable() {
    MarkCanvasForRebuild(*this);
    MarkForLayout(*this);
}

void RectTransform::OnLocalPoseSet() {
    _AnchoredPosition = Vec2(LocalPosition()) - AnchorPoint();
    MarkParentCanvasForRebuild();
}

void RectTransform::OnLeavingParent() {
    MarkParentCanvasForRebuild();
    if (RectTransform* parent = ParentRectangle()) MarkForLayout(*parent);
}

void RectTransform::OnReordered() {
    MarkParentCanvasForRebuild();
    MarkForLayout(*this);
}

void RectTransform::OnParentSet(bool keptWorldPose) {
    if (keptWorldPose) _AnchoredPosition = Vec2(LocalPosition()) - AnchorPoint();
    UpdateRect();
    MarkForLayout(*this);
}

void MarkCanvasForRebuild(const Transform& changed) {
    RectTransform* outermostCanvas = nullptr;
    for (const Transform* transform = &changed; transform; transform = transform->Parent()) {
        RectTransform* rectangle = RectTransform::From(const_cast<Transform*>(transform));
        if (rectangle && rectangle->GetUiComponents().Canvas) outermostCanvas = rectangle;
    }
    if (outermostCanvas) outermostCanvas->GetUiComponents().CanvasNeedsRebuild = true;
}

}  // namespace Engine
