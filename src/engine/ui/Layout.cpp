#include "engine/ui/Layout.h"

#include <algorithm>

#include "engine/core/ProcessState.h"
#include "engine/core/TypeBuilder.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {

struct Marked {
    std::vector<Ref<RectTransform>> Groups;  // the top-most one of each chain
    bool IsLayingOut = false;                // its own writes mark nothing
};
Marked& TheMarked() {
    static constinit ProcessState<Marked> marked;
    return *marked;
}

bool IsPlaced(RectTransform& child) {  // takes part in its parent's layout
    if (!child.GetSceneObject().IsActive()) return false;
    for (Component* component : child.GetSceneObject().Components())
        if (auto* element = Cast<LayoutElement>(component); element && element->IsEnabled() && element->IgnoreLayout()) return false;
    return true;
}

template <class Step> void Inward(RectTransform& group, const Step& step) {
    if (LayoutGroup* layout = group.Parts().Layout) step(*layout);
    for (int i = 0; i < group.ChildCount(); ++i)
        if (RectTransform* child = RectTransform::From(&group.Child(i)); child && child->GetSceneObject().IsActive()) Inward(*child, step);
}

template <class Step> void Outward(RectTransform& group, const Step& step) {
    for (int i = 0; i < group.ChildCount(); ++i)
        if (RectTransform* child = RectTransform::From(&group.Child(i)); child && child->GetSceneObject().IsActive()) Outward(*child, step);
    if (LayoutGroup* layout = group.Parts().Layout) step(*layout);
}

void SetSize(RectTransform& rectangle, int axis, float size) {
    Vec2 delta = rectangle.SizeDelta();
    delta[axis] += size - rectangle.Size()[axis];
    rectangle.SetSizeDelta(delta);
}

}  // namespace

void MarkForLayout(RectTransform& rectangle) {
    Marked& marked = TheMarked();
    if (marked.IsLayingOut || rectangle.IsTemplate()) return;
    RectTransform* top = nullptr;
    for (RectTransform* each = &rectangle; each; each = each->ParentRectangle()) {
        if (each->Parts().Layout)
            top = each;
        else if (each != &rectangle)
            break;
    }
    if (top && std::find(marked.Groups.begin(), marked.Groups.end(), Ref(top)) == marked.Groups.end()) marked.Groups.emplace_back(top);
}

