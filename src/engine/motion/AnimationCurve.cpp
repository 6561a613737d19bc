#include "engine/motion/AnimationCurve.h"
#include "engine/core/Math.h"
#include "engine/core/TypeBuilder.h"

namespace Engine {
namespace {

// Returns the index of the first key after t, or the number of keys if there is none.
template <class Key> std::size_t FirstKeyAfter(const std::vector<Key>& keys, float t) {
    std::size_t next = 0;
    while (next < keys.size() && keys[next].Time <= t) next++;
    return next;
}

}  // namespace

void AnimationCurve::Key::Describe(TypeBuilder<Key>& type) {
    type.Field<&Key::Time>("Time").Field<&Key::Value>("Value").Field<&Key::InTangent>("InTangent").Field<&Key::OutTangent>("OutTangent");
}

void AnimationCurve::Describe(TypeBuilder<AnimationCurve>& type) { type.StoredAs<&AnimationCurve::_keys>(); }

AnimationCurve AnimationCurve::Straight() { return AnimationCurve({{0, 0, 1, 1}, {1, 1, 1, 1}}); }

AnimationCurve AnimationCurve::Smooth() { return AnimationCurve({{0, 0, 0, 0}, {1, 1, 0, 0}}); }

float AnimationCurve::Evaluate(float t) const {
    if (_keys.empty()) return 0;
    const std::size_t next = FirstKeyAfter(_keys, t);
    if (next == 0) return _keys.front().Value;
    if (next == _keys.size()) return _keys.back().Value;

    const Key &a = _keys[next - 1], &b = _keys[next];
    const float length = b.Time - a.Time, slope = (b.Value - a.Value) / length;
    const float out = std::isnan(a.OutTangent) ? slope : a.OutTangent, in = std::isnan(b.InTangent) ? slope : b.InTangent;
    const float x = (t - a.Time) / length, x2 = x * x, x3 = x2 * x;
    return a.Value * (2 * x3 - 3 * x2 + 1) + b.Value * (3 * x2 - 2 * x3) + length * (out * (x3 - 2 * x2 + x) + in * (x3 - x2));
}

void ColorGradient::Key::Describe(TypeBuilder<Key>& type) { type.Field<&Key::Time>("Time").Field<&Key::Color>("Color"); }

void ColorGradient::Describe(TypeBuilder<ColorGradient>& type) { type.StoredAs<&ColorGradient::_keys>(); }

Color ColorGradient::Evaluate(float t) const {
    if (_keys.empty()) return {1, 1, 1, 1};
    const std::size_t next = FirstKeyAfter(_keys, t);
    if (next == 0) return _keys.front().Color;
    if (next == _keys.size()) return _keys.back().Color;

    const Key &a = _keys[next - 1], &b = _keys[next];
    return glm::mix(Vec4(a.Color), Vec4(b.Color), (t - a.Time) / (b.Time - a.Time));
}

}  // namespace Engine
