#include "engine/motion/AnimationCurve.h"
#include "engine/core/Math.h"
#include "engine/core/TypeBuilder.h"

namespace Engine {
namespace {

// Returns the index of the first key after t, or the number of keys if no key is later.
template <class Key> std::size_t FirstKeyAfter(const std::vector<Key>& keys, float t) {
    std::size_t index = 0;
    while (index < keys.size() && keys[index].Time <= t) index++;
    return index;
}

// Cubic Hermite interpolation: a smooth curve between two values that has the given slope at each end. `progress` is 0 at the start and 1
// at the end.
float InterpolateHermite(float start, float startSlope, float end, float endSlope, float duration, float progress) {
    const float squared = progress * progress;
    const float cubed = squared * progress;
    const float startWeight = 2 * cubed - 3 * squared + 1;
    const float endWeight = 3 * squared - 2 * cubed;
    const float startSlopeWeight = cubed - 2 * squared + progress;
    const float endSlopeWeight = cubed - squared;
    return start * startWeight + end * endWeight + duration * (startSlope * startSlopeWeight + endSlope * endSlopeWeight);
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
    const std::size_t endIndex = FirstKeyAfter(_keys, t);
    if (endIndex == 0) return _keys.front().Value;
    if (endIndex == _keys.size()) return _keys.back().Value;

    // Find the slopes of the curve at the keys before and after t. A key without a tangent uses the slope of the straight line between the
    // keys.
    const Key &start = _keys[endIndex - 1], &end = _keys[endIndex];
    const float duration = end.Time - start.Time;
    const float linearSlope = (end.Value - start.Value) / duration;
    const float startSlope = std::isnan(start.OutTangent) ? linearSlope : start.OutTangent;
    const float endSlope = std::isnan(end.InTangent) ? linearSlope : end.InTangent;

    const float progress = (t - start.Time) / duration;
    return InterpolateHermite(start.Value, startSlope, end.Value, endSlope, duration, progress);
}

void ColorGradient::Key::Describe(TypeBuilder<Key>& type) { type.Field<&Key::Time>("Time").Field<&Key::Color>("Color"); }

void ColorGradient::Describe(TypeBuilder<ColorGradient>& type) { type.StoredAs<&ColorGradient::_keys>(); }

Color ColorGradient::Evaluate(float t) const {
    if (_keys.empty()) return {1, 1, 1, 1};
    const std::size_t endIndex = FirstKeyAfter(_keys, t);
    if (endIndex == 0) return _keys.front().Color;
    if (endIndex == _keys.size()) return _keys.back().Color;

    const Key &start = _keys[endIndex - 1], &end = _keys[endIndex];
    const float progress = (t - start.Time) / (end.Time - start.Time);
    return glm::mix(Vec4(start.Color), Vec4(end.Color), progress);
}

}  // namespace Engine
