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
Fixed64 Clamped(Int128 raw) {
    return Fixed64::FromRaw(static_cast<std::int64_t>(std::clamp<Int128>(raw, Fixed64::MIN_VALUE, Fixed64::MAX_VALUE)));
}

}  // namespace

Fixed64 operator+(Fixed64 a, Fixed64 b) { return Clamped(Int128(a._rawValue) + b._rawValue); }
Fixed64 operator-(Fixed64 a, Fixed64 b) { return Clamped(Int128(a._rawValue) - b._rawValue); }
Fixed64 operator*(Fixed64 a, Fixed64 b) { return Clamped(Int128(a._rawValue) * b._rawValue >> Fixed64::FRACTIONAL_PLACES); }
Fixed64 operator/(Fixed64 a, Fixed64 b) {
    if (b._rawValue == 0) throw DivideByZeroError("division by zero");
    const Int128 dividend = Int128(a._rawValue) * Fixed64::ONE, divisor = b._rawValue;
    const Int128 quotient = dividend / divisor, remainder = dividend % divisor;
    const bool isHalfOrMore = 2 * (remainder < 0 ? -remainder : remainder) >= (divisor < 0 ? -divisor : divisor);
    const int awayFromZero = (a._rawValue < 0) == (b._rawValue < 0) ? 1 : -1;
    return Clamped(quotient + (isHalfOrMore ? awayFromZero : 0));
}

void WriteJson(JsonWriter& writer, const Fixed64& value) { writer.Text(std::to_string(value.RawValue())); }
void ReadJson(JsonReader& reader, Fixed64& value) {
    const std::string_view text = reader.Consume(JsonKind::Text).Text;
    std::int64_t raw = 0;
    const char* end = text.data() + text.size();
    if (const auto [parsedEnd, error] = std::from_chars(text.data(), end, raw); error != std::errc() || parsedEnd != end)
        reader.Fail("expected a 64-bit integer");
    value = Fixed64::FromRaw(raw);
}

}  // namespace Orvik::DataStructures
