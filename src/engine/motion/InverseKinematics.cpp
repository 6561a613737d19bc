#include "engine/motion/InverseKinematics.h"

#include <cmath>

#include "engine/motion/AnimatedProperty.h"
#include "engine/scene/Transform.h"

namespace Engine {
namespace {

constexpr float Margin = 0.001f;  // an arm is never quite stretched nor folded

void TurnTowards(Transform* bone, Vec3 position, float weight, float furthest) {
    if (!bone || weight <= 0) return;
    const Vec3 direction = position - bone->Position();
    if (glm::dot(direction, direction) < 1e-8f) return;
    const Quat none(1, 0, 0, 0), turn = Math::Slerp(none, Math::FromTo(bone->Forward(), direction), weight);
    bone->SetRotation(Math::RotateTowards(none, turn, furthest) * bone->Rotation());
}

Vec3 SideOf(Vec3 direction) {
    const Vec3 side = glm::cross(direction, Vec3(0, 0, 1));
    return glm::dot(side, side) > 1e-6f ? side : glm::cross(direction, Vec3(0, 1, 0));
}

}  // namespace

BodyGoals::BodyGoals(Transform& root) : _spine(FindBelow(root, "Spine")), _head(FindBelow(root, "Head")) {
    _arms[0] = {FindBelow(root, "ArmL"), FindBelow(root, "ForearmL"), FindBelow(root, "HandL")};
    _arms[1] = {FindBelow(root, "ArmR"), FindBelow(root, "ForearmR"), FindBelow(root, "HandR")};
}

void BodyGoals::Solve() {
    if (Look) {
        const float furthest = (1 - Look->Clamp) * 180;
        TurnTowards(_spine.Get(), Look->Position, Look->Weight * Look->Body, furthest);
        TurnTowards(_head.Get(), Look->Position, Look->Weight * Look->Head, furthest);
        Look.reset();
    }
    for (int side = 0; side < 2; ++side) {
        if (Hands[side]) Reach(_arms[side], *Hands[side]);
        Hands[side].reset();
    }
}

// The bend lies where two circles around shoulder and goal meet, in the plane of shoulder, goal and elbow hint.
void BodyGoals::Reach(const Arm& arm, const HandGoal& goal) {
    if (goal.Weight <= 0 || !arm.Upper || !arm.Lower || !arm.Hand) return;
    const float weight = std::min(goal.Weight, 1.f);
    const Vec3 shoulder = arm.Upper->Position(), elbow = arm.Lower->Position(), hand = arm.Hand->Position();
    const Quat handRotation = arm.Hand->Rotation();
    const float upper = glm::distance(shoulder, elbow), lower = glm::distance(elbow, hand);

    const Vec3 way = glm::mix(hand, goal.Position, weight) - shoulder;
    const Vec3 direction = Math::Normalize(way) == Vec3(0) ? Math::Normalize(hand - shoulder) : Math::Normalize(way);
    const float reach = Math::Clamp(glm::length(way), std::abs(upper - lower) + Margin, upper + lower - Margin);

    Vec3 side = glm::mix(elbow, goal.Elbow, weight) - shoulder;
    side -= direction * glm::dot(side, direction);
    if (glm::dot(side, side) < 1e-8f) side = SideOf(direction);
    const float along = (upper * upper - lower * lower + reach * reach) / (2 * reach);
    const float across = std::sqrt(std::max(upper * upper - along * along, 0.f));
    const Vec3 bend = shoulder + direction * along + glm::normalize(side) * across;

    arm.Upper->SetRotation(Math::FromTo(elbow - shoulder, bend - shoulder) * arm.Upper->Rotation());
    const Vec3 joint = arm.Lower->Position();
    arm.Lower->SetRotation(Math::FromTo(arm.Hand->Position() - joint, shoulder + direction * reach - joint) * arm.Lower->Rotation());
    arm.Hand->SetRotation(Math::Slerp(handRotation, goal.Rotation, weight));
}

}  // namespace Engine
