#include "engine/core/Time.h"
#include "engine/core/TypeBuilder.h"
#include "engine/render/CameraRig.h"
#include "engine/scene/Transform.h"

namespace Engine {

void TargetMember::Describe(TypeBuilder<TargetMember>& type) {
    type.Field<&TargetMember::Target>("Target").Field<&TargetMember::Weight>("Weight").Field<&TargetMember::Radius>("Radius");
}

void TargetGroup::Describe(TypeBuilder<TargetGroup>& type) { type.Base<Component>().Field<&TargetGroup::_Members>("_Members"); }

void TargetGroup::Add(Ref<Transform> target, float weight, float radius, float fadeSeconds) {
    if (!target) return;
    auto member = std::find_if(_Members.begin(), _Members.end(), [&](const TargetMember& existing) { return existing.Target == target; });
    if (member == _Members.end()) {
        member = _Members.insert(member, TargetMember{target});
        member->CurrentWeight = 0;
    }
    member->Weight = weight;
    member->Radius = radius;
    member->IsLeaving = false;
    if (fadeSeconds <= 0 || member->CurrentWeight < 0) member->CurrentWeight = weight;
    member->FadeSpeed = fadeSeconds > 0 ? std::abs(weight - member->CurrentWeight) / fadeSeconds : 0;
}

void TargetGroup::Remove(Ref<Transform> target, float fadeSeconds) {
    auto member = std::find_if(_Members.begin(), _Members.end(), [&](const TargetMember& existing) { return existing.Target == target; });
    if (!target || member == _Members.end()) return;
    if (fadeSeconds <= 0) {
        _Members.erase(member);
        return;
    }
    if (member->CurrentWeight < 0) member->CurrentWeight = member->Weight;
    member->Weight = 0;
    member->IsLeaving = true;
    member->FadeSpeed = member->CurrentWeight / fadeSeconds;
}

void TargetGroup::RemoveDestroyed() {
    std::erase_if(_Members, [](const TargetMember& member) { return !member.Target; });
}

void TargetGroup::OnFrame() {
    for (TargetMember& member : _Members) {
        if (member.CurrentWeight < 0) member.CurrentWeight = member.Weight;
        const float time = member.Weight > member.CurrentWeight ? Time::UnscaledDelta() : Time::Delta();
        member.CurrentWeight = Math::MoveTowards(member.CurrentWeight, member.Weight, member.FadeSpeed * time);
    }
    std::erase_if(_Members, [](const TargetMember& member) { return member.IsLeaving && member.CurrentWeight <= 0; });
}

// Members of small weight count as smaller and nearer to the center of the group, so that the view does not jump when a member joins.
bool TargetGroup::TryGetBounds(Quat view, Box& box) const {
    const Quat toView = glm::inverse(view);
    auto weightOf = [](const TargetMember& member) { return member.CurrentWeight < 0 ? member.Weight : member.CurrentWeight; };
    Vec3 center(0);
    float weights = 0;
    for (const TargetMember& member : _Members) {
        if (!member.Target || weightOf(member) <= 0) continue;
        const Vec3 position = toView * member.Target->Position();
        if (weights == 0) box.First = position;
        center += position * weightOf(member);
        weights += weightOf(member);
    }
    if (weights <= 0) return false;
    center /= weights;
    box.Min = Vec2(std::numeric_limits<float>::max());
    box.Max = -box.Min;
    for (const TargetMember& member : _Members) {
        if (!member.Target || weightOf(member) <= 0) continue;
        const float weight = std::min(weightOf(member), 1.f);
        const Vec2 position = Math::Lerp(center, toView * member.Target->Position(), weight), radius(member.Radius * weight);
        box.Min = glm::min(box.Min, position - radius);
        box.Max = glm::max(box.Max, position + radius);
    }
    return true;
}

}  // namespace Engine
