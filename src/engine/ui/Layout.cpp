#include "engine/ui/Layout.h"

#include <algorithm>

#include "engine/core/Resettable.h"
#include "engine/core/TypeBuilder.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {

struct LayoutState {
    std::vector<Ref<RectTransform>> MarkedGroups;  // outermost groups, whose layout includes the groups inside them
    bool IsLayingOut = false;                      // true during LayOutMarkedGroups(), whose own changes must not mark the groups again
};
LayoutState& SharedLayoutState() {
    static constinit Resettable<LayoutState> state;
    return *state;
}

bool TakesPartInLayout(RectTransform& child) {
    if (!child.GetSceneObject().IsActive()) return false;
    for (Component* component : child.GetSceneObject().Components()) {
        const auto* element = Cast<LayoutElement>(component);
        const bool ignoresLayout = element && element->IsEnabled() && element->IgnoresLayout();
        if (ignoresLayout) return false;
    }
    return true;
}

template <class Callback> void ForEachActiveChild(RectTransform& parent, const Callback& callback) {
    for (Transform& transform : parent.Children()) {
        RectTransform* child = RectTransform::From(&transform);
        if (child && child->GetSceneObject().IsActive()) callback(*child);
    }
}

// Calls the callback with the active layout groups on and below the rectangle, outer groups before inner ones.
template <class Callback> void ForEachGroupOuterFirst(RectTransform& rectangle, const Callback& callback) {
    if (LayoutGroup* group = rectangle.GetUiComponents().LayoutGroup) callback(*group);
    ForEachActiveChild(rectangle, [&](RectTransform& child) { ForEachGroupOuterFirst(child, callback); });
}

// Calls the callback with the active layout groups on and below the rectangle, inner groups before outer ones.
template <class Callback> void ForEachGroupInnerFirst(RectTransform& rectangle, const Callback& callback) {
    ForEachActiveChild(rectangle, [&](RectTransform& child) { ForEachGroupInnerFirst(child, callback); });
    if (LayoutGroup* group = rectangle.GetUiComponents().LayoutGroup) callback(*group);
}

// Walks up from the rectangle until a parent has no layout group. Returns the last object with a layout group, or null if there is none.
RectTransform* FindOutermostGroup(RectTransform& rectangle) {
    RectTransform* outermost = rectangle.GetUiComponents().LayoutGroup ? &rectangle : nullptr;
    RectTransform* parent = rectangle.ParentRectangle();
    while (parent && parent->GetUiComponents().LayoutGroup) {
        outermost = parent;
        parent = parent->ParentRectangle();
    }
    return outermost;
}

void SetSize(RectTransform& rectangle, int axis, float size) {
    Vec2 sizeDelta = rectangle.SizeDelta();
    sizeDelta[axis] += size - rectangle.Size()[axis];
    rectangle.SetSizeDelta(sizeDelta);
}

// Returns true if the size of the rectangle on this axis depends on its parent's size.
bool IsStretched(const RectTransform& rectangle, int axis) { return rectangle.AnchorMin()[axis] != rectangle.AnchorMax()[axis]; }

}  // namespace

void MarkForLayout(RectTransform& rectangle) {
    LayoutState& state = SharedLayoutState();
    if (state.IsLayingOut || rectangle.IsTemplate()) return;
    RectTransform* group = FindOutermostGroup(rectangle);
    if (!group) return;
    const bool isMarked = std::ranges::find(state.MarkedGroups, Ref(group)) != state.MarkedGroups.end();
    if (!isMarked) state.MarkedGroups.emplace_back(group);
}

static void LayOutGroupsInTree(RectTransform& outermost) {
    // Widths come first. The height of a text may depend on its width.
    ForEachGroupInnerFirst(outermost, [](LayoutGroup& group) { group.MeasureHorizontally(); });
    ForEachGroupOuterFirst(outermost, [](LayoutGroup& group) { group.ArrangeHorizontally(); });
    ForEachGroupInnerFirst(outermost, [](LayoutGroup& group) { group.MeasureVertically(); });
    ForEachGroupOuterFirst(outermost, [](LayoutGroup& group) { group.ArrangeVertically(); });
}

void LayOutMarkedGroups() {
    LayoutState& layout = SharedLayoutState();
    if (layout.MarkedGroups.empty() || layout.IsLayingOut) return;

    layout.IsLayingOut = true;
    struct ResetAtEnd {  // also resets the flag after an exception
        bool& IsLayingOut;
        ~ResetAtEnd() { IsLayingOut = false; }
    } resetAtEnd{layout.IsLayingOut};

    for (std::size_t i = 0; i < layout.MarkedGroups.size(); ++i) {
        RectTransform* outermost = layout.MarkedGroups[i].Get();
        if (outermost && outermost->GetSceneObject().IsActiveInHierarchy()) LayOutGroupsInTree(*outermost);
    }
    layout.MarkedGroups.clear();
}

// ---- LayoutElement, LayoutGroup

