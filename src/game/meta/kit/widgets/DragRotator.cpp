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
    _isDragged = false;
    _rotateBackTweener.Kill();
    _rotateBackTweener = Tweens::LocalRotate(*target, _defaultRotation, 1).SetEase(Ease::InOutCubic).SetDelay(rotateBackDelay);
}
void DragRotator::OnFrame() {
    if (_isDragged || Math::AreNearlyEqual(_rotationVelocity, 0) || Time::Delta() <= 0) return;
    _rotationVelocity = Math::SmoothDamp(_rotationVelocity, 0, _decelerationVelocity, decelerationTime, Time::Delta());
    RotateTarget();
}
void DragRotator::RotateTarget() {
    target->SetLocalRotation(target->LocalRotation() * glm::angleAxis(glm::radians(-_rotationVelocity), rotationAxis));
}

}  // namespace Kelmar::UI
