#pragma once
#include <cstdint>
#include <span>
#include <vector>
#include "engine/text/RichText.h"

namespace Engine {

// The layout of a text: glyphs and lines, measured in em. Call Shape when the text has changed, then BreakLines, which can be repeated for
// another width.
class TextBlock {
public:
    enum class Kind : std::uint8_t { Letter, Blank, LineEnd, Sprite };
    struct Glyph {
        float X = 0, Y = 0;  // offset from the pen
        float Advance = 0;
        std::uint16_t Index = 0;  // glyph index in the font face; 0 if the font lacks the character
        std::uint16_t Run = 0;    // index of the TextRun
        Kind Type = Kind::Letter;
        std::uint8_t Face = 0;  // index of the font face in Fonts
    };
    struct Line {
        int First, End;  // range of glyphs, in reading order
        float Width;
    };

    void Shape(std::span<const TextRun> runs, bool bold);
    void BreakLines(float maxWidth);  // a negative value breaks only at the line ends of the text

    std::span<const Glyph> Glyphs() const { return _glyphs; }
    std::span<const Line> Lines() const { return _lines; }
    // Lines list their glyphs in reading order. To draw a line from left to right, draw Glyphs()[GlyphIndexInDrawingOrder(i)] for each i
    // from First to End.
    int GlyphIndexInDrawingOrder(int i) const { return _drawingOrder.empty() ? i : _drawingOrder[static_cast<std::size_t>(i)]; }
    float NaturalWidth() const { return _naturalWidth; }  // of the longest line without wrapping

private:
    void FindEmbeddingLevels(std::span<const TextRun> runs);
    void ShapeRun(std::string_view text, std::uint16_t run, bool bold);
    void ShapeSegment(std::string_view text, std::uint16_t run, std::size_t face, std::uint8_t level);
    void FindDrawingOrder();

    std::vector<Glyph> _glyphs;
    std::vector<Line> _lines;
    float _naturalWidth = 0;

    // Empty unless the text may contain right-to-left words. Levels are those of ReadingOrder::FindEmbeddingLevels.
    std::vector<std::uint8_t> _characterLevels, _glyphLevels;
    std::size_t _nextCharacter = 0;  // index in _characterLevels of the next character to shape
    std::vector<int> _drawingOrder;  // glyph indices, from left to right within each line
};

}  // namespace Engine