void LayoutElement::Describe(TypeBuilder<LayoutElement>& type) {
    type.Base<Component>()
        .Field<&LayoutElement::_MinSize>("_MinSize")
        .Field<&LayoutElement::_PreferredSize>("_PreferredSize")
        .Field<&LayoutElement::_FlexibleSize>("_FlexibleSize")
        .Field<&LayoutElement::_IgnoreLayout>("_IgnoreLayout")
        .Field<&LayoutElement::_Priority>("_Priority");
}

void LayoutElement::OnEnable() { MarkLayout(); }
void LayoutElement::OnDisable() { MarkLayout(); }

void LayoutElement::MarkLayout() {
    if (RectTransform* rectangle = RectTransform::From(&GetTransform())) MarkForLayout(*rectangle);
}

void LayoutGroup::Describe(TypeBuilder<LayoutGroup>& type) { type.Base<Component>(); }

void LayoutGroup::OnEnable() {
    RectTransform& rectangle = RectTransform::Require(*this, "LayoutGroup");
    rectangle.GetUiComponents().LayoutGroup = this;
    MarkForLayout(rectangle);
}

void LayoutGroup::OnDisable() {
    RectTransform& rectangle = RectTransform::Require(*this, "LayoutGroup");
    MarkForLayout(rectangle);
    if (rectangle.GetUiComponents().LayoutGroup == this) rectangle.GetUiComponents().LayoutGroup = nullptr;
}

// ---- LineLayout

void LineLayout::Describe(TypeBuilder<LineLayout>& type) {
    type.Base<LayoutGroup>()
        .Field<&LineLayout::_Axis>("_Axis")
        .Field<&LineLayout::_Spacing>("_Spacing")
        .Field<&LineLayout::_Padding>("_Padding")
        .Field<&LineLayout::_AlignX>("_AlignX")
        .Field<&LineLayout::_AlignY>("_AlignY")
        .Field<&LineLayout::_FitSelf>("_FitSelf");
}

void LineLayout::MarkLayout() {
    if (RectTransform* rectangle = RectTransform::From(&GetTransform())) MarkForLayout(*rectangle);
}

namespace {

// The requested size with the highest priority. Among equal priorities, the largest size counts.
struct RequestedSize {
    float Value = -1;  // -1 if no component requests a size
    int Priority = INT_MIN;

    void Merge(float newValue, int newPriority) {
        if (newValue < 0 || newPriority < Priority) return;
        Value = newPriority == Priority ? std::max(Value, newValue) : newValue;
        Priority = newPriority;
    }
};

struct RequestedSizes {
    RequestedSize Min, Preferred, Flexible;
    bool HasAny() const { return Min.Value >= 0 || Preferred.Value >= 0 || Flexible.Value >= 0; }
};

// Collects the widths or heights that the components of the child request.
RequestedSizes FindRequestedSizes(RectTransform& child, bool isHorizontal) {
    RequestedSizes requested;
    for (Component* component : child.GetSceneObject().Components()) {
        const auto* element = Cast<ILayoutElement>(component);
        if (!element || !component->IsEnabled()) continue;
        const int priority = element->LayoutPriority();
        requested.Min.Merge(isHorizontal ? element->MinWidth() : element->MinHeight(), priority);
        requested.Preferred.Merge(isHorizontal ? element->PreferredWidth() : element->PreferredHeight(), priority);
        requested.Flexible.Merge(isHorizontal ? element->FlexibleWidth() : element->FlexibleHeight(), priority);
    }
    return requested;
}

}  // namespace

// Combines the sizes that the child's components request. Unset sizes get default values.
LineLayout::LayoutSizes LineLayout::LayoutSizesOf(RectTransform& child, int axis) {
    RequestedSizes requested = FindRequestedSizes(child, axis == X);
    if (!requested.HasAny()) {
        // A child without layout sizes requests its current size or, if its anchors stretch it with the group, no space.
        const float currentSize = IsStretched(child, axis) ? 0 : child.SizeDelta()[axis];
        requested.Min.Value = currentSize;
        requested.Preferred.Value = currentSize;
    }

    // Sizes that no component has requested are negative. Use 0 instead or, for the preferred size, the minimum size.
    LayoutSizes sizes;
    sizes.Min = std::max(requested.Min.Value, 0.f);
    sizes.Preferred = std::max(requested.Preferred.Value, sizes.Min);
    sizes.Flexible = std::max(requested.Flexible.Value, 0.f);
    return sizes;
}

template <class Callback> void LineLayout::ForEachChild(const Callback& callback) const {
    for (Transform& transform : GetTransform().Children()) {
        RectTransform* child = RectTransform::From(&transform);
        if (child && TakesPartInLayout(*child)) callback(*child);
    }
}

