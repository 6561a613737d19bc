#include "engine/ui/Layout.h"

#include <algorithm>

#include "engine/core/ProcessState.h"
#include "engine/core/TypeBuilder.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {

struct MarkedGroups {
    std::vector<Ref<RectTransform>> Groups;  // only the top-most group of each branch
    bool IsLayingOut = false;                // true during LayOutMarkedGroups(), when changes of rectangles must not mark groups
};
MarkedGroups& Shared() {
    static constinit ProcessState<MarkedGroups> marked;
    return *marked;
}

bool TakesPartInLayout(RectTransform& child) {
    if (!child.GetSceneObject().IsActive()) return false;
    for (Component* component : child.GetSceneObject().Components())
        if (auto* element = Cast<LayoutElement>(component); element && element->IsEnabled() && element->IgnoresLayout()) return false;
    return true;
}

template <class Callback> void ForEachGroupOuterFirst(RectTransform& group, const Callback& callback) {
    if (LayoutGroup* layout = group.Parts().Layout) callback(*layout);
    for (Transform& transform : group.Children())
        if (RectTransform* child = RectTransform::From(&transform); child && child->GetSceneObject().IsActive())
            ForEachGroupOuterFirst(*child, callback);
}

template <class Callback> void ForEachGroupInnerFirst(RectTransform& group, const Callback& callback) {
    for (Transform& transform : group.Children())
        if (RectTransform* child = RectTransform::From(&transform); child && child->GetSceneObject().IsActive())
            ForEachGroupInnerFirst(*child, callback);
    if (LayoutGroup* layout = group.Parts().Layout) callback(*layout);
}

void SetSize(RectTransform& rectangle, int axis, float size) {
    Vec2 delta = rectangle.SizeDelta();
    delta[axis] += size - rectangle.Size()[axis];
    rectangle.SetSizeDelta(delta);
}

}  // namespace

void MarkForLayout(RectTransform& rectangle) {
    MarkedGroups& marked = Shared();
    if (marked.IsLayingOut || rectangle.IsTemplate()) return;
    RectTransform* topGroup = nullptr;
    for (RectTransform* ancestor = &rectangle; ancestor; ancestor = ancestor->ParentRectangle()) {
        if (ancestor->Parts().Layout)
            topGroup = ancestor;
        else if (ancestor != &rectangle)
            break;
    }
    if (topGroup && std::find(marked.Groups.begin(), marked.Groups.end(), Ref(topGroup)) == marked.Groups.end())
        marked.Groups.emplace_back(topGroup);
}

void LayOutMarkedGroups() {
    MarkedGroups& marked = Shared();
    if (marked.Groups.empty() || marked.IsLayingOut) return;
    marked.IsLayingOut = true;
    struct ResetAtEnd {
        bool& IsLayingOut;
        ~ResetAtEnd() { IsLayingOut = false; }
    } resetAtEnd{marked.IsLayingOut};

    for (std::size_t i = 0; i < marked.Groups.size(); ++i) {
        RectTransform* group = marked.Groups[i].Get();
        if (!group || !group->GetSceneObject().IsActiveInHierarchy()) continue;
        ForEachGroupInnerFirst(*group, [](LayoutGroup& layout) { layout.MeasureHorizontally(); });
        ForEachGroupOuterFirst(*group, [](LayoutGroup& layout) { layout.ArrangeHorizontally(); });
        ForEachGroupInnerFirst(*group, [](LayoutGroup& layout) { layout.MeasureVertically(); });
        ForEachGroupOuterFirst(*group, [](LayoutGroup& layout) { layout.ArrangeVertically(); });
    }
    marked.Groups.clear();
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
    rectangle.Parts().Layout = this;
    MarkForLayout(rectangle);
}

