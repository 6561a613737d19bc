#include "engine/text/RichText.h"
#include <charconv>

namespace Engine {

namespace {

// Red is in the highest byte, alpha in the lowest.
Rgba8 UnpackColor(std::uint32_t value) {
    Rgba8 color;
    color.r = static_cast<std::uint8_t>(value >> 24);
    color.g = static_cast<std::uint8_t>(value >> 16);
    color.b = static_cast<std::uint8_t>(value >> 8);
    color.a = static_cast<std::uint8_t>(value);
    return color;
}

// These functions parse the beginning of `text` and remove what they have parsed.

bool ConsumePrefix(std::string_view& text, std::string_view prefix) {
    if (!text.starts_with(prefix)) return false;
    text.remove_prefix(prefix.size());
    return true;
}

// Parses "#RRGGBB" or "#RRGGBBAA". Returns nullopt if the text does not begin with a colour.
std::optional<Rgba8> ParseColor(std::string_view& text) {
    if (!ConsumePrefix(text, "#")) return {};
    const std::size_t digitCount = std::min(text.find_first_not_of("0123456789abcdefABCDEF"), text.size());
    const bool hasAlpha = digitCount == 8;
    if (digitCount != 6 && !hasAlpha) return {};

    std::uint32_t value = 0;
    std::from_chars(text.data(), text.data() + digitCount, value, 16);
    text.remove_prefix(digitCount);
    if (!hasAlpha) value = (value << 8) | 0xff;  // opaque

    return UnpackColor(value);
}

// Parses a name and the quote after it. Returns nullopt if there is no closing quote before the next angle bracket.
std::optional<std::string_view> ParseNameAndQuote(std::string_view& text) {
    const std::size_t nameLength = text.find_first_of("\"<>");
    const bool hasClosingQuote = nameLength != std::string_view::npos && text[nameLength] == '"';
    if (!hasClosingQuote) return {};
    const std::string_view name = text.substr(0, nameLength);
    text.remove_prefix(nameLength + 1);
    return name;
}

// Parses the rest of a sprite tag after '<sprite name="', for example 'coin">' or 'coin" color=#FFCC00>'. Returns nullopt if the tag is
// malformed.
std::optional<TextRun> ParseSprite(std::string_view& text) {
    const std::optional<std::string_view> name = ParseNameAndQuote(text);
    if (!name) return {};
    TextRun sprite{.Text = {}, .Sprite = *name, .Color = {}};

    if (ConsumePrefix(text, " color=")) {
        sprite.Color = ParseColor(text);
        if (!sprite.Color) return {};
    }
    if (!ConsumePrefix(text, ">")) return {};
    return sprite;
}

class Parser {
public:
    explicit Parser(std::vector<TextRun>& runs) : _runs(runs) {}

    void Parse(std::string_view text) {
        std::size_t runStart = 0;
        std::size_t tagStart = text.find('<');
        while (tagStart != std::string_view::npos) {
            _runText = text.substr(runStart, tagStart - runStart);
            std::string_view rest = text.substr(tagStart);
            const bool isTag = ParseTag(rest);
            if (isTag) runStart = text.size() - rest.size();
            tagStart = text.find('<', isTag ? runStart : tagStart + 1);
        }
        _runText = text.substr(runStart);
        AddRun();
    }

private:
    // Adds the text since the last tag, if there is any, with the current style.
    void AddRun() {
        if (_runText.empty()) return;
        TextRun run{.Text = _runText, .Sprite = {}, .Color = {}};
        if (!_colors.empty()) run.Color = _colors.back();
        run.Bold = _boldDepth > 0;
        _runs.push_back(run);
        _runText = {};
    }

    // Returns false if the text does not begin with a valid tag.
    bool ParseTag(std::string_view& text) {
        if (ConsumePrefix(text, "<b>")) {
            AddRun();
            ++_boldDepth;
        } else if (ConsumePrefix(text, "</b>")) {
            AddRun();
            _boldDepth = std::max(0, _boldDepth - 1);
        } else if (ConsumePrefix(text, "</color>")) {
            AddRun();
            if (!_colors.empty()) _colors.pop_back();
        } else if (ConsumePrefix(text, "<color=")) {
            const std::optional<Rgba8> color = ParseColor(text);
            if (!color || !ConsumePrefix(text, ">")) return false;
            AddRun();
            _colors.push_back(*color);
        } else if (ConsumePrefix(text, "<sprite name=\"")) {
            const std::optional<TextRun> sprite = ParseSprite(text);
            if (!sprite) return false;
            AddRun();
            _runs.push_back(*sprite);
        } else {
            return false;
        }
        return true;
    }

    std::vector<TextRun>& _runs;
    std::string_view _runText;   // the text since the last tag
    std::vector<Rgba8> _colors;  // colours of the open <color> tags; the innermost tag is the last
    int _boldDepth = 0;          // number of open <b> tags
};

}  // namespace

void ParseRichText(std::string_view text, std::vector<TextRun>& runs) {
    runs.clear();
    Parser(runs).Parse(text);
}

}  // namespace Engine
