#include "framework/saving/remote/RemoteDataValue.h"

#include <charconv>
#include <cmath>
#include <optional>
#include <regex>

#include "engine/core/Log.h"
#include "engine/core/Text.h"

using namespace Engine;

namespace Orvik::RemoteData {

RemoteDataValue::RemoteDataValue(std::string text)
    : _StringValue(std::move(text)), _backingJsonToken(JsonTree::ParseObject(_StringValue)) {}
RemoteDataValue::RemoteDataValue(JsonTree token) : _StringValue(token.Text()), _backingJsonToken(std::move(token)) {}

bool RemoteDataValue::BooleanValue() const {
    static const std::regex truePattern(BOOLEAN_TRUE_PATTERN, std::regex::icase), falsePattern(BOOLEAN_FALSE_PATTERN, std::regex::icase);

    // All accepted words are short, so long texts do not need to be compared with the patterns.
    constexpr std::size_t maxWordLength = 7;
    const bool isShort = _StringValue.size() <= maxWordLength;
    if (isShort && std::regex_match(_StringValue, truePattern)) return true;
    if (isShort && std::regex_match(_StringValue, falsePattern)) return false;
    throw FormatError("ConfigValue '" + _StringValue + "' is not a boolean value");
}

double RemoteDataValue::DoubleValue() const {
    static constexpr std::string_view currencySign = "\u00a4";
    std::string text = _StringValue;
    const std::size_t signPosition = text.find(currencySign);
    if (signPosition != text.npos) text.erase(signPosition, currencySign.size());
    const std::optional<double> number = Text::ParseNumber(text);
    if (!number) throw FormatError("ConfigValue '" + _StringValue + "' is not a number");
    return *number;
}

static std::optional<std::int64_t> TryParseInteger(std::string_view string) {
    const char *begin = string.data(), *end = begin + string.size();
    std::int64_t integer = 0;
    const auto [parsedEnd, error] = std::from_chars(begin, end, integer);
    const bool isInteger = error == std::errc() && parsedEnd == end;
    return isInteger ? std::optional(integer) : std::nullopt;
}

std::int64_t RemoteDataValue::LongValue() const {
    // Plain integers are parsed without a double, which would round large numbers.
    if (const auto plainInteger = TryParseInteger(_StringValue)) return *plainInteger;

    // Other notations, such as "1e3", are parsed as a double.
    const double number = DoubleValue();
    constexpr double limit = 9223372036854775808.0;  // 2^63
    const bool isInteger = std::trunc(number) == number;
    const bool isInRange = number >= -limit && number < limit;
    if (!isInteger || !isInRange) throw OverflowError("ConfigValue '" + _StringValue + "' is not a 64-bit integer");
    return static_cast<std::int64_t>(number);
}

int RemoteDataValue::IntValue() const {
    const std::int64_t integer = LongValue();
    if (!std::in_range<int>(integer)) throw OverflowError("ConfigValue '" + _StringValue + "' is not a 32-bit integer");
    return static_cast<int>(integer);
}

Vec2 RemoteDataValue::Vector2Value() const {
    if (!_backingJsonToken) return {};
    const std::vector<JsonTree> items = _backingJsonToken->Children();
    if (items.size() < 2) return {};
    const float x = RemoteDataValue(items[0]).FloatValue();
    const float y = RemoteDataValue(items[1]).FloatValue();
    return {x, y};
}

void RemoteDataValue::LogUnreadable(const std::exception& error) const {
    Log::Warning("A remote value is not used: " + std::string(error.what()) + ", in " + _StringValue);
}

bool RemoteDataValue::TryGetChildValue(std::string_view path, RemoteDataValue& result) const {
    if (Text::IsBlank(path)) {
        result = RemoteDataValue(*this);
        return true;
    }
    const std::optional<JsonTree> child = _backingJsonToken ? _backingJsonToken->Select(path) : std::nullopt;
    result = child ? RemoteDataValue(*child) : RemoteDataValue();
    return child.has_value();
}

bool RemoteDataValue::TryGetChildValue(const std::vector<std::string>& splitPath, RemoteDataValue& result) const {
    std::string path;
    for (const std::string& key : splitPath) {
        if (!path.empty()) path += '.';
        path += key;
    }
    return TryGetChildValue(path, result);
}

}  // namespace Orvik::RemoteData
