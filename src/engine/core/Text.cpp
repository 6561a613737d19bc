#include "engine/core/Text.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace Engine::Text {

namespace {

constexpr std::string_view WhiteSpace = " \t\n\v\f\r";
constexpr std::string_view CurrencySign = "\u00A4";  // the sign for an unspecified currency

char ToUpper(char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c; }

std::string AddLeadingZeros(const std::string& digits, int minLength) {
    const int zeroCount = std::max(0, minLength - static_cast<int>(digits.size()));
    return std::string(static_cast<std::size_t>(zeroCount), '0') + digits;
}

// A decimal number. Rounding uses the decimal digits, so that 1.005 becomes 1.01 and not 1.00.
struct Decimal {
    bool IsNegative = false;
    std::string Digits;       // without zeros at either end; empty for zero
    int WholeDigitCount = 0;  // number of digits before the decimal point; negative if zeros follow the point: -2 for 0.00123

    char DigitAt(int power) const {  // returns the digit for 10^power, so 0 stands for the ones and -1 for the tenths
        const int index = WholeDigitCount - 1 - power;
        return index >= 0 && index < static_cast<int>(Digits.size()) ? Digits[index] : '0';
    }

    std::string Sign() const { return IsNegative ? "-" : ""; }

    void MultiplyBy100() {
        if (!Digits.empty()) WholeDigitCount += 2;
    }

    void RemoveTrailingZeros() {
        while (!Digits.empty() && Digits.back() == '0') Digits.pop_back();
        if (Digits.empty()) *this = {};
    }

