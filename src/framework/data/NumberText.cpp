#include "framework/data/NumberText.h"

#include <random>
#include <utility>

#include "engine/core/Error.h"
#include "engine/core/Text.h"

using namespace Engine;

namespace Orvik::Utils {

std::string FormatHelper::FormatLargeNumber(float value) { return Text::FormatNumber(value, "#,##0.############"); }
std::string FormatHelper::FormatLargeNumber(std::int64_t value) { return Text::FormatNumber(value, "#,##0"); }
std::string FormatHelper::FormatLargeNumber(double value, int forcedMinDecimalDigits) {
    std::string format = "#,##0.";
    for (int i = 0; i < 20 || i < forcedMinDecimalDigits; ++i) format += i < forcedMinDecimalDigits ? '0' : '#';
    return Text::FormatNumber(value, format);
}

std::string StringHelper::AddLeadingChars(std::string_view str, char c, int length) {
    const int missing = length - static_cast<int>(str.size());
    return std::string(missing > 0 ? static_cast<std::size_t>(missing) : 0, c) + std::string(str);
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
    std::string roman;
    for (const auto& [value, text] : digits)
        for (; number >= value; number -= value) roman += text;
    return roman;
}
int RomanNumberConverter::FromRoman(std::string_view roman) {
    constexpr std::string_view letters = "IVXLCDM";
    constexpr int values[] = {1, 5, 10, 50, 100, 500, 1000};
    int sum = 0, previous = 0;
    for (const char letter : roman) {
        const std::size_t index = letters.find(letter);
        if (index == letters.npos) throw KeyNotFoundError(std::string("'") + letter + "' is not a Roman digit");
        if (previous < values[index]) sum -= 2 * previous;  // "IV": the I has been added, but must be subtracted
        sum += values[index];
        previous = values[index];
    }
    return sum;
}

}  // namespace Orvik::Utils
