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

// The characters are strings, because each of them may have several bytes.
std::vector<std::string> SplitCharacters(std::string_view text) {
    std::vector<std::string> characters;
    std::size_t begin = 0;
    while (begin < text.size()) {
        const std::size_t end = EndOfCharacter(text, begin);
        characters.emplace_back(text.substr(begin, end - begin));
        begin = end;
    }
    return characters;
}

bool IsBlank(char character) { return character == ' ' || character == '\n'; }

// The large odd factor mixes the bits of the number.
std::uint32_t NextRandomNumber(std::uint32_t previous) { return (previous ^ previous >> 15) * 0x846CA68Bu + 1; }

}  // namespace

TypedText::TypedText(std::string text, bool hasTags, ScrambleMode mode, std::string_view scrambleCharacters) : _text(std::move(text)) {
    SplitIntoTokens(hasTags);
    if (mode == ScrambleMode::None) return;
    const std::string characters = scrambleCharacters.empty() ? CharactersFor(mode) : std::string(scrambleCharacters);
    _scrambleCharacters = SplitCharacters(characters);
}

void TypedText::SplitIntoTokens(bool hasTags) {
    std::vector<TextRun> runs;
    if (hasTags)
        ParseRichText(_text, runs);
    else
        runs.push_back({.Text = _text, .Sprite = {}, .Color = {}});

    // The runs refer to the parts of _text between the tags. The bytes outside the runs are tags.
    std::size_t previousEnd = 0;
    for (const TextRun& run : runs) {
        if (run.Text.empty()) continue;
        const auto runBegin = static_cast<std::size_t>(run.Text.data() - _text.data());
        const std::size_t runEnd = runBegin + run.Text.size();
        AddTagIfNotEmpty(previousEnd, runBegin);
        AddCharacters(runBegin, runEnd);
        previousEnd = runEnd;
    }
    AddTagIfNotEmpty(previousEnd, _text.size());
}

// Each character becomes a token of its own.
void TypedText::AddCharacters(std::size_t begin, std::size_t end) {
    while (begin < end) {
        const std::size_t characterEnd = EndOfCharacter(_text, begin);
        _tokens.push_back({.Begin = begin, .End = characterEnd, .IsTag = false, .CharacterIndex = _characterCount});
        ++_characterCount;
        begin = characterEnd;
    }
}

void TypedText::AddTagIfNotEmpty(std::size_t begin, std::size_t end) {
    if (end > begin) _tokens.push_back({.Begin = begin, .End = end, .IsTag = true, .CharacterIndex = -1});
}

std::string TypedText::TextAt(float progress, int seed) const {
    if (progress >= 1) return _text;

    const int visibleCharacterCount = static_cast<int>(std::lround(progress * static_cast<float>(_characterCount)));
    const bool replacesHiddenCharacters = !_scrambleCharacters.empty();
    constexpr std::uint32_t seedFactor = 0x9E3779B9u;  // a large odd number, so that similar seeds give different texts
    std::uint32_t randomNumber = static_cast<std::uint32_t>(seed) * seedFactor;
    std::string text;
    for (const Token& token : _tokens) {
        const bool isVisible = token.IsTag || token.CharacterIndex < visibleCharacterCount;
        if (!isVisible && !replacesHiddenCharacters) break;

        // Every token gets its own random number, so that the random characters do not change with the progress.
        randomNumber = NextRandomNumber(randomNumber);

        const bool staysReadable = isVisible || IsBlank(_text[token.Begin]);
        if (staysReadable)
            text.append(_text, token.Begin, token.End - token.Begin);
        else
            text += ScrambleCharacterFor(randomNumber);
    }
    return text;
}

const std::string& TypedText::ScrambleCharacterFor(std::uint32_t randomNumber) const {
    const std::uint32_t highBits = randomNumber >> 8;  // the low bits are less random
    return _scrambleCharacters[highBits % _scrambleCharacters.size()];
}

}  // namespace Engine
