#include "engine/text/RichText.h"
#include <charconv>

namespace Engine {

namespace {

bool Take(std::string_view& text, std::string_view start) {
    if (!text.starts_with(start)) return false;
    text.remove_prefix(start.size());
    return true;
}

// "#RRGGBB" or "#RRGGBBAA"
std::optional<Rgba8> TakeColor(std::string_view& text) {
    if (!Take(text, "#")) return {};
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

// `rest` begins behind "<sprite name=\""; none: not a whole tag.
std::optional<TextRun> TakeSprite(std::string_view& rest) {
    const std::size_t end = rest.find_first_of("\"<>");
    if (end == std::string_view::npos || rest[end] != '"') return {};
    TextRun sprite{.Text = {}, .Sprite = rest.substr(0, end), .Color = {}};
    rest.remove_prefix(end + 1);
    if (Take(rest, " color=")) {
        sprite.Color = TakeColor(rest);
        if (!sprite.Color) return {};
    }
    if (!Take(rest, ">")) return {};
    return sprite;
}

class Parser {
public:
    explicit Parser(std::vector<TextRun>& runs) : _runs(runs) {}

    void Parse(std::string_view text) {
        std::size_t start = 0;
        for (std::size_t at = text.find('<'); at != std::string_view::npos; at = text.find('<', at)) {
            _pending = text.substr(start, at - start);
            std::string_view rest = text.substr(at);
            if (TakeTag(rest)) {
                at = start = text.size() - rest.size();
            } else {
                ++at;
            }
        }
        _pending = text.substr(start);
        Flush();
    }

private:
    void Flush() {
        if (_pending.empty()) return;
        _runs.push_back(
            {.Text = _pending, .Sprite = {}, .Color = _colors.empty() ? std::nullopt : std::optional(_colors.back()), .Bold = _bold > 0});
        _pending = {};
    }

    bool TakeTag(std::string_view& rest) {
        if (Take(rest, "<b>")) {
            Flush();
            ++_bold;
        } else if (Take(rest, "</b>")) {
            Flush();
            _bold = std::max(0, _bold - 1);
        } else if (Take(rest, "</color>")) {
            Flush();
            if (!_colors.empty()) _colors.pop_back();
        } else if (Take(rest, "<color=")) {
            const std::optional<Rgba8> color = TakeColor(rest);
            if (!color || !Take(rest, ">")) return false;
            Flush();
            _colors.push_back(*color);
        } else if (Take(rest, "<sprite name=\"")) {
            const std::optional<TextRun> sprite = TakeSprite(rest);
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
    int _bold = 0;
};

}  // namespace

void ParseRichText(std::string_view text, std::vector<TextRun>& runs) {
    runs.clear();
    Parser(runs).Parse(text);
}

}  // namespace Engine
