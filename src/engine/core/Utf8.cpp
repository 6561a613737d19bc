#include "engine/core/Utf8.h"

namespace Engine {

// Returns the number of bytes of the character, or 0 if no character begins with this byte.
static int LengthFromFirstByte(unsigned char firstByte) {
    // The first byte is 110xxxxx for a character of two bytes, 1110xxxx for three bytes and 11110xxx for four.
    const bool beginsCharacter = firstByte >= 0xC2 && firstByte <= 0xF4;
    if (!beginsCharacter) return 0;
    if (firstByte >= 0xF0) return 4;
    return firstByte >= 0xE0 ? 3 : 2;
}

static bool IsAllowedCodePoint(char32_t codePoint, int length) {
    static constexpr char32_t smallestCodes[] = {0, 0, 0x80, 0x800, 0x10000};  // by length
    const bool isOverlong = codePoint < smallestCodes[length];                 // a shorter encoding exists
    const bool isSurrogate = codePoint >= 0xD800 && codePoint <= 0xDFFF;
    const bool isBeyondUnicode = codePoint > 0x10FFFF;
    return !isOverlong && !isSurrogate && !isBeyondUnicode;
}

Utf8Character FirstCharacter(std::string_view text) {
    static constexpr Utf8Character invalidByte{.CodePoint = 0xFFFD, .Length = 1, .IsInvalid = true};
    if (text.empty()) return {};
    const auto firstByte = static_cast<unsigned char>(text[0]);
    const bool isAscii = firstByte < 0x80;
    if (isAscii) return {firstByte, 1};

    const int length = LengthFromFirstByte(firstByte);
    if (length == 0 || text.size() < static_cast<std::size_t>(length)) return invalidByte;

    // The remaining bits of the first byte are the highest bits of the code point.
    const int codeBits = 0x7F >> length;
    char32_t codePoint = firstByte & codeBits;

    // Each continuation byte 10xxxxxx adds six bits.
    for (int i = 1; i < length; ++i) {
        const auto nextByte = static_cast<unsigned char>(text[i]);
        if ((nextByte & 0xC0) != 0x80) return invalidByte;
        codePoint = codePoint << 6 | (nextByte & 0x3F);
    }
    return IsAllowedCodePoint(codePoint, length) ? Utf8Character{codePoint, length} : invalidByte;
}

std::string_view Utf8Prefix(std::string_view text, int count) {
    std::size_t end = 0;
    for (int i = 0; i < count && end < text.size(); ++i) end += static_cast<std::size_t>(FirstCharacter(text.substr(end)).Length);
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
