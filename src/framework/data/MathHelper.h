#pragma once
#include <array>
#include <bit>
#include <cstdint>
#include <vector>

#include "engine/core/MathTypes.h"
#include "engine/core/Type.h"

namespace Orvik::Utils {

struct MathHelper {
    enum class RoundingMode : int { Floor = 0, Nearest = 1, Ceil = 2 };  // Nearest rounds halves to the even number: 2.5 becomes 2
    friend std::array<Engine::EnumName, 3> EnumNames(RoundingMode) { return {{{"Floor", 0}, {"Nearest", 1}, {"Ceil", 2}}}; }

    template <class T> static constexpr T Min(T value1, T value2) { return value2 < value1 ? value2 : value1; }
    template <class T> static constexpr T Max(T value1, T value2) { return value1 < value2 ? value2 : value1; }
    static constexpr float Saturate(float value) { return Limit(value, 0, 1); }
    // Unlike std::clamp(), this function allows min > max.
    template <class T> static constexpr T Limit(T value, std::type_identity_t<T> min, std::type_identity_t<T> max) {
        if (value < min) return min;
        return value > max ? max : value;
    }
    static constexpr bool IsOutsideLimit(float value, float min, float max) { return value < min || value > max; }
    static constexpr bool IsPowerOfTwo(int num) { return num != 0 && (num & (num - 1)) == 0; }

    // Angles in degrees. If min > max, the range passes through 360, for example from 350 to 10.
    static float LimitAngle(float value, float min, float max);
    static bool IsOutsideAngle(float value, float min, float max);
    // Converts an angle from -180..180 to 0..360 and reverses its direction: -90 becomes 90, and 90 becomes 270.
    static float Atan2Normalize(float value) { return value < 0 ? -value : 360 - value; }

    // If `delta` is below 0 or above 1, the result lies on the same line, but beyond `from` or `to`.
    static Engine::Vec3 Lerp(Engine::Vec3 from, Engine::Vec3 to, float delta) { return from + (to - from) * delta; }
    static Engine::Vec3 SetVectorLength(Engine::Vec3 vector, float size);
    // Returns false if the line is parallel to the plane.
    static bool LinePlaneIntersection(Engine::Vec3& intersection, Engine::Vec3 linePoint, Engine::Vec3 lineVec, Engine::Vec3 planeNormal,
                                      Engine::Vec3 planePoint);

    static double Round(double value, RoundingMode roundingMode);
    static float Round(float value, RoundingMode roundingMode);
    static int RoundToInt(double value, RoundingMode roundingMode);  // throws OverflowError if the result does not fit
    static int RoundToInt(float value, RoundingMode roundingMode);   // clamps the result to the range of int
    static int MultiplyAndRound(int value, float byValue, RoundingMode roundingMode);
    // Rounds to a multiple of `nearest`, which must be a positive multiple of 10. Only correct for i >= 0.
    static int RoundToNearest(int i, int nearest);
    // Rounds to an integer with at most the given number of leading digits, followed by zeros: 98765 with 2 leading digits becomes 99000.
    // The rounding mode is only used for numbers between -10 and 10.
    static double RoundToXLeadingDigits(double originalValue, int significantDigits, RoundingMode decimalDigitsRoundingMode);
    static int CountDigits(double number);  // counts the digits before the decimal point; only correct for 0 and |number| >= 1
    static float Average(const std::vector<float>& values);

    // Removes all items for which shouldKeep returns false. May change the order of the remaining items.
    template <class T, class Filter> static void BatchListFilter(std::vector<T>& list, Filter shouldKeep) {
        std::size_t i = 0, count = list.size();
        while (i < count) {
            if (shouldKeep(list[i])) {
                ++i;
                continue;
            }
            --count;
            if (i != count) list[i] = std::move(list[count]);  // the last item replaces the removed one and is checked next
        }
        list.erase(list.begin() + static_cast<std::ptrdiff_t>(count), list.end());
    }
    static float AsFloat(std::int32_t x) { return std::bit_cast<float>(x); }
    static float AsFloat(std::uint32_t x) { return std::bit_cast<float>(x); }
    static double AsDouble(std::int64_t x) { return std::bit_cast<double>(x); }
    static double AsDouble(std::uint64_t x) { return std::bit_cast<double>(x); }
};

}  // namespace Orvik::Utils
