#pragma once
#include <array>

#include "engine/motion/AnimationCurve.h"
#include "engine/physics/Layers.h"
#include "engine/scene/Component.h"
#include "game/playback/aim/TimeSmoothedValue.h"

namespace Engine {
class Animator;
class BoxCollider;
enum class Side;
}  // namespace Engine
namespace Kelmar::Utils {
class SignalHolder;
}

namespace Kelmar::Characters::Hero {
class HeroCharacterController;

// Finds the enemy that the hero looks at. Prefers enemies near the hero and in the direction of his aim. Ignores enemies who are marked for
// death.
class HeroLookSensor {
public:
    static void Describe(Engine::TypeBuilder<HeroLookSensor>& type);
    bool TryScan(const HeroCharacterController& hero, Engine::Transform*& target);  // returns false if it finds no enemy

private:
    Engine::Transform* FindTarget(const HeroCharacterController& hero);

    float _Radius = 12;
    Engine::LayerMask _LayerMask;
    std::array<Engine::Ref<Engine::BoxCollider>, 64> _results;  // buffer for the colliders near the hero
};

// Inverse kinematics of the hero: his hands follow the aim and recoil, and he looks at an enemy.
class HeroAimIK : public Engine::Component {
public:
    static constexpr int LAYER_INDEX = 1;  // index of the layer "Aim" in the hero's animator
    static void Describe(Engine::TypeBuilder<HeroAimIK>& type);

    void ShootLeft();
    void ShootRight();
    float EvaluateRecoilIntensity(double timestamp) const;  // timestamp: the scaled time of the shot; returns 0 when the recoil is over
    Engine::Vec3 GetTargetPositionClampedByArmLength(Engine::Vec3 ikTargetPos, Engine::Vec3 shoulderPos) const;
    void CalculateArmLength();  // for authoring tools: sets armLength to the length of the left arm

protected:
    void OnWake() override;

private:
    void OnAnimatorIK(int layerIndex);
    void UpdateLook();
    void TurnLookTowards(Engine::Vec3 direction);
    void UpdateAim(float weight);
    struct Arm;
    void PoseArm(const Arm& arm, Engine::Vec3 aim, Engine::Vec3 kickback, float weight);
    Engine::Ref<Engine::Transform> LookRoot() const;

    Engine::Ref<HeroCharacterController> _hero;
    Engine::Ref<Engine::Animator> _heroAnimator;
    Engine::Ref<Engine::Transform> shoulderLeft, shoulderRight, handLeft, handRight;
    Engine::Ref<Engine::Transform> ikRootPivot, ikTargetLeftHand, ikTargetRightHand, ikHintLeftHand, ikHintRightHand;
    float armLength = 2;
    Engine::AnimationCurve _recoilWeightCurve;
    // Movement and rotation of a hand at full recoil. The movement is relative to the aim direction, the rotation to the axes of the world.
    Engine::Vec3 _recoilOffset{0, 1, -1}, _recoilAngleOffset{15, 0, 0};
    float _recoilDuration = 1;
    Engine::Ref<Utils::SignalHolder> recoilSignalLeft, recoilSignalRight;
    HeroLookSensor _LookSensor;
    TimeSmoothing::TimeSmoothedQuaternion _SmoothLookTargetRotation;
    TimeSmoothing::TimeSmoothedFloat _SmoothLookWeight;
    float _HeadWeight = 0.5f, _BodyWeight = 0.25f, _ClampValue = 0.5f;

    double _leftRecoilTimestamp = -1e9, _rightRecoilTimestamp = -1e9;  // scaled time of each hand's last shot
    Engine::Vec3 _lookVector{0};                                       // straight ahead; _SmoothLookTargetRotation turns it to the enemy
};

}  // namespace Kelmar::Characters::Hero
