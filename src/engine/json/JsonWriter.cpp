#include "engine/json/JsonWriter.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "engine/core/Utf8.h"

namespace Engine {
namespace {

// The text of a number; decimals always have a point or an exponent, so that they read back as decimals.
template <class N> struct NumberText {
    explicit NumberText(N value) : End(std::to_chars(Characters, Characters + sizeof(Characters) - 2, value).ptr) {
        if constexpr (std::is_floating_point_v<N>)
            if (View().find_first_of(".e") == std::string_view::npos) *End++ = '.', *End++ = '0';
    }
    std::string_view View() const { return {Characters, static_cast<std::size_t>(End - Characters)}; }

    char Characters[40];
    char* End;
};

// Returns true for ASCII characters that need no escape sequence.
constexpr bool IsPlain(char c) { return c >= 0x20 && c < 0x7F && c != '"' && c != '\\'; }

template <class N> std::string_view NameOfNonFinite(N value) {
    if (std::isnan(value)) return "NaN";
    return value > 0 ? "Infinity" : "-Infinity";
}

}  // namespace

void JsonWriter::Key(std::string_view name) {
    Separate();
    Quote(name, ":");
    if (_isIndented) _destination += ' ';
    _isAfterKey = true;
}

void JsonWriter::Text(std::string_view value) {
    Separate();
    Quote(value);
}

void JsonWriter::Integer(std::int64_t value) { Raw(NumberText(value).View()); }

void JsonWriter::Decimal(float value) {
    if (!std::isfinite(value)) return Text(NameOfNonFinite(value));
    Raw(NumberText(value).View());
}

void JsonWriter::Decimal(double value) {
    if (!std::isfinite(value)) return Text(NameOfNonFinite(value));
    Raw(NumberText(value).View());
}

void JsonWriter::Open(char bracket) {
    Separate();
    _destination += bracket;
    ++_depth;
    _isFirst = true;
}

void JsonWriter::Close(char bracket) {
    --_depth;
    if (!_isFirst) NewLine();
    _destination += bracket;
    _isFirst = false;
}

void JsonWriter::Raw(std::string_view value) {
    Separate();
    _destination += value;
}

// Writes the comma and the line break that belong before the next key or value.
void JsonWriter::Separate() {
    if (_isAfterKey) {
        _isAfterKey = false;
        return;
    }
    if (!_isFirst) _destination += ',';
    _isFirst = false;
    if (_depth > 0) NewLine();
}

void JsonWriter::NewLine() {
    if (!_isIndented) return;
    _destination += '\n';
    _destination.append(static_cast<std::size_t>(_depth) * 2, ' ');
}

void JsonWriter::Quote(std::string_view text, std::string_view suffix) {
    static constexpr char digits[] = "0123456789abcdef";
    // Most texts are short and need no escape sequences. They are appended in one go.
    if (char buffer[64]; text.size() + suffix.size() + 2 <= sizeof buffer && std::ranges::all_of(text, IsPlain)) {
        char* end = std::ranges::copy(text, buffer + 1).out;
        buffer[0] = *end++ = '"';
        _destination.append(buffer, std::ranges::copy(suffix, end).out);
        return;
    }
    _destination += '"';
    for (;;) {
        std::size_t plainLength = 0;
        while (plainLength < text.size() && IsPlain(text[plainLength])) ++plainLength;
        _destination.append(text, 0, plainLength);
        text.remove_prefix(plainLength);
        if (text.empty()) break;
        const Utf8Character character = FirstCharacter(text);
        const char byte = text[0];
        if (character.IsInvalid) {
            _destination += "\xEF\xBF\xBD";  // the replacement character
        } else if (byte == '"' || byte == '\\') {
            _destination += '\\';
            _destination += byte;
        } else if (character.Code < 0x20) {
            const std::size_t escape = std::string_view("\b\f\n\r\t").find(byte);
            if (escape != std::string_view::npos) {
                _destination += '\\';
                _destination += "bfnrt"[escape];
            } else {
                _destination += "\\u00";
                _destination += digits[character.Code >> 4];
                _destination += digits[character.Code & 15];
            }
        } else {
            _destination.append(text, 0, character.Length);
        }
        text.remove_prefix(character.Length);
    }
    _destination += '"';
    _destination += suffix;
}

}  // namespace Engine
