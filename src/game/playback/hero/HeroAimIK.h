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

// Finds the enemy for the hero to look at: close to him and to his line of aim, and not marked for death yet.
class HeroLookSensor {
public:
    static void Describe(Engine::TypeBuilder<HeroLookSensor>& type);
    bool TryScan(const HeroCharacterController& hero, Engine::Transform*& target);

private:
    float _Radius = 12;
    Engine::LayerMask _LayerMask;
    std::array<Engine::Ref<Engine::BoxCollider>, 64> _results;
};

// Inverse kinematics of the hero: his hands hold the weapon along the aim and recoil at each shot, and his head turns towards an enemy.
class HeroAimIK : public Engine::Component {
public:
    static constexpr int LAYER_INDEX = 1;  // of the animator's aim layer
    static void Describe(Engine::TypeBuilder<HeroAimIK>& type);

    void ShootLeft();
    void ShootRight();
    float EvaluateRecoilIntensity(double timestamp) const;
    Engine::Vec3 GetTargetPositionClampedByArmLength(Engine::Vec3 ikTargetPos, Engine::Vec3 shoulderPos) const;
    void CalculateArmLength();  // for authoring: measures the left arm

protected:
    void OnWake() override;

private:
    void OnAnimatorIK(int layerIndex);
    void UpdateLook();
    void UpdateAim(float weight);
    Engine::Ref<Engine::Transform> LookRoot() const;

    Engine::Ref<HeroCharacterController> _hero;
    Engine::Ref<Engine::Animator> _heroAnimator;
    Engine::Ref<Engine::Transform> shoulderLeft, shoulderRight, handLeft, handRight;
    Engine::Ref<Engine::Transform> ikRootPivot, ikTargetLeftHand, ikTargetRightHand, ikHintLeftHand, ikHintRightHand;
    float armLength = 2;
    Engine::AnimationCurve _recoilWeightCurve;
    Engine::Vec3 _recoilOffset{0, 1, -1}, _recoilAngleOffset{15, 0, 0};  // offset relative to the aim direction; angles in degrees
    float _recoilDuration = 1;
    Engine::Ref<Utils::SignalHolder> recoilSignalLeft, recoilSignalRight;
    HeroLookSensor _LookSensor;
    TimeSmoothing::TimeSmoothedQuaternion _SmoothLookTargetRotation;
    TimeSmoothing::TimeSmoothedFloat _SmoothLookWeight;
    float _HeadWeight = 0.5f, _BodyWeight = 0.25f, _ClampValue = 0.5f;

    double _leftRecoilTimestamp = -1e9, _rightRecoilTimestamp = -1e9;  // in scaled time
    Engine::Vec3 _lookVector{0};
};

}  // namespace Kelmar::Characters::Hero
