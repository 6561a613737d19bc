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
    auto member = std::find_if(_Members.begin(), _Members.end(), [&](const TargetMember& known) { return known.Target == target; });
    if (member == _Members.end()) {
        member = _Members.insert(member, TargetMember{target});
        member->Present = 0;
    }
    member->Weight = weight;
    member->Radius = radius;
    member->IsLeaving = false;
    if (fadeSeconds <= 0 || member->Present < 0) member->Present = weight;
    member->Change = fadeSeconds > 0 ? std::abs(weight - member->Present) / fadeSeconds : 0;
}

void TargetGroup::Remove(Ref<Transform> target, float fadeSeconds) {
    auto member = std::find_if(_Members.begin(), _Members.end(), [&](const TargetMember& known) { return known.Target == target; });
    if (!target || member == _Members.end()) return;
    if (fadeSeconds <= 0) {
        _Members.erase(member);
        return;
    }
    if (member->Present < 0) member->Present = member->Weight;
    member->Weight = 0;
    member->IsLeaving = true;
    member->Change = member->Present / fadeSeconds;
}

void TargetGroup::RemoveMissing() {
    std::erase_if(_Members, [](const TargetMember& member) { return !member.Target; });
}

void TargetGroup::OnFrame() {
    for (TargetMember& member : _Members) {
        if (member.Present < 0) member.Present = member.Weight;
        const float time = member.Weight > member.Present ? Time::UnscaledDelta() : Time::Delta();
        member.Present = Math::MoveTowards(member.Present, member.Weight, member.Change * time);
    }
    std::erase_if(_Members, [](const TargetMember& member) { return member.IsLeaving && member.Present <= 0; });
}

// A member of small weight counts near the middle of all and small, so that a new one enters without a jump.
bool TargetGroup::Enclose(Quat view, Box& box) const {
    const Quat toView = glm::inverse(view);
    auto weightOf = [](const TargetMember& member) { return member.Present < 0 ? member.Weight : member.Present; };
    Vec3 middle(0);
    float weights = 0;
    for (const TargetMember& member : _Members) {
        if (!member.Target || weightOf(member) <= 0) continue;
        const Vec3 place = toView * member.Target->Position();
        if (weights == 0) box.First = place;
        middle += place * weightOf(member);
        weights += weightOf(member);
    }
    if (weights <= 0) return false;
    middle /= weights;
    box.Min = Vec2(std::numeric_limits<float>::max());
    box.Max = -box.Min;
    for (const TargetMember& member : _Members) {
        if (!member.Target || weightOf(member) <= 0) continue;
        const float weight = std::min(weightOf(member), 1.f);
        const Vec2 place = Math::Lerp(middle, toView * member.Target->Position(), weight), radius(member.Radius * weight);
        box.Min = glm::min(box.Min, place - radius);
        box.Max = glm::max(box.Max, place + radius);
    }
    return true;
}

}  // namespace Engine
