#include "engine/motion/InverseKinematics.h"

#include <cmath>

#include "engine/motion/AnimatedProperty.h"
#include "engine/scene/Transform.h"

namespace Engine {
namespace {

constexpr float ReachMargin = 0.001f;  // the arm is never completely straight or folded

bool IsAlmostZero(Vec3 vector) { return glm::dot(vector, vector) < 1e-8f; }

void TurnTowards(Transform* bone, Vec3 target, float weight, float maxDegrees) {
    if (!bone || weight <= 0) return;
    const Vec3 direction = target - bone->Position();
    if (IsAlmostZero(direction)) return;
    const Quat identity(1, 0, 0, 0);
    const Quat fullRotation = Math::RotationBetween(bone->Forward(), direction);
    const Quat weightedRotation = Math::Slerp(identity, fullRotation, weight);
    const Quat limitedRotation = Math::RotateTowards(identity, weightedRotation, maxDegrees);
    bone->SetRotation(limitedRotation * bone->Rotation());
}

// Rotates the bone so that its end moves from the current towards the new position.
void MoveEndOfBone(Transform& bone, Vec3 currentEnd, Vec3 newEnd) {
    const Vec3 start = bone.Position();
    bone.SetRotation(Math::RotationBetween(currentEnd - start, newEnd - start) * bone.Rotation());
}

Vec3 AnyPerpendicular(Vec3 direction) {
    const Vec3 perpendicular = glm::cross(direction, Vec3(0, 0, 1));
    const bool isParallelToZ = glm::dot(perpendicular, perpendicular) <= 1e-6f;
    return isParallelToZ ? glm::cross(direction, Vec3(0, 1, 0)) : perpendicular;
}

// Limits the distance between the shoulder and the hand, so that the arm is neither straight nor folded.
float LimitReach(float distance, float upperLength, float lowerLength) {
    const float minDistance = std::abs(upperLength - lowerLength) + ReachMargin;
    const float maxDistance = upperLength + lowerLength - ReachMargin;
    return Math::Clamp(distance, minDistance, maxDistance);
}

// Returns the direction towards the elbow target that is perpendicular to the direction of the arm.
Vec3 FindBendDirection(Vec3 toElbowTarget, Vec3 armDirection) {
    const Vec3 bendDirection = toElbowTarget - armDirection * glm::dot(toElbowTarget, armDirection);
    return glm::normalize(IsAlmostZero(bendDirection) ? AnyPerpendicular(armDirection) : bendDirection);
}

}  // namespace

InverseKinematics::InverseKinematics(Transform& root) : _spine(FindDescendant(root, "Spine")), _head(FindDescendant(root, "Head")) {
    _arms[0] = {FindDescendant(root, "ArmL"), FindDescendant(root, "ForearmL"), FindDescendant(root, "HandL")};
    _arms[1] = {FindDescendant(root, "ArmR"), FindDescendant(root, "ForearmR"), FindDescendant(root, "HandR")};
}

void InverseKinematics::Solve() {
    // Turn the spine first, which also moves the head.
    if (CurrentLookGoal) {
        const float maxDegrees = (1 - CurrentLookGoal->Clamp) * 180;  // a clamp of 1 allows no rotation at all
        TurnTowards(_spine.Get(), CurrentLookGoal->Position, CurrentLookGoal->Weight * CurrentLookGoal->BodyWeight, maxDegrees);
        TurnTowards(_head.Get(), CurrentLookGoal->Position, CurrentLookGoal->Weight * CurrentLookGoal->HeadWeight, maxDegrees);
        CurrentLookGoal.reset();
    }

    for (int side = 0; side < 2; ++side) {
        if (HandGoals[side]) SolveArm(_arms[side], *HandGoals[side]);
        HandGoals[side].reset();
    }
}

// Finds the new position of the elbow from the lengths of both arm bones, then rotates the bones.
void InverseKinematics::SolveArm(const Arm& arm, const HandGoal& goal) {
    if (goal.Weight <= 0 || !arm.Upper || !arm.Lower || !arm.Hand) return;
    const float weight = std::min(goal.Weight, 1.f);
    const Vec3 shoulder = arm.Upper->Position(), elbow = arm.Lower->Position(), hand = arm.Hand->Position();
    const Quat handRotation = arm.Hand->Rotation();
    const float upperLength = glm::distance(shoulder, elbow), lowerLength = glm::distance(elbow, hand);

    // Move the hand towards the goal, as far as the arm can reach.
    const Vec3 toGoal = glm::mix(hand, goal.Position, weight) - shoulder;
    const bool isGoalAtShoulder = Math::Normalize(toGoal) == Vec3(0);
    const Vec3 direction = Math::Normalize(isGoalAtShoulder ? hand - shoulder : toGoal);
    const float distance = LimitReach(glm::length(toGoal), upperLength, lowerLength);
    const Vec3 newHand = shoulder + direction * distance;

    // Find the new elbow: from the shoulder, go towards the new position of the hand, then sideways in the bend direction.
    const Vec3 toElbowTarget = glm::mix(elbow, goal.ElbowTarget, weight) - shoulder;
    const float forwards =
        (upperLength * upperLength - lowerLength * lowerLength + distance * distance) / (2 * distance);  // law of cosines
    const float sideways = std::sqrt(std::max(upperLength * upperLength - forwards * forwards, 0.f));
    const Vec3 newElbow = shoulder + direction * forwards + FindBendDirection(toElbowTarget, direction) * sideways;

    // Point the upper arm at the new elbow, then the forearm at the new position of the hand.
    MoveEndOfBone(*arm.Upper, elbow, newElbow);
    MoveEndOfBone(*arm.Lower, arm.Hand->Position(), newHand);
    arm.Hand->SetRotation(Math::Slerp(handRotation, goal.Rotation, weight));
}

}  // namespace Engine
