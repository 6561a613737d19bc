#include "engine/text/TextBlock.h"
#include <hb.h>
#include <algorithm>
#include <numeric>
#include "engine/core/Utf8.h"
#include "engine/text/Fonts.h"
#include "engine/text/ReadingOrder.h"

namespace Engine {

namespace {

constexpr float widthTolerance = 0.001f;  // in em; keeps rounding errors from wrapping a text that fits exactly
constexpr std::uint8_t leftToRight = 0;   // bidi level

std::vector<std::uint32_t> CodePointsOf(std::span<const TextRun> runs) {
    std::vector<std::uint32_t> characters;
    for (const TextRun& run : runs) {
        if (!run.Sprite.empty()) characters.push_back(U'\uFFFC');  // Unicode's placeholder for an object within a text
        std::string_view rest = run.Text;
        while (!rest.empty()) {
            const Utf8Character character = FirstCharacter(rest);
            characters.push_back(character.CodePoint);
            rest.remove_prefix(static_cast<std::size_t>(character.Length));
        }
    }
    return characters;
}

// Divides a text into lines that are not wider than `maxWidth`, if that is possible. For each glyph in turn, call the "Add" function of its
// type, and finally call EndText().
class LineBreaker {
public:
    LineBreaker(float maxWidth, std::vector<TextBlock::Line>& lines) : _maxWidth(maxWidth), _lines(lines) {}

    void AddLineEnd(int glyphIndex) {
        _lines.push_back({_lineStart, glyphIndex, _width});
        _lineStart = glyphIndex + 1;
        _wordStart = glyphIndex + 1;
        _blankStart = -1;
        _width = 0;
    }

    void AddBlank(int glyphIndex, float advance) {
        const bool followsBlank = _blankStart >= 0 && _wordStart == glyphIndex;
        if (!followsBlank) {
            _blankStart = glyphIndex;
            _widthAtBlankStart = _width;
        }
        _width += advance;
        _wordStart = glyphIndex + 1;
        _widthAtWordStart = _width;
    }

    // Adds a letter or an inline sprite.
    void AddLetter(float advance) {
        const bool isTooWide = _maxWidth >= 0 && _width + advance > _maxWidth + widthTolerance;
        const bool canBreak = _blankStart > _lineStart;
        if (isTooWide && canBreak) MoveWordToNextLine();
        _width += advance;
    }

    void EndText(int glyphCount) { _lines.push_back({_lineStart, glyphCount, _width}); }

private:
    void MoveWordToNextLine() {
        _lines.push_back({_lineStart, _blankStart, _widthAtBlankStart});
        _lineStart = _wordStart;
        _blankStart = -1;
        _width -= _widthAtWordStart;
    }

