#include "framework/saving/remote/RemoteDataValue.h"

#include <charconv>
#include <cmath>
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
    if (_StringValue.size() < 8) {  // all accepted words are shorter than 8 characters
        if (std::regex_match(_StringValue, truePattern)) return true;
        if (std::regex_match(_StringValue, falsePattern)) return false;
    }
    throw FormatError("ConfigValue '" + _StringValue + "' is not a boolean value");
}

double RemoteDataValue::DoubleValue() const {
    static constexpr std::string_view currencySign = "\u00a4";
    std::string text = _StringValue;
    if (const std::size_t sign = text.find(currencySign); sign != text.npos) text.erase(sign, currencySign.size());
    const std::optional<double> number = Text::ParseNumber(text);
    if (!number) throw FormatError("ConfigValue '" + _StringValue + "' is not a number");
    return *number;
}

std::int64_t RemoteDataValue::LongValue() const {
    const char *begin = _StringValue.data(), *end = begin + _StringValue.size();
    std::int64_t whole = 0;
    const auto [parsedEnd, error] = std::from_chars(begin, end, whole);
    if (error == std::errc() && parsedEnd == end) return whole;  // exact, while a double would round large numbers

    const double number = DoubleValue();             // for other forms, such as "1e3"
    constexpr double limit = 9223372036854775808.0;  // 2^63
    if (std::trunc(number) != number || number < -limit || number >= limit)
        throw OverflowError("ConfigValue '" + _StringValue + "' is not a whole number of that size");
    return static_cast<std::int64_t>(number);
}

int RemoteDataValue::IntValue() const {
    const std::int64_t whole = LongValue();
    if (!std::in_range<int>(whole)) throw OverflowError("ConfigValue '" + _StringValue + "' is not a whole number of that size");
    return static_cast<int>(whole);
}

Vec2 RemoteDataValue::Vector2Value() const {
    if (!_backingJsonToken) return {};
    const std::vector<JsonTree> children = _backingJsonToken->Children();
    if (children.size() < 2) return {};
    return {RemoteDataValue(children[0]).FloatValue(), RemoteDataValue(children[1]).FloatValue()};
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
    for (const std::string& key : splitPath) path += (path.empty() ? "" : ".") + key;
    return TryGetChildValue(path, result);
}

}  // namespace Orvik::RemoteData
