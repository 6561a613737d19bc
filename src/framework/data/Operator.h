#pragma once
#include <algorithm>
#include <concepts>
#include <cstdint>
#include <limits>

#include "engine/core/Error.h"

namespace Orvik::Utils {

// Arithmetic for templates over int, float and double. Integers wrap around instead of overflowing.
struct Operator {
    template <class T> static constexpr bool IsNumber = std::same_as<T, int> || std::same_as<T, float> || std::same_as<T, double>;

    template <class T>
    requires IsNumber<T>
    static constexpr T Zero() { return T(0); }
    template <class T>
    requires IsNumber<T>
    static constexpr T One() { return T(1); }
    template <class T>
    requires IsNumber<T>
    static constexpr T Add(T a, T b) { return WrapAround<T>(Widen(a) + Widen(b)); }
    template <class T>
    requires IsNumber<T>
    static constexpr T Subtract(T a, T b) { return WrapAround<T>(Widen(a) - Widen(b)); }
    template <class T>
    requires IsNumber<T>
    static constexpr T Multiply(T a, T b) { return WrapAround<T>(Widen(a) * Widen(b)); }
    static constexpr int ToInt(std::int64_t value) {  // clamps to the range of int
        return static_cast<int>(std::clamp<std::int64_t>(value, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
    }
    template <class T>
    requires IsNumber<T>
    static constexpr T Divide(T a, T b) {
        if constexpr (std::integral<T>)
            if (b == 0) throw Engine::DivideByZeroError("division by zero");
        return WrapAround<T>(Widen(a) / Widen(b));
    }
    template <class T>
    requires IsNumber<T>
    static constexpr bool Equals(T a, T b) {  // returns false for two infinite numbers, because their difference is not 0
        return Widen(a) - Widen(b) == 0;
    }
    template <class T>
    requires IsNumber<T>
    static constexpr int CompareTo(T a, T b) {  // returns -1, 0 or 1; NaN is less than all numbers
        if (a < b) return -1;
        if (a > b) return 1;
        if (a == b) return 0;
        const bool isFirstNaN = a != a, isSecondNaN = b != b;
        if (isFirstNaN && isSecondNaN) return 0;
        return isFirstNaN ? -1 : 1;
    }

private:
    template <class T> static constexpr auto Widen(T value) {
        if constexpr (std::integral<T>)
            return static_cast<std::int64_t>(value);
        else
            return value;
    }
    template <class T, class W> static constexpr T WrapAround(W value) {
        if constexpr (std::integral<T>)
            return static_cast<T>(static_cast<std::uint32_t>(value));
        else
            return value;
    }
};

}  // namespace Orvik::Utils
