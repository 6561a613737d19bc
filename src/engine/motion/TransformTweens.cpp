#include "engine/motion/TransformTweens.h"

#include "engine/motion/TweenProperty.h"

namespace Engine::Tweens {
namespace {

constexpr const TweenProperty& World = PropertyOf<&Transform::Position, &Transform::SetPosition>;
constexpr const TweenProperty& Local = PropertyOf<&Transform::LocalPosition, &Transform::SetLocalPosition>;
constexpr const TweenProperty& Size = PropertyOf<&Transform::LocalScale, &Transform::SetLocalScale>;
constexpr const TweenProperty& WorldRotation = PropertyOf<&Transform::Rotation, &Transform::SetRotation>;
constexpr const TweenProperty& LocalRotation = PropertyOf<&Transform::LocalRotation, &Transform::SetLocalRotation>;

}  // namespace

Tween Move(Transform& target, Vec3 to, float duration) { return World.To(target, TweenValue(to), duration); }
Tween MoveX(Transform& target, float to, float duration) { return World[0].To(target, TweenValue(to), duration); }
Tween MoveY(Transform& target, float to, float duration) { return World[1].To(target, TweenValue(to), duration); }
Tween LocalMove(Transform& target, Vec3 to, float duration) { return Local.To(target, TweenValue(to), duration); }
Tween LocalMoveY(Transform& target, float to, float duration) { return Local[1].To(target, TweenValue(to), duration); }

Tween Scale(Transform& target, Vec3 to, float duration) { return Size.To(target, TweenValue(to), duration); }
Tween Scale(Transform& target, float to, float duration) { return Scale(target, Vec3(to), duration); }
Tween ScaleX(Transform& target, float to, float duration) { return Size[0].To(target, TweenValue(to), duration); }
Tween ScaleY(Transform& target, float to, float duration) { return Size[1].To(target, TweenValue(to), duration); }

Tween Rotate(Transform& target, Vec3 euler, float duration, RotateMode mode) { return WorldRotation.Turn(target, euler, duration, mode); }
Tween LocalRotate(Transform& target, Vec3 euler, float duration, RotateMode mode) {
    return LocalRotation.Turn(target, euler, duration, mode);
}
Tween RotateBy(Transform& target, Vec3 euler, float duration) {
    return LocalRotation.TurnBy(target, euler, duration, RotateMode::Beyond360, true);
}

Tween ShakePosition(Transform& target, Vec3 strength, float duration, int vibrato, float randomness, bool fadeOut) {
    return Local.Shake(target, strength, duration, vibrato, randomness, fadeOut);
}
Tween PunchPosition(Transform& target, Vec3 punch, float duration, int vibrato, float elasticity) {
    return Local.Punch(target, punch, duration, vibrato, elasticity);
}

}  // namespace Engine::Tweens
