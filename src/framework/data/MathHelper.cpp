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

    // The range passes through 360, so only the angles between max and min are outside.
    if (value > min || value < max) return value;
    const float middle = (min + max) * 0.5f;
    return value > middle ? min : max;
}
bool MathHelper::IsOutsideAngle(float value, float min, float max) {
    if (min == max) return true;
    if (min < max) return IsOutsideLimit(value, min, max);
    return value <= min && value >= max;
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
    const bool fitsIntoInt = rounded >= std::numeric_limits<int>::min() && rounded <= std::numeric_limits<int>::max();
    if (!fitsIntoInt) throw OverflowError("the number does not fit into 32 bits");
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
double MathHelper::RoundToXLeadingDigits(double originalValue, int significantDigits, RoundingMode decimalDigitsRoundingMode) {
    // Numbers between -10 and 10 have only one digit before the decimal point, so only their decimals are rounded.
    if (std::abs(originalValue) < 10 || !std::isfinite(originalValue)) return Round(originalValue, decimalDigitsRoundingMode);

    // Divide the number until only its leading digits are before the decimal point, round it, and multiply it again.
    const int droppedDigitCount = CountDigits(originalValue) - significantDigits;
    double value = originalValue;
    for (int i = 0; i < droppedDigitCount; ++i) value /= 10;
    value = std::round(value);
    for (int i = 0; i < droppedDigitCount; ++i) value *= 10;
    return value;
}
float MathHelper::Average(const std::vector<float>& values) {
    float sum = 0;
    for (const float value : values) sum += value;
    return sum / static_cast<float>(values.size());
}

}  // namespace Orvik::Utils
