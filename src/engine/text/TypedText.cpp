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

std::size_t EndOfCharacter(std::string_view text, std::size_t begin) {
    return begin + static_cast<std::size_t>(FirstCharacter(text.substr(begin)).Length);
}

// The large odd factor mixes the bits of the number.
std::uint32_t NextRandomNumber(std::uint32_t previous) { return (previous ^ previous >> 15) * 0x846CA68Bu + 1; }

}  // namespace

TypedText::TypedText(std::string text, bool hasTags, ScrambleMode mode, std::string_view scrambleCharacters) : _text(std::move(text)) {
    SplitIntoPieces(hasTags);
    if (mode == ScrambleMode::None) return;

    // Split the characters, because each of them may have several bytes.
    const std::string characters = scrambleCharacters.empty() ? CharactersFor(mode) : std::string(scrambleCharacters);
    for (std::size_t begin = 0; begin < characters.size();) {
        const std::size_t end = EndOfCharacter(characters, begin);
        _scrambleCharacters.push_back(characters.substr(begin, end - begin));
        begin = end;
    }
}

void TypedText::SplitIntoPieces(bool hasTags) {
    std::vector<TextRun> runs;
    if (hasTags)
        ParseRichText(_text, runs);
    else
        runs.push_back({.Text = _text, .Sprite = {}, .Color = {}});

    // The runs contain the text without tags. The bytes outside the runs are tags.
    std::size_t previousEnd = 0;
    for (const TextRun& run : runs) {
        if (run.Text.empty()) continue;
        const auto runBegin = static_cast<std::size_t>(run.Text.data() - _text.data()), runEnd = runBegin + run.Text.size();
        AddTagIfNotEmpty(previousEnd, runBegin);

        AddCharacters(runBegin, runEnd);
        previousEnd = runEnd;
    }
    AddTagIfNotEmpty(previousEnd, _text.size());
}

// Each character becomes a piece of its own.
void TypedText::AddCharacters(std::size_t begin, std::size_t end) {
    while (begin < end) {
        const std::size_t characterEnd = EndOfCharacter(_text, begin);
        _pieces.push_back({.Begin = begin, .End = characterEnd, .IsTag = false});
        ++_characterCount;
        begin = characterEnd;
    }
}

void TypedText::AddTagIfNotEmpty(std::size_t begin, std::size_t end) {
    if (end > begin) _pieces.push_back({.Begin = begin, .End = end, .IsTag = true});
}

std::string TypedText::At(float progress, int seed) const {
    if (progress >= 1) return _text;

    int remainingCharacters = static_cast<int>(std::lround(progress * static_cast<float>(_characterCount)));
    std::uint32_t randomNumber = static_cast<std::uint32_t>(seed) * 0x9E3779B9u;
    std::string text;
    for (const Piece& piece : _pieces) {
        const bool hasAppeared = piece.IsTag || remainingCharacters > 0;
        if (!piece.IsTag) --remainingCharacters;
        if (!hasAppeared && _scrambleCharacters.empty()) break;  // nothing replaces the remaining characters

        // Spaces and line ends are not replaced.
        const char firstByte = _text[piece.Begin];
        const bool isBlank = firstByte == ' ' || firstByte == '\n';

        // Every piece gets its own random number, so that the random characters do not change with the progress.
        randomNumber = NextRandomNumber(randomNumber);

        if (hasAppeared || isBlank)
            text.append(_text, piece.Begin, piece.End - piece.Begin);
        else
            text += _scrambleCharacters[(randomNumber >> 8) % _scrambleCharacters.size()];
    }
    return text;
}

}  // namespace Engine