// In the direction of the line, the sizes of the children are added. In the other direction, the largest child counts.
LineLayout::LayoutSizes LineLayout::CombineChildSizes(int axis, int& childCount) const {
    const bool isAlongAxis = axis == static_cast<int>(_Axis);
    const auto combine = [isAlongAxis](float total, float size) { return isAlongAxis ? total + size : std::max(total, size); };
    LayoutSizes total{0, 0, 0};
    childCount = 0;
    ForEachChild([&](RectTransform& child) {
        const LayoutSizes sizes = LayoutSizesOf(child, axis);
        total.Min = combine(total.Min, sizes.Min);
        total.Preferred = combine(total.Preferred, sizes.Preferred);
        total.Flexible = combine(total.Flexible, sizes.Flexible);
        ++childCount;
    });
    return total;
}

void LineLayout::Measure(int axis) {
    int childCount = 0;
    const LayoutSizes total = CombineChildSizes(axis, childCount);

    // Add the gaps between the children and the padding around them.
    const bool isAlongAxis = axis == static_cast<int>(_Axis);
    const float totalSpacing = isAlongAxis && childCount > 1 ? _Spacing * static_cast<float>(childCount - 1) : 0;
    const float paddingAndSpacing = TotalPadding(axis) + totalSpacing;
    _sizes[axis].Min = total.Min + paddingAndSpacing;
    _sizes[axis].Preferred = total.Preferred + paddingAndSpacing;
    _sizes[axis].Flexible = total.Flexible > 0 ? total.Flexible : -1;  // -1 means unset
}

void LineLayout::Arrange(int axis) {
    RectTransform& rectangle = RectTransform::Require(*this, "LayoutGroup");
    const bool isAlongAxis = axis == static_cast<int>(_Axis);
    if (isAlongAxis && _FitSelf) SetSize(rectangle, axis, _sizes[axis].Preferred);
    const float space = rectangle.Size()[axis] - TotalPadding(axis);
    if (isAlongAxis)
        ArrangeAlongAxis(axis, space);
    else
        ArrangeAcrossAxis(axis, space);
}

float LineLayout::Alignment(int axis) const {
    const float alignment = axis == X ? static_cast<float>(_AlignX) : static_cast<float>(_AlignY);  // 0, 1 or 2
    return alignment / 2;
}

// If there is too little space, all children shrink by the same ratio. 0 stands for their minimum sizes, 1 for their preferred sizes.
float LineLayout::PreferredRatio(const LayoutSizes& total, float space) {
    const float shrinkableSize = total.Preferred - total.Min;
    const bool mustShrink = space <= total.Preferred && shrinkableSize > 0;
    return mustShrink ? std::clamp((space - total.Min) / shrinkableSize, 0.f, 1.f) : 1;
}

void LineLayout::ArrangeAlongAxis(int axis, float space) {
    int childCount = 0;
    const LayoutSizes total = CombineChildSizes(axis, childCount);
    const float spaceForChildren = space - _Spacing * static_cast<float>(std::max(childCount - 1, 0));
    const float preferredRatio = PreferredRatio(total, spaceForChildren);
    const float surplus = std::max(spaceForChildren - total.Preferred, 0.f);

    const bool hasFlexibleChildren = total.Flexible > 0;  // they fill the whole space, so nothing is left to align
    float offset = PaddingBefore(axis) + (hasFlexibleChildren ? 0 : surplus * Alignment(axis));
    ForEachChild([&](RectTransform& child) {
        const LayoutSizes sizes = LayoutSizesOf(child, axis);
        float size = sizes.Min + (sizes.Preferred - sizes.Min) * preferredRatio;
        if (hasFlexibleChildren) size += surplus * sizes.Flexible / total.Flexible;
        SetChildRect(child, axis, offset, size);
        offset += size + _Spacing;
    });
}

void LineLayout::ArrangeAcrossAxis(int axis, float space) {
    ForEachChild([&](RectTransform& child) {
        const LayoutSizes sizes = LayoutSizesOf(child, axis);
        const bool followsGroup = sizes.Preferred == 0 && IsStretched(child, axis);  // the anchors determine the size of the child
        if (followsGroup) return;
        const float size = sizes.Flexible > 0 ? space : std::clamp(space, sizes.Min, sizes.Preferred);
        const float offset = PaddingBefore(axis) + (space - size) * Alignment(axis);
        SetChildRect(child, axis, offset, size);
    });
}

void LineLayout::SetChildRect(RectTransform& child, int axis, float offset, float size) const {
    SetSize(child, axis, size);

    // Move the child by the difference between its new and its current position.
    const Rect groupRect = RectTransform::Require(*this, "LayoutGroup").LocalRect();
    const float childStart = axis == X ? groupRect.x + offset : groupRect.y + groupRect.height - offset - size;  // left or bottom edge
    const float pivotPosition = childStart + size * child.Pivot()[axis];
    Vec2 anchoredPosition = child.AnchoredPosition();
    anchoredPosition[axis] += pivotPosition - child.LocalPosition()[axis];
    child.SetAnchoredPosition(anchoredPosition);
}

}  // namespace Engine
