#include "engine/ui/Layout.h"

#include <algorithm>
#include <optional>

#include "engine/core/Resettable.h"
#include "engine/core/ScopeExit.h"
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
    const ScopeExit resetFlag([&layout] { layout.IsLayingOut = false; });  // also after an exception
    for (const Ref<RectTransform>& outermost : layout.MarkedGroups)
        if (outermost && outermost->GetSceneObject().IsActiveInHierarchy()) LayOutGroupsInTree(*outermost);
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
    std::optional<float> Value;  // nullopt if no component requests a size
    int Priority = INT_MIN;

    void AddRequest(float newValue, int newPriority) {
        const bool isUnset = newValue < 0;
        if (isUnset || newPriority < Priority) return;
        const bool hasSamePriority = Value && newPriority == Priority;
        Value = hasSamePriority ? std::max(*Value, newValue) : newValue;
        Priority = newPriority;
    }
};

struct RequestedSizes {
    RequestedSize Min, Preferred, Flexible;
    bool HasAny() const { return Min.Value || Preferred.Value || Flexible.Value; }
};

// Collects the widths or heights that the components of the child request.
RequestedSizes FindRequestedSizes(RectTransform& child, bool isHorizontal) {
    RequestedSizes requested;
    for (Component* component : child.GetSceneObject().Components()) {
        const auto* element = Cast<ILayoutElement>(component);
        if (!element || !component->IsEnabled()) continue;
        const int priority = element->LayoutPriority();
        if (isHorizontal) {
            requested.Min.AddRequest(element->MinWidth(), priority);
            requested.Preferred.AddRequest(element->PreferredWidth(), priority);
            requested.Flexible.AddRequest(element->FlexibleWidth(), priority);
        } else {
            requested.Min.AddRequest(element->MinHeight(), priority);
            requested.Preferred.AddRequest(element->PreferredHeight(), priority);
            requested.Flexible.AddRequest(element->FlexibleHeight(), priority);
        }
    }
    return requested;
}

}  // namespace

// A child without layout sizes keeps its current size. If its anchors stretch it with the group, it gets no space.
static float SizeWithoutRequests(const RectTransform& child, int axis) {
    return IsStretched(child, axis) ? 0 : std::max(child.SizeDelta()[axis], 0.f);
}

// Combines the sizes that the child's components request. Unset sizes get default values.
LineLayout::LayoutSizes LineLayout::LayoutSizesOf(RectTransform& child, int axis) {
    const RequestedSizes requested = FindRequestedSizes(child, axis == X);
    if (!requested.HasAny()) {
        const float size = SizeWithoutRequests(child, axis);
        return {.Min = size, .Preferred = size, .Flexible = 0};
    }

    LayoutSizes sizes;
    sizes.Min = requested.Min.Value.value_or(0);
    sizes.Preferred = std::max(requested.Preferred.Value.value_or(0), sizes.Min);
    sizes.Flexible = requested.Flexible.Value.value_or(0);
    return sizes;
}

template <class Callback> void LineLayout::ForEachChild(const Callback& callback) const {
    for (Transform& transform : GetTransform().Children()) {
        RectTransform* child = RectTransform::From(&transform);
        if (child && TakesPartInLayout(*child)) callback(*child);
    }
}

// On the main axis, the sizes of the children are added. On the cross axis, the largest child counts.
LineLayout::CombinedSizes LineLayout::CombineChildSizes(int axis) const {
    const bool isMainAxis = IsMainAxis(axis);
    const auto addOrMax = [isMainAxis](float total, float size) { return isMainAxis ? total + size : std::max(total, size); };
    LayoutSizes total{0, 0, 0};
    int childCount = 0;
    ForEachChild([&](RectTransform& child) {
        const LayoutSizes sizes = LayoutSizesOf(child, axis);
        total.Min = addOrMax(total.Min, sizes.Min);
        total.Preferred = addOrMax(total.Preferred, sizes.Preferred);
        total.Flexible = addOrMax(total.Flexible, sizes.Flexible);
        ++childCount;
    });
    const int gapCount = isMainAxis ? std::max(childCount - 1, 0) : 0;
    return {.Total = total, .Spacing = _Spacing * static_cast<float>(gapCount)};
}

