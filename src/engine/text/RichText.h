#pragma once
#include <optional>
#include <string_view>
#include <vector>
#include "engine/core/MathTypes.h"

namespace Engine {

// Either a part of a text with the same colour and weight, or one inline sprite.
struct TextRun {
    std::string_view Text;       // empty for a sprite
    std::string_view Sprite;     // name of the inline sprite; empty for a text
    float SpriteWidth = 1;       // in em; the height of a sprite is always one em
    std::optional<Rgba8> Color;  // replaces the colour of the label; the two alphas are multiplied
    bool Bold = false;
};

// Splits a text at its tags: <b> and <color=#RRGGBB> with their closing tags, <sprite name="x"> and <sprite name="x" color=#RRGGBB>. A
// colour may also have the form #RRGGBBAA. All other angle brackets are treated as text. The runs refer to the memory of `text`.
void ParseRichText(std::string_view text, std::vector<TextRun>& runs);

}  // namespace Engine
