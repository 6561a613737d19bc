#include "engine/text/RichText.h"
#include <charconv>

namespace Engine {

namespace {

bool SkipPrefix(std::string_view& text, std::string_view prefix) {
    if (!text.starts_with(prefix)) return false;
    text.remove_prefix(prefix.size());
    return true;
}

// "#RRGGBB" or "#RRGGBBAA"
std::optional<Rgba8> ParseColor(std::string_view& text) {
    if (!SkipPrefix(text, "#")) return {};
    const std::size_t digits = std::min(text.find_first_not_of("0123456789abcdefABCDEF"), text.size());
    if (digits != 6 && digits != 8) return {};
    std::uint32_t value = 0;
    std::from_chars(text.data(), text.data() + digits, value, 16);
    text.remove_prefix(digits);
    if (digits == 6) value = value << 8 | 0xff;
    Rgba8 color;
    color.r = static_cast<std::uint8_t>(value >> 24);
    color.g = static_cast<std::uint8_t>(value >> 16);
    color.b = static_cast<std::uint8_t>(value >> 8);
    color.a = static_cast<std::uint8_t>(value);
    return color;
}

// Parses a sprite tag from the sprite's name on. Returns nullopt if the tag is malformed.
std::optional<TextRun> ParseSprite(std::string_view& rest) {
    const std::size_t end = rest.find_first_of("\"<>");
    if (end == std::string_view::npos || rest[end] != '"') return {};
    TextRun sprite{.Text = {}, .Sprite = rest.substr(0, end), .Color = {}};
    rest.remove_prefix(end + 1);
    if (SkipPrefix(rest, " color=")) {
        sprite.Color = ParseColor(rest);
        if (!sprite.Color) return {};
    }
    if (!SkipPrefix(rest, ">")) return {};
    return sprite;
}

class Parser {
public:
    explicit Parser(std::vector<TextRun>& runs) : _runs(runs) {}

    void Parse(std::string_view text) {
        std::size_t start = 0;
        for (std::size_t tagStart = text.find('<'); tagStart != std::string_view::npos; tagStart = text.find('<', tagStart)) {
            _pending = text.substr(start, tagStart - start);
            std::string_view rest = text.substr(tagStart);
            if (ParseTag(rest)) {
                tagStart = start = text.size() - rest.size();
            } else {
                ++tagStart;
            }
        }
        _pending = text.substr(start);
        Flush();
    }

private:
    void Flush() {
        if (_pending.empty()) return;
        _runs.push_back({.Text = _pending,
                         .Sprite = {},
                         .Color = _colors.empty() ? std::nullopt : std::optional(_colors.back()),
                         .Bold = _boldDepth > 0});
        _pending = {};
    }

    bool ParseTag(std::string_view& rest) {
        if (SkipPrefix(rest, "<b>")) {
            Flush();
            ++_boldDepth;
        } else if (SkipPrefix(rest, "</b>")) {
            Flush();
            _boldDepth = std::max(0, _boldDepth - 1);
        } else if (SkipPrefix(rest, "</color>")) {
            Flush();
            if (!_colors.empty()) _colors.pop_back();
        } else if (SkipPrefix(rest, "<color=")) {
            const std::optional<Rgba8> color = ParseColor(rest);
            if (!color || !SkipPrefix(rest, ">")) return false;
            Flush();
            _colors.push_back(*color);
        } else if (SkipPrefix(rest, "<sprite name=\"")) {
            const std::optional<TextRun> sprite = ParseSprite(rest);
            if (!sprite) return false;
            Flush();
            _runs.push_back(*sprite);
        } else {
            return false;
        }
        return true;
    }

    std::vector<TextRun>& _runs;
    std::vector<Rgba8> _colors;
    std::string_view _pending;
    int _boldDepth = 0;
};

}  // namespace

void ParseRichText(std::string_view text, std::vector<TextRun>& runs) {
    runs.clear();
    Parser(runs).Parse(text);
}

}  // namespace Engine
