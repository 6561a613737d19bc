#include "engine/motion/TweenShape.h"

#include <cmath>

#include "engine/core/Math.h"
#include "engine/motion/TweenPool.h"

namespace Engine {
namespace {

using DQuat = glm::dquat;
DQuat RotationOf(const TweenValue& value) { return {value.Numbers[3], value.Numbers[0], value.Numbers[1], value.Numbers[2]}; }
TweenValue ValueOfRotation(const DQuat& rotation) { return TweenValue(rotation); }

TweenValue Moved(TweenValue from, const TweenValue& amount, double k) {
    for (int i = 0; i < 4; ++i) from.Numbers[i] += amount.Numbers[i] * k;
    return from;
}

TweenValue Blend(TweenValue::Kind kind, const TweenValue& from, const TweenValue& to, double k) {
    if (k == 1) return to;
    if (kind == TweenValue::Kind::Rotation)
        return ValueOfRotation(glm::mix(RotationOf(from), DQuat(Math::NearerSign(from.As<Quat>(), to.As<Quat>())), k));
    TweenValue value;
    for (int i = 0; i < 4; ++i) value.Numbers[i] = from.Numbers[i] + (to.Numbers[i] - from.Numbers[i]) * k;
    return value;
}

double Swing(const TweenPlan& plan, double k) {
    const double swing = std::sin(M_PI * std::max(plan.Vibrato, 1) * k) * (1 - k);
    return k >= 1 ? 0 : swing < 0 ? swing * plan.Elasticity : swing;
}

// 0 to 1, always the same for the same three.
double Scatter(std::uint32_t number, int knot, int axis) {
    std::uint32_t hash =
        number * 0x9E3779B9u ^ static_cast<std::uint32_t>(knot) * 0x85EBCA6Bu ^ static_cast<std::uint32_t>(axis) * 0xC2B2AE35u;
    hash = (hash ^ hash >> 16) * 0x7FEB352Du;
    hash = (hash ^ hash >> 15) * 0x846CA68Bu;
    return (hash ^ hash >> 16) / 4294967296.0;
}

double Knot(const TweenRecord& tween, int knot, int knots, int axis) {
    if (knot <= 0 || knot >= knots) return 0;
    const TweenPlan& plan = tween.Plan;
    const bool isNegative = (Scatter(tween.Number, 0, axis) < 0.5) != (knot % 2 == 0);
    const double size = (1 - Scatter(tween.Number, knot, axis) * plan.Randomness / 180) * (plan.FadeOut ? 1 - double(knot) / knots : 1);
    return isNegative ? -size : size;
}

TweenValue Trembled(const TweenRecord& tween, double k) {
    const int knots = std::max(tween.Plan.Vibrato, 2);
    const double along = k * knots;
    const int knot = static_cast<int>(along);
    const double t = along - knot, smooth = t * t * (3 - 2 * t);
    TweenValue value = tween.Plan.From;
    for (int axis = 0; axis < 3; ++axis) {
        const double a = Knot(tween, knot, knots, axis), b = Knot(tween, knot + 1, knots, axis);
        value.Numbers[axis] += tween.Plan.To.Numbers[axis] * (a + (b - a) * smooth);
    }
    return value;
}

// Both ends are exact.
TweenValue Snapped(const TweenRecord& tween, TweenValue value) {
    if (tween.Plan.Kind != TweenValue::Kind::Whole || tween.Position < 0 || tween.Position >= tween.Total()) return value;
    for (double& number : value.Numbers) number = std::round(number);
    return value;
}

void HandOverChange(TweenRecord& tween, double k) {
    const bool turns = tween.Plan.Kind == TweenValue::Kind::Rotation;
    const TweenValue now = Snapped(tween, Blend(tween.Plan.Kind, tween.Plan.From, tween.Plan.To, k));
    TweenValue change;
    if (turns) {
        change = ValueOfRotation(RotationOf(now) * glm::inverse(RotationOf(tween.Handed)));
    } else {
        change = Moved(now, tween.Handed, -1);
    }
    tween.Handed = now;
    tween.Access->Write(change);
}

double EaseAt(const TweenRecord& tween, double t) {
    const auto time = static_cast<float>(t);
    if (tween.Curve) return tween.Curve->Evaluate(time);
    if (tween.Function) return tween.Function(time * tween.Plan.Duration, tween.Plan.Duration, 1.70158f, 0);
    return Evaluate(tween.Ease, time);
}

bool AddsUp(const TweenPlan& plan) { return plan.Way == TweenPlan::Shape::To || plan.Way == TweenPlan::Shape::By || plan.GoesOn; }

// How much of the way lies behind it; each round of the adding kind begins where the one before ended.
double Progress(const TweenRecord& tween) {
    if (tween.Position < 0) return 0;
    double round = 0, t = 1;
    if (tween.Position >= tween.Total()) {
        round = tween.Loops - 1;
    } else if (tween.Duration > 0) {
        t = tween.Position / tween.Duration;
        if (tween.Loops != 1) t -= round = std::floor(t);
    }
    if (tween.Loop == LoopType::BackAndForth && std::fmod(round, 2) != 0) t = 1 - t;
    return EaseAt(tween, t) + (tween.Loop == LoopType::AddUp && AddsUp(tween.Plan) ? round : 0);
}

}  // namespace

void FindStart(TweenRecord& tween) {
    using Shape = TweenPlan::Shape;
    TweenPlan& plan = tween.Plan;
    const bool looks = plan.Way == Shape::To || plan.Way == Shape::Punch || plan.Way == Shape::Shake;
    if (!tween.FirstPlan) {
        if (looks || plan.Way == Shape::Along) plan.From = tween.Access->Read();
        return;
    }
    const TweenValue start = looks ? tween.Access->Read() : AddsUp(plan) ? plan.To : plan.From;
    if (AddsUp(plan))  // as far as in the first round
        plan.To = plan.Kind == TweenValue::Kind::Rotation
                      ? ValueOfRotation(RotationOf(plan.To) * glm::inverse(RotationOf(plan.From)) * RotationOf(start))
                      : Moved(Moved(plan.To, plan.From, -1), start, 1);
    plan.From = start;
}

void WriteValue(TweenRecord& tween) {
    const double k = Progress(tween);
    const TweenPlan& plan = tween.Plan;
    switch (plan.Way) {
        case TweenPlan::Shape::To:
        case TweenPlan::Shape::Run:
        case TweenPlan::Shape::Along:
            tween.Access->Write(Snapped(tween, Blend(plan.Kind, plan.From, plan.To, k)));
            break;
        case TweenPlan::Shape::By:
            HandOverChange(tween, k);
            break;
        case TweenPlan::Shape::Punch:
            tween.Access->Write(Snapped(tween, Moved(plan.From, plan.To, Swing(plan, k))));
            break;
        case TweenPlan::Shape::Shake:
            tween.Access->Write(Snapped(tween, Trembled(tween, k)));
            break;
    }
}

}  // namespace Engine