void LayOutMarked() {
    Marked& marked = TheMarked();
    if (marked.Groups.empty() || marked.IsLayingOut) return;
    struct Guard {
        bool& IsLayingOut;
        ~Guard() { IsLayingOut = false; }
    } guard{marked.IsLayingOut = true};
    for (std::size_t i = 0; i < marked.Groups.size(); ++i) {
        RectTransform* group = marked.Groups[i].Get();
        if (!group || !group->GetSceneObject().IsActiveInHierarchy()) continue;
        Outward(*group, [](LayoutGroup& layout) { layout.ComputeHorizontal(); });
        Inward(*group, [](LayoutGroup& layout) { layout.SetHorizontal(); });
        Outward(*group, [](LayoutGroup& layout) { layout.ComputeVertical(); });
        Inward(*group, [](LayoutGroup& layout) { layout.SetVertical(); });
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

void LayoutElement::OnEnable() { MarkAround(); }
void LayoutElement::OnDisable() { MarkAround(); }

void LayoutElement::MarkAround() {
    if (RectTransform* rectangle = RectTransform::From(&GetTransform())) MarkForLayout(*rectangle);
}

void LayoutGroup::Describe(TypeBuilder<LayoutGroup>& type) { type.Base<Component>(); }

void LayoutGroup::OnEnable() {
    RectTransform& rectangle = RectTransform::Of(*this, "LayoutGroup");
    rectangle.Parts().Layout = this;
    MarkForLayout(rectangle);
}

void LayoutGroup::OnDisable() {
    RectTransform& rectangle = RectTransform::Of(*this, "LayoutGroup");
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

void LineLayout::MarkSelf() {
    if (RectTransform* rectangle = RectTransform::From(&GetTransform())) MarkForLayout(*rectangle);
}

LineLayout::Wants LineLayout::WantsOf(RectTransform& child, int axis) {
    Wants wants;
    int priorities[3] = {INT_MIN, INT_MIN, INT_MIN};
    for (Component* component : child.GetSceneObject().Components()) {
        const auto* element = Cast<ILayoutElement>(component);
        if (!element || !component->IsEnabled()) continue;
        const int priority = element->LayoutPriority();
        const auto take = [priority](float& value, int& decided, float offered) {
            if (offered < 0 || priority < decided) return;
            value = priority == decided ? std::max(value, offered) : offered;
            decided = priority;
        };
        take(wants.Min, priorities[0], axis == 0 ? element->MinWidth() : element->MinHeight());
        take(wants.Preferred, priorities[1], axis == 0 ? element->PreferredWidth() : element->PreferredHeight());
        take(wants.Flexible, priorities[2], axis == 0 ? element->FlexibleWidth() : element->FlexibleHeight());
    }
    if (wants.Min < 0 && wants.Preferred < 0 && wants.Flexible < 0) {  // asks for nothing: as authored; stretched, it has no own size
        const bool isStretched = child.AnchorMin()[axis] != child.AnchorMax()[axis];
        wants.Min = wants.Preferred = isStretched ? 0 : child.SizeDelta()[axis];
    }
    wants.Min = std::max(wants.Min, 0.f);
    wants.Preferred = std::max(wants.Preferred, wants.Min);
    wants.Flexible = std::max(wants.Flexible, 0.f);
    return wants;
}

template <class Take> void LineLayout::ForEachChild(const Take& take) const {
    Transform& self = GetTransform();
    for (int i = 0; i < self.ChildCount(); ++i)
        if (RectTransform* child = RectTransform::From(&self.Child(i)); child && IsPlaced(*child)) take(*child);
}

void LineLayout::Compute(int axis) {
    const bool isAlong = axis == static_cast<int>(_Axis);
    Wants total{0, 0, 0};
    int count = 0;
    ForEachChild([&](RectTransform& child) {
        const Wants wants = WantsOf(child, axis);
        total.Min = isAlong ? total.Min + wants.Min : std::max(total.Min, wants.Min);
        total.Preferred = isAlong ? total.Preferred + wants.Preferred : std::max(total.Preferred, wants.Preferred);
        total.Flexible = isAlong ? total.Flexible + wants.Flexible : std::max(total.Flexible, wants.Flexible);
        ++count;
    });
    const float around = Padding(axis) + (isAlong && count > 1 ? _Spacing * static_cast<float>(count - 1) : 0);
    _wants[axis] = {total.Min + around, total.Preferred + around, total.Flexible > 0 ? total.Flexible : -1};
}

void LineLayout::Place(int axis) {
    RectTransform& self = RectTransform::Of(*this, "LayoutGroup");
    const bool isAlong = axis == static_cast<int>(_Axis);
    if (isAlong && _FitSelf) SetSize(self, axis, _wants[axis].Preferred);
    const float room = self.Size()[axis] - Padding(axis);
    if (isAlong)
        PlaceLine(axis, room);
    else
        PlaceAcross(axis, room);
}

float LineLayout::Lead(int axis) const { return (axis == 0 ? static_cast<float>(_AlignX) : static_cast<float>(_AlignY)) / 2; }

void LineLayout::PlaceLine(int axis, float room) {
    Wants total{0, 0, 0};
    int count = 0;
    ForEachChild([&](RectTransform& child) {
        const Wants wants = WantsOf(child, axis);
        total.Min += wants.Min, total.Preferred += wants.Preferred, total.Flexible += wants.Flexible;
        ++count;
    });
    room -= _Spacing * static_cast<float>(std::max(count - 1, 0));
    const float surplus = std::max(room - total.Preferred, 0.f), span = total.Preferred - total.Min;
    const float part = surplus > 0 || span <= 0 ? 1 : std::clamp((room - total.Min) / span, 0.f, 1.f);  // from minimum to preferred
    float offset = PaddingBefore(axis) + (total.Flexible > 0 ? 0 : surplus * Lead(axis));
    ForEachChild([&](RectTransform& child) {
        const Wants wants = WantsOf(child, axis);
        float size = wants.Min + (wants.Preferred - wants.Min) * part;
        if (total.Flexible > 0) size += surplus * wants.Flexible / total.Flexible;
        PutChild(child, axis, offset, size);
        offset += size + _Spacing;
    });
}

void LineLayout::PlaceAcross(int axis, float room) {
    ForEachChild([&](RectTransform& child) {
        const Wants wants = WantsOf(child, axis);
        if (wants.Preferred == 0 && child.AnchorMin()[axis] != child.AnchorMax()[axis]) return;  // stretched: follows by itself
        const float size = wants.Flexible > 0 ? room : std::clamp(room, wants.Min, wants.Preferred);
        PutChild(child, axis, PaddingBefore(axis) + (room - size) * Lead(axis), size);
    });
}

void LineLayout::PutChild(RectTransform& child, int axis, float offset, float size) const {
    SetSize(child, axis, size);
    const Rect around = RectTransform::Of(*this, "LayoutGroup").LocalRect();
    const float corner = axis == 0 ? around.x + offset : around.y + around.height - offset - size;
    Vec2 position = child.AnchoredPosition();
    position[axis] += corner + size * child.Pivot()[axis] - child.LocalPosition()[axis];
    child.SetAnchoredPosition(position);
}

}  // namespace Engine
