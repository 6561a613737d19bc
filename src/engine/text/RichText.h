#pragma once
#include <optional>
#include <string_view>
#include <vector>
#include "engine/core/MathTypes.h"

namespace Engine {

// A part of a text with the same color and weight, or one inline sprite.
struct TextRun {
    std::string_view Text;
    std::string_view Sprite;     // name of the inline sprite; Text is empty then
    float SpriteWidth = 1;       // in em; the height is always one em
    std::optional<Rgba8> Color;  // replaces the label's color, but is multiplied with its alpha
    bool Bold = false;
};

// Splits a text at its tags: <b>, <color=#RRGGBB> and <color=#RRGGBBAA> with their closing tags, <sprite name="x"> and
// <sprite name="x" color=#RRGGBB>. Anything else in angle brackets is treated as text. The runs refer to the memory of `text`.
void ParseRichText(std::string_view text, std::vector<TextRun>& runs);

}  // namespace Engine
