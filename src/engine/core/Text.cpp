#include "engine/core/Text.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace Engine::Text {

namespace {

constexpr std::string_view blanks = " \t\n\v\f\r";

// A number as people write it: 0.DIGITS times ten to the power Point. Rounding works on these digits, so 1.005 becomes 1.01.
struct Decimal {
    bool Negative = false;
    std::string Digits;  // none: zero
    int Point = 0;

    char At(int place) const {  // 0 = ones, 1 = tens, -1 = tenths
        const int index = Point - 1 - place;
        return index >= 0 && index < static_cast<int>(Digits.size()) ? Digits[index] : '0';
    }

    void Trim() {
        while (!Digits.empty() && Digits.back() == '0') Digits.pop_back();
        if (Digits.empty()) *this = {};
    }

    void Round(int decimals) {
        const int kept = Point + decimals;
        if (kept >= static_cast<int>(Digits.size())) return;
        if (kept < 0) {
            *this = {};
            return;
        }
        const bool up = Digits[kept] >= '5';
        Digits.resize(kept);
        if (up) {
            const auto last = Digits.find_last_not_of('9');
            if (last == std::string::npos) {
                Digits = "1";
                ++Point;
            } else {
                Digits.resize(last + 1);
                ++Digits.back();
            }
        }
        Trim();
    }
};

Decimal Split(std::int64_t value) {
    const std::uint64_t size = value < 0 ? 0 - static_cast<std::uint64_t>(value) : static_cast<std::uint64_t>(value);
    Decimal decimal{value < 0, std::to_string(size), 0};
    decimal.Point = static_cast<int>(decimal.Digits.size());
    decimal.Trim();
    return decimal;
}

template <class Real> constexpr int SignificantDigits = sizeof(Real) == sizeof(float) ? 7 : 15;

template <class Real> Decimal SplitReal(Real value) {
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

std::string Fixed(const Decimal& number, int decimals, int leastWhole = 1, bool commas = false) {
    std::string text;
    for (int place = std::max(number.Point, leastWhole) - 1; place >= 0; --place) {
        text += number.At(place);
        if (commas && place > 0 && place % 3 == 0) text += ',';
    }
    if (decimals > 0) text += '.';
    for (int place = 1; place <= decimals; ++place) text += number.At(-place);
    return text;
}

// "1.25E+03".
std::string WithExponent(const Decimal& number, int decimals, int leastExponentDigits) {
    const int exponent = number.Digits.empty() ? 0 : number.Point - 1;
    std::string text = number.Negative ? "-" : "";
    text += number.At(number.Point - 1);
    if (decimals > 0) text += '.';
    for (int i = 1; i <= decimals; ++i) text += number.At(number.Point - 1 - i);
    const std::string digits = std::to_string(std::abs(exponent));
    text += exponent < 0 ? "E-" : "E+";
    return text.append(static_cast<std::size_t>(std::max(0, leastExponentDigits - static_cast<int>(digits.size()))), '0') + digits;
}

// Without a format: all significant digits, with an exponent where plain digits would be too many.
std::string Plain(const Decimal& number, int significantDigits) {
    const int exponent = number.Point - 1, digits = static_cast<int>(number.Digits.size());
    if (exponent > -5 && exponent < significantDigits)
        return (number.Negative ? "-" : "") + Fixed(number, std::max(0, digits - number.Point));
    return WithExponent(number, digits - 1, 2);
}

std::string ByPattern(Decimal number, std::string_view format) {
    std::string_view parts[3];  // above zero, below zero, zero
    int count = 0;
    for (std::size_t begin = 0; count < 3 && begin <= format.size(); ++count) {
        const auto end = std::min(format.find(';', begin), format.size());
        parts[count] = format.substr(begin, end - begin);
        begin = end + 1;
    }
    const auto decimalsOf = [](std::string_view part) {
        const auto point = std::min(part.find('.'), part.size());
        return static_cast<int>(std::count_if(part.begin() + point, part.end(), [](char c) { return c == '0' || c == '#'; }));
    };

    std::string_view part = parts[0];
    bool minus = number.Negative;
    if (minus && !parts[1].empty()) {
        part = parts[1];
        minus = false;
    }
    if (part.find('%') != part.npos && !number.Digits.empty()) number.Point += 2;
    number.Round(decimalsOf(part));
    if (number.Digits.empty()) {
        part = parts[2].empty() ? parts[0] : parts[2];
        minus = false;
    }

    const auto first = std::min(part.find_first_of("0#"), part.size());
    const auto last = std::min(part.find_first_not_of("0#.,", first), part.size());
    const std::string_view digits = part.substr(first, last - first);
    const std::string_view whole = digits.substr(0, digits.find('.'));
    const std::string_view fraction = digits.substr(std::min(whole.size() + 1, digits.size()));

    std::string text = minus ? "-" : "";
    text += part.substr(0, first);
    if (!digits.empty()) {
        const auto zero = std::min(whole.find('0'), whole.size());
        const auto leastWhole = std::count_if(whole.begin() + zero, whole.end(), [](char c) { return c != ','; });
        int decimals = decimalsOf(digits);
        const int leastDecimals = static_cast<int>(fraction.rfind('0') + 1);
        while (decimals > leastDecimals && number.At(-decimals) == '0') --decimals;
        text += Fixed(number, decimals, static_cast<int>(leastWhole), whole.find(',') != whole.npos);
    }
    return text.append(part.substr(last));
}

// "D2" and the like; none for a pattern.
struct Standard {
    char Letter;
    int Digits;  // -1: not given
};
std::optional<Standard> ReadStandard(std::string_view format) {
    if (format.empty() || std::string_view("DXFNPCEGR").find(format[0] & ~0x20) == std::string_view::npos) return {};
    Standard standard{format[0], -1};
    const char* end = format.data() + format.size();
    if (format.size() > 1 && (format.size() > 3 || std::from_chars(format.data() + 1, end, standard.Digits).ptr != end)) return {};
    return standard;
}

std::string ByStandard(Decimal number, Standard format, int significantDigits) {
    const char letter = format.Letter & ~0x20;
    if (letter == 'G' || letter == 'R') {
        if (letter == 'G' && format.Digits > 0) number.Round((significantDigits = format.Digits) - number.Point);
        return Plain(number, significantDigits);
    }
    if (letter == 'E') {
        const int decimals = format.Digits < 0 ? 6 : format.Digits;
        number.Round(decimals + 1 - number.Point);
        return WithExponent(number, decimals, 3);
    }
    int decimals = format.Digits < 0 ? 2 : format.Digits;
    if (letter == 'P' && !number.Digits.empty()) number.Point += 2;
    if (letter == 'D') decimals = 0;
    number.Round(decimals);
    const bool hasCommas = letter == 'N' || letter == 'P' || letter == 'C';
    const std::string text = Fixed(number, decimals, letter == 'D' ? std::max(format.Digits, 1) : 1, hasCommas);
    if (letter == 'C') return number.Negative ? "(\u00A4" + text + ")" : "\u00A4" + text;  // money of no country
    return (number.Negative ? "-" : "") + text + (letter == 'P' ? " %" : "");
}

std::string Hexadecimal(std::int64_t value, Standard format) {
    char text[16];
    const auto end = std::to_chars(text, text + sizeof text, static_cast<std::uint64_t>(value), 16).ptr;
    std::string digits(text, end);
    if (format.Letter == 'X') std::transform(digits.begin(), digits.end(), digits.begin(), [](char c) { return c >= 'a' ? c & ~0x20 : c; });
    return std::string(std::max(0, format.Digits - static_cast<int>(digits.size())), '0') + digits;
}

std::string Write(std::int64_t value, std::string_view format) {
    if (format.empty()) return std::to_string(value);
    const auto standard = ReadStandard(format);
    if (!standard) return ByPattern(Split(value), format);
    return (standard->Letter & ~0x20) == 'X' ? Hexadecimal(value, *standard) : ByStandard(Split(value), *standard, 19);
}

template <class Real> std::string WriteReal(Real value, std::string_view format) {
    if (std::isnan(value)) return "NaN";
    if (std::isinf(value)) return value < 0 ? "-Infinity" : "Infinity";
    const Decimal number = SplitReal(value);
    if (format.empty()) return Plain(number, SignificantDigits<Real>);
    const auto standard = ReadStandard(format);
    return standard ? ByStandard(number, *standard, SignificantDigits<Real>) : ByPattern(number, format);
}
std::string Write(float value, std::string_view format) { return WriteReal(value, format); }
std::string Write(double value, std::string_view format) { return WriteReal(value, format); }
std::string Write(std::string_view value, std::string_view) { return std::string(value); }
std::string Write(std::monostate, std::string_view) { return {}; }

// Takes what stands at the front.
bool Take(std::string_view& text, std::string_view start) {
    if (!text.starts_with(start)) return false;
    text.remove_prefix(start.size());
    return true;
}
bool TakeLast(std::string_view& text, std::string_view ending) {
    if (!text.ends_with(ending)) return false;
    text.remove_suffix(ending.size());
    return true;
}

}  // namespace

std::string Format(std::string_view pattern, std::initializer_list<TextArgument> arguments) {
    std::string text;
    while (!pattern.empty()) {
        if (Take(pattern, "{{")) {
            text += '{';
            continue;
        }
        if (Take(pattern, "}}")) {
            text += '}';
            continue;
        }
        const auto end = pattern.find('}');
        if (pattern[0] == '{' && end != pattern.npos) {
            const std::string_view inside = pattern.substr(1, end - 1);
            std::size_t index = 0;
            const auto [rest, error] = std::from_chars(inside.data(), inside.data() + inside.size(), index);
            const std::string_view format = inside.substr(rest - inside.data());
            if (error == std::errc() && (format.empty() || format[0] == ':')) {
                if (index < arguments.size()) text += Number(arguments.begin()[index], format.substr(format.empty() ? 0 : 1));
                pattern.remove_prefix(end + 1);
                continue;
            }
        }
        text += pattern[0];
        pattern.remove_prefix(1);
    }
    return text;
}

std::string Number(TextArgument value, std::string_view format) {
    return std::visit([&](auto plain) { return Write(plain, format); }, value);
}

std::optional<double> ParseNumber(std::string_view text) {
    // First what may stand on either side.
    constexpr std::string_view currency = "\u00A4";
    bool isNegative = false, hasSign = false, hasCurrency = false;
    for (std::size_t size = 0; size != text.size();) {
        size = text.size();
        text.remove_prefix(std::min(text.find_first_not_of(blanks), text.size()));
        text.remove_suffix(text.size() - (text.find_last_not_of(blanks) + 1));
        if (!hasCurrency) hasCurrency = Take(text, currency) || TakeLast(text, currency);
        if (hasSign) continue;
        if (text.starts_with('(') && TakeLast(text, ")")) {
            isNegative = hasSign = Take(text, "(");
        } else if (Take(text, "-") || TakeLast(text, "-")) {
            isNegative = hasSign = true;
        } else {
            hasSign = Take(text, "+") || TakeLast(text, "+");
        }
    }
    if (text.empty() || std::string_view("0123456789.").find(text[0]) == text.npos) return {};

    std::string number(text);
    const auto wholeEnd = number.begin() + std::min(number.find_first_not_of("0123456789,"), number.size());
    number.erase(std::remove(number.begin(), wholeEnd, ','), wholeEnd);
    double value = 0;
    const char* end = number.data() + number.size();
    const auto [rest, error] = std::from_chars(number.data(), end, value);
    const bool isTooSmall = error == std::errc::result_out_of_range && number.find('-') != number.npos;  // reads as zero
    if (rest != end || (error != std::errc() && !isTooSmall)) return {};
    return isNegative ? -value : value;
}

bool IsBlank(std::string_view text) { return text.find_first_not_of(blanks) == text.npos; }

std::string Lower(std::string_view text) {
    std::string lower(text);
    for (char& c : lower)
        if (c >= 'A' && c <= 'Z') c |= 0x20;
    return lower;
}

}  // namespace Engine::Text
