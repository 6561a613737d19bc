#pragma once
#include <string_view>

namespace Engine {

struct Utf8Character {
    char32_t CodePoint = 0;
    int Length = 0;          // in bytes; 0 if the text is empty
    bool IsInvalid = false;  // true for a byte that is not valid UTF-8; CodePoint is then the replacement character U+FFFD
};
Utf8Character FirstCharacter(std::string_view text);
std::string_view Utf8Prefix(std::string_view text, int count);  // returns the first `count` characters, or the whole text if it is shorter
bool IsUtf8(std::string_view text);

}  // namespace Engine
