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

    // Without a fade, the member has the new weight at once. Otherwise, OnFrame() changes the current weight gradually.
    const bool fades = fadeSeconds > 0;
    member->CurrentWeight = fades ? member->EffectiveWeight() : weight;
    member->FadeSpeed = fades ? std::abs(weight - member->CurrentWeight) / fadeSeconds : 0;
    member->Weight = weight;
    member->Radius = radius;
    member->IsFadingOut = false;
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

Vec3 TargetGroup::FindCenter(Quat worldToView) const {
    Vec3 weightedSum(0);
    float totalWeight = 0;
    for (const TargetMember& member : _Members) {
        if (!HasWeight(member)) continue;
        const Vec3 position = worldToView * member.Target->Position();
        weightedSum += position * member.EffectiveWeight();
        totalWeight += member.EffectiveWeight();
    }
    return weightedSum / totalWeight;
}

namespace {
struct Sphere {
    Vec3 Center;
    float Radius;
};
}  // namespace

// Returns the space that a member needs, as a sphere in the coordinates of the view. With a low weight, the sphere is smaller and closer to
// the center of the group, so that the view does not jump when a member joins or leaves. The sphere of a member that is leaving only
// shrinks once its weight is below a third, so that the player sees a defeated enemy fall.
static Sphere WeightedSphereOf(const TargetMember& member, Quat worldToView, Vec3 groupCenter) {
    const float spacePerWeight = member.IsFadingOut ? 3 : 1;
    const float weight = std::min(member.EffectiveWeight() * spacePerWeight, 1.f);
    const Vec3 position = worldToView * member.Target->Position();
    return {.Center = Math::Lerp(groupCenter, position, weight), .Radius = member.Radius * weight};
}

std::optional<TargetGroup::GroupBounds> TargetGroup::FindBounds(Quat viewRotation, float borderSlope) const {
    const auto firstMember = std::find_if(_Members.begin(), _Members.end(), HasWeight);
    if (firstMember == _Members.end()) return std::nullopt;
    const Quat worldToView = glm::inverse(viewRotation);
    const Vec3 groupCenter = FindCenter(worldToView);
    const Vec3 firstPosition = worldToView * firstMember->Target->Position();

    // Begin with empty bounds, and enclose the members.
    constexpr float highest = std::numeric_limits<float>::max();
    GroupBounds bounds{.Min = Vec2(highest), .Max = Vec2(-highest), .FirstMemberPosition = firstPosition};
    for (const TargetMember& member : _Members) {
        if (!HasWeight(member)) continue;
        const Sphere sphere = WeightedSphereOf(member, worldToView, groupCenter);
        // The view widens with the distance, so members behind the first one need less space, and members in front of it need more.
        const Vec2 extraSpace((sphere.Center.z - firstPosition.z) * borderSlope, 0);
        bounds.Min = glm::min(bounds.Min, Vec2(sphere.Center) - sphere.Radius + extraSpace);
        bounds.Max = glm::max(bounds.Max, Vec2(sphere.Center) + sphere.Radius - extraSpace);
    }
    return bounds;
}

}  // namespace Engine
