#include "engine/motion/TweenProperty.h"

#include "engine/motion/AnimationCurve.h"

namespace Engine {
namespace {

constexpr Quat NoRotation(1, 0, 0, 0);

// Reads and writes a property of an object.
struct PropertyAccessor : TweenAccessor {
    PropertyAccessor(Object& target, const TweenProperty& property) : Target(target), Property(property) {}
    TweenValue Read() override { return Property.Get(Target); }
    void Write(const TweenValue& value) override { Property.Set(Target, value); }
    Object& Target;
    TweenProperty Property;
};

// Adds each change to the current value of the property. Used by Motion::By.
struct AddingAccessor final : PropertyAccessor {
    using PropertyAccessor::PropertyAccessor;
    TweenValue Read() override { return {}; }  // Motion::By needs no start value
    void Write(const TweenValue& change) override { Property.Set(Target, Property.Get(Target) + change); }
};

Tween MakeTween(Object& target, const TweenProperty& property, TweenSettings settings, bool roundsToIntegers) {
    settings.Kind = roundsToIntegers ? TweenValue::Kind::Integers : property.Kind;
    return Tweens::Make(target, std::make_unique<PropertyAccessor>(target, property), settings);
}

// Makes a custom tween that supports LoopType::Accumulate: its progress goes from 1 to 2 in the second loop, and so on.
template <class ReadStart, class Update> Tween MakeAccumulatingTween(Object& target, ReadStart readStart, Update update, float duration) {
    constexpr bool accumulates = true;
    return Tweens::Custom(target, std::move(readStart), std::move(update), duration, accumulates);
}

// The state of a BlendTo() tween.
struct BlendState {
    TweenValue TotalChange;
    double PreviousProgress = 0;

    TweenValue ChangeSincePreviousUpdate(double progress) {
        const double progressChange = progress - PreviousProgress;
        PreviousProgress = progress;
        return TotalChange * progressChange;
    }
};

// Returns a parabola for each jump: from 0 up to `maxHeight` and back to 0.
float HeightInJump(float elapsedJumps, float maxHeight) {
    const float jumpProgress = elapsedJumps - std::floor(elapsedJumps);
    return 4 * maxHeight * jumpProgress * (1 - jumpProgress);
}

// The path of a Jump() tween: a straight line to the end, plus the height of the current jump.
struct JumpPath {
    Vec3 End;
    float MaxHeight;
    int JumpCount;

