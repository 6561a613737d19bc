#include "game/playback/aim/TimeSmoothedValue.h"

#include <algorithm>
#include <cmath>

#include "engine/core/TypeBuilder.h"

using namespace Engine;

namespace Kelmar::TimeSmoothing {

template <class T> void ATimeSmoothedValue<T>::Update(float deltaTime) {
    if (deltaTime == 0) return;
    const float speedChange = Acceleration() * deltaTime;
    // Brake twice as early as necessary, to arrive smoothly.
    const float brakingDistance = _speed * _speed / Acceleration();
    const bool isBraking = GetDistance(CurrentValue, TargetValue) <= brakingDistance;
    float newSpeed, maxStep;
    if (isBraking) {
        newSpeed = _speed - speedChange;
        maxStep = std::max(0.f, newSpeed * deltaTime);
    } else {
        newSpeed = _speed + speedChange;
        maxStep = (_speed + speedChange * 0.5f) * deltaTime;
    }
    MoveTowardsTarget(std::min(maxStep, _maxSpeed * deltaTime));
    _speed = Math::Clamp(newSpeed, 0, _maxSpeed);
}
template class ATimeSmoothedValue<float>;
template class ATimeSmoothedValue<Vec2>;
template class ATimeSmoothedValue<Quat>;

void TimeSmoothedFloat::Describe(TypeBuilder<TimeSmoothedFloat>& type) {
    type.Field<&TimeSmoothedFloat::_maxSpeed>("_maxSpeed")
        .Field<&TimeSmoothedFloat::_FullAccelerationDuration>("_FullAccelerationDuration");
}
float TimeSmoothedFloat::GetDistance(float from, float to) const { return std::abs(to - from); }
void TimeSmoothedFloat::MoveTowardsTarget(float maxStep) { CurrentValue = Math::MoveTowards(CurrentValue, TargetValue, maxStep); }

void TimeSmoothedVector2::Describe(TypeBuilder<TimeSmoothedVector2>& type) {
    type.Field<&TimeSmoothedVector2::_maxSpeed>("_maxSpeed")
        .Field<&TimeSmoothedVector2::_FullAccelerationDuration>("_FullAccelerationDuration");
}
float TimeSmoothedVector2::GetDistance(Vec2 from, Vec2 to) const { return glm::distance(from, to); }
void TimeSmoothedVector2::MoveTowardsTarget(float maxStep) { CurrentValue = Math::MoveTowards(CurrentValue, TargetValue, maxStep); }

void TimeSmoothedQuaternion::Describe(TypeBuilder<TimeSmoothedQuaternion>& type) {
    type.Field<&TimeSmoothedQuaternion::_maxSpeed>("_maxSpeed")
        .Field<&TimeSmoothedQuaternion::_FullAccelerationDuration>("_FullAccelerationDuration");
}
float TimeSmoothedQuaternion::GetDistance(Quat from, Quat to) const { return Math::Angle(from, to); }
void TimeSmoothedQuaternion::MoveTowardsTarget(float maxStep) { CurrentValue = Math::RotateTowards(CurrentValue, TargetValue, maxStep); }

}  // namespace Kelmar::TimeSmoothing
