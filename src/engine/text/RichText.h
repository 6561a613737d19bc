#pragma once
#include <optional>
#include <string_view>
#include <vector>
#include "engine/core/MathTypes.h"

namespace Engine {

// A stretch of a text that looks the same, or one inline sprite.
struct TextRun {
    std::string_view Text;
    std::string_view Sprite;     // its name; then Text is empty
    float SpriteWidth = 1;       // em; its height is one em
    std::optional<Rgba8> Color;  // in place of the label's; its alpha is multiplied by the label's
    bool Bold = false;
};

// Cuts a text at its tags: <b>, <color=#RRGGBB> and <color=#RRGGBBAA> with their ends, <sprite name="x">,
// <sprite name="x" color=#RRGGBB>. All else in angle brackets is text. The runs look into the given text.
void ParseRichText(std::string_view text, std::vector<TextRun>& runs);

}  // namespace Engine