    void Round(int decimals) {
        const int keptDigits = WholeDigitCount + decimals;
        if (keptDigits >= static_cast<int>(Digits.size())) return;
        if (keptDigits < 0) {
            *this = {};
            return;
        }
        const bool roundsUp = Digits[keptDigits] >= '5';
        Digits.resize(keptDigits);
        if (roundsUp) IncreaseLastDigit();
        RemoveTrailingZeros();
    }

private:
    void IncreaseLastDigit() {
        const auto increasedIndex = Digits.find_last_not_of('9');  // rounding up turns the nines after this digit into zeros
        if (increasedIndex == std::string::npos) {                 // 999 becomes 1000
            Digits = "1";
            ++WholeDigitCount;
            return;
        }
        Digits.resize(increasedIndex + 1);
        ++Digits.back();
    }
};

Decimal IntegerToDecimal(std::int64_t value) {
    const std::uint64_t magnitude = value < 0 ? 0 - static_cast<std::uint64_t>(value) : static_cast<std::uint64_t>(value);
    Decimal decimal;
    decimal.IsNegative = value < 0;
    decimal.Digits = std::to_string(magnitude);
    decimal.WholeDigitCount = static_cast<int>(decimal.Digits.size());
    decimal.RemoveTrailingZeros();
    return decimal;
}

template <class Real> constexpr int SignificantDigits = sizeof(Real) == sizeof(float) ? 7 : 15;

template <class Real> Decimal RealToDecimal(Real value) {
    char text[40];  // "1.234567e+07"
    constexpr int decimals = SignificantDigits<Real> - 1;
    const char* end = std::to_chars(text, text + sizeof text, std::abs(value), std::chars_format::scientific, decimals).ptr;
    const char* mantissaEnd = std::find<const char*>(text, end, 'e');
    const char* exponent = mantissaEnd + 1;
    if (*exponent == '+') ++exponent;  // from_chars() does not accept a plus sign

    Decimal decimal;
    decimal.IsNegative = value < 0;
    std::copy_if<const char*>(text, mantissaEnd, std::back_inserter(decimal.Digits), [](char c) { return c != '.'; });
    std::from_chars(exponent, end, decimal.WholeDigitCount);
    ++decimal.WholeDigitCount;  // the mantissa has one digit before the point
    decimal.RemoveTrailingZeros();
    return decimal;
}

struct DigitsFormat {
    int Decimals = 0;
    int MinWholeDigits = 1;
    bool HasCommas = false;
};

// Formats the number without its sign and without an exponent.
std::string FormatDigits(const Decimal& number, const DigitsFormat& format) {
    std::string text;

    // Append the digits before the decimal point, with leading zeros if the format asks for more digits.
    const int wholeDigits = std::max(number.WholeDigitCount, format.MinWholeDigits);
    for (int power = wholeDigits - 1; power >= 0; --power) {
        text += number.DigitAt(power);
        const bool isEndOfGroup = power > 0 && power % 3 == 0;  // as in "1,234,567"
        if (format.HasCommas && isEndOfGroup) text += ',';
    }

    // Append the decimals.
    if (format.Decimals > 0) text += '.';
    for (int i = 1; i <= format.Decimals; ++i) text += number.DigitAt(-i);
    return text;
}

// Formats the number as "1.25E+03".
std::string FormatWithExponent(const Decimal& number, int decimals, int minExponentDigits) {
    const int exponent = number.Digits.empty() ? 0 : number.WholeDigitCount - 1;
    std::string text = number.Sign();
    text += number.DigitAt(exponent);
    if (decimals > 0) text += '.';
    for (int i = 1; i <= decimals; ++i) text += number.DigitAt(exponent - i);
    text += exponent < 0 ? "E-" : "E+";
    return text + AddLeadingZeros(std::to_string(std::abs(exponent)), minExponentDigits);
}

// Formats the number with all its digits. Adds an exponent if the magnitude is at least 10^significantDigits, or below 0.0001 but not 0.
std::string FormatGeneral(const Decimal& number, int significantDigits) {
    const int digitCount = static_cast<int>(number.Digits.size());
    const int exponent = number.WholeDigitCount - 1;
    const bool needsExponent = exponent <= -5 || exponent >= significantDigits;
    if (needsExponent) {
        constexpr int minExponentDigits = 2;
        return FormatWithExponent(number, digitCount - 1, minExponentDigits);
    }
    return number.Sign() + FormatDigits(number, {.Decimals = std::max(0, digitCount - number.WholeDigitCount)});
}

// ---- Patterns such as "#,##0.##"

int CountDecimals(std::string_view pattern) {
    const auto point = std::min(pattern.find('.'), pattern.size());
    return static_cast<int>(std::count_if(pattern.begin() + point, pattern.end(), [](char c) { return c == '0' || c == '#'; }));
}

// Formats the number without its sign. The placeholders are a text such as "#,##0.0#".
std::string FormatByPlaceholders(const Decimal& number, std::string_view placeholders) {
    // Split placeholders such as "#,##0.0#" at the decimal point.
    const std::string_view whole = placeholders.substr(0, placeholders.find('.'));
    const std::string_view fraction = placeholders.substr(std::min(whole.size() + 1, placeholders.size()));

    // The digits from the first 0 to the decimal point are always shown.
    const auto firstZero = std::min(whole.find('0'), whole.size());
    const auto minWholeDigits = std::count_if(whole.begin() + firstZero, whole.end(), [](char c) { return c != ','; });
    const auto lastZero = fraction.rfind('0');
    const int minDecimals = lastZero == fraction.npos ? 0 : static_cast<int>(lastZero) + 1;

    // Leave out trailing zeros where the pattern has a # instead of a 0: "0.0##" formats 1.5 as "1.5".
    int decimals = CountDecimals(placeholders);
    while (decimals > minDecimals && number.DigitAt(-decimals) == '0') --decimals;

    const bool hasCommas = whole.find(',') != whole.npos;
    return FormatDigits(number, {.Decimals = decimals, .MinWholeDigits = static_cast<int>(minWholeDigits), .HasCommas = hasCommas});
}

// A section consists of text, the placeholders for the digits, and text again.
std::string FormatSection(const Decimal& number, std::string_view section) {
    const auto digitsBegin = std::min(section.find_first_of("0#"), section.size());
    const auto digitsEnd = std::min(section.find_first_not_of("0#.,", digitsBegin), section.size());
    const std::string_view placeholders = section.substr(digitsBegin, digitsEnd - digitsBegin);

    std::string text(section.substr(0, digitsBegin));
    if (!placeholders.empty()) text += FormatByPlaceholders(number, placeholders);
    return text.append(section.substr(digitsEnd));
}

// The sections of a pattern such as "+#;-#;0". Sections that the pattern does not have are empty.
struct PatternSections {
    std::string_view Positive, Negative, Zero;
};
PatternSections SplitSections(std::string_view pattern) {
    PatternSections sections;
    for (std::string_view* section : {&sections.Positive, &sections.Negative, &sections.Zero}) {
        *section = pattern.substr(0, pattern.find(';'));
        pattern.remove_prefix(std::min(section->size() + 1, pattern.size()));
    }
    return sections;
}

std::string FormatByPattern(Decimal number, std::string_view pattern) {
    // A pattern such as "+#;-#;0" has sections for positive numbers, negative numbers and zero. The last two may be missing.
    const PatternSections sections = SplitSections(pattern);
    const bool usesNegativeSection = number.IsNegative && !sections.Negative.empty();
    std::string_view section = usesNegativeSection ? sections.Negative : sections.Positive;
    bool needsMinus = number.IsNegative && !usesNegativeSection;

    // Round before the test for zero. A small number may be rounded to zero.
    const bool isPercentage = section.find('%') != section.npos;
    if (isPercentage) number.MultiplyBy100();
    number.Round(CountDecimals(section));
    const bool isZero = number.Digits.empty();
    if (isZero) {
        section = sections.Zero.empty() ? sections.Positive : sections.Zero;
        needsMinus = false;
    }

    return (needsMinus ? "-" : "") + FormatSection(number, section);
}

// ---- Formats such as "D2": a letter and an optional number of digits

struct LetterFormat {
    char Letter;         // in upper case
    bool IsLower;        // true if the letter was in lower case
    int Precision = -1;  // -1 if no number follows the letter
};

// Returns nullopt for other formats, such as patterns.
std::optional<LetterFormat> ParseLetterFormat(std::string_view format) {
    constexpr std::string_view letters = "DXFNPCEGR";
    constexpr std::size_t maxDigits = 2;
    if (format.empty()) return {};
    const char letter = ToUpper(format[0]);
    if (letters.find(letter) == letters.npos) return {};
    LetterFormat result{.Letter = letter, .IsLower = format[0] != letter};

    // The letter may be followed by a number of digits, as in "D2".
    const std::string_view digits = format.substr(1);
    if (digits.empty()) return result;
    if (digits.size() > maxDigits) return {};

    const char* end = digits.data() + digits.size();
    const char* parsedEnd = std::from_chars(digits.data(), end, result.Precision).ptr;
    if (parsedEnd != end) return {};
    return result;
}

// Formats with a fixed number of decimals. F: plain, N: with commas, P: percentage, C: currency.
std::string FormatFixed(Decimal number, LetterFormat format) {
    const bool isPercentage = format.Letter == 'P', isCurrency = format.Letter == 'C';
    const bool hasCommas = format.Letter == 'N' || isPercentage || isCurrency;
    constexpr int defaultDecimals = 2;
    const int decimals = format.Precision < 0 ? defaultDecimals : format.Precision;

    if (isPercentage) number.MultiplyBy100();
    number.Round(decimals);
    const std::string text = FormatDigits(number, {.Decimals = decimals, .HasCommas = hasCommas});

    if (isPercentage) return number.Sign() + text + " %";
    if (isCurrency) {  // negative amounts are shown in parentheses
        const std::string amount = std::string(CurrencySign) + text;
        return number.IsNegative ? "(" + amount + ")" : amount;
    }
    return number.Sign() + text;
}

// D: whole number, E: with an exponent, G and R: see FormatGeneral(), other letters: see FormatFixed().
std::string FormatByLetter(Decimal number, LetterFormat format, int significantDigits) {
    const char letter = format.Letter;
    if (letter == 'D') {  // a whole number with leading zeros
        number.Round(0);
        return number.Sign() + FormatDigits(number, {.MinWholeDigits = std::max(format.Precision, 1)});
    }
    if (letter == 'E') {  // with an exponent, such as "1.25E+003"
        constexpr int minExponentDigits = 3, defaultDecimals = 6;
        const int decimals = format.Precision < 0 ? defaultDecimals : format.Precision;
        number.Round(decimals + 1 - number.WholeDigitCount);
        return FormatWithExponent(number, decimals, minExponentDigits);
    }

    // "G2", for example, rounds to two significant digits. "R2" means the same as "R" and does not round.
    if (letter == 'G' && format.Precision > 0) {
        number.Round(format.Precision - number.WholeDigitCount);
        return FormatGeneral(number, format.Precision);
    }
    if (letter == 'G' || letter == 'R') return FormatGeneral(number, significantDigits);

    return FormatFixed(number, format);
}

std::string FormatHexadecimal(std::int64_t value, LetterFormat format) {
    char text[16];
    char* end = std::to_chars(text, text + sizeof text, static_cast<std::uint64_t>(value), 16).ptr;
    std::string digits(text, end);
    if (!format.IsLower) std::transform(digits.begin(), digits.end(), digits.begin(), ToUpper);
    return AddLeadingZeros(digits, format.Precision);
}

// ---- Values of each type

std::string FormatValue(std::int64_t value, std::string_view format) {
    if (format.empty()) return std::to_string(value);
    const auto letterFormat = ParseLetterFormat(format);
    if (!letterFormat) return FormatByPattern(IntegerToDecimal(value), format);
    if (letterFormat->Letter == 'X') return FormatHexadecimal(value, *letterFormat);
    constexpr int maxIntegerDigits = 19;
    return FormatByLetter(IntegerToDecimal(value), *letterFormat, maxIntegerDigits);
}

template <class Real> std::string FormatReal(Real value, std::string_view format) {
    if (std::isnan(value)) return "NaN";
    if (std::isinf(value)) return value < 0 ? "-Infinity" : "Infinity";
    const Decimal number = RealToDecimal(value);
    if (format.empty()) return FormatGeneral(number, SignificantDigits<Real>);
    const auto letterFormat = ParseLetterFormat(format);
    return letterFormat ? FormatByLetter(number, *letterFormat, SignificantDigits<Real>) : FormatByPattern(number, format);
}
std::string FormatValue(float value, std::string_view format) { return FormatReal(value, format); }
std::string FormatValue(double value, std::string_view format) { return FormatReal(value, format); }
std::string FormatValue(std::string_view value, std::string_view) { return std::string(value); }
std::string FormatValue(std::monostate, std::string_view) { return {}; }

// ---- Parsing

bool TryRemovePrefix(std::string_view& text, std::string_view prefix) {
    if (!text.starts_with(prefix)) return false;
    text.remove_prefix(prefix.size());
    return true;
}
bool TryRemoveSuffix(std::string_view& text, std::string_view suffix) {
    if (!text.ends_with(suffix)) return false;
    text.remove_suffix(suffix.size());
    return true;
}
bool TryRemovePrefixOrSuffix(std::string_view& text, std::string_view part) {
    return TryRemovePrefix(text, part) || TryRemoveSuffix(text, part);
}

// Removes a placeholder such as "{0:D2}" from the beginning of the pattern and appends the formatted argument to the text. Returns false if
// the pattern does not begin with a placeholder.
bool TryAppendArgument(std::string_view& pattern, std::initializer_list<TextArgument> arguments, std::string& output) {
    // Find the text between the braces, such as "0:D2".
    if (!pattern.starts_with('{')) return false;
    const auto closingBrace = pattern.find('}');
    if (closingBrace == pattern.npos) return false;
    const std::string_view placeholder = pattern.substr(1, closingBrace - 1);

    // Split the placeholder into the index of the argument and the optional format after the colon.
    std::size_t argumentIndex = 0;
    const char* placeholderEnd = placeholder.data() + placeholder.size();
    const auto [indexEnd, error] = std::from_chars(placeholder.data(), placeholderEnd, argumentIndex);
    if (error != std::errc()) return false;
    std::string_view format = placeholder.substr(indexEnd - placeholder.data());
    if (!format.empty() && !TryRemovePrefix(format, ":")) return false;

    // If the argument does not exist, only remove the placeholder.
    if (argumentIndex < arguments.size()) output += FormatNumber(arguments.begin()[argumentIndex], format);
    pattern.remove_prefix(closingBrace + 1);
    return true;
}

std::string_view Trim(std::string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(WhiteSpace), text.size()));
    return text.substr(0, text.find_last_not_of(WhiteSpace) + 1);
}

