#include "engine/motion/TweenProperty.h"

#include "engine/motion/AnimationCurve.h"

namespace Engine {
namespace {

constexpr bool AddsUp = true;  // for Tweens::Along()

struct Access final : TweenAccess {
    Access(Object& target, const TweenProperty& property) : Target(target), Property(property) {}
    TweenValue Read() override { return Property.Get(Target); }
    void Write(const TweenValue& value) override { Property.Set(Target, value); }
    Object& Target;
    TweenProperty Property;
};
struct AddingAccess final : TweenAccess {
    AddingAccess(Object& target, const TweenProperty& property) : Target(target), Property(property) {}
    TweenValue Read() override { return {}; }
    void Write(const TweenValue& change) override {
        TweenValue value = Property.Get(Target);
        for (int i = 0; i < 4; ++i) value.Numbers[i] += change.Numbers[i];
        Property.Set(Target, value);
    }
    Object& Target;
    TweenProperty Property;
};

Tween MakeOn(Object& target, const TweenProperty& property, TweenPlan plan, bool snaps) {
    plan.Kind = snaps ? TweenValue::Kind::Integers : property.Kind;
    return Tweens::Make(target, std::make_unique<Access>(target, property), plan);
}

Vec3 EulerOf(const TweenValue& rotation) { return Math::ToEuler(rotation.As<Quat>()); }
Quat BlendRotation(Quat from, Quat to, float progress) { return glm::normalize(glm::slerp(from, to, progress)); }  // the shorter way

}  // namespace

TweenValue TweenProperty::Get(Object& target) const {
    const TweenValue whole = ReadWhole(target);
    return Axis < 0 ? whole : TweenValue(whole.Numbers[Axis]);
}
void TweenProperty::Set(Object& target, const TweenValue& value) const {
    if (Axis < 0) return WriteWhole(target, value);
    TweenValue whole = ReadWhole(target);
    whole.Numbers[Axis] = value.Numbers[0];
    WriteWhole(target, whole);
}

Tween TweenProperty::To(Object& target, const TweenValue& end, float duration, bool snaps) const {
    return MakeOn(target, *this, {.To = end, .Duration = duration}, snaps);
}
Tween TweenProperty::By(Object& target, const TweenValue& amount, float duration, bool snaps) const {
    return Tweens::Make(target, std::make_unique<AddingAccess>(target, *this),
                        {.Type = TweenPlan::Motion::By,
                         .Kind = snaps ? TweenValue::Kind::Integers : TweenValue::Kind::Numbers,
                         .To = amount,
                         .Duration = duration});
}
Tween TweenProperty::BlendTo(Object& target, const TweenValue& end, float duration) const {
    struct Blend {
        TweenValue Change;
        double LastProgress = 0;
    };
    const auto readStart = [property = *this, &target, end] {
        const TweenValue start = property.Get(target);
        Blend blend;
        for (int i = 0; i < 4; ++i) blend.Change.Numbers[i] = end.Numbers[i] - start.Numbers[i];
        return blend;
    };
    const auto step = [property = *this, &target](Blend& blend, float progress) {
        TweenValue value = property.Get(target);
        const double change = progress - std::exchange(blend.LastProgress, progress);
        for (int i = 0; i < 4; ++i) value.Numbers[i] += blend.Change.Numbers[i] * change;
        property.Set(target, value);
    };
    return Tweens::Custom(target, readStart, step, duration, AddsUp);
}
Tween TweenProperty::Punch(Object& target, Vec3 punch, float duration, int vibrato, float elasticity, bool snaps) const {
    return MakeOn(
        target, *this,
        {.Type = TweenPlan::Motion::Punch, .To = TweenValue(punch), .Duration = duration, .Vibrato = vibrato, .Elasticity = elasticity},
        snaps);
}
Tween TweenProperty::Shake(Object& target, Vec3 strength, float duration, int vibrato, float randomness, bool fadeOut, bool snaps) const {
    return MakeOn(target, *this,
                  {.Type = TweenPlan::Motion::Shake,
                   .To = TweenValue(strength),
                   .Duration = duration,
                   .Vibrato = vibrato,
                   .Randomness = randomness,
                   .FadeOut = fadeOut},
                  snaps);
}

Tween TweenProperty::Jump(Object& target, Vec3 end, float height, int jumps, float duration, bool snaps) const {
    const auto step = [property = *this, &target, end, height, jumps = std::max(jumps, 1), snaps](Vec3 start, float progress) {
        Vec3 position = start + (end - start) * progress;
        const float jump = progress * static_cast<float>(jumps), t = jump - std::floor(jump);
        position.y += 4 * height * t * (1 - t);  // parabola
        if (progress == 1) position = end;
        if (snaps && progress != 0 && progress != 1) position = glm::round(position);
        property.Set(target, TweenValue(position));
    };
    return Tweens::Custom(
        target, [property = *this, &target] { return property.Get(target).As<Vec3>(); }, step, duration, AddsUp);
}

Tween TweenProperty::FollowGradient(Object& target, const ColorGradient& gradient, float duration) const {
    const auto step = [property = *this, &target, gradient](const TweenValue& start, float progress) {
        property.Set(target, progress == 0 ? start : TweenValue(gradient.Evaluate(progress)));
    };
    return Tweens::Custom(
        target, [property = *this, &target] { return property.Get(target); }, step, duration);
}

// ---- Rotations

Tween TweenProperty::RotateTo(Object& target, Vec3 euler, float duration, RotateMode mode) const {
    if (mode == RotateMode::ShortestWay) return To(target, TweenValue(Math::FromEuler(euler)), duration);
    const auto get = [property = *this, &target] { return EulerOf(property.Get(target)); };
    const auto set = [property = *this, &target](Vec3 angles) { property.Set(target, TweenValue(Math::FromEuler(angles))); };
    return Tweens::To(target, get, set, euler, duration);
}

Tween TweenProperty::RotateBy(Object& target, Vec3 euler, float duration, RotateMode mode, bool aboutOwnAxes) const {
    const auto step = [property = *this, &target, euler, mode, aboutOwnAxes](Quat& lastRotation, float progress) {
        const Quat rotation = mode == RotateMode::ShortestWay ? BlendRotation(Quat(1, 0, 0, 0), Math::FromEuler(euler), progress)
                                                              : Math::FromEuler(euler * progress);
        const Quat undoLast = glm::inverse(std::exchange(lastRotation, rotation)), current = property.Get(target).As<Quat>();
        property.Set(target, TweenValue(glm::normalize(aboutOwnAxes ? current * undoLast * rotation : rotation * undoLast * current)));
    };
    return Tweens::Custom(
        target, [] { return Quat(1, 0, 0, 0); }, step, duration, AddsUp);
}

Tween TweenProperty::PunchAngles(Object& target, Vec3 punch, float duration, int vibrato, float elasticity) const {
    const auto set = [property = *this, &target](Vec3 angles) { property.Set(target, TweenValue(Math::FromEuler(angles))); };
    return Tweens::Punch(
        target, [property = *this, &target] { return EulerOf(property.Get(target)); }, set, punch, duration, vibrato, elasticity);
}
Tween TweenProperty::ShakeAngles(Object& target, Vec3 strength, float duration, int vibrato, float randomness, bool fadeOut) const {
    const auto set = [property = *this, &target](Vec3 angles) { property.Set(target, TweenValue(Math::FromEuler(angles))); };
    return Tweens::Shake(
        target, [property = *this, &target] { return EulerOf(property.Get(target)); }, set, strength, duration, vibrato, randomness,
        fadeOut);
}

Tween TweenProperty::LookAt(Object& target, Vec3 point, AxisConstraint constraint, Vec3 up, float duration) const {
    const auto step = [property = *this, &target, point, constraint, up](Quat start, float progress) {
        Vec3 direction = point - static_cast<Component&>(target).GetTransform().Position();
        if (constraint != AxisConstraint::None) direction[static_cast<int>(constraint) - 1] = 0;
        const bool isAtPoint = glm::dot(direction, direction) < 1e-12f;
        property.Set(target,
                     TweenValue(isAtPoint || progress == 0 ? start : BlendRotation(start, Math::LookRotation(direction, up), progress)));
    };
    return Tweens::Custom(
        target, [property = *this, &target] { return property.Get(target).As<Quat>(); }, step, duration);
}

}  // namespace Engine
