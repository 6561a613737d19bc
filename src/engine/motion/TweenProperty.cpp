#include "engine/motion/TweenProperty.h"

#include "engine/motion/AnimationCurve.h"

namespace Engine {
namespace {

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
    plan.Kind = snaps ? TweenValue::Kind::Whole : property.Kind;
    return Tweens::Make(target, std::make_unique<Access>(target, property), plan);
}

Vec3 EulerOf(const TweenValue& rotation) { return Math::ToEuler(rotation.As<Quat>()); }
Quat Between(Quat from, Quat to, float done) { return glm::normalize(glm::slerp(from, to, done)); }  // the shorter way

}  // namespace

TweenValue TweenProperty::Get(Object& target) const {
    const TweenValue whole = Read(target);
    return Part < 0 ? whole : TweenValue(whole.Numbers[Part]);
}
void TweenProperty::Set(Object& target, const TweenValue& value) const {
    if (Part < 0) return Write(target, value);
    TweenValue whole = Read(target);
    whole.Numbers[Part] = value.Numbers[0];
    Write(target, whole);
}

Tween TweenProperty::To(Object& target, const TweenValue& end, float duration, bool snaps) const {
    return MakeOn(target, *this, {.To = end, .Duration = duration}, snaps);
}
Tween TweenProperty::By(Object& target, const TweenValue& amount, float duration, bool snaps) const {
    return Tweens::Make(target, std::make_unique<AddingAccess>(target, *this),
                        {.Way = TweenPlan::Shape::By,
                         .Kind = snaps ? TweenValue::Kind::Whole : TweenValue::Kind::Numbers,
                         .To = amount,
                         .Duration = duration});
}
Tween TweenProperty::BlendTo(Object& target, const TweenValue& end, float duration) const {
    struct Blend {
        TweenValue Change;
        double Handed = 0;
    };
    const auto look = [property = *this, &target, end] {
        const TweenValue start = property.Get(target);
        Blend blend;
        for (int i = 0; i < 4; ++i) blend.Change.Numbers[i] = end.Numbers[i] - start.Numbers[i];
        return blend;
    };
    const auto step = [property = *this, &target](Blend& blend, float done) {
        TweenValue value = property.Get(target);
        const double share = done - std::exchange(blend.Handed, done);
        for (int i = 0; i < 4; ++i) value.Numbers[i] += blend.Change.Numbers[i] * share;
        property.Set(target, value);
    };
    return Tweens::Along(target, look, step, duration, true);
}
Tween TweenProperty::Punch(Object& target, Vec3 punch, float duration, int vibrato, float elasticity, bool snaps) const {
    return MakeOn(
        target, *this,
        {.Way = TweenPlan::Shape::Punch, .To = TweenValue(punch), .Duration = duration, .Vibrato = vibrato, .Elasticity = elasticity},
        snaps);
}
Tween TweenProperty::Shake(Object& target, Vec3 strength, float duration, int vibrato, float randomness, bool fadeOut, bool snaps) const {
    return MakeOn(target, *this,
                  {.Way = TweenPlan::Shape::Shake,
                   .To = TweenValue(strength),
                   .Duration = duration,
                   .Vibrato = vibrato,
                   .Randomness = randomness,
                   .FadeOut = fadeOut},
                  snaps);
}

Tween TweenProperty::Jump(Object& target, Vec3 end, float height, int jumps, float duration, bool snaps) const {
    const auto step = [property = *this, &target, end, height, jumps = std::max(jumps, 1), snaps](Vec3 start, float done) {
        Vec3 place = start + (end - start) * done;
        const float along = done * static_cast<float>(jumps), arc = along - std::floor(along);
        place.y += 4 * height * arc * (1 - arc);
        if (done == 1) place = end;
        if (snaps && done != 0 && done != 1) place = glm::round(place);
        property.Set(target, TweenValue(place));
    };
    return Tweens::Along(
        target, [property = *this, &target] { return property.Get(target).As<Vec3>(); }, step, duration, true);
}

Tween TweenProperty::Through(Object& target, const ColorGradient& gradient, float duration) const {
    const auto step = [property = *this, &target, gradient](const TweenValue& start, float done) {
        property.Set(target, done == 0 ? start : TweenValue(gradient.Evaluate(done)));
    };
    return Tweens::Along(
        target, [property = *this, &target] { return property.Get(target); }, step, duration);
}

// ---- Rotations

Tween TweenProperty::Turn(Object& target, Vec3 euler, float duration, RotateMode mode) const {
    if (mode == RotateMode::ShortestWay) return To(target, TweenValue(Math::FromEuler(euler)), duration);
    const auto get = [property = *this, &target] { return EulerOf(property.Get(target)); };
    const auto set = [property = *this, &target](Vec3 angles) { property.Set(target, TweenValue(Math::FromEuler(angles))); };
    return Tweens::To(target, get, set, euler, duration);
}

Tween TweenProperty::TurnBy(Object& target, Vec3 euler, float duration, RotateMode mode, bool aboutOwnAxes) const {
    const auto step = [property = *this, &target, euler, mode, aboutOwnAxes](Quat& handed, float done) {
        const Quat now =
            mode == RotateMode::ShortestWay ? Between(Quat(1, 0, 0, 0), Math::FromEuler(euler), done) : Math::FromEuler(euler * done);
        const Quat before = glm::inverse(std::exchange(handed, now)), present = property.Get(target).As<Quat>();
        property.Set(target, TweenValue(glm::normalize(aboutOwnAxes ? present * before * now : now * before * present)));
    };
    return Tweens::Along(
        target, [] { return Quat(1, 0, 0, 0); }, step, duration, true);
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
    const auto step = [property = *this, &target, point, constraint, up](Quat start, float done) {
        Vec3 towards = point - static_cast<Component&>(target).GetTransform().Position();
        if (constraint != AxisConstraint::None) towards[static_cast<int>(constraint) - 1] = 0;
        const bool isThere = glm::dot(towards, towards) < 1e-12f;  // nowhere to look
        property.Set(target, TweenValue(isThere || done == 0 ? start : Between(start, Math::LookRotation(towards, up), done)));
    };
    return Tweens::Along(
        target, [property = *this, &target] { return property.Get(target).As<Quat>(); }, step, duration);
}

}  // namespace Engine