// Removes a sign on either side of a number, or the parentheses around a negative number. Returns 1, -1, or 0 if there is no sign.
int RemoveSign(std::string_view& text) {
    if (text.starts_with('(') && text.ends_with(')')) {
        text = text.substr(1, text.size() - 2);
        return -1;
    }
    if (TryRemovePrefixOrSuffix(text, "-")) return -1;
    return TryRemovePrefixOrSuffix(text, "+") ? 1 : 0;
}

// Removes the commas before the decimal point.
std::string WithoutThousandsSeparators(std::string_view text) {
    std::string number(text);
    const auto wholeEnd = number.begin() + std::min(number.find_first_not_of("0123456789,"), number.size());
    number.erase(std::remove(number.begin(), wholeEnd, ','), wholeEnd);
    return number;
}

std::optional<double> ParseUnsignedNumber(std::string_view text) {
    // Refuse a second sign, and words such as "inf" that from_chars() would accept.
    if (text.empty() || std::string_view("0123456789.").find(text[0]) == text.npos) return {};

    const std::string number = WithoutThousandsSeparators(text);
    double value = 0;
    const char* end = number.data() + number.size();
    const auto [parsedEnd, error] = std::from_chars(number.data(), end, value);
    if (parsedEnd != end) return {};

    // from_chars() reports the same error for numbers that are too large and for numbers that are too close to zero. If there is a
    // negative exponent, the number counts as 0.
    const bool hasNegativeExponent = number.find('-') != number.npos;
    if (error == std::errc::result_out_of_range && hasNegativeExponent) return 0;
    if (error != std::errc()) return {};
    return value;
}

}  // namespace

