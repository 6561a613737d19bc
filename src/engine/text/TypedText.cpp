#include "engine/text/TypedText.h"

#include <cmath>

#include "engine/core/Utf8.h"
#include "engine/text/RichText.h"

namespace Engine {
namespace {

constexpr std::string_view CapitalLetters = "ABCDEFGHIJKLMNOPQRSTUVWXYZ", SmallLetters = "abcdefghijklmnopqrstuvwxyz",
                           Digits = "0123456789";

std::string CharactersFor(ScrambleMode mode) {
    std::string characters;
    if (mode == ScrambleMode::All || mode == ScrambleMode::Uppercase) characters += CapitalLetters;
    if (mode == ScrambleMode::All || mode == ScrambleMode::Lowercase) characters += SmallLetters;
    if (mode == ScrambleMode::All || mode == ScrambleMode::Numerals) characters += Digits;
    return characters;
}

std::size_t EndOfCharacter(std::string_view text, std::size_t offset) {
    return offset + static_cast<std::size_t>(FirstCharacter(text.substr(offset)).Length);
}

}  // namespace

TypedText::TypedText(std::string text, bool hasTags, ScrambleMode mode, std::string_view characters) : _text(std::move(text)) {
    std::vector<TextRun> runs;
    if (hasTags)
        ParseRichText(_text, runs);
    else
        runs.push_back({.Text = _text, .Sprite = {}, .Color = {}});
    std::size_t position = 0;
    const auto addTagUntil = [&](std::size_t end) {  // the text between two runs is a tag
        if (end > position) _pieces.push_back({position, end, true});
    };
    for (const TextRun& run : runs) {
        if (run.Text.empty()) continue;
        const auto begin = static_cast<std::size_t>(run.Text.data() - _text.data()), end = begin + run.Text.size();
        addTagUntil(begin);
        position = begin;
        while (position < end) {
            const std::size_t next = EndOfCharacter(_text, position);
            _pieces.push_back({position, next, false});
            ++_characterCount;
            position = next;
        }
    }
    addTagUntil(_text.size());

    if (mode == ScrambleMode::None) return;
    const std::string scrambleCharacters = characters.empty() ? CharactersFor(mode) : std::string(characters);
    for (std::size_t offset = 0; offset < scrambleCharacters.size();) {
        const std::size_t next = EndOfCharacter(scrambleCharacters, offset);
        _scrambleCharacters.push_back(scrambleCharacters.substr(offset, next - offset));
        offset = next;
    }
}

std::string TypedText::At(float progress, int seed) const {
    if (progress >= 1) return _text;
    int visibleCount = static_cast<int>(std::lround(progress * static_cast<float>(_characterCount)));
    std::string text;
    std::uint32_t hash = static_cast<std::uint32_t>(seed) * 0x9E3779B9u;
    for (const Piece& piece : _pieces) {
        const bool isVisible = piece.IsTag || visibleCount > 0;
        if (!piece.IsTag) --visibleCount;
        if (!isVisible && _scrambleCharacters.empty()) break;
        const char first = _text[piece.Begin];
        hash = (hash ^ hash >> 15) * 0x846CA68Bu + 1;    // the next pseudo-random number
        if (isVisible || first == ' ' || first == '\n')  // keep blanks, so that lines break as in the whole text
            text.append(_text, piece.Begin, piece.End - piece.Begin);
        else
            text += _scrambleCharacters[(hash >> 8) % _scrambleCharacters.size()];
    }
    return text;
}

}  // namespace Engine
