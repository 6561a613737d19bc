#include "framework/data/Fixed64.h"

#include <algorithm>
#include <charconv>
#include <string>

#include "engine/core/Error.h"
#include "engine/json/JsonReader.h"
#include "engine/json/JsonWriter.h"

using namespace Engine;

namespace Orvik::DataStructures {
namespace {

__extension__ typedef __int128 Int128;
Fixed64 ClampToRange(Int128 rawValue) {
    return Fixed64::FromRaw(static_cast<std::int64_t>(std::clamp<Int128>(rawValue, Fixed64::MIN_VALUE, Fixed64::MAX_VALUE)));
}
Int128 Absolute(Int128 value) { return value < 0 ? -value : value; }

// Rounds to the nearest integer, and halves away from zero.
Int128 DivideAndRound(Int128 dividend, Int128 divisor) {
    const Int128 truncated = dividend / divisor;
    const Int128 remainder = dividend % divisor;
    const bool isTruncatedNearest = 2 * Absolute(remainder) < Absolute(divisor);
    if (isTruncatedNearest) return truncated;

    const bool isPositive = (dividend < 0) == (divisor < 0);
    return isPositive ? truncated + 1 : truncated - 1;
}

}  // namespace

Fixed64 operator+(Fixed64 a, Fixed64 b) { return ClampToRange(Int128(a._rawValue) + b._rawValue); }
Fixed64 operator-(Fixed64 a, Fixed64 b) { return ClampToRange(Int128(a._rawValue) - b._rawValue); }
Fixed64 operator*(Fixed64 a, Fixed64 b) { return ClampToRange(Int128(a._rawValue) * b._rawValue >> Fixed64::FRACTIONAL_PLACES); }
Fixed64 operator/(Fixed64 a, Fixed64 b) {
    if (b._rawValue == 0) throw DivideByZeroError("division by zero");

    // A raw value is a number multiplied by ONE. The division would cancel out this factor, so multiply by ONE once more.
    return ClampToRange(DivideAndRound(Int128(a._rawValue) * Fixed64::ONE, b._rawValue));
}

void WriteJson(JsonWriter& writer, const Fixed64& value) { writer.Text(std::to_string(value.RawValue())); }
void ReadJson(JsonReader& reader, Fixed64& value) {
    const std::string_view text = reader.Consume(JsonKind::Text).Text;
    const char* textEnd = text.data() + text.size();
    std::int64_t rawValue = 0;
    const auto [parsedEnd, error] = std::from_chars(text.data(), textEnd, rawValue);
    if (error != std::errc() || parsedEnd != textEnd) reader.Fail("expected a 64-bit integer");
    value = Fixed64::FromRaw(rawValue);
}

}  // namespace Orvik::DataStructures
