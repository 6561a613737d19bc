#include "engine/motion/TweenProperty.h"

#include "engine/motion/AnimationCurve.h"

namespace Engine {
namespace {

constexpr Quat NoRotation(1, 0, 0, 0);
constexpr bool Accumulates = true;  // the `accumulates` argument of Tweens::Custom()

// Reads and writes a property of an object.
struct Accessor final : TweenAccessor {
    Accessor(Object& target, const TweenProperty& property) : Target(target), Property(property) {}
    TweenValue Read() override { return Property.Get(Target); }
    void Write(const TweenValue& value) override { Property.Set(Target, value); }
    Object& Target;
    TweenProperty Property;
};

// Adds each change to the current value of the property. Used by Motion::By.
struct AddingAccessor final : TweenAccessor {
    AddingAccessor(Object& target, const TweenProperty& property) : Target(target), Property(property) {}
    TweenValue Read() override { return {}; }  // Motion::By needs no start value
    void Write(const TweenValue& change) override {
        TweenValue value = Property.Get(Target);
        for (int i = 0; i < 4; ++i) value.Numbers[i] += change.Numbers[i];
        Property.Set(Target, value);
    }
    Object& Target;
    TweenProperty Property;
};

Tween MakeTween(Object& target, const TweenProperty& property, TweenPlan plan, bool snaps) {
    plan.Kind = snaps ? TweenValue::Kind::Integers : property.Kind;
    return Tweens::Make(target, std::make_unique<Accessor>(target, property), plan);
}

// Returns a parabola for each jump: from 0 up to `maxHeight` and back to 0.
float HeightInJump(float elapsedJumps, float maxHeight) {
    const float jumpProgress = elapsedJumps - std::floor(elapsedJumps);
    return 4 * maxHeight * jumpProgress * (1 - jumpProgress);
}

Vec3 ApplyConstraint(Vec3 direction, AxisConstraint constraint) {
    if (constraint == AxisConstraint::None) return direction;
    const int ignoredAxis = static_cast<int>(constraint) - static_cast<int>(AxisConstraint::X);
    direction[ignoredAxis] = 0;
    return direction;
}

Vec3 EulerOf(const TweenValue& rotation) { return Math::ToEuler(rotation.As<Quat>()); }
Quat BlendRotation(Quat from, Quat to, float progress) { return glm::normalize(glm::slerp(from, to, progress)); }  // the shorter way

}  // namespace

TweenValue TweenProperty::Get(Object& target) const {
    const TweenValue value = ReadAllNumbers(target);
    return Axis < 0 ? value : TweenValue(value.Numbers[Axis]);
}
void TweenProperty::Set(Object& target, const TweenValue& value) const {
    if (Axis < 0) {
        WriteAllNumbers(target, value);
        return;
    }
    TweenValue newValue = ReadAllNumbers(target);
    newValue.Numbers[Axis] = value.Numbers[0];
    WriteAllNumbers(target, newValue);
}

Tween TweenProperty::To(Object& target, const TweenValue& end, float duration, bool snaps) const {
    return MakeTween(target, *this, {.To = end, .Duration = duration}, snaps);
}
Tween TweenProperty::By(Object& target, const TweenValue& amount, float duration, bool snaps) const {
    const TweenPlan plan{.Motion = TweenPlan::MotionType::By,
                         .Kind = snaps ? TweenValue::Kind::Integers : TweenValue::Kind::Numbers,
                         .To = amount,
                         .Duration = duration};
    return Tweens::Make(target, std::make_unique<AddingAccessor>(target, *this), plan);
}
Tween TweenProperty::BlendTo(Object& target, const TweenValue& end, float duration) const {
    struct Blend {
        TweenValue TotalChange;
        double LastProgress = 0;
    };

    // When the tween starts, find the total change from the current value to the end value.
    const auto readStart = [property = *this, &target, end] {
        const TweenValue start = property.Get(target);
        Blend blend;
        for (int i = 0; i < 4; ++i) blend.TotalChange.Numbers[i] = end.Numbers[i] - start.Numbers[i];
        return blend;
    };

    // Each update adds the change since the previous update. Several tweens can change the same property at once.
    const auto update = [property = *this, &target](Blend& blend, float progress) {
        TweenValue value = property.Get(target);
        const double progressChange = progress - blend.LastProgress;
        blend.LastProgress = progress;
        for (int i = 0; i < 4; ++i) value.Numbers[i] += blend.TotalChange.Numbers[i] * progressChange;
        property.Set(target, value);
    };
    return Tweens::Custom(target, readStart, update, duration, Accumulates);
}
Tween TweenProperty::Punch(Object& target, Vec3 punch, float duration, int vibrato, float elasticity, bool snaps) const {
    const TweenPlan plan{.Motion = TweenPlan::MotionType::Punch,
                         .To = TweenValue(punch),
                         .Duration = duration,
                         .Vibrato = vibrato,
                         .Elasticity = elasticity};
    return MakeTween(target, *this, plan, snaps);
}
Tween TweenProperty::Shake(Object& target, Vec3 strength, float duration, int vibrato, float randomness, bool fadeOut, bool snaps) const {
    const TweenPlan plan{.Motion = TweenPlan::MotionType::Shake,
                         .To = TweenValue(strength),
                         .Duration = duration,
                         .Vibrato = vibrato,
                         .Randomness = randomness,
                         .FadeOut = fadeOut};
    return MakeTween(target, *this, plan, snaps);
}

Tween TweenProperty::Jump(Object& target, Vec3 end, float height, int jumps, float duration, bool snaps) const {
    const auto readStart = [property = *this, &target] { return property.Get(target).As<Vec3>(); };
    const auto update = [property = *this, &target, end, height, jumps = std::max(jumps, 1), snaps](Vec3 start, float progress) {
        // Move in a straight line to the end, and add the height of the current jump.
        Vec3 position = start + (end - start) * progress;
        position.y += HeightInJump(progress * static_cast<float>(jumps), height);

        // Write exactly the end value at the end, without rounding errors.
        if (progress == 1)
            position = end;
        else if (snaps && progress != 0)
            position = glm::round(position);
        property.Set(target, TweenValue(position));
    };
    return Tweens::Custom(target, readStart, update, duration, Accumulates);
}

Tween TweenProperty::FollowGradient(Object& target, const ColorGradient& gradient, float duration) const {
    const auto readStart = [property = *this, &target] { return property.Get(target); };
    const auto update = [property = *this, &target, gradient](const TweenValue& start, float progress) {
        property.Set(target, progress == 0 ? start : TweenValue(gradient.Evaluate(progress)));
    };
    return Tweens::Custom(target, readStart, update, duration);
}

// ---- Rotations

Tween TweenProperty::RotateTo(Object& target, Vec3 euler, float duration, RotateMode mode) const {
    if (mode == RotateMode::ShortestWay) return To(target, TweenValue(Math::FromEuler(euler)), duration);
    const auto getAngles = [property = *this, &target] { return EulerOf(property.Get(target)); };
    const auto setAngles = [property = *this, &target](Vec3 angles) { property.Set(target, TweenValue(Math::FromEuler(angles))); };
    return Tweens::To(target, getAngles, setAngles, euler, duration);
}

Tween TweenProperty::RotateBy(Object& target, Vec3 euler, float duration, RotateMode mode, bool aboutOwnAxes) const {
    const auto readStart = [] { return NoRotation; };

    // Each update undoes the rotation of the previous update and adds the new one. Other changes of the target's rotation are kept.
    const auto update = [property = *this, &target, euler, mode, aboutOwnAxes](Quat& lastRotation, float progress) {
        const bool isShortestWay = mode == RotateMode::ShortestWay;
        const Quat rotation =
            isShortestWay ? BlendRotation(NoRotation, Math::FromEuler(euler), progress) : Math::FromEuler(euler * progress);
        const Quat undoLast = glm::inverse(lastRotation);
        lastRotation = rotation;

        // The order of the factors decides whether the axes turn with the target.
        const Quat current = property.Get(target).As<Quat>();
        const Quat result = aboutOwnAxes ? current * undoLast * rotation : rotation * undoLast * current;
        property.Set(target, TweenValue(glm::normalize(result)));
    };
    return Tweens::Custom(target, readStart, update, duration, Accumulates);
}

Tween TweenProperty::PunchAngles(Object& target, Vec3 punch, float duration, int vibrato, float elasticity) const {
    const auto getAngles = [property = *this, &target] { return EulerOf(property.Get(target)); };
    const auto setAngles = [property = *this, &target](Vec3 angles) { property.Set(target, TweenValue(Math::FromEuler(angles))); };
    return Tweens::Punch(target, getAngles, setAngles, punch, duration, vibrato, elasticity);
}
Tween TweenProperty::ShakeAngles(Object& target, Vec3 strength, float duration, int vibrato, float randomness, bool fadeOut) const {
    const auto getAngles = [property = *this, &target] { return EulerOf(property.Get(target)); };
    const auto setAngles = [property = *this, &target](Vec3 angles) { property.Set(target, TweenValue(Math::FromEuler(angles))); };
    return Tweens::Shake(target, getAngles, setAngles, strength, duration, vibrato, randomness, fadeOut);
}

Tween TweenProperty::LookAt(Object& target, Vec3 point, AxisConstraint constraint, Vec3 up, float duration) const {
    const auto readStart = [property = *this, &target] { return property.Get(target).As<Quat>(); };
    const auto update = [property = *this, &target, point, constraint, up](Quat start, float progress) {
        const Vec3 offset = point - static_cast<Component&>(target).GetTransform().Position();
        const Vec3 direction = ApplyConstraint(offset, constraint);

        // If the target is at the point, the target keeps its start rotation.
        const bool isAtPoint = glm::dot(direction, direction) < 1e-12f;
        Quat rotation = start;
        if (!isAtPoint && progress != 0) rotation = BlendRotation(start, Math::LookRotation(direction, up), progress);
        property.Set(target, TweenValue(rotation));
    };
    return Tweens::Custom(target, readStart, update, duration);
}

}  // namespace Engine
