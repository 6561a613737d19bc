#pragma once
#include "framework/data/SerializableValues.h"

namespace Engine {
class Animator;
}

// Each setter changes one parameter of the hero's animator. A WaypointAnimatorPreset contains a list of setters.
namespace Kelmar::Animations {

class IAnimatorParameterSetter {
public:
    static void Describe(Engine::TypeBuilder<IAnimatorParameterSetter>& type);
    virtual ~IAnimatorParameterSetter() = default;
    virtual const Orvik::DataStructures::AnimatorParameter& AnimatorParameter() const = 0;
    virtual float TimeOffset() const = 0;  // seconds after the hero's arrival at the waypoint; negative if before the arrival
    virtual void Apply(Engine::Animator& animator) const = 0;
};

class AAnimatorParameterSetter : public IAnimatorParameterSetter {
public:
    static void Describe(Engine::TypeBuilder<AAnimatorParameterSetter>& type);
    const Orvik::DataStructures::AnimatorParameter& AnimatorParameter() const override { return _animatorParameter; }
    float TimeOffset() const override { return _timeOffset; }

private:
    Orvik::DataStructures::AnimatorParameter _animatorParameter;
    float _timeOffset = 0;
};

class AnimatorBoolParameterSetter : public AAnimatorParameterSetter {
public:
    static void Describe(Engine::TypeBuilder<AnimatorBoolParameterSetter>& type);
    bool Value() const { return _value; }
    void Apply(Engine::Animator& animator) const override;

private:
    bool _value = false;
};
class AnimatorFloatParameterSetter : public AAnimatorParameterSetter {
public:
    static void Describe(Engine::TypeBuilder<AnimatorFloatParameterSetter>& type);
    float Value() const { return _value; }
    void Apply(Engine::Animator& animator) const override;

private:
    float _value = 0;
};
class AnimatorTriggerParameterSetter : public AAnimatorParameterSetter {
public:
    static void Describe(Engine::TypeBuilder<AnimatorTriggerParameterSetter>& type);
    void Apply(Engine::Animator& animator) const override;
};
class AnimatorResetTriggerParameterSetter : public AAnimatorParameterSetter {
public:
    static void Describe(Engine::TypeBuilder<AnimatorResetTriggerParameterSetter>& type);
    void Apply(Engine::Animator& animator) const override;
};

}  // namespace Kelmar::Animations
