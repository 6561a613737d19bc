#include "engine/json/JsonWriter.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "engine/core/Utf8.h"

namespace Engine {
namespace {

// The text of a number. The text of a floating-point number always has a point or an exponent, so that it is read back as a decimal.
template <class N> class NumberText {
public:
    explicit NumberText(N value) {
        constexpr std::string_view suffix = ".0";
        _end = std::to_chars(_characters, _characters + sizeof _characters - suffix.size(), value).ptr;
        if constexpr (std::is_floating_point_v<N>) {
            const bool hasPointOrExponent = View().find_first_of(".e") != std::string_view::npos;
            if (!hasPointOrExponent) _end = std::ranges::copy(suffix, _end).out;
        }
    }
    std::string_view View() const { return {_characters, static_cast<std::size_t>(_end - _characters)}; }

private:
    char _characters[40];
    char* _end;
};

// Returns true for printable ASCII characters that need no escape sequence.
constexpr bool NeedsNoEscape(char c) { return c >= 0x20 && c < 0x7F && c != '"' && c != '\\'; }

// Returns a backslash and a letter, or an empty text if the control character has no such escape sequence.
constexpr std::string_view ShortEscapeSequence(char controlCharacter) {
    switch (controlCharacter) {
        case '\b':
            return "\\b";
        case '\f':
            return "\\f";
        case '\n':
            return "\\n";
        case '\r':
            return "\\r";
        case '\t':
            return "\\t";
        default:
            return {};
    }
}

constexpr std::string_view ReplacementCharacter = "\xEF\xBF\xBD";

template <class N> std::string_view NameOfNonFinite(N value) {
    if (std::isnan(value)) return "NaN";
    return value > 0 ? "Infinity" : "-Infinity";
}

}  // namespace

void JsonWriter::Key(std::string_view name) {
    WriteSeparator();
    WriteQuoted(name, ":");
    if (_isIndented) _destination += ' ';
    _isAfterKey = true;
}

void JsonWriter::Text(std::string_view value) {
    WriteSeparator();
    WriteQuoted(value);
}

void JsonWriter::Integer(std::int64_t value) { Raw(NumberText(value).View()); }

void JsonWriter::Decimal(float value) {
    if (std::isfinite(value))
        Raw(NumberText(value).View());
    else
        Text(NameOfNonFinite(value));
}

void JsonWriter::Decimal(double value) {
    if (std::isfinite(value))
        Raw(NumberText(value).View());
    else
        Text(NameOfNonFinite(value));
}

void JsonWriter::Open(char bracket) {
    WriteSeparator();
    _destination += bracket;
    ++_depth;
    _isFirst = true;
}

void JsonWriter::Close(char bracket) {
    --_depth;
    if (!_isFirst) WriteLineBreak();
    _destination += bracket;
    _isFirst = false;
}

void JsonWriter::Raw(std::string_view json) {
    WriteSeparator();
    _destination += json;
}

// Writes the comma and the line break that are needed before the next key or value.
void JsonWriter::WriteSeparator() {
    if (_isAfterKey) {  // the value follows its key directly
        _isAfterKey = false;
        return;
    }
    if (!_isFirst) _destination += ',';
    _isFirst = false;
    if (_depth > 0) WriteLineBreak();
}

void JsonWriter::WriteLineBreak() {
    if (!_isIndented) return;
    _destination += '\n';
    constexpr std::size_t indentation = 2;
    _destination.append(static_cast<std::size_t>(_depth) * indentation, ' ');
}

// Writes the text in quotation marks, and then the suffix, such as the colon after a key.
void JsonWriter::WriteQuoted(std::string_view text, std::string_view suffix) {
    if (TryWriteShortText(text, suffix)) return;

    // Alternate between a part without special characters and one character that may need an escape sequence.
    _destination += '"';
    while (!text.empty()) {
        const auto plainEnd = std::ranges::find_if_not(text, NeedsNoEscape);
        _destination.append(text.begin(), plainEnd);
        text.remove_prefix(plainEnd - text.begin());
        if (text.empty()) break;

        const Utf8Character character = FirstCharacter(text);
        WriteEscaped(character, text.substr(0, character.Length));
        text.remove_prefix(character.Length);
    }
    _destination += '"';
    _destination += suffix;
}

// Writes a short text that needs no escape sequences, in a single append() to be fast. Returns false for all other texts.
bool JsonWriter::TryWriteShortText(std::string_view text, std::string_view suffix) {
    char buffer[64];
    constexpr std::size_t quotationMarks = 2;
    const bool fitsIntoBuffer = text.size() + quotationMarks + suffix.size() <= sizeof buffer;
    if (!fitsIntoBuffer || !std::ranges::all_of(text, NeedsNoEscape)) return false;

    buffer[0] = '"';
    char* end = std::ranges::copy(text, buffer + 1).out;
    *end = '"';
    end = std::ranges::copy(suffix, end + 1).out;
    _destination.append(buffer, end);
    return true;
}

// Writes a character that may need an escape sequence. `utf8` contains the bytes of the character.
void JsonWriter::WriteEscaped(const Utf8Character& character, std::string_view utf8) {
    const char firstByte = utf8[0];
    if (character.IsInvalid) {
        _destination += ReplacementCharacter;
    } else if (firstByte == '"' || firstByte == '\\') {
        _destination += '\\';
        _destination += firstByte;
    } else if (character.CodePoint < 0x20) {
        WriteControlCharacter(firstByte);
    } else {
        _destination += utf8;
    }
}

// Writes a short escape sequence such as \n if the character has one, and otherwise \u00 with two hexadecimal digits.
void JsonWriter::WriteControlCharacter(char character) {
    const std::string_view shortSequence = ShortEscapeSequence(character);
    if (!shortSequence.empty()) {
        _destination += shortSequence;
        return;
    }

    static constexpr char hexDigits[] = "0123456789abcdef";
    _destination += "\\u00";
    _destination += hexDigits[character >> 4];
    _destination += hexDigits[character & 15];
}

}  // namespace Engine