void LineLayout::Measure(int axis) {
    const CombinedSizes children = CombineChildSizes(axis);
    const float paddingAndSpacing = TotalPadding(axis) + children.Spacing;
    LayoutSizes& groupSizes = _sizes[axis];
    groupSizes.Min = children.Total.Min + paddingAndSpacing;
    groupSizes.Preferred = children.Total.Preferred + paddingAndSpacing;
    groupSizes.Flexible = children.Total.Flexible > 0 ? children.Total.Flexible : -1;  // -1 means unset
}

void LineLayout::Arrange(int axis) {
    RectTransform& rectangle = RectTransform::Require(*this, "LayoutGroup");
    const bool isMainAxis = IsMainAxis(axis);
    if (isMainAxis && _FitSelf) SetSize(rectangle, axis, _sizes[axis].Preferred);

    const float availableSize = rectangle.Size()[axis] - TotalPadding(axis);
    if (isMainAxis)
        ArrangeOnMainAxis(axis, availableSize);
    else
        ArrangeOnCrossAxis(axis, availableSize);
}

float LineLayout::Alignment(int axis) const {
    const float alignment = axis == X ? static_cast<float>(_AlignX) : static_cast<float>(_AlignY);  // 0, 1 or 2
    return alignment / 2;
}

// Returns how far the children can grow from their minimum sizes (0) to their preferred sizes (1). The ratio is the same for all children.
float LineLayout::GrowthRatio(const LayoutSizes& total, float availableSize) {
    const float maxGrowth = total.Preferred - total.Min;
    const bool isLimited = availableSize <= total.Preferred && maxGrowth > 0;
    return isLimited ? std::clamp((availableSize - total.Min) / maxGrowth, 0.f, 1.f) : 1;
}

// Returns the size of a child on the main axis. `total` contains the sums of the sizes of all children, which share `availableSize`.
float LineLayout::SizeOfChild(const LayoutSizes& child, const LayoutSizes& total, float availableSize) {
    const float size = child.Min + (child.Preferred - child.Min) * GrowthRatio(total, availableSize);
    const bool hasFlexibleChildren = total.Flexible > 0;
    if (!hasFlexibleChildren) return size;

    const float surplus = std::max(availableSize - total.Preferred, 0.f);
    return size + surplus * child.Flexible / total.Flexible;
}

void LineLayout::ArrangeOnMainAxis(int axis, float availableSize) {
    const CombinedSizes children = CombineChildSizes(axis);
    const float sizeForChildren = availableSize - children.Spacing;
    float offset = PaddingBefore(axis);

    // Flexible children fill the whole group. Without them, align the children within the group.
    const bool hasFlexibleChildren = children.Total.Flexible > 0;
    if (!hasFlexibleChildren) offset += std::max(sizeForChildren - children.Total.Preferred, 0.f) * Alignment(axis);

    ForEachChild([&](RectTransform& child) {
        const float childSize = SizeOfChild(LayoutSizesOf(child, axis), children.Total, sizeForChildren);
        SetChildRect(child, axis, offset, childSize);
        offset += childSize + _Spacing;
    });
}

void LineLayout::ArrangeOnCrossAxis(int axis, float availableSize) {
    ForEachChild([&](RectTransform& child) {
        const LayoutSizes sizes = LayoutSizesOf(child, axis);
        const bool followsGroup = sizes.Preferred == 0 && IsStretched(child, axis);  // the anchors determine the size of the child
        if (followsGroup) return;
        const float size = sizes.Flexible > 0 ? availableSize : std::clamp(availableSize, sizes.Min, sizes.Preferred);
        const float offset = PaddingBefore(axis) + (availableSize - size) * Alignment(axis);
        SetChildRect(child, axis, offset, size);
    });
}

// Returns the left or the bottom edge of a child, in the local space of the group.
float LineLayout::StartOfChild(int axis, float offset, float size) const {
    const Rect groupRect = RectTransform::Require(*this, "LayoutGroup").LocalRect();
    if (axis == X) return groupRect.x + offset;

    // Vertical offsets count down from the top, but y points up.
    const float groupTop = groupRect.y + groupRect.height;
    return groupTop - offset - size;
}

void LineLayout::SetChildRect(RectTransform& child, int axis, float offset, float size) const {
    SetSize(child, axis, size);

    const float newPosition = StartOfChild(axis, offset, size) + size * child.Pivot()[axis];
    const float movement = newPosition - child.LocalPosition()[axis];
    Vec2 anchoredPosition = child.AnchoredPosition();
    anchoredPosition[axis] += movement;
    child.SetAnchoredPosition(anchoredPosition);
}

}  // namespace Engine
