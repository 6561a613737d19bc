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
constexpr std::uint8_t leftToRight = 0;   // embedding level

std::vector<std::uint32_t> JoinCharacters(std::span<const TextRun> runs) {
    std::vector<std::uint32_t> characters;
    for (const TextRun& run : runs) {
        if (!run.Sprite.empty()) characters.push_back(U'\uFFFC');  // Unicode's placeholder for an object within a text
        for (std::string_view rest = run.Text; !rest.empty();) {
            const Utf8Character character = FirstCharacter(rest);
            characters.push_back(character.CodePoint);
            rest.remove_prefix(static_cast<std::size_t>(character.Length));
        }
    }
    return characters;
}

}  // namespace

void TextBlock::Shape(std::span<const TextRun> runs, bool isBold) {
    _glyphs.clear();
    FindEmbeddingLevels(runs);
    for (std::size_t i = 0; i < runs.size(); ++i) {
        const TextRun& run = runs[i];
        const auto runIndex = static_cast<std::uint16_t>(i);
        if (run.Sprite.empty()) {
            ShapeRun(run.Text, runIndex, isBold || run.Bold);
            continue;
        }

        // A sprite is a single glyph and counts as one character. There are only levels if the text may contain right-to-left characters.
        _glyphs.push_back({.Advance = run.SpriteWidth, .Run = runIndex, .Type = Kind::Sprite});
        if (!_characterLevels.empty()) {
            _glyphLevels.push_back(_characterLevels[_nextCharacter]);
            ++_nextCharacter;
        }
    }
    UpdateNaturalWidth();
}

void TextBlock::UpdateNaturalWidth() {
    _naturalWidth = 0;
    float lineWidth = 0;
    for (const Glyph& glyph : _glyphs) {
        lineWidth = glyph.Type == Kind::LineEnd ? 0 : lineWidth + glyph.Advance;
        _naturalWidth = std::max(_naturalWidth, lineWidth);
    }
}

void TextBlock::FindEmbeddingLevels(std::span<const TextRun> runs) {
    _characterLevels.clear();
    _glyphLevels.clear();
    _nextCharacter = 0;

    // Only texts with right-to-left characters need embedding levels, which tell the reading direction of each character.
    const bool mayNeedReordering =
        std::ranges::any_of(runs, [](const TextRun& run) { return ReadingOrder::MayContainRightToLeft(run.Text); });
    if (!mayNeedReordering) return;

    // Join the characters of all runs, because the level of a character depends on the characters around it.
    _characterLevels = ReadingOrder::FindEmbeddingLevels(JoinCharacters(runs));
}

std::uint8_t TextBlock::NextLevel() const { return _characterLevels.empty() ? leftToRight : _characterLevels[_nextCharacter]; }

// Returns the number of bytes up to the place where the font face or the reading direction changes. Moves _nextCharacter to this place.
std::size_t TextBlock::FindSegmentLength(std::string_view text, std::size_t faceIndex, bool isBold) {
    const std::uint8_t level = NextLevel();
    std::size_t length = 0;
    while (length < text.size() && NextLevel() == level) {
        const Utf8Character character = FirstCharacter(text.substr(length));
        if (Fonts::Instance().FaceIndexFor(character.CodePoint, isBold) != faceIndex) break;
        length += static_cast<std::size_t>(character.Length);
        ++_nextCharacter;
    }
    return length;
}

// Splits a run into segments with the same font face and reading direction, because HarfBuzz accepts only one of each per call.
void TextBlock::ShapeRun(std::string_view text, std::uint16_t runIndex, bool isBold) {
    const Fonts& fonts = Fonts::Instance();
    const bool hasLevels = !_characterLevels.empty();

    // Without right-to-left text and fallback fonts, the whole run has the same reading direction and font face.
    const bool isOneSegment = !hasLevels && !fonts.HasFallbackFonts();
    if (isOneSegment) {
        ShapeSegment(text, runIndex, Fonts::MainFaceIndex(isBold), leftToRight);
        return;
    }

    while (!text.empty()) {
        const std::uint8_t level = NextLevel();
        const std::size_t faceIndex = fonts.FaceIndexFor(FirstCharacter(text).CodePoint, isBold);
        const std::size_t length = FindSegmentLength(text, faceIndex, isBold);
        ShapeSegment(text.substr(0, length), runIndex, faceIndex, level);
        if (hasLevels) _glyphLevels.resize(_glyphs.size(), level);
        text.remove_prefix(length);
    }
}

