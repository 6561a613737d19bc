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
    const bool isContainer = Kind() == JsonKind::ObjectBegin || Kind() == JsonKind::ArrayBegin;
    if (!isContainer) return Index + 1;
    if (!Token().IsClosed()) return static_cast<std::uint32_t>(Tokens->size());
    return Token().EndIndex + 1;
}

std::vector<JsonMember> MembersOf(JsonValue object) {
    std::vector<JsonMember> members;
    if (object.Kind() != JsonKind::ObjectBegin) return members;

    // After the opening bracket, each member consists of a key and a value. The value may consist of many tokens.
    const std::vector<JsonToken>& tokens = *object.Tokens;
    std::uint32_t keyIndex = object.Index + 1;
    while (keyIndex + 1 < tokens.size() && tokens[keyIndex].Kind == JsonKind::Key) {
        const JsonValue value{object.Tokens, keyIndex + 1};
        if (value.Kind() == JsonKind::SyntaxError) break;
        members.push_back({std::string(tokens[keyIndex].Text), value});
        keyIndex = value.IndexAfter();  // the next key follows after the value
    }
    return members;
}

std::vector<JsonValue> ItemsOf(JsonValue array) {
    std::vector<JsonValue> items;
    if (array.Kind() != JsonKind::ArrayBegin) return items;

    // The items follow after the opening bracket. Each item may consist of many tokens.
    std::uint32_t tokenIndex = array.Index + 1;
    while (tokenIndex < array.Tokens->size()) {
        const JsonValue item{array.Tokens, tokenIndex};
        if (item.Kind() == JsonKind::ArrayEnd || item.Kind() == JsonKind::SyntaxError) break;
        items.push_back(item);
        tokenIndex = item.IndexAfter();
    }
    return items;
}

}  // namespace Engine