std::string Format(std::string_view pattern, std::initializer_list<TextArgument> arguments) {
    std::string text;
    while (!pattern.empty()) {
        // Doubled braces stand for a single brace.
        if (TryRemovePrefix(pattern, "{{")) {
            text += '{';
        } else if (TryRemovePrefix(pattern, "}}")) {
            text += '}';
        } else if (!TryAppendArgument(pattern, arguments, text)) {  // an ordinary character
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
    // Remove white space, the currency and the sign, which may stand before or after the number in any order.
    bool hasCurrency = false;
    int sign = 0;  // 1 for plus, -1 for minus, 0 if no sign was found
    std::size_t previousSize;
    do {
        previousSize = text.size();
        text = Trim(text);
        if (!hasCurrency) hasCurrency = TryRemovePrefixOrSuffix(text, CurrencySign);
        if (sign == 0) sign = RemoveSign(text);
    } while (text.size() != previousSize);

    const std::optional<double> number = ParseUnsignedNumber(text);
    if (number && sign < 0) return -*number;
    return number;
}

bool IsBlank(std::string_view text) { return text.find_first_not_of(WhiteSpace) == text.npos; }

std::string ToLower(std::string_view text) {
    std::string lower(text);
    for (char& c : lower)
        if (c >= 'A' && c <= 'Z') c |= 0x20;
    return lower;
}

}  // namespace Engine::Text
