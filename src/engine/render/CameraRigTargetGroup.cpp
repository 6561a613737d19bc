#include "engine/core/Time.h"
#include "engine/core/TypeBuilder.h"
#include "engine/render/CameraRig.h"
#include "engine/scene/Transform.h"

namespace Engine {

void TargetMember::Describe(TypeBuilder<TargetMember>& type) {
    type.Field<&TargetMember::Target>("Target").Field<&TargetMember::Weight>("Weight").Field<&TargetMember::Radius>("Radius");
}

void TargetGroup::Describe(TypeBuilder<TargetGroup>& type) { type.Base<Component>().Field<&TargetGroup::_Members>("_Members"); }

std::vector<TargetMember>::iterator TargetGroup::FindMember(const Ref<Transform>& target) {
    return std::find_if(_Members.begin(), _Members.end(), [&](const TargetMember& member) { return member.Target == target; });
}

void TargetGroup::Add(Ref<Transform> target, float weight, float radius, float fadeSeconds) {
    if (!target) return;

    // Find the member, or add it without any weight.
    auto member = FindMember(target);
    if (member == _Members.end()) {
        member = _Members.insert(_Members.end(), TargetMember{target});
        member->CurrentWeight = 0;
    }
    member->Weight = weight;
    member->Radius = radius;
    member->IsFadingOut = false;

    // Let the current weight approach the new one, or set it at once if there is no fade.
    member->CurrentWeight = fadeSeconds <= 0 ? weight : member->EffectiveWeight();
    member->FadeSpeed = fadeSeconds > 0 ? std::abs(weight - member->CurrentWeight) / fadeSeconds : 0;
}

void TargetGroup::Remove(Ref<Transform> target, float fadeSeconds) {
    const auto member = FindMember(target);
    if (!target || member == _Members.end()) return;
    if (fadeSeconds <= 0) {
        _Members.erase(member);
        return;
    }

    // Fade the weight out. OnFrame() removes the member when its weight is 0.
    member->CurrentWeight = member->EffectiveWeight();
    member->Weight = 0;
    member->IsFadingOut = true;
    member->FadeSpeed = member->CurrentWeight / fadeSeconds;
}

void TargetGroup::RemoveDestroyed() {
    std::erase_if(_Members, [](const TargetMember& member) { return !member.Target; });
}

void TargetGroup::OnFrame() {
    for (TargetMember& member : _Members) {
        member.CurrentWeight = member.EffectiveWeight();
        const float elapsed = member.Weight > member.CurrentWeight ? Time::UnscaledDelta() : Time::Delta();
        member.CurrentWeight = Math::MoveTowards(member.CurrentWeight, member.Weight, member.FadeSpeed * elapsed);
    }
    std::erase_if(_Members, [](const TargetMember& member) { return member.IsFadingOut && member.CurrentWeight <= 0; });
}

static bool HasWeight(const TargetMember& member) { return member.Target && member.EffectiveWeight() > 0; }

bool TargetGroup::TryGetCenter(Quat worldToView, Vec3& center, Vec3& firstMember) const {
    center = Vec3(0);
    float totalWeight = 0;
    for (const TargetMember& member : _Members) {
        if (!HasWeight(member)) continue;
        const Vec3 position = worldToView * member.Target->Position();
        const bool isFirst = totalWeight == 0;
        if (isFirst) firstMember = position;
        center += position * member.EffectiveWeight();
        totalWeight += member.EffectiveWeight();
    }
    if (totalWeight <= 0) return false;
    center /= totalWeight;
    return true;
}

bool TargetGroup::TryGetBounds(Quat viewRotation, Box& box) const {
    const Quat worldToView = glm::inverse(viewRotation);
    Vec3 center;
    if (!TryGetCenter(worldToView, center, box.FirstMember)) return false;

    // Enclose the members. A member with a weight below 1 has a smaller radius and is moved towards the center, so that the view does not
    // jump when the member joins or leaves.
    box.Min = Vec2(std::numeric_limits<float>::max());
    box.Max = -box.Min;
    for (const TargetMember& member : _Members) {
        if (!HasWeight(member)) continue;
        const float weight = std::min(member.EffectiveWeight(), 1.f);
        const Vec2 position = Math::Lerp(center, worldToView * member.Target->Position(), weight);
        const Vec2 radius(member.Radius * weight);
        box.Min = glm::min(box.Min, position - radius);
        box.Max = glm::max(box.Max, position + radius);
    }
    return true;
}

}  // namespace Engine
