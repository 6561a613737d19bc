#pragma once
#include <cstdint>
#include <string>
#include <string_view>

namespace Orvik::Utils {

// Formats numbers with thousands separators and without an exponent: "1,234,567.5".
struct FormatHelper {
    static std::string FormatLargeNumber(float value);
    static std::string FormatLargeNumber(std::int64_t value);
    static std::string FormatLargeNumber(int value) { return FormatLargeNumber(std::int64_t(value)); }
    static std::string FormatLargeNumber(double value, int forcedMinDecimalDigits = 0);
};

struct StringHelper {
    static std::string AddLeadingChars(std::string_view str, char c, int length);  // pads str at the front to at least `length` bytes
    static std::string GetGloballyUniqueID(int length);  // random letters and digits; throws ArgumentRangeError if length > 22
};

struct RomanNumberConverter {
    static std::string ToRoman(int number);        // empty for zero and negative numbers
    static int FromRoman(std::string_view roman);  // expects upper case; accepts the digits in any order
};

}  // namespace Orvik::Utils
