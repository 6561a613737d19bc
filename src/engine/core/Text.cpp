#include "engine/core/Text.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace Engine::Text {

namespace {

constexpr std::string_view whiteSpace = " \t\n\v\f\r";

// A decimal number with the value 0.DIGITS * 10^Point. Rounding uses the decimal digits, so that 1.005 becomes 1.01 and not 1.00.
struct Decimal {
    bool IsNegative = false;
    std::string Digits;  // empty for zero
    int Point = 0;

    char DigitAt(int power) const {  // 0 = ones, 1 = tens, -1 = tenths
        const int index = Point - 1 - power;
        return index >= 0 && index < static_cast<int>(Digits.size()) ? Digits[index] : '0';
    }

    void Trim() {
        while (!Digits.empty() && Digits.back() == '0') Digits.pop_back();
        if (Digits.empty()) *this = {};
    }

    void Round(int decimals) {
        const int keptDigits = Point + decimals;
        if (keptDigits >= static_cast<int>(Digits.size())) return;
        if (keptDigits < 0) {
            *this = {};
            return;
        }
        const bool roundsUp = Digits[keptDigits] >= '5';
        Digits.resize(keptDigits);
        if (roundsUp) {
            const auto increased = Digits.find_last_not_of('9');  // the nines behind it become zeros
            if (increased == std::string::npos) {
                Digits = "1";
                ++Point;
            } else {
                Digits.resize(increased + 1);
                ++Digits.back();
            }
        }
        Trim();
    }
};

Decimal ToDecimal(std::int64_t value) {
    const std::uint64_t magnitude = value < 0 ? 0 - static_cast<std::uint64_t>(value) : static_cast<std::uint64_t>(value);
    Decimal decimal{value < 0, std::to_string(magnitude), 0};
    decimal.Point = static_cast<int>(decimal.Digits.size());
    decimal.Trim();
    return decimal;
}

template <class Real> constexpr int SignificantDigits = sizeof(Real) == sizeof(float) ? 7 : 15;

template <class Real> Decimal RealToDecimal(Real value) {
    char text[40];
    const char* end =
        std::to_chars(text, text + sizeof text, std::abs(value), std::chars_format::scientific, SignificantDigits<Real> - 1).ptr;
    const char* mantissaEnd = std::find<const char*>(text, end, 'e');
    Decimal decimal{value < 0, {}, 0};
    std::copy_if<const char*>(text, mantissaEnd, std::back_inserter(decimal.Digits), [](char c) { return c != '.'; });
    std::from_chars(mantissaEnd + (mantissaEnd[1] == '+' ? 2 : 1), end, decimal.Point);
    ++decimal.Point;
    decimal.Trim();
    return decimal;
}

std::string FormatDigits(const Decimal& number, int decimals, int minWholeDigits = 1, bool hasCommas = false) {
    std::string text;
    for (int power = std::max(number.Point, minWholeDigits) - 1; power >= 0; --power) {
        text += number.DigitAt(power);
        if (hasCommas && power > 0 && power % 3 == 0) text += ',';
    }
    if (decimals > 0) text += '.';
    for (int i = 1; i <= decimals; ++i) text += number.DigitAt(-i);
    return text;
}

// Formats the number as "1.25E+03".
std::string FormatWithExponent(const Decimal& number, int decimals, int minExponentDigits) {
    const int exponent = number.Digits.empty() ? 0 : number.Point - 1;
    std::string text = number.IsNegative ? "-" : "";
    text += number.DigitAt(number.Point - 1);
    if (decimals > 0) text += '.';
    for (int i = 1; i <= decimals; ++i) text += number.DigitAt(number.Point - 1 - i);
    const std::string digits = std::to_string(std::abs(exponent));
    text += exponent < 0 ? "E-" : "E+";
    return text.append(static_cast<std::size_t>(std::max(0, minExponentDigits - static_cast<int>(digits.size()))), '0') + digits;
}

// Writes all significant digits, with an exponent if the number is very large or very small.
std::string FormatGeneral(const Decimal& number, int significantDigits) {
    const int exponent = number.Point - 1, digits = static_cast<int>(number.Digits.size());
    if (exponent > -5 && exponent < significantDigits)
        return (number.IsNegative ? "-" : "") + FormatDigits(number, std::max(0, digits - number.Point));
    return FormatWithExponent(number, digits - 1, 2);
}

int CountDecimals(std::string_view pattern) {
    const auto point = std::min(pattern.find('.'), pattern.size());
    return static_cast<int>(std::count_if(pattern.begin() + point, pattern.end(), [](char c) { return c == '0' || c == '#'; }));
}

// Writes the digits as described by placeholders such as "#,##0.##".
std::string FormatByPlaceholders(const Decimal& number, std::string_view placeholders) {
    const std::string_view whole = placeholders.substr(0, placeholders.find('.'));
    const std::string_view fraction = placeholders.substr(std::min(whole.size() + 1, placeholders.size()));
    const auto firstZero = std::min(whole.find('0'), whole.size());
    const auto minWholeDigits = std::count_if(whole.begin() + firstZero, whole.end(), [](char c) { return c != ','; });
    const bool hasCommas = whole.find(',') != whole.npos;

    const int minDecimals = static_cast<int>(fraction.rfind('0') + 1);
    int decimals = CountDecimals(placeholders);
    while (decimals > minDecimals && number.DigitAt(-decimals) == '0') --decimals;
    return FormatDigits(number, decimals, static_cast<int>(minWholeDigits), hasCommas);
}

// Formats by a pattern such as "#,##0.##", which may have different sections for positive, negative and zero: "+#;-#;0".
std::string FormatByPattern(Decimal number, std::string_view format) {
    std::string_view sections[3];  // for positive numbers, negative numbers and zero
    int count = 0;
    for (std::size_t begin = 0; count < 3 && begin <= format.size(); ++count) {
        const auto end = std::min(format.find(';', begin), format.size());
        sections[count] = format.substr(begin, end - begin);
        begin = end + 1;
    }

    std::string_view section = sections[0];
    bool needsMinus = number.IsNegative;
    if (needsMinus && !sections[1].empty()) {
        section = sections[1];
        needsMinus = false;
    }
    if (section.find('%') != section.npos && !number.Digits.empty()) number.Point += 2;
    number.Round(CountDecimals(section));
    if (number.Digits.empty()) {  // zero, maybe only after rounding
        section = sections[2].empty() ? sections[0] : sections[2];
        needsMinus = false;
    }

    // The section consists of text, the placeholders for the digits, and text again.
    const auto digitsBegin = std::min(section.find_first_of("0#"), section.size());
    const auto digitsEnd = std::min(section.find_first_not_of("0#.,", digitsBegin), section.size());
    const std::string_view placeholders = section.substr(digitsBegin, digitsEnd - digitsBegin);

    std::string text = needsMinus ? "-" : "";
    text += section.substr(0, digitsBegin);
    if (!placeholders.empty()) text += FormatByPlaceholders(number, placeholders);
    return text.append(section.substr(digitsEnd));
}

// A format such as "D2": a letter and an optional number of digits.
struct LetterFormat {
    char Letter;
    int Digits;  // -1 if not given
};
std::optional<LetterFormat> ReadLetterFormat(std::string_view format) {  // nullopt if the format is a pattern
    if (format.empty() || std::string_view("DXFNPCEGR").find(format[0] & ~0x20) == std::string_view::npos) return {};
    LetterFormat letterFormat{format[0], -1};
    const char* end = format.data() + format.size();
    if (format.size() > 1 && (format.size() > 3 || std::from_chars(format.data() + 1, end, letterFormat.Digits).ptr != end)) return {};
    return letterFormat;
}

std::string FormatByLetter(Decimal number, LetterFormat format, int significantDigits) {
    const char letter = format.Letter & ~0x20;
    if (letter == 'G' || letter == 'R') {
        if (letter == 'G' && format.Digits > 0) {
            significantDigits = format.Digits;
            number.Round(significantDigits - number.Point);
        }
        return FormatGeneral(number, significantDigits);
    }
    if (letter == 'E') {
        const int decimals = format.Digits < 0 ? 6 : format.Digits;
        number.Round(decimals + 1 - number.Point);
        return FormatWithExponent(number, decimals, 3);
    }
    int decimals = format.Digits < 0 ? 2 : format.Digits;
    if (letter == 'P' && !number.Digits.empty()) number.Point += 2;
    if (letter == 'D') decimals = 0;
    number.Round(decimals);
    const bool hasCommas = letter == 'N' || letter == 'P' || letter == 'C';
    const std::string text = FormatDigits(number, decimals, letter == 'D' ? std::max(format.Digits, 1) : 1, hasCommas);
    if (letter == 'C') return number.IsNegative ? "(\u00A4" + text + ")" : "\u00A4" + text;  // the sign for an unspecified currency
    return (number.IsNegative ? "-" : "") + text + (letter == 'P' ? " %" : "");
}

std::string Hexadecimal(std::int64_t value, LetterFormat format) {
    char text[16];
    const auto end = std::to_chars(text, text + sizeof text, static_cast<std::uint64_t>(value), 16).ptr;
    std::string digits(text, end);
    if (format.Letter == 'X') std::transform(digits.begin(), digits.end(), digits.begin(), [](char c) { return c >= 'a' ? c & ~0x20 : c; });
    return std::string(std::max(0, format.Digits - static_cast<int>(digits.size())), '0') + digits;
}

std::string FormatValue(std::int64_t value, std::string_view format) {
    if (format.empty()) return std::to_string(value);
    const auto letterFormat = ReadLetterFormat(format);
    if (!letterFormat) return FormatByPattern(ToDecimal(value), format);
    return (letterFormat->Letter & ~0x20) == 'X' ? Hexadecimal(value, *letterFormat) : FormatByLetter(ToDecimal(value), *letterFormat, 19);
}

template <class Real> std::string FormatReal(Real value, std::string_view format) {
    if (std::isnan(value)) return "NaN";
    if (std::isinf(value)) return value < 0 ? "-Infinity" : "Infinity";
    const Decimal number = RealToDecimal(value);
    if (format.empty()) return FormatGeneral(number, SignificantDigits<Real>);
    const auto letterFormat = ReadLetterFormat(format);
    return letterFormat ? FormatByLetter(number, *letterFormat, SignificantDigits<Real>) : FormatByPattern(number, format);
}
std::string FormatValue(float value, std::string_view format) { return FormatReal(value, format); }
std::string FormatValue(double value, std::string_view format) { return FormatReal(value, format); }
std::string FormatValue(std::string_view value, std::string_view) { return std::string(value); }
std::string FormatValue(std::monostate, std::string_view) { return {}; }

// Removes the prefix from the text. Returns false if the text does not begin with it.
bool TakePrefix(std::string_view& text, std::string_view prefix) {
    if (!text.starts_with(prefix)) return false;
    text.remove_prefix(prefix.size());
    return true;
}
bool TakeSuffix(std::string_view& text, std::string_view suffix) {
    if (!text.ends_with(suffix)) return false;
    text.remove_suffix(suffix.size());
    return true;
}

// Replaces a placeholder such as "{0:D2}" at the beginning of the pattern. Returns false if there is none.
bool TakePlaceholder(std::string_view& pattern, std::initializer_list<TextArgument> arguments, std::string& text) {
    if (!pattern.starts_with('{')) return false;
    const auto end = pattern.find('}');
    if (end == pattern.npos) return false;
    const std::string_view inside = pattern.substr(1, end - 1);
    std::size_t index = 0;
    const auto [rest, error] = std::from_chars(inside.data(), inside.data() + inside.size(), index);
    std::string_view format = inside.substr(rest - inside.data());
    if (error != std::errc() || (!format.empty() && !TakePrefix(format, ":"))) return false;
    if (index < arguments.size()) text += FormatNumber(arguments.begin()[index], format);
    pattern.remove_prefix(end + 1);
    return true;
}

}  // namespace

