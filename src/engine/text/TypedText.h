#pragma once
#include <array>
#include <string>
#include <vector>

#include "engine/core/EnumName.h"

namespace Engine {

enum class ScrambleMode { None, All, Uppercase, Lowercase, Numerals };
inline std::array<EnumName, 5> EnumNames(ScrambleMode) {
    return {{{"None", 0}, {"All", 1}, {"Uppercase", 2}, {"Lowercase", 3}, {"Numerals", 4}}};
}

// A text that appears character by character. Characters that have not appeared yet are left out or, with a ScrambleMode,
// replaced by random ones from the mode's set or from `characters`. Rich text tags are never cut.
class TypedText {
public:
    explicit TypedText(std::string text, bool hasTags = false, ScrambleMode mode = ScrambleMode::None, std::string_view characters = {});
    std::string At(float progress, int seed = 0) const;  // progress: 0 to 1; each seed shows other random characters

private:
    struct Piece {
        std::size_t Begin, End;
        bool IsTag;
    };
    std::string _text;
    std::vector<Piece> _pieces;
    std::vector<std::string> _scrambleCharacters;  // empty without scrambling
    int _characterCount = 0;                       // number of characters without tags
};

}  // namespace Engine
