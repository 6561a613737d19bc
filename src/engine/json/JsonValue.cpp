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

std::uint32_t JsonValue::IndexAfter() const {
    const bool isSingleToken = Kind() != JsonKind::ObjectBegin && Kind() != JsonKind::ArrayBegin;
    if (isSingleToken) return Index + 1;
    const bool isComplete = Token().EndIndex > Index;  // false if the text breaks off within the value
    return isComplete ? Token().EndIndex + 1 : static_cast<std::uint32_t>(Tokens->size());
}

std::vector<JsonMember> MembersOf(JsonValue object) {
    std::vector<JsonMember> members;
    if (object.Kind() != JsonKind::ObjectBegin) return members;
    const std::vector<JsonToken>& tokens = *object.Tokens;
    for (std::uint32_t key = object.Index + 1; key + 1 < tokens.size() && tokens[key].Kind == JsonKind::Key;) {
        const JsonValue value{object.Tokens, key + 1};
        if (value.Kind() == JsonKind::SyntaxError) break;
        members.push_back({std::string(tokens[key].Text), value});
        key = value.IndexAfter();
    }
    return members;
}

std::vector<JsonValue> ItemsOf(JsonValue array) {
    std::vector<JsonValue> items;
    if (array.Kind() != JsonKind::ArrayBegin) return items;
    for (std::uint32_t index = array.Index + 1; index < array.Tokens->size();) {
        const JsonValue value{array.Tokens, index};
        if (value.Kind() == JsonKind::ArrayEnd || value.Kind() == JsonKind::SyntaxError) break;
        items.push_back(value);
        index = value.IndexAfter();
    }
    return items;
}

}  // namespace Engine