static hb_buffer_t* FillShapingBuffer(std::string_view text, bool isRightToLeft) {
    const int length = static_cast<int>(text.size());
    hb_buffer_t* buffer = Fonts::Instance().ShapingBuffer();
    hb_buffer_clear_contents(buffer);
    hb_buffer_add_utf8(buffer, text.data(), length, 0, length);
    hb_buffer_set_direction(buffer, isRightToLeft ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
    hb_buffer_guess_segment_properties(buffer);  // sets script and language
    return buffer;
}

// `text` begins with the first character of the glyph.
static void SetTypeAndAdvance(TextBlock::Glyph& glyph, std::string_view text, const FontFace& face) {
    const char firstByte = text[0];
    const bool isControlCharacter = static_cast<unsigned char>(firstByte) < ' ';
    const bool isMissing = glyph.Index == 0 || !face.IsUsable();
    if (firstByte == '\n') {
        glyph.Type = TextBlock::Kind::LineEnd;
    } else if (firstByte == ' ' || firstByte == '\t') {
        glyph.Type = TextBlock::Kind::Blank;
    } else if (isControlCharacter) {
        glyph.Type = TextBlock::Kind::Blank;
        glyph.Advance = 0;
    } else if (isMissing) {
        constexpr float minBoxAdvance = 0.5f;
        glyph.Index = 0;  // the box for missing characters
        glyph.Advance = std::max(glyph.Advance, minBoxAdvance);
        Fonts::Instance().LogMissingCharacter(text);
    }
}

static TextBlock::Glyph MakeGlyph(const hb_glyph_info_t& info, const hb_glyph_position_t& position, float emPerFontUnit) {
    return {.X = static_cast<float>(position.x_offset) * emPerFontUnit,
            .Y = static_cast<float>(position.y_offset) * emPerFontUnit,
            .Advance = static_cast<float>(position.x_advance) * emPerFontUnit,
            .Index = static_cast<std::uint16_t>(info.codepoint)};
}

// Converts characters to glyphs and adds them to _glyphs, in reading order.
void TextBlock::ShapeSegment(std::string_view text, std::uint16_t runIndex, std::size_t faceIndex, std::uint8_t level) {
    const FontFace& face = Fonts::Instance().Face(faceIndex);
    const bool isRightToLeft = level % 2 != 0;
    hb_buffer_t* buffer = FillShapingBuffer(text, isRightToLeft);
    hb_shape(face.Shaper(), buffer, nullptr, 0);

    unsigned glyphCount = 0;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &glyphCount);
    const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer, &glyphCount);
    const float emPerFontUnit = 1 / face.UnitsPerEm();
    const std::size_t firstGlyph = _glyphs.size();
    _glyphs.resize(firstGlyph + glyphCount);
    for (unsigned i = 0; i < glyphCount; ++i) {
        Glyph& glyph = _glyphs[firstGlyph + i];
        glyph = MakeGlyph(infos[i], positions[i], emPerFontUnit);
        glyph.Run = runIndex;
        glyph.Face = static_cast<std::uint8_t>(faceIndex);

        const std::size_t firstByteIndex = infos[i].cluster;  // index of the first byte of the glyph's first character
        SetTypeAndAdvance(glyph, text.substr(firstByteIndex), face);
    }

    // HarfBuzz returns right-to-left text in drawing order. Reverse it to reading order.
    if (isRightToLeft) std::reverse(_glyphs.begin() + static_cast<std::ptrdiff_t>(firstGlyph), _glyphs.end());
}

void TextBlock::BreakLines(float maxWidth) {
    _lines.clear();
    const int glyphCount = static_cast<int>(_glyphs.size());

    // Glyph indices. If a word does not fit, the current line ends at blankStart, and the next line begins at wordStart.
    int lineStart = 0;
    int wordStart = 0;    // first glyph of the current word
    int blankStart = -1;  // first blank before the current word, or -1
    float width = 0;      // of the current line
    float widthAtWordStart = 0, widthAtBlankStart = 0;
    for (int i = 0; i < glyphCount; ++i) {
        const Glyph& glyph = _glyphs[static_cast<std::size_t>(i)];
        if (glyph.Type == Kind::LineEnd) {
            _lines.push_back({lineStart, i, width});
            lineStart = i + 1;
            wordStart = i + 1;
            blankStart = -1;
            width = 0;
            continue;
        }
        if (glyph.Type == Kind::Blank) {
            const bool followsBlank = blankStart >= 0 && wordStart == i;
            if (!followsBlank) {
                blankStart = i;
                widthAtBlankStart = width;
            }
            width += glyph.Advance;
            wordStart = i + 1;
            widthAtWordStart = width;
            continue;
        }

        const bool isTooWide = maxWidth >= 0 && width + glyph.Advance > maxWidth + widthTolerance;
        const bool canBreak = blankStart > lineStart;
        if (isTooWide && canBreak) {
            _lines.push_back({lineStart, blankStart, widthAtBlankStart});
            lineStart = wordStart;
            blankStart = -1;
            width -= widthAtWordStart;
        }
        width += glyph.Advance;
    }
    _lines.push_back({lineStart, glyphCount, width});
    FindDrawingOrder();
}

void TextBlock::FindDrawingOrder() {
    _drawingOrder.clear();
    if (_glyphLevels.empty()) return;
    _drawingOrder.resize(_glyphs.size());
    std::iota(_drawingOrder.begin(), _drawingOrder.end(), 0);
    for (const Line& line : _lines) {
        const auto lineStart = _drawingOrder.begin() + line.First, lineEnd = _drawingOrder.begin() + line.End;
        ReadingOrder::ReorderLine({lineStart, lineEnd}, _glyphLevels);
    }
}

}  // namespace Engine
