#include "engine/json/JsonValue.h"

#include <charconv>

namespace Engine {

double JsonValue::Number() const {
    const JsonToken& token = Token();
    if (token.Kind == JsonKind::Integer) return static_cast<double>(token.Integer);
    double number = 0;
    std::from_chars(token.Text.data(), token.Text.data() + token.Text.size(), number);
    return number;
}

std::uint32_t JsonValue::After() const {
    const bool isWhole = Kind() != JsonKind::ObjectBegin && Kind() != JsonKind::ArrayBegin;
    if (isWhole) return At + 1;
    return Token().End > At ? Token().End + 1 : static_cast<std::uint32_t>(Tokens->size());  // cut off inside
}

std::vector<JsonMember> MembersOf(JsonValue object) {
    std::vector<JsonMember> members;
    if (object.Kind() != JsonKind::ObjectBegin) return members;
    const std::vector<JsonToken>& tokens = *object.Tokens;
    for (std::uint32_t at = object.At + 1; at + 1 < tokens.size() && tokens[at].Kind == JsonKind::Key;) {
        const JsonValue value{object.Tokens, at + 1};
        if (value.Kind() == JsonKind::Broken) break;
        members.push_back({std::string(tokens[at].Text), value});
        at = value.After();
    }
    return members;
}

std::vector<JsonValue> ItemsOf(JsonValue array) {
    std::vector<JsonValue> items;
    if (array.Kind() != JsonKind::ArrayBegin) return items;
    for (std::uint32_t at = array.At + 1; at < array.Tokens->size();) {
        const JsonValue value{array.Tokens, at};
        if (value.Kind() == JsonKind::ArrayEnd || value.Kind() == JsonKind::Broken) break;
        items.push_back(value);
        at = value.After();
    }
    return items;
}

}  // namespace Engine
