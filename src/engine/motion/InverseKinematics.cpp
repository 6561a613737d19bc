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

// The offset from the shoulder to the hand.
struct HandOffset {
    Vec3 Direction;
    float Distance;
};

// Returns the offset that brings the hand as close to the goal as the arm can reach.
HandOffset FindReachableOffset(Vec3 toGoal, Vec3 toCurrentHand, float upperLength, float lowerLength) {
    const bool isGoalAtShoulder = Math::Normalize(toGoal) == Vec3(0);
    return {.Direction = Math::Normalize(isGoalAtShoulder ? toCurrentHand : toGoal),
            .Distance = LimitReach(glm::length(toGoal), upperLength, lowerLength)};
}

// Returns a direction that is perpendicular to the arm: towards the elbow target or, if the target is in line with the arm, any
// perpendicular direction.
Vec3 FindBendDirection(Vec3 toElbowTarget, Vec3 armDirection) {
    const Vec3 bendDirection = toElbowTarget - armDirection * glm::dot(toElbowTarget, armDirection);
    return glm::normalize(IsAlmostZero(bendDirection) ? AnyPerpendicular(armDirection) : bendDirection);
}

// Returns the position of the elbow. The two bones of the arm and the line from the shoulder to the hand form a triangle.
Vec3 FindElbow(Vec3 shoulder, Vec3 handDirection, float handDistance, Vec3 elbowTarget, float upperLength, float lowerLength) {
    // Split the offset from the shoulder to the elbow into a part along this line and a part at a right angle to it.
    const float distanceAlongLine =
        (upperLength * upperLength - lowerLength * lowerLength + handDistance * handDistance) / (2 * handDistance);  // law of cosines
    const float distanceFromLine = std::sqrt(std::max(upperLength * upperLength - distanceAlongLine * distanceAlongLine, 0.f));

    const Vec3 bendDirection = FindBendDirection(elbowTarget - shoulder, handDirection);
    return shoulder + handDirection * distanceAlongLine + bendDirection * distanceFromLine;
}

}  // namespace

InverseKinematics::InverseKinematics(Transform& root) : _spine(FindDescendant(root, "Spine")), _head(FindDescendant(root, "Head")) {
    _arms[0] = {FindDescendant(root, "ArmL"), FindDescendant(root, "ForearmL"), FindDescendant(root, "HandL")};
    _arms[1] = {FindDescendant(root, "ArmR"), FindDescendant(root, "ForearmR"), FindDescendant(root, "HandR")};
}

void InverseKinematics::Solve() {
    // Turn the spine first, which also moves the head.
    if (CurrentLookGoal) {
        const LookGoal& goal = *CurrentLookGoal;
        const float maxDegrees = (1 - goal.Clamp) * 180;  // a clamp of 1 allows no rotation at all
        TurnTowards(_spine.Get(), goal.Position, goal.Weight * goal.BodyWeight, maxDegrees);
        TurnTowards(_head.Get(), goal.Position, goal.Weight * goal.HeadWeight, maxDegrees);
        CurrentLookGoal.reset();
    }

    for (int side = 0; side < 2; ++side) {
        if (HandGoals[side]) SolveArm(_arms[side], *HandGoals[side]);
        HandGoals[side].reset();
    }
}

// Rotates the bones of the arm, so that the hand moves towards the goal and the elbow bends towards its target. goal.Weight defines how
// far.
void InverseKinematics::SolveArm(const Arm& arm, const HandGoal& goal) {
    if (goal.Weight <= 0 || !arm.Upper || !arm.Lower || !arm.Hand) return;
    const float weight = std::min(goal.Weight, 1.f);
    const Vec3 shoulder = arm.Upper->Position();
    const Vec3 elbow = arm.Lower->Position();
    const Vec3 hand = arm.Hand->Position();
    const Quat handRotation = arm.Hand->Rotation();
    const float upperLength = glm::distance(shoulder, elbow);
    const float lowerLength = glm::distance(elbow, hand);

    // Find the new positions of the hand and the elbow.
    const Vec3 toGoal = glm::mix(hand, goal.Position, weight) - shoulder;
    const HandOffset handOffset = FindReachableOffset(toGoal, hand - shoulder, upperLength, lowerLength);
    const Vec3 newHand = shoulder + handOffset.Direction * handOffset.Distance;
    const Vec3 elbowTarget = glm::mix(elbow, goal.ElbowTarget, weight);
    const Vec3 newElbow = FindElbow(shoulder, handOffset.Direction, handOffset.Distance, elbowTarget, upperLength, lowerLength);

    // Point the upper arm at the new elbow, then the forearm at the new position of the hand.
    MoveEndOfBone(*arm.Upper, elbow, newElbow);
    MoveEndOfBone(*arm.Lower, arm.Hand->Position(), newHand);
    arm.Hand->SetRotation(Math::Slerp(handRotation, goal.Rotation, weight));
}

}  // namespace Engine