void LayoutGroup::OnDisable() {
    RectTransform& rectangle = RectTransform::Require(*this, "LayoutGroup");
    MarkForLayout(rectangle);
    if (rectangle.Parts().Layout == this) rectangle.Parts().Layout = nullptr;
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

LineLayout::LayoutSizes LineLayout::SizesOf(RectTransform& child, int axis) {
    LayoutSizes sizes;
    int priorities[3] = {INT_MIN, INT_MIN, INT_MIN};  // of the components that have set the three sizes
    for (Component* component : child.GetSceneObject().Components()) {
        const auto* element = Cast<ILayoutElement>(component);
        if (!element || !component->IsEnabled()) continue;
        const int priority = element->LayoutPriority();
        const auto apply = [priority](float& size, int& sizePriority, float newSize) {
            if (newSize < 0 || priority < sizePriority) return;
            size = priority == sizePriority ? std::max(size, newSize) : newSize;
            sizePriority = priority;
        };
        apply(sizes.Min, priorities[0], axis == 0 ? element->MinWidth() : element->MinHeight());
        apply(sizes.Preferred, priorities[1], axis == 0 ? element->PreferredWidth() : element->PreferredHeight());
        apply(sizes.Flexible, priorities[2], axis == 0 ? element->FlexibleWidth() : element->FlexibleHeight());
    }
    if (sizes.Min < 0 && sizes.Preferred < 0 && sizes.Flexible < 0) {  // keeps its authored size; a stretched child has none
        const bool isStretched = child.AnchorMin()[axis] != child.AnchorMax()[axis];
        sizes.Min = sizes.Preferred = isStretched ? 0 : child.SizeDelta()[axis];
    }
    sizes.Min = std::max(sizes.Min, 0.f);
    sizes.Preferred = std::max(sizes.Preferred, sizes.Min);
    sizes.Flexible = std::max(sizes.Flexible, 0.f);
    return sizes;
}

template <class Callback> void LineLayout::ForEachChild(const Callback& callback) const {
    for (Transform& transform : GetTransform().Children())
        if (RectTransform* child = RectTransform::From(&transform); child && TakesPartInLayout(*child)) callback(*child);
}

void LineLayout::Measure(int axis) {
    const bool isAlong = axis == static_cast<int>(_Axis);
    LayoutSizes total{0, 0, 0};
    int count = 0;
    ForEachChild([&](RectTransform& child) {
        const LayoutSizes sizes = SizesOf(child, axis);
        total.Min = isAlong ? total.Min + sizes.Min : std::max(total.Min, sizes.Min);
        total.Preferred = isAlong ? total.Preferred + sizes.Preferred : std::max(total.Preferred, sizes.Preferred);
        total.Flexible = isAlong ? total.Flexible + sizes.Flexible : std::max(total.Flexible, sizes.Flexible);
        ++count;
    });
    const float paddingAndSpacing = Padding(axis) + (isAlong && count > 1 ? _Spacing * static_cast<float>(count - 1) : 0);
    _sizes[axis] = {total.Min + paddingAndSpacing, total.Preferred + paddingAndSpacing, total.Flexible > 0 ? total.Flexible : -1};
}

void LineLayout::Arrange(int axis) {
    RectTransform& self = RectTransform::Require(*this, "LayoutGroup");
    const bool isAlong = axis == static_cast<int>(_Axis);
    if (isAlong && _FitSelf) SetSize(self, axis, _sizes[axis].Preferred);
    const float space = self.Size()[axis] - Padding(axis);
    if (isAlong)
        ArrangeAlong(axis, space);
    else
        ArrangeAcross(axis, space);
}

float LineLayout::Alignment(int axis) const { return (axis == 0 ? static_cast<float>(_AlignX) : static_cast<float>(_AlignY)) / 2; }

void LineLayout::ArrangeAlong(int axis, float space) {
    LayoutSizes total{0, 0, 0};
    int count = 0;
    ForEachChild([&](RectTransform& child) {
        const LayoutSizes sizes = SizesOf(child, axis);
        total.Min += sizes.Min, total.Preferred += sizes.Preferred, total.Flexible += sizes.Flexible;
        ++count;
    });
    space -= _Spacing * static_cast<float>(std::max(count - 1, 0));

    const float surplus = std::max(space - total.Preferred, 0.f), shrinkable = total.Preferred - total.Min;
    // 0 gives all children their minimum size, 1 their preferred size.
    const float preferredRatio = surplus > 0 || shrinkable <= 0 ? 1 : std::clamp((space - total.Min) / shrinkable, 0.f, 1.f);
    float offset = PaddingBefore(axis) + (total.Flexible > 0 ? 0 : surplus * Alignment(axis));
    ForEachChild([&](RectTransform& child) {
        const LayoutSizes sizes = SizesOf(child, axis);
        float size = sizes.Min + (sizes.Preferred - sizes.Min) * preferredRatio;
        if (total.Flexible > 0) size += surplus * sizes.Flexible / total.Flexible;
        SetChild(child, axis, offset, size);
        offset += size + _Spacing;
    });
}

void LineLayout::ArrangeAcross(int axis, float space) {
    ForEachChild([&](RectTransform& child) {
        const LayoutSizes sizes = SizesOf(child, axis);
        if (sizes.Preferred == 0 && child.AnchorMin()[axis] != child.AnchorMax()[axis]) return;  // a stretched child follows the group
        const float size = sizes.Flexible > 0 ? space : std::clamp(space, sizes.Min, sizes.Preferred);
        SetChild(child, axis, PaddingBefore(axis) + (space - size) * Alignment(axis), size);
    });
}

void LineLayout::SetChild(RectTransform& child, int axis, float offset, float size) const {
    SetSize(child, axis, size);
    const Rect area = RectTransform::Require(*this, "LayoutGroup").LocalRect();
    const float start = axis == 0 ? area.x + offset : area.y + area.height - offset - size;  // left or bottom edge of the child
    Vec2 position = child.AnchoredPosition();
    position[axis] += start + size * child.Pivot()[axis] - child.LocalPosition()[axis];
    child.SetAnchoredPosition(position);
}

}  // namespace Engine