    float _maxWidth;  // negative if only line ends start a new line
    std::vector<TextBlock::Line>& _lines;
    int _lineStart = 0;    // first glyph of the current line
    int _wordStart = 0;    // first glyph of the current word
    int _blankStart = -1;  // first blank before the current word, or -1
    float _width = 0;      // of the current line
    float _widthAtWordStart = 0, _widthAtBlankStart = 0;
};

}  // namespace

void TextBlock::Shape(std::span<const TextRun> runs, bool isBold) {
    _glyphs.clear();
    FindBidiLevels(runs);
    for (std::size_t i = 0; i < runs.size(); ++i) {
        const TextRun& run = runs[i];
        const auto runIndex = static_cast<std::uint16_t>(i);
        if (run.Sprite.empty())
            ShapeRun(run.Text, runIndex, isBold || run.Bold);
        else
            AddSprite(run.SpriteWidth, runIndex);
    }
    UpdateNaturalWidth();
}

// A sprite is a single glyph and counts as one character.
void TextBlock::AddSprite(float width, std::uint16_t runIndex) {
    _glyphs.push_back({.Advance = width, .Run = runIndex, .Type = GlyphType::Sprite});
    const bool hasBidiLevels = !_characterBidiLevels.empty();  // true if the text may contain right-to-left characters
    if (!hasBidiLevels) return;
    _glyphBidiLevels.push_back(_characterBidiLevels[_nextCharacterIndex]);
    ++_nextCharacterIndex;
}

void TextBlock::UpdateNaturalWidth() {
    _naturalWidth = 0;
    float lineWidth = 0;
    for (const Glyph& glyph : _glyphs) {
        lineWidth = glyph.Type == GlyphType::LineEnd ? 0 : lineWidth + glyph.Advance;
        _naturalWidth = std::max(_naturalWidth, lineWidth);
    }
}

void TextBlock::FindBidiLevels(std::span<const TextRun> runs) {
    _characterBidiLevels.clear();
    _glyphBidiLevels.clear();
    _nextCharacterIndex = 0;

    // Only texts with right-to-left characters need bidi levels, which tell the reading direction of each character.
    const bool mayContainRightToLeft =
        std::ranges::any_of(runs, [](const TextRun& run) { return ReadingOrder::MayContainRightToLeft(run.Text); });
    if (!mayContainRightToLeft) return;

    // Join the characters of all runs, because the level of a character depends on the characters around it.
    _characterBidiLevels = ReadingOrder::FindBidiLevels(CodePointsOf(runs));
}

std::uint8_t TextBlock::BidiLevelOf(std::size_t characterIndex) const {
    return _characterBidiLevels.empty() ? leftToRight : _characterBidiLevels[characterIndex];
}

// Returns the beginning of the text, up to the first character with another font face or bidi level. The text must not be empty.
// `firstCharacterIndex` is the index of its first character in _characterBidiLevels.
TextBlock::Segment TextBlock::FindFirstSegment(std::string_view text, std::size_t firstCharacterIndex, bool isBold) const {
    const Fonts& fonts = Fonts::Instance();
    Segment segment;
    segment.FaceIndex = fonts.FaceIndexFor(FirstCharacter(text).CodePoint, isBold);
    segment.BidiLevel = BidiLevelOf(firstCharacterIndex);
    while (segment.ByteCount < text.size()) {
        const Utf8Character character = FirstCharacter(text.substr(segment.ByteCount));
        const bool hasSameLevel = BidiLevelOf(firstCharacterIndex + segment.CharacterCount) == segment.BidiLevel;
        const bool hasSameFace = fonts.FaceIndexFor(character.CodePoint, isBold) == segment.FaceIndex;
        if (!hasSameLevel || !hasSameFace) break;
        segment.ByteCount += static_cast<std::size_t>(character.Length);
        ++segment.CharacterCount;
    }
    return segment;
}

// Splits a run into segments with the same font face and reading direction, because HarfBuzz accepts only one of each per call.
void TextBlock::ShapeRun(std::string_view text, std::uint16_t runIndex, bool isBold) {
    // Without right-to-left text and fallback fonts, the whole run has the same reading direction and font face.
    const bool hasBidiLevels = !_characterBidiLevels.empty();
    const bool isOneSegment = !hasBidiLevels && !Fonts::Instance().HasFallbackFonts();
    if (isOneSegment) {
        ShapeSegment(text, runIndex, Fonts::MainFaceIndex(isBold), leftToRight);
        return;
    }

    std::string_view remainingText = text;
    while (!remainingText.empty()) {
        const Segment segment = FindFirstSegment(remainingText, _nextCharacterIndex, isBold);
        const std::string_view segmentText = remainingText.substr(0, segment.ByteCount);
        ShapeSegment(segmentText, runIndex, segment.FaceIndex, segment.BidiLevel);
        remainingText.remove_prefix(segment.ByteCount);
        _nextCharacterIndex += segment.CharacterCount;
    }
}

// Lets HarfBuzz convert the text to glyphs. The returned buffer is valid until the next call.
static hb_buffer_t* ShapeWithHarfBuzz(std::string_view text, const FontFace& face, bool isRightToLeft) {
    const int length = static_cast<int>(text.size());
    hb_buffer_t* buffer = Fonts::Instance().ShapingBuffer();
    hb_buffer_clear_contents(buffer);
    hb_buffer_add_utf8(buffer, text.data(), length, 0, length);
    hb_buffer_set_direction(buffer, isRightToLeft ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
    hb_buffer_guess_segment_properties(buffer);  // sets script and language
    hb_shape(face.Shaper(), buffer, nullptr, 0);
    return buffer;
}

static bool IsControlCharacter(char character) { return static_cast<unsigned char>(character) < ' '; }

// Returns true for control characters that take up no space. A label never draws line ends, so their width does not matter.
static bool IsWithoutWidth(char character) { return IsControlCharacter(character) && character != '\t' && character != '\n'; }

static TextBlock::GlyphType GlyphTypeOf(char character) {
    if (character == '\n') return TextBlock::GlyphType::LineEnd;
    if (character == ' ' || IsControlCharacter(character)) return TextBlock::GlyphType::Blank;
    return TextBlock::GlyphType::Letter;
}

static void ReplaceWithBox(TextBlock::Glyph& glyph) {
    constexpr std::uint16_t boxIndex = 0;  // the box for missing characters
    constexpr float minBoxAdvance = 0.5f;
    glyph.Index = boxIndex;
    glyph.Advance = std::max(glyph.Advance, minBoxAdvance);
}

// Converts a glyph from HarfBuzz. `text` begins with the first character of the glyph.
static TextBlock::Glyph MakeGlyph(const hb_glyph_info_t& info, const hb_glyph_position_t& position, const FontFace& face,
                                  std::string_view text) {
    const float emPerFontUnit = 1 / face.UnitsPerEm();
    const char firstByte = text[0];
    TextBlock::Glyph glyph{.X = static_cast<float>(position.x_offset) * emPerFontUnit,
                           .Y = static_cast<float>(position.y_offset) * emPerFontUnit,
                           .Advance = static_cast<float>(position.x_advance) * emPerFontUnit,
                           .Index = static_cast<std::uint16_t>(info.codepoint),
                           .Type = GlyphTypeOf(firstByte)};
    if (IsWithoutWidth(firstByte)) glyph.Advance = 0;

    const bool isMissing = glyph.Type == TextBlock::GlyphType::Letter && (glyph.Index == 0 || !face.IsUsable());
    if (isMissing) {
        ReplaceWithBox(glyph);
        Fonts::Instance().LogMissingCharacter(text);
    }
    return glyph;
}

// Converts characters to glyphs and adds them to _glyphs, in reading order.
void TextBlock::ShapeSegment(std::string_view text, std::uint16_t runIndex, std::size_t faceIndex, std::uint8_t bidiLevel) {
    const FontFace& face = Fonts::Instance().Face(faceIndex);
    const bool isRightToLeft = bidiLevel % 2 != 0;
    hb_buffer_t* buffer = ShapeWithHarfBuzz(text, face, isRightToLeft);
    unsigned glyphCount = 0;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &glyphCount);
    const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer, &glyphCount);