    Vec3 PositionAt(Vec3 start, float progress) const {
        if (progress == 1) return End;  // exactly the end value, without rounding errors
        Vec3 position = start + (End - start) * progress;
        position.y += HeightInJump(progress * static_cast<float>(JumpCount), MaxHeight);
        return position;
    }
};

Vec3 ApplyConstraint(Vec3 direction, AxisConstraint constraint) {
    if (constraint == AxisConstraint::None) return direction;
    const int ignoredAxis = static_cast<int>(constraint) - static_cast<int>(AxisConstraint::X);
    direction[ignoredAxis] = 0;
    return direction;
}

Vec3 EulerOf(const TweenValue& rotation) { return Math::ToEuler(rotation.As<Quat>()); }

// Return functions that read and set the rotation of the target as Euler angles.
auto AngleGetter(const TweenProperty& property, Object& target) {
    return [property, &target] { return EulerOf(property.Get(target)); };
}
auto AngleSetter(const TweenProperty& property, Object& target) {
    return [property, &target](Vec3 angles) { property.Set(target, TweenValue(Math::FromEuler(angles))); };
}
Quat BlendRotation(Quat from, Quat to, float progress) { return glm::normalize(glm::slerp(from, to, progress)); }  // the shorter way

// Returns no rotation for progress 0 and the whole rotation by these Euler angles for progress 1.
Quat PartOfRotation(Vec3 euler, RotateMode mode, float progress) {
    if (mode == RotateMode::ShortestWay) return BlendRotation(NoRotation, Math::FromEuler(euler), progress);
    return Math::FromEuler(euler * progress);
}

// Replaces the part of a rotation that a RotateBy() tween has added before.
Quat ReplaceAddedRotation(Quat rotation, Quat previousPart, Quat newPart, bool aboutLocalAxes) {
    const Quat undoPrevious = glm::inverse(previousPart);
    // The order of the factors decides whether the axes turn with the target.
    const Quat result = aboutLocalAxes ? rotation * undoPrevious * newPart : newPart * undoPrevious * rotation;
    return glm::normalize(result);
}

// Returns the start rotation for progress 0, and the rotation that looks in this direction for progress 1.
Quat TurnTowards(Quat start, Vec3 direction, Vec3 up, float progress) {
    const bool hasNoDirection = glm::dot(direction, direction) < 1e-12f;  // for example if the target is at the point
    if (hasNoDirection || progress == 0) return start;
    return BlendRotation(start, Math::LookRotation(direction, up), progress);
}

Vec3 WorldPositionOf(Object& component) { return static_cast<Component&>(component).GetTransform().Position(); }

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

Tween TweenProperty::To(Object& target, const TweenValue& end, float duration, bool roundsToIntegers) const {
    return MakeTween(target, *this, {.To = end, .Duration = duration}, roundsToIntegers);
}
Tween TweenProperty::By(Object& target, const TweenValue& amount, float duration, bool roundsToIntegers) const {
    const TweenSettings settings{.Motion = TweenSettings::MotionType::By,
                                 .Kind = roundsToIntegers ? TweenValue::Kind::Integers : TweenValue::Kind::Numbers,
                                 .To = amount,
                                 .Duration = duration};
    return Tweens::Make(target, std::make_unique<AddingAccessor>(target, *this), settings);
}
Tween TweenProperty::BlendTo(Object& target, const TweenValue& end, float duration) const {
    const auto beginBlend = [property = *this, &target, end] { return BlendState{.TotalChange = end - property.Get(target)}; };

    // Each update only adds a change, so that several tweens can change the same property at once.
    const auto addChange = [property = *this, &target](BlendState& blend, float progress) {
        const TweenValue change = blend.ChangeSincePreviousUpdate(progress);
        property.Set(target, property.Get(target) + change);
    };
    return MakeAccumulatingTween(target, beginBlend, addChange, duration);
}
Tween TweenProperty::Punch(Object& target, Vec3 punch, float duration, int vibrato, float elasticity, bool roundsToIntegers) const {
    const TweenSettings settings{.Motion = TweenSettings::MotionType::Punch,
                                 .To = TweenValue(punch),
                                 .Duration = duration,
                                 .Vibrato = vibrato,
                                 .Elasticity = elasticity};
    return MakeTween(target, *this, settings, roundsToIntegers);
}
Tween TweenProperty::Shake(Object& target, Vec3 strength, float duration, int vibrato, float randomness, bool fadeOut,
                           bool roundsToIntegers) const {
    const TweenSettings settings{.Motion = TweenSettings::MotionType::Shake,
                                 .To = TweenValue(strength),
                                 .Duration = duration,
                                 .Vibrato = vibrato,
                                 .Randomness = randomness,
                                 .FadeOut = fadeOut};
    return MakeTween(target, *this, settings, roundsToIntegers);
}

Tween TweenProperty::Jump(Object& target, Vec3 end, float height, int jumps, float duration, bool roundsToIntegers) const {
    const auto readStart = [property = *this, &target] { return property.Get(target).As<Vec3>(); };
    const JumpPath path{.End = end, .MaxHeight = height, .JumpCount = std::max(jumps, 1)};
    const auto update = [property = *this, &target, path, roundsToIntegers](Vec3 start, float progress) {
        Vec3 position = path.PositionAt(start, progress);
        const bool isAtStartOrEnd = progress == 0 || progress == 1;
        if (roundsToIntegers && !isAtStartOrEnd) position = glm::round(position);
        property.Set(target, TweenValue(position));
    };
    return MakeAccumulatingTween(target, readStart, update, duration);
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
    return Tweens::To(target, AngleGetter(*this, target), AngleSetter(*this, target), euler, duration);
}

Tween TweenProperty::RotateBy(Object& target, Vec3 euler, float duration, RotateMode mode, bool aboutLocalAxes) const {
    // The state of the tween is the rotation that it has added so far. Each update undoes this rotation and adds the new one, so other
    // changes of the target's rotation are kept.
    const auto getInitialState = [] { return NoRotation; };
    const auto update = [property = *this, &target, euler, mode, aboutLocalAxes](Quat& addedRotation, float progress) {
        const Quat previouslyAdded = addedRotation;
        addedRotation = PartOfRotation(euler, mode, progress);

        const Quat current = property.Get(target).As<Quat>();
        const Quat result = ReplaceAddedRotation(current, previouslyAdded, addedRotation, aboutLocalAxes);
        property.Set(target, TweenValue(result));
    };
    return MakeAccumulatingTween(target, getInitialState, update, duration);
}

Tween TweenProperty::PunchAngles(Object& target, Vec3 punch, float duration, int vibrato, float elasticity) const {
    return Tweens::Punch(target, AngleGetter(*this, target), AngleSetter(*this, target), punch, duration, vibrato, elasticity);
}
Tween TweenProperty::ShakeAngles(Object& target, Vec3 strength, float duration, int vibrato, float randomness, bool fadeOut) const {
    return Tweens::Shake(target, AngleGetter(*this, target), AngleSetter(*this, target), strength, duration, vibrato, randomness, fadeOut);
}

Tween TweenProperty::LookAt(Object& target, Vec3 point, AxisConstraint constraint, Vec3 up, float duration) const {
    const auto readStart = [property = *this, &target] { return property.Get(target).As<Quat>(); };
    const auto update = [property = *this, &target, point, constraint, up](Quat start, float progress) {
        const Vec3 direction = ApplyConstraint(point - WorldPositionOf(target), constraint);
        property.Set(target, TweenValue(TurnTowards(start, direction, up, progress)));
    };
    return Tweens::Custom(target, readStart, update, duration);
}

}  // namespace Engine
