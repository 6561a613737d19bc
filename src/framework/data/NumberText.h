#pragma once
#include <cstdint>
#include <string>
#include <string_view>

namespace Orvik::Utils {

struct FormatHelper {  // "1,234,567.5": always plain digits
    static std::string FormatLargeNumber(float value);
    static std::string FormatLargeNumber(std::int64_t value);
    static std::string FormatLargeNumber(int value) { return FormatLargeNumber(std::int64_t(value)); }
    static std::string FormatLargeNumber(double value, int forcedMinDecimalDigits = 0);
};

struct StringHelper {
    static std::string AddLeadingChars(std::string_view str, char c, int length);
    static std::string GetGloballyUniqueID(int length);  // letters and digits; at most 22, else ArgumentRangeError
};

struct RomanNumberConverter {
    static std::string ToRoman(int number);        // none for zero and below
    static int FromRoman(std::string_view roman);  // upper case; the order is not checked
};

}  // namespace Orvik::Utils