std::string Format(std::string_view pattern, std::initializer_list<TextArgument> arguments) {
    std::string text;
    while (!pattern.empty()) {
        if (TakePrefix(pattern, "{{")) {
            text += '{';
        } else if (TakePrefix(pattern, "}}")) {
            text += '}';
        } else if (!TakePlaceholder(pattern, arguments, text)) {
            text += pattern[0];
            pattern.remove_prefix(1);
        }
    }
    return text;
}

std::string FormatNumber(TextArgument value, std::string_view format) {
    return std::visit([&](auto content) { return FormatValue(content, format); }, value);
}

std::optional<double> ParseNumber(std::string_view text) {
    // Remove white space, the currency and the sign, which may stand on either side of the number and in any order.
    constexpr std::string_view currency = "\u00A4";
    bool isNegative = false, hasSign = false, hasCurrency = false;
    std::size_t previousSize;
    do {
        previousSize = text.size();
        text.remove_prefix(std::min(text.find_first_not_of(whiteSpace), text.size()));
        text.remove_suffix(text.size() - (text.find_last_not_of(whiteSpace) + 1));
        if (!hasCurrency) hasCurrency = TakePrefix(text, currency) || TakeSuffix(text, currency);
        if (hasSign) continue;
        const bool hasParentheses = text.starts_with('(') && text.ends_with(')');
        if (hasParentheses) text = text.substr(1, text.size() - 2);
        isNegative = hasParentheses || TakePrefix(text, "-") || TakeSuffix(text, "-");
        hasSign = isNegative || TakePrefix(text, "+") || TakeSuffix(text, "+");
    } while (text.size() != previousSize);
    if (text.empty() || std::string_view("0123456789.").find(text[0]) == text.npos) return {};

    std::string number(text);
    const auto wholeEnd = number.begin() + std::min(number.find_first_not_of("0123456789,"), number.size());
    number.erase(std::remove(number.begin(), wholeEnd, ','), wholeEnd);
    double value = 0;
    const char* end = number.data() + number.size();
    const auto [rest, error] = std::from_chars(number.data(), end, value);
    const bool isUnderflow = error == std::errc::result_out_of_range && number.find('-') != number.npos;  // then value is still 0
    if (rest != end || (error != std::errc() && !isUnderflow)) return {};
    return isNegative ? -value : value;
}

bool IsBlank(std::string_view text) { return text.find_first_not_of(whiteSpace) == text.npos; }

std::string ToLower(std::string_view text) {
    std::string lower(text);
    for (char& c : lower)
        if (c >= 'A' && c <= 'Z') c |= 0x20;
    return lower;
}

}  // namespace Engine::Text
