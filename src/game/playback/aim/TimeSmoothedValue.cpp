#include "game/playback/aim/TimeSmoothedValue.h"

#include <algorithm>
#include <cmath>

#include "engine/core/TypeBuilder.h"

using namespace Engine;

namespace Kelmar::TimeSmoothing {

// The braking distance is speed² / (2 × acceleration). Braking starts at twice that distance, so that the value never passes the target.
template <class T> void ATimeSmoothedValue<T>::Update(float deltaTime) {
    if (deltaTime == 0) return;
    const float speedChange = Acceleration() * deltaTime;
    const bool isDecelerating = GetDistance(CurrentValue, TargetValue) <= _speed * _speed / Acceleration();
    const float step = isDecelerating ? std::max(0.f, (_speed - speedChange) * deltaTime) : (_speed + speedChange * 0.5f) * deltaTime;
    MoveTowardsTarget(std::min(step, _maxSpeed * deltaTime));
    _speed = Math::Clamp(_speed + (isDecelerating ? -speedChange : speedChange), 0, _maxSpeed);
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
