#pragma once
#include <string>
#include <vector>

#include "engine/json/Json.h"

namespace Engine {

// One value among the tokens of a text, which must outlive it.
struct JsonValue {
    const std::vector<JsonToken>* Tokens;
    std::uint32_t At;

    const JsonToken& Token() const { return (*Tokens)[At]; }
    JsonKind Kind() const { return Token().Kind; }
    bool IsNumber() const { return Kind() == JsonKind::Integer || Kind() == JsonKind::Decimal; }
    double Number() const;
    std::uint32_t After() const;  // the token behind the whole value
};
struct JsonMember {
    std::string Key;
    JsonValue Value;
};
std::vector<JsonMember> MembersOf(JsonValue object);  // none when it is no object
std::vector<JsonValue> ItemsOf(JsonValue array);

}  // namespace Engine
