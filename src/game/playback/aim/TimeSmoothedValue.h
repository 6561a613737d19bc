#pragma once
#include "engine/core/Math.h"

namespace Engine {
template <class T> class TypeBuilder;
}

namespace Kelmar::TimeSmoothing {

// A value that follows a moving target with limited speed and acceleration, and brakes early enough to stop on it. Its owner advances
// it with a clock of its own choice:
//
//     _aim.TargetValue = wanted;
//     _aim.Update(Time::UnscaledDelta());
//     Use(_aim.CurrentValue);
template <class T> class ATimeSmoothedValue {
public:
    virtual ~ATimeSmoothedValue() = default;

    T TargetValue{}, CurrentValue{};
    void OverrideValue(T value) { CurrentValue = TargetValue = value; }  // at once; the speed stays
    void Update(float deltaTime);

    float MaxSpeed() const { return _maxSpeed; }  // of the value in a second
    float Acceleration() const { return _maxSpeed / _FullAccelerationDuration; }
    float FullAccelerationDistance() const { return _maxSpeed * _FullAccelerationDuration; }

protected:
    virtual float GetDistance(T from, T to) const = 0;
    virtual void MoveTowardsTarget(float maxStep) = 0;

    float _maxSpeed = 20, _FullAccelerationDuration = 0.03f;

private:
    float _speed = 0;
};

class TimeSmoothedFloat : public ATimeSmoothedValue<float> {
public:
    static void Describe(Engine::TypeBuilder<TimeSmoothedFloat>& type);

protected:
    float GetDistance(float from, float to) const override;
    void MoveTowardsTarget(float maxStep) override;
};
class TimeSmoothedVector2 : public ATimeSmoothedValue<Engine::Vec2> {
public:
    static void Describe(Engine::TypeBuilder<TimeSmoothedVector2>& type);

protected:
    float GetDistance(Engine::Vec2 from, Engine::Vec2 to) const override;
    void MoveTowardsTarget(float maxStep) override;
};
class TimeSmoothedQuaternion : public ATimeSmoothedValue<Engine::Quat> {  // in degrees
public:
    static void Describe(Engine::TypeBuilder<TimeSmoothedQuaternion>& type);

protected:
    float GetDistance(Engine::Quat from, Engine::Quat to) const override;
    void MoveTowardsTarget(float maxStep) override;
};

}  // namespace Kelmar::TimeSmoothing
