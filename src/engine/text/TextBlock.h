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
    enum class GlyphType : std::uint8_t { Letter, Blank, LineEnd, Sprite };
    struct Glyph {
        float X = 0, Y = 0;  // offset from the pen
        float Advance = 0;
        std::uint16_t Index = 0;  // glyph index in the font face; 0 if the font lacks the character
        std::uint16_t Run = 0;    // index of the TextRun to which the glyph belongs
        GlyphType Type = GlyphType::Letter;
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
    struct Segment {  // a part of a run with the same font face and bidi level
        std::size_t ByteCount = 0, CharacterCount = 0;
        std::size_t FaceIndex = 0;
        std::uint8_t BidiLevel = 0;
    };
    void FindBidiLevels(std::span<const TextRun> runs);
    void ShapeRun(std::string_view text, std::uint16_t runIndex, bool isBold);
    void AddSprite(float width, std::uint16_t runIndex);
    std::uint8_t BidiLevelOf(std::size_t characterIndex) const;
    Segment FindFirstSegment(std::string_view text, std::size_t firstCharacterIndex, bool isBold) const;
    void ShapeSegment(std::string_view text, std::uint16_t runIndex, std::size_t faceIndex, std::uint8_t bidiLevel);
    void UpdateNaturalWidth();
    void FindDrawingOrder();

    std::vector<Glyph> _glyphs;
    std::vector<Line> _lines;
    float _naturalWidth = 0;

    // These vectors are empty if ReadingOrder::MayContainRightToLeft() returns false for the text.
    std::vector<std::uint8_t> _characterBidiLevels, _glyphBidiLevels;  // see ReadingOrder::FindBidiLevels()
    std::vector<int> _drawingOrder;                                    // glyph indices, from left to right within each line
    std::size_t _nextCharacterIndex = 0;  // during Shape(), the index in _characterBidiLevels of the next character
};

}  // namespace Engine
