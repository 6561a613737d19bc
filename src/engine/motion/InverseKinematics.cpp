#include "engine/motion/InverseKinematics.h"

#include <cmath>

#include "engine/motion/AnimatedProperty.h"
#include "engine/scene/Transform.h"

namespace Engine {
namespace {

constexpr float Margin = 0.001f;  // keeps the arm slightly bent: fully stretched or folded, it has no bend direction

void TurnTowards(Transform* bone, Vec3 position, float weight, float maxDegrees) {
    if (!bone || weight <= 0) return;
    const Vec3 direction = position - bone->Position();
    if (glm::dot(direction, direction) < 1e-8f) return;
    const Quat identity(1, 0, 0, 0), rotation = Math::Slerp(identity, Math::RotationBetween(bone->Forward(), direction), weight);
    bone->SetRotation(Math::RotateTowards(identity, rotation, maxDegrees) * bone->Rotation());
}

Vec3 AnyPerpendicular(Vec3 direction) {
    const Vec3 perpendicular = glm::cross(direction, Vec3(0, 0, 1));
    return glm::dot(perpendicular, perpendicular) > 1e-6f ? perpendicular : glm::cross(direction, Vec3(0, 1, 0));
}

}  // namespace

InverseKinematics::InverseKinematics(Transform& root) : _spine(FindDescendant(root, "Spine")), _head(FindDescendant(root, "Head")) {
    _arms[0] = {FindDescendant(root, "ArmL"), FindDescendant(root, "ForearmL"), FindDescendant(root, "HandL")};
    _arms[1] = {FindDescendant(root, "ArmR"), FindDescendant(root, "ForearmR"), FindDescendant(root, "HandR")};
}

void InverseKinematics::Solve() {
    if (Look) {
        const float maxDegrees = (1 - Look->Clamp) * 180;
        TurnTowards(_spine.Get(), Look->Position, Look->Weight * Look->BodyWeight, maxDegrees);
        TurnTowards(_head.Get(), Look->Position, Look->Weight * Look->HeadWeight, maxDegrees);
        Look.reset();
    }
    for (int side = 0; side < 2; ++side) {
        if (Hands[side]) SolveArm(_arms[side], *Hands[side]);
        Hands[side].reset();
    }
}

// Two-bone inverse kinematics. The new elbow is where two circles intersect, one around the shoulder with the length of the upper arm and
// one around the goal with the length of the forearm. Both lie in the plane of shoulder, goal and the given elbow point.
void InverseKinematics::SolveArm(const Arm& arm, const HandGoal& goal) {
    if (goal.Weight <= 0 || !arm.Upper || !arm.Lower || !arm.Hand) return;
    const float weight = std::min(goal.Weight, 1.f);
    const Vec3 shoulder = arm.Upper->Position(), elbow = arm.Lower->Position(), hand = arm.Hand->Position();
    const Quat handRotation = arm.Hand->Rotation();
    const float upperLength = glm::distance(shoulder, elbow), lowerLength = glm::distance(elbow, hand);

    const Vec3 toGoal = glm::mix(hand, goal.Position, weight) - shoulder;
    const Vec3 direction = Math::Normalize(toGoal) == Vec3(0) ? Math::Normalize(hand - shoulder) : Math::Normalize(toGoal);
    const float distance =
        Math::Clamp(glm::length(toGoal), std::abs(upperLength - lowerLength) + Margin, upperLength + lowerLength - Margin);

    Vec3 bendDirection = glm::mix(elbow, goal.ElbowTarget, weight) - shoulder;
    bendDirection -= direction * glm::dot(bendDirection, direction);
    if (glm::dot(bendDirection, bendDirection) < 1e-8f) bendDirection = AnyPerpendicular(direction);
    const float along = (upperLength * upperLength - lowerLength * lowerLength + distance * distance) / (2 * distance);
    const float across = std::sqrt(std::max(upperLength * upperLength - along * along, 0.f));
    const Vec3 newElbow = shoulder + direction * along + glm::normalize(bendDirection) * across;

    // Point the upper arm at the new elbow, then the forearm at the goal.
    arm.Upper->SetRotation(Math::RotationBetween(elbow - shoulder, newElbow - shoulder) * arm.Upper->Rotation());
    const Vec3 forearmStart = arm.Lower->Position();
    arm.Lower->SetRotation(Math::RotationBetween(arm.Hand->Position() - forearmStart, shoulder + direction * distance - forearmStart) *
                           arm.Lower->Rotation());
    arm.Hand->SetRotation(Math::Slerp(handRotation, goal.Rotation, weight));
}

}  // namespace Engine
