#include "engine/core/Utf8.h"

#include <optional>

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

// Combines the bits of a character of several bytes. Returns nullopt if a byte after the first one does not have the form 10xxxxxx.
static std::optional<char32_t> DecodeBytes(std::string_view bytes) {
    // The first byte begins with as many ones as the character has bytes, and a zero. Its other bits belong to the code point.
    const int firstByteMask = 0x7F >> bytes.size();
    char32_t codePoint = static_cast<unsigned char>(bytes[0]) & firstByteMask;

    // Each of the other bytes adds six bits.
    for (std::size_t i = 1; i < bytes.size(); ++i) {
        const auto byte = static_cast<unsigned char>(bytes[i]);
        const bool isContinuationByte = (byte & 0xC0) == 0x80;
        if (!isContinuationByte) return {};
        codePoint = codePoint << 6 | (byte & 0x3F);
    }
    return codePoint;
}

Utf8Character FirstCharacter(std::string_view text) {
    static constexpr Utf8Character invalidByte{.CodePoint = 0xFFFD, .Length = 1, .IsInvalid = true};
    if (text.empty()) return {};
    const auto firstByte = static_cast<unsigned char>(text[0]);
    const bool isAscii = firstByte < 0x80;
    if (isAscii) return {firstByte, 1};

    const int length = LengthFromFirstByte(firstByte);
    const bool isComplete = text.size() >= static_cast<std::size_t>(length);
    if (length == 0 || !isComplete) return invalidByte;
    const std::optional<char32_t> codePoint = DecodeBytes(text.substr(0, length));
    if (!codePoint || !IsAllowedCodePoint(*codePoint, length)) return invalidByte;
    return {*codePoint, length};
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
