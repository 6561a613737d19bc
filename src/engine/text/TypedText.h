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

// A text that is written character by character. What is still to come is left out, or stands there as other characters of the mode's
// set or of those given. Tags, when it has such, are written whole.
class TypedText {
public:
    explicit TypedText(std::string text, bool hasTags = false, ScrambleMode mode = ScrambleMode::None, std::string_view characters = {});
    std::string At(float done, int moment = 0) const;  // done: 0 to 1; another moment shows other scrambled characters

private:
    struct Piece {
        std::size_t Begin, End;
        bool IsTag;
    };
    std::string _text;
    std::vector<Piece> _pieces;
    std::vector<std::string> _others;  // none: left out
    int _count = 0;                    // of the characters
};

}  // namespace Engine
