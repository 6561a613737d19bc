#pragma once
#include <string>
#include <vector>

#include "engine/json/Json.h"

namespace Engine {

// Refers to one value in a list of tokens. The list must outlive the JsonValue.
struct JsonValue {
    const std::vector<JsonToken>* Tokens;
    std::uint32_t Index;

    const JsonToken& Token() const { return (*Tokens)[Index]; }
    JsonKind Kind() const { return Token().Kind; }
    bool IsNumber() const { return Kind() == JsonKind::Integer || Kind() == JsonKind::Decimal; }
    double Number() const;
    std::uint32_t IndexAfter() const;  // index of the first token after the value and after all values in it
};
struct JsonMember {
    std::string Key;
    JsonValue Value;
};
std::vector<JsonMember> MembersOf(JsonValue object);  // empty if the value is not an object
std::vector<JsonValue> ItemsOf(JsonValue array);      // empty if the value is not an array

}  // namespace Engine
