#pragma once
#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "engine/core/EnumName.h"

namespace Engine {

enum class ScrambleMode { None, All, Uppercase, Lowercase, Numerals };
inline std::array<EnumName, 5> EnumNames(ScrambleMode) {
    return {{{"None", 0}, {"All", 1}, {"Uppercase", 2}, {"Lowercase", 3}, {"Numerals", 4}}};
}

// A text that appears character by character. Characters that have not appeared yet are left out or, with a ScrambleMode, replaced by
// random characters. The random characters come from `scrambleCharacters` or, if that string is empty, from the set that the mode names.
// Spaces and line ends are not replaced. If `hasTags` is true, rich text tags are never cut.
class TypedText {
public:
    explicit TypedText(std::string text, bool hasTags = false, ScrambleMode mode = ScrambleMode::None,
                       std::string_view scrambleCharacters = {});
    // Returns the text at a progress from 0 to 1. A different seed changes the random characters.
    std::string TextAt(float progress, int seed = 0) const;

private:
    struct Token {  // a single character or a sequence of tags, as a range of bytes in _text
        std::size_t Begin, End;
        bool IsTag;
        int CharacterIndex;  // index among all characters of the text, without tags; -1 for tags
    };
    void SplitIntoTokens(bool hasTags);
    void AddCharacters(std::size_t begin, std::size_t end);
    void AddTagIfNotEmpty(std::size_t begin, std::size_t end);
    const std::string& ScrambleCharacterFor(std::uint32_t randomNumber) const;

    std::string _text;
    std::vector<Token> _tokens;
    std::vector<std::string> _scrambleCharacters;  // empty if the mode is ScrambleMode::None
    int _characterCount = 0;                       // without tags
};

}  // namespace Engine
