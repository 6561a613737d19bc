#pragma once
#include "engine/core/Math.h"

namespace Engine {
template <class T> class TypeBuilder;
}

namespace Kelmar::TimeSmoothing {

// A value that follows a target value with limited speed and acceleration, and brakes before it reaches the target. Call Update() every
// frame, with scaled or unscaled time:
//
//     _aim.TargetValue = targetAngle;
//     _aim.Update(Time::UnscaledDelta());
//     SetAngle(_aim.CurrentValue);
template <class T> class ATimeSmoothedValue {
public:
    virtual ~ATimeSmoothedValue() = default;

    T TargetValue{}, CurrentValue{};
    void OverrideValue(T value) { CurrentValue = TargetValue = value; }  // also sets the target; keeps the current speed
    void Update(float deltaTime);

    float MaxSpeed() const { return _maxSpeed; }  // maximum change of the value per second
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
class TimeSmoothedQuaternion : public ATimeSmoothedValue<Engine::Quat> {  // speed and distances are in degrees
public:
    static void Describe(Engine::TypeBuilder<TimeSmoothedQuaternion>& type);

protected:
    float GetDistance(Engine::Quat from, Engine::Quat to) const override;
    void MoveTowardsTarget(float maxStep) override;
};

}  // namespace Kelmar::TimeSmoothing
