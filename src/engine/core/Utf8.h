#pragma once
#include <string_view>

namespace Engine {

struct Utf8Character {
    char32_t Code = 0;
    int Length = 0;          // in bytes; 0 at the end of the text
    bool IsInvalid = false;  // true for a byte that is not valid UTF-8; Code is then U+FFFD
};
Utf8Character FirstCharacter(std::string_view text);
std::string_view Utf8Prefix(std::string_view text, int count);  // fewer if the text is shorter
bool IsUtf8(std::string_view text);

}  // namespace Engine
