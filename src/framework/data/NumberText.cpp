#include "framework/data/NumberText.h"

#include <algorithm>
#include <random>
#include <utility>

#include "engine/core/Error.h"
#include "engine/core/Text.h"

using namespace Engine;

namespace Orvik::Utils {

std::string FormatHelper::FormatLargeNumber(float value) { return Text::FormatNumber(value, "#,##0.############"); }
std::string FormatHelper::FormatLargeNumber(std::int64_t value) { return Text::FormatNumber(value, "#,##0"); }
std::string FormatHelper::FormatLargeNumber(double value, int forcedMinDecimalDigits) {
    const int maxDecimalDigits = std::max(20, forcedMinDecimalDigits);
    std::string format = "#,##0.";
    for (int i = 0; i < maxDecimalDigits; ++i) format += i < forcedMinDecimalDigits ? '0' : '#';  // '#' omits zeros at the end
    return Text::FormatNumber(value, format);
}

std::string StringHelper::AddLeadingChars(std::string_view str, char c, int length) {
    const int missingCount = std::max(length - static_cast<int>(str.size()), 0);
    return std::string(static_cast<std::size_t>(missingCount), c) + std::string(str);
}
std::string StringHelper::GetGloballyUniqueID(int length) {
    if (length > 22) throw ArgumentRangeError("length", length, "Max Guid length is 22! Entered: " + std::to_string(length));
    constexpr std::string_view characters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789";
    std::random_device randomDevice;
    std::uniform_int_distribution<std::size_t> randomIndex(0, characters.size() - 1);
    std::string id;
    for (int i = 0; i < length; ++i) id += characters[randomIndex(randomDevice)];
    return id;
}

std::string RomanNumberConverter::ToRoman(int number) {
    constexpr std::pair<int, std::string_view> digits[] = {{1000, "M"}, {900, "CM"}, {500, "D"}, {400, "CD"}, {100, "C"},
                                                           {90, "XC"},  {50, "L"},   {40, "XL"}, {10, "X"},   {9, "IX"},
                                                           {5, "V"},    {4, "IV"},   {1, "I"}};

    // Subtract the largest possible value until nothing remains.
    std::string roman;
    for (const auto& [value, symbol] : digits) {
        while (number >= value) {
            roman += symbol;
            number -= value;
        }
    }
    return roman;
}

static int ValueOfRomanDigit(char digit) {
    constexpr std::string_view digits = "IVXLCDM";
    constexpr int values[] = {1, 5, 10, 50, 100, 500, 1000};
    const std::size_t index = digits.find(digit);
    if (index == digits.npos) throw KeyNotFoundError(std::string("'") + digit + "' is not a Roman digit");
    return values[index];
}
int RomanNumberConverter::FromRoman(std::string_view roman) {
    int sum = 0;
    for (std::size_t i = 0; i < roman.size(); ++i) {
        const int value = ValueOfRomanDigit(roman[i]);
        const int nextValue = i + 1 < roman.size() ? ValueOfRomanDigit(roman[i + 1]) : 0;
        sum += value < nextValue ? -value : value;  // a smaller digit before a larger one is subtracted: "IV" is 4
    }
    return sum;
}

}  // namespace Orvik::Utils
