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

constexpr bool IsPlain(char c) { return c >= 0x20 && c < 0x7F && c != '"' && c != '\\'; }

template <class N> std::string_view NotFinite(N value) { return std::isnan(value) ? "NaN" : value > 0 ? "Infinity" : "-Infinity"; }

}  // namespace

void JsonWriter::Key(std::string_view name) {
    Separate();
    Quote(name, ":");
    if (_isIndented) _into += ' ';
    _isAfterKey = true;
}

void JsonWriter::Text(std::string_view value) {
    Separate();
    Quote(value);
}

void JsonWriter::Integer(std::int64_t value) { Raw(NumberText(value).View()); }

void JsonWriter::Decimal(float value) { std::isfinite(value) ? Raw(NumberText(value).View()) : Text(NotFinite(value)); }

void JsonWriter::Decimal(double value) { std::isfinite(value) ? Raw(NumberText(value).View()) : Text(NotFinite(value)); }

void JsonWriter::Open(char bracket) {
    Separate();
    _into += bracket;
    ++_depth;
    _isFirst = true;
}

void JsonWriter::Close(char bracket) {
    --_depth;
    if (!_isFirst) NewLine();
    _into += bracket;
    _isFirst = false;
}

void JsonWriter::Raw(std::string_view value) {
    Separate();
    _into += value;
}

// What stands between this value or key and the one before it.
void JsonWriter::Separate() {
    if (_isAfterKey) {
        _isAfterKey = false;
        return;
    }
    if (!_isFirst) _into += ',';
    _isFirst = false;
    if (_depth > 0) NewLine();
}

void JsonWriter::NewLine() {
    if (!_isIndented) return;
    _into += '\n';
    _into.append(static_cast<std::size_t>(_depth) * 2, ' ');
}

void JsonWriter::Quote(std::string_view text, std::string_view after) {
    static constexpr char digits[] = "0123456789abcdef";
    if (char piece[64]; text.size() + after.size() + 2 <= sizeof piece && std::ranges::all_of(text, IsPlain)) {  // nearly always
        char* end = std::ranges::copy(text, piece + 1).out;
        piece[0] = *end++ = '"';
        _into.append(piece, std::ranges::copy(after, end).out);
        return;
    }
    _into += '"';
    for (;;) {
        std::size_t plain = 0;
        while (plain < text.size() && IsPlain(text[plain])) ++plain;
        _into.append(text, 0, plain);
        text.remove_prefix(plain);
        if (text.empty()) break;
        const Utf8Character character = FirstCharacter(text);
        const char byte = text[0];
        if (character.IsBroken) {
            _into += "\xEF\xBF\xBD";
        } else if (byte == '"' || byte == '\\') {
            _into += '\\';
            _into += byte;
        } else if (character.Code < 0x20) {
            const std::size_t escape = std::string_view("\b\f\n\r\t").find(byte);
            if (escape != std::string_view::npos) {
                _into += '\\';
                _into += "bfnrt"[escape];
            } else {
                _into += "\\u00";
                _into += digits[character.Code >> 4];
                _into += digits[character.Code & 15];
            }
        } else {
            _into.append(text, 0, character.Length);
        }
        text.remove_prefix(character.Length);
    }
    _into += '"';
    _into += after;
}

}  // namespace Engine
