#pragma once
#include <cstdint>
#include <span>
#include <vector>
#include "engine/text/RichText.h"

namespace Engine {

// A text as glyphs in lines, in em. Shape once a text, BreakLines once a width; both keep their memory.
class TextBlock {
public:
    enum class Kind : std::uint8_t { Letter, Blank, LineEnd, Sprite };
    struct Glyph {
        float X = 0, Y = 0;  // where it is drawn, from the pen's place
        float Advance = 0;
        std::uint16_t Number = 0;  // in its face
        std::uint16_t Run = 0;
        Kind What = Kind::Letter;
        std::uint8_t Face = 0;  // of Fonts
    };
    struct Line {
        int First, End;  // glyphs, in reading order
        float Width;
    };

    void Shape(std::span<const TextRun> runs, bool bold);
    void BreakLines(float width);  // below 0: only at line ends

    std::span<const Glyph> Glyphs() const { return _glyphs; }
    std::span<const Line> Lines() const { return _lines; }
    // The glyph that is drawn at a place of its line, counted from the left.
    int DrawnAt(int place) const { return _drawn.empty() ? place : _drawn[static_cast<std::size_t>(place)]; }
    float NaturalWidth() const { return _naturalWidth; }  // of the longest line when nothing wraps

private:
    void FindLevels(std::span<const TextRun> runs);
    void ShapeInStretches(std::string_view text, std::uint16_t run, bool bold);
    void ShapeText(std::string_view text, std::uint16_t run, std::size_t face, std::uint8_t level);
    void OrderLines();

    std::vector<Glyph> _glyphs;
    std::vector<Line> _lines;
    float _naturalWidth = 0;

    // Only for texts with words that are read from the right.
    std::vector<std::uint8_t> _characterLevels, _levels;  // of characters while shaping, of glyphs
    std::size_t _character = 0;                           // the next one to shape
    std::vector<int> _drawn;
};

}  // namespace Engine
