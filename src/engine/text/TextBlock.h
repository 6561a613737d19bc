#pragma once
#include <cstdint>
#include <span>
#include <vector>
#include "engine/text/RichText.h"

namespace Engine {

// The layout of a text: glyphs and lines, measured in em. Call Shape() after the text has changed, and then BreakLines(). If only the width
// changes, BreakLines() is enough.
class TextBlock {
public:
    enum class Kind : std::uint8_t { Letter, Blank, LineEnd, Sprite };
    struct Glyph {
        float X = 0, Y = 0;  // offset from the pen
        float Advance = 0;
        std::uint16_t Index = 0;  // glyph index in the font face; 0 if the font lacks the character
        std::uint16_t Run = 0;    // index of the TextRun to which the glyph belongs
        Kind Type = Kind::Letter;
        std::uint8_t Face = 0;  // index of the font face in Fonts
    };
    struct Line {
        int First, End;  // range of glyphs, in reading order
        float Width;
    };

    void Shape(std::span<const TextRun> runs, bool isBold);  // if isBold is false, only runs with TextRun::Bold are bold
    void BreakLines(float maxWidth);                         // if maxWidth is negative, only the line breaks in the text itself are used

    std::span<const Glyph> Glyphs() const { return _glyphs; }
    std::span<const Line> Lines() const { return _lines; }
    // Lines list their glyphs in reading order. To draw a line from left to right, draw Glyphs()[GlyphIndexInDrawingOrder(i)] for each i
    // from First up to, but not including, End.
    int GlyphIndexInDrawingOrder(int i) const { return _drawingOrder.empty() ? i : _drawingOrder[static_cast<std::size_t>(i)]; }
    float NaturalWidth() const { return _naturalWidth; }  // width of the longest line without wrapping

private:
    void FindEmbeddingLevels(std::span<const TextRun> runs);
    void ShapeRun(std::string_view text, std::uint16_t runIndex, bool isBold);
    std::uint8_t NextLevel() const;
    std::size_t FindSegmentLength(std::string_view text, std::size_t faceIndex, bool isBold);
    void ShapeSegment(std::string_view text, std::uint16_t runIndex, std::size_t faceIndex, std::uint8_t level);
    void UpdateNaturalWidth();
    void FindDrawingOrder();

    std::vector<Glyph> _glyphs;
    std::vector<Line> _lines;
    float _naturalWidth = 0;

    // These vectors are empty if ReadingOrder::MayContainRightToLeft() returns false for the text.
    std::vector<std::uint8_t> _characterLevels, _glyphLevels;  // embedding levels, see ReadingOrder::FindEmbeddingLevels()
    std::vector<int> _drawingOrder;                            // glyph indices, from left to right within each line
    std::size_t _nextCharacter = 0;                            // during Shape(), the index in _characterLevels of the next character
};

}  // namespace Engine
