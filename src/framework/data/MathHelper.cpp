#include "framework/data/MathHelper.h"

#include <cmath>
#include <limits>

#include "engine/core/Error.h"
#include "engine/core/Math.h"

using namespace Engine;

namespace Orvik::Utils {
namespace {

template <class Real> Real Rounded(Real value, MathHelper::RoundingMode mode) {
    switch (mode) {
        case MathHelper::RoundingMode::Floor:
            return std::floor(value);
        case MathHelper::RoundingMode::Ceil:
            return std::ceil(value);
        case MathHelper::RoundingMode::Nearest:
            return std::nearbyint(value);
    }
    throw ArgumentRangeError("roundingMode", static_cast<int>(mode));
}

}  // namespace

float MathHelper::LimitAngle(float value, float min, float max) {
    if (min == max) return min;
    if (min < max) return Limit(value, min, max);
    if (value > min || value < max) return value;
    return value > (min + max) * 0.5f ? min : max;
}
bool MathHelper::IsOutsideAngle(float value, float min, float max) {
    if (min == max) return true;
    return min < max ? IsOutsideLimit(value, min, max) : value <= min && value >= max;
}

Vec3 MathHelper::SetVectorLength(Vec3 vector, float size) { return Math::Normalize(vector) * size; }
bool MathHelper::LinePlaneIntersection(Vec3& intersection, Vec3 linePoint, Vec3 lineVec, Vec3 planeNormal, Vec3 planePoint) {
    intersection = Vec3(0);
    const float lineDotNormal = glm::dot(lineVec, planeNormal);
    if (lineDotNormal == 0) return false;
    intersection = linePoint + lineVec * (glm::dot(planePoint - linePoint, planeNormal) / lineDotNormal);
    return true;
}

double MathHelper::Round(double value, RoundingMode roundingMode) { return Rounded(value, roundingMode); }
float MathHelper::Round(float value, RoundingMode roundingMode) { return Rounded(value, roundingMode); }
int MathHelper::RoundToInt(double value, RoundingMode roundingMode) {
    const double rounded = Rounded(value, roundingMode);
    if (!(rounded >= std::numeric_limits<int>::min() && rounded <= std::numeric_limits<int>::max()))
        throw OverflowError("the number does not fit into 32 bits");
    return static_cast<int>(rounded);
}
int MathHelper::RoundToInt(float value, RoundingMode roundingMode) {
    const double rounded = Rounded(value, roundingMode);
    if (std::isnan(rounded)) return 0;
    return static_cast<int>(Limit<double>(rounded, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}
int MathHelper::MultiplyAndRound(int value, float byValue, RoundingMode roundingMode) {
    return RoundToInt(static_cast<float>(value) * byValue, roundingMode);
}
int MathHelper::RoundToNearest(int i, int nearest) {
    if (nearest < 1 || nearest % 10 != 0) throw ArgumentRangeError("nearest", nearest, "Must round to a positive multiple of 10");
    const std::int64_t raisedByHalf = std::int64_t(i) + nearest / 2;
    return static_cast<int>(raisedByHalf - raisedByHalf % nearest);
}
int MathHelper::CountDigits(double number) { return number == 0 ? 1 : static_cast<int>(std::floor(std::log10(std::abs(number)) + 1)); }
double MathHelper::RoundToXLeadingDigits(double origValue, int leadingDigits, RoundingMode decimalDigitsRoundingMode) {
    if (std::abs(origValue) < 10 || !std::isfinite(origValue)) return Round(origValue, decimalDigitsRoundingMode);
    double value = origValue;
    const int droppedDigits = CountDigits(origValue) - leadingDigits;
    for (int i = 0; i < droppedDigits; ++i) value /= 10;
    value = std::round(value);
    for (int i = 0; i < droppedDigits; ++i) value *= 10;
    return value;
}
float MathHelper::Average(const std::vector<float>& values) {
    float sum = 0;
    for (const float value : values) sum += value;
    return sum / static_cast<float>(values.size());
}

}  // namespace Orvik::Utils
