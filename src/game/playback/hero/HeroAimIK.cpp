#include "game/playback/hero/HeroAimIK.h"

#include <limits>

#include "engine/core/Time.h"
#include "engine/motion/Animator.h"
#include "engine/motion/InverseKinematics.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/PhysicsScene.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "game/playback/aim/AimLaser.h"
#include "game/playback/characters/EnemyCharacterController.h"
#include "game/playback/hero/HeroCharacterController.h"
#include "game/utils/SignalHolder.h"

using namespace Engine;

namespace Kelmar::Characters::Hero {

// Returns a high score for an enemy who is near the hero and in the direction of the aim. `offset` leads from the hero to the enemy.
static float GetLookScore(Vec3 aim, Vec3 offset) {
    const float squaredDistance = glm::dot(offset, offset);
    return glm::dot(aim, offset) / squaredDistance;
}

void HeroLookSensor::Describe(TypeBuilder<HeroLookSensor>& type) {
    type.Field<&HeroLookSensor::_Radius>("_Radius").Field<&HeroLookSensor::_LayerMask>("_LayerMask");
}

bool HeroLookSensor::TryScan(const HeroCharacterController& hero, Transform*& target) {
    target = FindTarget(hero);
    return target != nullptr;
}
Transform* HeroLookSensor::FindTarget(const HeroCharacterController& hero) {
    Aiming::AimLaser& laser = hero.AimLaser();
    const Vec3 center = laser.RotationPivot()->Position();
    const Vec3 aim = laser.EndPoint()->Position() - laser.StartPoint()->Position();
    const int colliderCount = laser.PhysicsScene().OverlapSphere(center, _Radius, _LayerMask, _results);

    // Find the enemy with the highest score. Ignore enemies who are about to die.
    Transform* bestTarget = nullptr;
    float bestScore = -std::numeric_limits<float>::infinity();
    for (int i = 0; i < colliderCount; ++i) {
        Transform& candidate = _results[static_cast<std::size_t>(i)]->GetTransform();
        const auto* enemy = candidate.GetSceneObject().FindUpwards<EnemyCharacterController>();
        if (!enemy || enemy->IsMarkedForDeath()) continue;

        const float score = GetLookScore(aim, candidate.Position() - center);
        if (score <= bestScore) continue;
        bestScore = score;
        bestTarget = &candidate;
    }
    return bestTarget;
}

void HeroAimIK::Describe(TypeBuilder<HeroAimIK>& type) {
    type.Base<Component>()
        .Field<&HeroAimIK::_hero>("_hero")
        .Field<&HeroAimIK::_heroAnimator>("_heroAnimator")
        .Field<&HeroAimIK::shoulderLeft>("shoulderLeft")
        .Field<&HeroAimIK::shoulderRight>("shoulderRight")
        .Field<&HeroAimIK::handLeft>("handLeft")
        .Field<&HeroAimIK::handRight>("handRight")
        .Field<&HeroAimIK::ikRootPivot>("ikRootPivot")
        .Field<&HeroAimIK::ikTargetLeftHand>("ikTargetLeftHand")
        .Field<&HeroAimIK::ikTargetRightHand>("ikTargetRightHand")
        .Field<&HeroAimIK::ikHintLeftHand>("ikHintLeftHand")
        .Field<&HeroAimIK::ikHintRightHand>("ikHintRightHand")
        .Field<&HeroAimIK::armLength>("armLength")
        .Field<&HeroAimIK::_recoilWeightCurve>("_recoilWeightCurve")
        .Field<&HeroAimIK::_recoilOffset>("_recoilOffset")
        .Field<&HeroAimIK::_recoilAngleOffset>("_recoilAngleOffset")
        .Field<&HeroAimIK::_recoilDuration>("_recoilDuration")
        .Field<&HeroAimIK::recoilSignalLeft>("recoilSignalLeft")
        .Field<&HeroAimIK::recoilSignalRight>("recoilSignalRight")
        .Field<&HeroAimIK::_LookSensor>("_LookSensor")
        .Field<&HeroAimIK::_SmoothLookTargetRotation>("_SmoothLookTargetRotation")
        .Field<&HeroAimIK::_SmoothLookWeight>("_SmoothLookWeight")
        .Field<&HeroAimIK::_HeadWeight>("_HeadWeight")
        .Field<&HeroAimIK::_BodyWeight>("_BodyWeight")
        .Field<&HeroAimIK::_ClampValue>("_ClampValue");
}

void HeroAimIK::OnWake() {
    _lookVector = _hero->AimLaser().EndPoint()->LocalPosition();
    if (recoilSignalLeft) recoilSignalLeft->AddListener({this, &HeroAimIK::ShootLeft});
    if (recoilSignalRight) recoilSignalRight->AddListener({this, &HeroAimIK::ShootRight});
    _heroAnimator->SignalInverseKinematics().AddListener({this, &HeroAimIK::OnAnimatorIK});
}
void HeroAimIK::ShootLeft() { _leftRecoilTimestamp = Time::Now(); }
void HeroAimIK::ShootRight() { _rightRecoilTimestamp = Time::Now(); }
Ref<Transform> HeroAimIK::LookRoot() const { return _hero->AimLaser().RotationPivot(); }

void HeroAimIK::OnAnimatorIK(int layerIndex) {
    const bool isAimLayer = layerIndex == LAYER_INDEX;
    if (!isAimLayer) return;

    // While the hero faces left, the targets for his hands are rotated by 180° about the aim direction.
    const Quat normalRotation(1, 0, 0, 0), flippedRotation(0, 0, 0, 1);
    const bool isFacingLeft = _hero->YawRotationTransform()->Forward().x < 0;
    ikRootPivot->SetLocalRotation(isFacingLeft ? flippedRotation : normalRotation);

    UpdateLook();
    const float aimWeight = _heroAnimator->LayerWeight(LAYER_INDEX);
    if (aimWeight > 0) UpdateAim(aimWeight);
}

void HeroAimIK::UpdateLook() {
    const Vec3 lookOrigin = LookRoot()->Position();

    // Let the hero look at an enemy near his aim. Without a target, the head returns smoothly to its animated pose.
    Transform* target = nullptr;
    const bool hasTarget = _LookSensor.TryScan(*_hero, target);
    if (hasTarget) TurnLookTowards(target->Position() - lookOrigin);
    _SmoothLookWeight.TargetValue = hasTarget ? 1 : 0;
    _SmoothLookTargetRotation.Update(Time::UnscaledDelta());
    _SmoothLookWeight.Update(Time::UnscaledDelta());

    // Turn the face a little towards the camera, so that the player sees it.
    constexpr Vec3 OffsetToCamera{0, 0, -3};
    const Vec3 lookOffset = _SmoothLookTargetRotation.CurrentValue * _lookVector + OffsetToCamera;
    _heroAnimator->SetLookGoal({.Position = lookOrigin + lookOffset,
                                .Weight = _SmoothLookWeight.CurrentValue,
                                .BodyWeight = _BodyWeight,
                                .HeadWeight = _HeadWeight,
                                .Clamp = _ClampValue});
}
void HeroAimIK::TurnLookTowards(Vec3 direction) {
    constexpr float NegligibleWeight = 0.001f;
    const Quat targetRotation = Math::LookRotation(direction);
    const bool hasNoWeight = _SmoothLookWeight.CurrentValue <= NegligibleWeight;
    if (hasNoWeight)  // the head does not follow the rotation yet, so turn immediately
        _SmoothLookTargetRotation.OverrideValue(targetRotation);
    else
        _SmoothLookTargetRotation.TargetValue = targetRotation;
}

struct HeroAimIK::Arm {
    Engine::Side Side;
    const Transform &Shoulder, &HandTarget, &ElbowTarget;
    double LastShotTime;
};
void HeroAimIK::UpdateAim(float weight) {
    const Aiming::AimLaser& laser = _hero->AimLaser();
    const Vec3 aim = laser.EndPoint()->Position() - laser.StartPoint()->Position();
    const Vec3 kickback = Math::LookRotation(aim, _hero->PitchRollRotationTransform()->Up()) * _recoilOffset;

    const Arm leftArm{.Side = Side::Left,
                      .Shoulder = *shoulderLeft,
                      .HandTarget = *ikTargetLeftHand,
                      .ElbowTarget = *ikHintLeftHand,
                      .LastShotTime = _leftRecoilTimestamp};
    const Arm rightArm{.Side = Side::Right,
                       .Shoulder = *shoulderRight,
                       .HandTarget = *ikTargetRightHand,
                       .ElbowTarget = *ikHintRightHand,
                       .LastShotTime = _rightRecoilTimestamp};
    PoseArm(leftArm, aim, kickback, weight);
    PoseArm(rightArm, aim, kickback, weight);
}
// Points the hand along the aim. After a shot, the recoil moves the hand by up to `kickback` and rotates it.
void HeroAimIK::PoseArm(const Arm& arm, Vec3 aim, Vec3 kickback, float weight) {
    const Quat noRotation(1, 0, 0, 0);
    const float recoil = EvaluateRecoilIntensity(arm.LastShotTime);
    const Quat recoilRotation = Math::Slerp(noRotation, Math::FromEuler(_recoilAngleOffset), recoil);
    const Vec3 reachablePosition = GetTargetPositionClampedByArmLength(arm.HandTarget.Position(), arm.Shoulder.Position());
    _heroAnimator->SetHandGoal(arm.Side, {.Position = reachablePosition + kickback * recoil,
                                          .Rotation = recoilRotation * Math::LookRotation(aim, arm.HandTarget.Up()),
                                          .ElbowTarget = arm.ElbowTarget.Position(),
                                          .Weight = weight});
}

float HeroAimIK::EvaluateRecoilIntensity(double timestamp) const {
    const double elapsed = Time::Now() - timestamp;
    if (elapsed < 0 || elapsed > _recoilDuration) return 0;
    return _recoilWeightCurve.Evaluate(static_cast<float>(elapsed) / _recoilDuration);
}
Vec3 HeroAimIK::GetTargetPositionClampedByArmLength(Vec3 ikTargetPos, Vec3 shoulderPos) const {
    const Vec3 offset = ikTargetPos - shoulderPos;
    const float distance = glm::length(offset);
    return distance > armLength ? shoulderPos + offset * (armLength / distance) : ikTargetPos;
}
void HeroAimIK::CalculateArmLength() {
    armLength = 0;
    for (const Transform* bone = handLeft.Get(); bone != shoulderLeft.Get() && bone->Parent(); bone = bone->Parent())
        armLength += glm::distance(bone->Position(), bone->Parent()->Position());
}

}  // namespace Kelmar::Characters::Hero
