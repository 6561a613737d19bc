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

struct SplitText {
    std::string_view Before, After;
};
// Splits the text at the first separator. If there is no separator, `After` is empty.
SplitText SplitAt(std::string_view text, char separator) {
    const std::size_t index = text.find(separator);
    if (index == text.npos) return {.Before = text, .After = {}};
    return {.Before = text.substr(0, index), .After = text.substr(index + 1)};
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

    void RoundToSignificantDigits(int digitCount) { Round(digitCount - WholeDigitCount); }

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

// In a pattern, each 0 and each # stands for a digit. A 0 also shows leading and trailing zeros of the number, a # leaves them out.

int CountDigitPlaceholders(std::string_view text) {
    return static_cast<int>(std::count_if(text.begin(), text.end(), [](char c) { return c == '0' || c == '#'; }));
}

int MaxDecimals(std::string_view pattern) { return CountDigitPlaceholders(SplitAt(pattern, '.').After); }

// The digits from the first 0 to the decimal point are always shown: at least two for "#,#00".
int MinWholeDigits(std::string_view wholePlaceholders) {
    const std::size_t firstZero = wholePlaceholders.find('0');
    if (firstZero == wholePlaceholders.npos) return 0;
    return CountDigitPlaceholders(wholePlaceholders.substr(firstZero));
}

// The digits from the decimal point to the last 0 are always shown: at least two for the placeholders "00#" after the point.
int MinDecimals(std::string_view fractionPlaceholders) {
    const std::size_t lastZero = fractionPlaceholders.rfind('0');
    if (lastZero == fractionPlaceholders.npos) return 0;
    return static_cast<int>(lastZero) + 1;
}

// Formats the number without its sign. The placeholders are a text such as "#,##0.0#".
std::string FormatByPlaceholders(const Decimal& number, std::string_view placeholders) {
    const auto [wholePart, fraction] = SplitAt(placeholders, '.');

    // Leave out trailing zeros where the pattern has a # instead of a 0: "0.0##" formats 1.5 as "1.5". DigitAt(-1) is the first decimal.
    const int minDecimals = MinDecimals(fraction);
    int decimals = CountDigitPlaceholders(fraction);
    while (decimals > minDecimals && number.DigitAt(-decimals) == '0') --decimals;

    const bool hasCommas = wholePart.find(',') != wholePart.npos;
    return FormatDigits(number, {.Decimals = decimals, .MinWholeDigits = MinWholeDigits(wholePart), .HasCommas = hasCommas});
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
        const auto [firstSection, remainingPattern] = SplitAt(pattern, ';');
        *section = firstSection;
        pattern = remainingPattern;
    }
    return sections;
}

std::string FormatByPattern(Decimal number, std::string_view pattern) {
    // A pattern such as "+#;-#;0" has sections for positive numbers, negative numbers and zero. The last two may be missing.
    const PatternSections sections = SplitSections(pattern);
    const bool usesNegativeSection = number.IsNegative && !sections.Negative.empty();
    const std::string_view section = usesNegativeSection ? sections.Negative : sections.Positive;

    const bool isPercentage = section.find('%') != section.npos;
    if (isPercentage) number.MultiplyBy100();
    number.Round(MaxDecimals(section));

    // A small number may have been rounded to zero.
    const bool isZero = number.Digits.empty();
    if (isZero) return FormatSection(number, sections.Zero.empty() ? sections.Positive : sections.Zero);

    // The section for negative numbers shows the sign itself, for example with a minus or with parentheses.
    const std::string sign = usesNegativeSection ? "" : number.Sign();
    return sign + FormatSection(number, section);
}

// ---- Formats such as "D2": a letter and an optional number of digits

struct LetterFormat {
    char Letter;         // in upper case
    bool IsLower;        // true if the letter was in lower case
    int Precision = -1;  // the number after the letter; -1 if there is no number

    int PrecisionOr(int defaultPrecision) const { return Precision < 0 ? defaultPrecision : Precision; }
};

std::optional<int> ParseInt(std::string_view text) {
    int value = 0;
    const char* end = text.data() + text.size();
    const auto [parsedEnd, error] = std::from_chars(text.data(), end, value);
    if (error != std::errc() || parsedEnd != end) return {};
    return value;
}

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
    const std::optional<int> precision = ParseInt(digits);
    if (!precision) return {};
    result.Precision = *precision;
    return result;
}

// Rounds the number to the decimals of the format.
std::string FormatRounded(Decimal number, const DigitsFormat& format) {
    number.Round(format.Decimals);
    return number.Sign() + FormatDigits(number, format);
}

std::string FormatPercentage(Decimal number, int decimals) {
    number.MultiplyBy100();
    return FormatRounded(number, {.Decimals = decimals, .HasCommas = true}) + " %";
}

// Negative amounts are shown in parentheses.
std::string FormatCurrency(Decimal number, int decimals) {
    number.Round(decimals);
    const std::string amount = std::string(CurrencySign) + FormatDigits(number, {.Decimals = decimals, .HasCommas = true});
    return number.IsNegative ? "(" + amount + ")" : amount;
}