    const std::size_t firstGlyph = _glyphs.size();
    _glyphs.resize(firstGlyph + glyphCount);
    for (unsigned i = 0; i < glyphCount; ++i) {
        const std::size_t firstByteIndex = infos[i].cluster;  // index of the first byte of the glyph's first character
        Glyph& glyph = _glyphs[firstGlyph + i];
        glyph = MakeGlyph(infos[i], positions[i], face, text.substr(firstByteIndex));
        glyph.Run = runIndex;
        glyph.Face = static_cast<std::uint8_t>(faceIndex);
    }

    // HarfBuzz returns right-to-left text in drawing order. Reverse it to reading order.
    if (isRightToLeft) std::reverse(_glyphs.begin() + static_cast<std::ptrdiff_t>(firstGlyph), _glyphs.end());

    // Store the bidi level of each new glyph, which FindDrawingOrder() needs.
    const bool hasBidiLevels = !_characterBidiLevels.empty();
    if (hasBidiLevels) _glyphBidiLevels.resize(_glyphs.size(), bidiLevel);
}

void TextBlock::BreakLines(float maxWidth) {
    _lines.clear();
    LineBreaker breaker(maxWidth, _lines);
    const int glyphCount = static_cast<int>(_glyphs.size());
    for (int i = 0; i < glyphCount; ++i) {
        const Glyph& glyph = _glyphs[static_cast<std::size_t>(i)];
        if (glyph.Type == GlyphType::LineEnd)
            breaker.AddLineEnd(i);
        else if (glyph.Type == GlyphType::Blank)
            breaker.AddBlank(i, glyph.Advance);
        else
            breaker.AddLetter(glyph.Advance);
    }
    breaker.EndText(glyphCount);
    FindDrawingOrder();
}

void TextBlock::FindDrawingOrder() {
    _drawingOrder.clear();
    if (_glyphBidiLevels.empty()) return;
    _drawingOrder.resize(_glyphs.size());
    std::iota(_drawingOrder.begin(), _drawingOrder.end(), 0);
    for (const Line& line : _lines) {
        const auto lineStart = _drawingOrder.begin() + line.First, lineEnd = _drawingOrder.begin() + line.End;
        ReadingOrder::ReorderLine({lineStart, lineEnd}, _glyphBidiLevels);
    }
}

}  // namespace Engine
