#include "engine/motion/TransformTweens.h"

#include "engine/motion/Tweens.h"
#include "engine/scene/Transform.h"

namespace Engine::Tweens {
namespace {

template <auto Get, auto Set, class T> Tween Whole(Transform& target, T to, float duration) {
    return To(
        target, [&target] { return (target.*Get)(); }, [&target](T value) { (target.*Set)(value); }, to, duration);
}

template <auto Get, auto Set, int Axis> Tween Single(Transform& target, float to, float duration) {
    const auto set = [&target](float value) {
        Vec3 all = (target.*Get)();
        all[Axis] = value;
        (target.*Set)(all);
    };
    return To(
        target, [&target] { return (target.*Get)()[Axis]; }, set, to, duration);
}

template <auto Get, auto Set> Tween Turn(Transform& target, Vec3 euler, float duration, RotateMode mode) {
    if (mode == RotateMode::ShortestWay) return Whole<Get, Set>(target, Math::FromEuler(euler), duration);
    return To(
        target, [&target] { return Math::ToEuler((target.*Get)()); }, [&target](Vec3 angles) { (target.*Set)(Math::FromEuler(angles)); },
        euler, duration);
}

constexpr auto Local = &Transform::LocalPosition;
constexpr auto SetLocal = &Transform::SetLocalPosition;

}  // namespace

Tween Move(Transform& target, Vec3 to, float duration) {
    return Whole<&Transform::Position, &Transform::SetPosition>(target, to, duration);
}
Tween MoveX(Transform& target, float to, float duration) {
    return Single<&Transform::Position, &Transform::SetPosition, 0>(target, to, duration);
}
Tween MoveY(Transform& target, float to, float duration) {
    return Single<&Transform::Position, &Transform::SetPosition, 1>(target, to, duration);
}
Tween LocalMove(Transform& target, Vec3 to, float duration) { return Whole<Local, SetLocal>(target, to, duration); }
Tween LocalMoveY(Transform& target, float to, float duration) { return Single<Local, SetLocal, 1>(target, to, duration); }

Tween Scale(Transform& target, Vec3 to, float duration) {
    return Whole<&Transform::LocalScale, &Transform::SetLocalScale>(target, to, duration);
}
Tween Scale(Transform& target, float to, float duration) { return Scale(target, Vec3(to), duration); }
Tween ScaleX(Transform& target, float to, float duration) {
    return Single<&Transform::LocalScale, &Transform::SetLocalScale, 0>(target, to, duration);
}
Tween ScaleY(Transform& target, float to, float duration) {
    return Single<&Transform::LocalScale, &Transform::SetLocalScale, 1>(target, to, duration);
}

Tween Rotate(Transform& target, Vec3 euler, float duration, RotateMode mode) {
    return Turn<&Transform::Rotation, &Transform::SetRotation>(target, euler, duration, mode);
}
Tween LocalRotate(Transform& target, Vec3 euler, float duration, RotateMode mode) {
    return Turn<&Transform::LocalRotation, &Transform::SetLocalRotation>(target, euler, duration, mode);
}
Tween RotateBy(Transform& target, Vec3 euler, float duration) {
    const auto turn = [&target](Vec3 change) { target.SetLocalRotation(glm::normalize(target.LocalRotation() * Math::FromEuler(change))); };
    return By(target, turn, euler, duration);
}

Tween ShakePosition(Transform& target, Vec3 strength, float duration, int vibrato, float randomness, bool fadeOut) {
    return Shake(
        target, [&target] { return target.LocalPosition(); }, [&target](Vec3 at) { target.SetLocalPosition(at); }, strength, duration,
        vibrato, randomness, fadeOut);
}
Tween PunchPosition(Transform& target, Vec3 punch, float duration, int vibrato, float elasticity) {
    return Punch(
        target, [&target] { return target.LocalPosition(); }, [&target](Vec3 at) { target.SetLocalPosition(at); }, punch, duration, vibrato,
        elasticity);
}

}  // namespace Engine::Tweens
