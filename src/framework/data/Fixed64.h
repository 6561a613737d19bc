#pragma once
#include <compare>
#include <cstdint>
#include <limits>

#include "engine/core/Type.h"

namespace Orvik::DataStructures {

// A signed fixed-point number with 32 fractional bits. Results that are too large or too small become MaxValue() or MinValue(). Division by
// zero throws DivideByZeroError. JSON contains the raw value as a string: 1.5 is "6442450944".
class Fixed64 {
public:
    static constexpr int NUM_BITS = 64, FRACTIONAL_PLACES = 32;
    static constexpr std::int64_t ONE = std::int64_t(1) << FRACTIONAL_PLACES;
    static constexpr std::int64_t MAX_VALUE = std::numeric_limits<std::int64_t>::max(),
                                  MIN_VALUE = std::numeric_limits<std::int64_t>::min();

    constexpr Fixed64() = default;
    static constexpr Fixed64 FromRaw(std::int64_t rawValue) {
        Fixed64 value;
        value._rawValue = rawValue;
        return value;
    }
    static constexpr Fixed64 MaxValue() { return FromRaw(MAX_VALUE); }
    static constexpr Fixed64 MinValue() { return FromRaw(MIN_VALUE); }
    static constexpr Fixed64 One() { return FromRaw(ONE); }
    static constexpr Fixed64 Zero() { return {}; }
    constexpr std::int64_t RawValue() const { return _rawValue; }

    friend Fixed64 operator+(Fixed64 a, Fixed64 b);
    friend Fixed64 operator-(Fixed64 a, Fixed64 b);
    friend Fixed64 operator*(Fixed64 a, Fixed64 b);  // rounds down
    friend Fixed64 operator/(Fixed64 a, Fixed64 b);  // rounds to nearest, halves away from zero
    auto operator<=>(const Fixed64&) const = default;

private:
    std::int64_t _rawValue = 0;
};
void WriteJson(Engine::JsonWriter& writer, const Fixed64& value);
void ReadJson(Engine::JsonReader& reader, Fixed64& value);  // reports an error if the value is not a string with a 64-bit integer

}  // namespace Orvik::DataStructures
