#include "engine/core/Utf8.h"

namespace Engine {

Utf8Character FirstCharacter(std::string_view text) {
    static constexpr Utf8Character broken{0xFFFD, 1, true};
    if (text.empty()) return {};
    const auto first = static_cast<unsigned char>(text[0]);
    if (first < 0x80) return {first, 1};

    const int length = first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : 2;
    if (first < 0xC2 || first > 0xF4 || text.size() < static_cast<std::size_t>(length)) return broken;
    char32_t code = first & (0x7F >> length);
    for (int i = 1; i < length; ++i) {
        const auto next = static_cast<unsigned char>(text[i]);
        if ((next & 0xC0) != 0x80) return broken;
        code = code << 6 | (next & 0x3F);
    }
    static constexpr char32_t smallest[] = {0, 0, 0x80, 0x800, 0x10000};
    const bool isSurrogate = code >= 0xD800 && code <= 0xDFFF;
    if (code < smallest[length] || code > 0x10FFFF || isSurrogate) return broken;
    return {code, length};
}

std::string_view Utf8Prefix(std::string_view text, int count) {
    std::size_t end = 0;
    while (count-- > 0 && end < text.size()) end += static_cast<std::size_t>(FirstCharacter(text.substr(end)).Length);
    return text.substr(0, end);
}

bool IsUtf8(std::string_view text) {
    while (!text.empty()) {
        const Utf8Character character = FirstCharacter(text);
        if (character.IsInvalid) return false;
        text.remove_prefix(character.Length);
    }
    return true;
}

}  // namespace Engine
