#include "game/meta/kit/widgets/DragRotator.h"

#include "engine/core/Math.h"
#include "engine/core/Time.h"
#include "engine/motion/TransformTweens.h"
#include "engine/scene/Transform.h"

using namespace Engine;

namespace Kelmar::UI {

void DragRotator::Describe(TypeBuilder<DragRotator>& type) {
    type.Base<Component>()
        .Field<&DragRotator::target>("target")
        .Field<&DragRotator::sensitivity>("sensitivity")
        .Field<&DragRotator::decelerationTime>("decelerationTime")
        .Field<&DragRotator::rotateBackDelay>("rotateBackDelay")
        .Field<&DragRotator::rotationAxis>("rotationAxis");
}
void DragRotator::OnWake() { _defaultRotation = Math::ToEuler(target->LocalRotation()); }
void DragRotator::OnBeginDrag(PointerEvent&) {
    _isDragged = true;
    _rotateBackTweener.Kill();
}
void DragRotator::OnDrag(PointerEvent& event) {
    _rotateBackTweener.Kill();
    _rotationVelocity = sensitivity * event.Delta.x;
    RotateTarget();
}
void DragRotator::OnEndDrag(PointerEvent&) {
    constexpr float RotateBackSeconds = 1;
    _isDragged = false;
    _rotateBackTweener.Kill();
    _rotateBackTweener = Tweens::LocalRotate(*target, _defaultRotation, RotateBackSeconds);
    _rotateBackTweener.SetEase(Ease::InOutCubic).SetDelay(rotateBackDelay);
}
void DragRotator::OnFrame() {
    const bool isPaused = Time::Delta() <= 0;
    const bool isAtRest = Math::AreNearlyEqual(_rotationVelocity, 0);
    if (_isDragged || isPaused || isAtRest) return;
    _rotationVelocity = Math::SmoothDamp(_rotationVelocity, 0, _decelerationVelocity, decelerationTime, Time::Delta());
    RotateTarget();
}
void DragRotator::RotateTarget() {
    target->SetLocalRotation(target->LocalRotation() * glm::angleAxis(glm::radians(-_rotationVelocity), rotationAxis));
}

}  // namespace Kelmar::UI
