#include "engine/motion/TransformTweens.h"

#include "engine/motion/TweenProperty.h"

namespace Engine::Tweens {
namespace {

constexpr int X = 0, Y = 1;

constexpr const TweenProperty& WorldPosition = PropertyOf<&Transform::Position, &Transform::SetPosition>;
constexpr const TweenProperty& LocalPosition = PropertyOf<&Transform::LocalPosition, &Transform::SetLocalPosition>;
constexpr const TweenProperty& LocalScale = PropertyOf<&Transform::LocalScale, &Transform::SetLocalScale>;
constexpr const TweenProperty& WorldRotation = PropertyOf<&Transform::Rotation, &Transform::SetRotation>;
constexpr const TweenProperty& LocalRotation = PropertyOf<&Transform::LocalRotation, &Transform::SetLocalRotation>;

}  // namespace

Tween Move(Transform& target, Vec3 to, float duration) { return WorldPosition.To(target, TweenValue(to), duration); }
Tween MoveX(Transform& target, float to, float duration) { return WorldPosition[X].To(target, TweenValue(to), duration); }
Tween MoveY(Transform& target, float to, float duration) { return WorldPosition[Y].To(target, TweenValue(to), duration); }
Tween LocalMove(Transform& target, Vec3 to, float duration) { return LocalPosition.To(target, TweenValue(to), duration); }
Tween LocalMoveY(Transform& target, float to, float duration) { return LocalPosition[Y].To(target, TweenValue(to), duration); }

Tween Scale(Transform& target, Vec3 to, float duration) { return LocalScale.To(target, TweenValue(to), duration); }
Tween Scale(Transform& target, float to, float duration) { return Scale(target, Vec3(to), duration); }
Tween ScaleX(Transform& target, float to, float duration) { return LocalScale[X].To(target, TweenValue(to), duration); }
Tween ScaleY(Transform& target, float to, float duration) { return LocalScale[Y].To(target, TweenValue(to), duration); }

Tween Rotate(Transform& target, Vec3 euler, float duration, RotateMode mode) {
    return WorldRotation.RotateTo(target, euler, duration, mode);
}
Tween LocalRotate(Transform& target, Vec3 euler, float duration, RotateMode mode) {
    return LocalRotation.RotateTo(target, euler, duration, mode);
}
Tween RotateBy(Transform& target, Vec3 euler, float duration) {
    constexpr bool aboutLocalAxes = true;
    return LocalRotation.RotateBy(target, euler, duration, RotateMode::Beyond360, aboutLocalAxes);
}

Tween ShakePosition(Transform& target, Vec3 strength, float duration, int vibrato, float randomness, bool fadeOut) {
    return LocalPosition.Shake(target, strength, duration, vibrato, randomness, fadeOut);
}
Tween PunchPosition(Transform& target, Vec3 punch, float duration, int vibrato, float elasticity) {
    return LocalPosition.Punch(target, punch, duration, vibrato, elasticity);
}

}  // namespace Engine::Tweens