// Formats the number as "1.25E+003".
std::string FormatScientific(Decimal number, int decimals) {
    constexpr int minExponentDigits = 3;
    number.RoundToSignificantDigits(1 + decimals);  // one digit precedes the decimal point
    return FormatWithExponent(number, decimals, minExponentDigits);
}

std::string FormatByLetter(Decimal number, LetterFormat format, int maxSignificantDigits) {
    constexpr int defaultDecimals = 2, defaultScientificDecimals = 6;
    const int decimals = format.PrecisionOr(defaultDecimals);
    switch (format.Letter) {
        case 'D':  // a whole number, with leading zeros for "D3"
            return FormatRounded(number, {.MinWholeDigits = std::max(format.Precision, 1)});
        case 'N':
            return FormatRounded(number, {.Decimals = decimals, .HasCommas = true});
        case 'P':
            return FormatPercentage(number, decimals);
        case 'C':
            return FormatCurrency(number, decimals);
        case 'E':
            return FormatScientific(number, format.PrecisionOr(defaultScientificDecimals));
        case 'G':  // "G2" rounds to two significant digits, "G" does not round
            if (format.Precision <= 0) return FormatGeneral(number, maxSignificantDigits);
            number.RoundToSignificantDigits(format.Precision);
            return FormatGeneral(number, format.Precision);
        case 'R':  // never rounds
            return FormatGeneral(number, maxSignificantDigits);
        default:  // F, and X for a number that is not an integer
            return FormatRounded(number, {.Decimals = decimals});
    }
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

// A part of a text that is replaced by an argument, such as "{0}" or "{1:D2}".
struct Placeholder {
    std::size_t Length;  // in bytes, with the braces
    std::size_t ArgumentIndex = 0;
    std::string_view Format;  // the text after the colon
};

// Returns nullopt if the text does not begin with a placeholder.
std::optional<Placeholder> ParsePlaceholder(std::string_view text) {
    if (!text.starts_with('{')) return {};
    const std::size_t closingBrace = text.find('}');
    if (closingBrace == text.npos) return {};
    Placeholder placeholder{.Length = closingBrace + 1};

    // The braces contain the index of the argument and, after a colon, an optional format.
    const std::string_view content = text.substr(1, closingBrace - 1);
    const char* contentEnd = content.data() + content.size();
    const auto [indexEnd, error] = std::from_chars(content.data(), contentEnd, placeholder.ArgumentIndex);
    if (error != std::errc()) return {};
    placeholder.Format = content.substr(indexEnd - content.data());
    const bool isValid = placeholder.Format.empty() || TryRemovePrefix(placeholder.Format, ":");
    if (!isValid) return {};
    return placeholder;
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

// Removes white space, the currency and the sign, which may stand before or after the number in any order. Returns true if the sign or
// parentheses make the number negative.
bool RemoveSignAndCurrency(std::string_view& text) {
    bool hasCurrency = false;
    int sign = 0;  // 1 for plus, -1 for minus, 0 if no sign was found
    std::size_t previousSize;
    do {  // repeat until nothing was removed
        previousSize = text.size();
        text = Trim(text);
        if (!hasCurrency) hasCurrency = TryRemovePrefixOrSuffix(text, CurrencySign);
        if (sign == 0) sign = RemoveSign(text);
    } while (text.size() != previousSize);
    return sign < 0;
}

// Removes the commas before the decimal point.
std::string RemoveThousandsSeparators(std::string_view text) {
    std::string number(text);
    const auto wholeEnd = number.begin() + std::min(number.find_first_not_of("0123456789,"), number.size());
    number.erase(std::remove(number.begin(), wholeEnd, ','), wholeEnd);
    return number;
}

std::optional<double> ParseUnsignedNumber(std::string_view text) {
    // Refuse a second sign, and words such as "inf" that from_chars() would accept.
    if (text.empty() || std::string_view("0123456789.").find(text[0]) == text.npos) return {};

    const std::string number = RemoveThousandsSeparators(text);
    double value = 0;
    const char* end = number.data() + number.size();
    const auto [parsedEnd, error] = std::from_chars(number.data(), end, value);
    const bool hasOtherCharacters = parsedEnd != end;
    if (hasOtherCharacters) return {};
    if (error == std::errc()) return value;

    // from_chars() reports the same error for numbers that are too large and for numbers that are too close to zero. If there is a
    // negative exponent, the number counts as 0.
    const bool hasNegativeExponent = number.find('-') != number.npos;
    if (hasNegativeExponent) return 0;
    return {};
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
        } else if (const std::optional<Placeholder> placeholder = ParsePlaceholder(pattern)) {
            const bool hasArgument = placeholder->ArgumentIndex < arguments.size();
            if (hasArgument) text += FormatNumber(arguments.begin()[placeholder->ArgumentIndex], placeholder->Format);
            pattern.remove_prefix(placeholder->Length);
        } else {  // an ordinary character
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
    const bool isNegative = RemoveSignAndCurrency(text);
    const std::optional<double> number = ParseUnsignedNumber(text);
    if (number && isNegative) return -*number;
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
