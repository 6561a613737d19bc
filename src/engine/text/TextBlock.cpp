#include "engine/text/TextBlock.h"
#include <hb.h>
#include <algorithm>
#include <numeric>
#include "engine/core/Utf8.h"
#include "engine/text/Fonts.h"
#include "engine/text/ReadingOrder.h"

namespace Engine {

namespace {

constexpr float tolerance = 0.001f;  // in em; rounding errors must not wrap a text that has exactly its natural width

}  // namespace

void TextBlock::Shape(std::span<const TextRun> runs, bool bold) {
    _glyphs.clear();
    FindEmbeddingLevels(runs);
    for (std::size_t i = 0; i < runs.size(); ++i) {
        const auto run = static_cast<std::uint16_t>(i);
        if (runs[i].Sprite.empty()) {
            ShapeRun(runs[i].Text, run, bold || runs[i].Bold);
        } else {
            _glyphs.push_back({.Advance = runs[i].SpriteWidth, .Run = run, .Type = Kind::Sprite});
            if (!_characterLevels.empty()) _glyphLevels.push_back(_characterLevels[_nextCharacter++]);
        }
    }
    _naturalWidth = 0;
    float width = 0;
    for (const Glyph& glyph : _glyphs) {
        width = glyph.Type == Kind::LineEnd ? 0 : width + glyph.Advance;
        _naturalWidth = std::max(_naturalWidth, width);
    }
}

void TextBlock::FindEmbeddingLevels(std::span<const TextRun> runs) {
    _characterLevels.clear();
    _glyphLevels.clear();
    _nextCharacter = 0;
    if (std::ranges::none_of(runs, [](const TextRun& run) { return ReadingOrder::MayContainRightToLeft(run.Text); })) return;
    std::vector<std::uint32_t> characters;
    for (const TextRun& run : runs) {
        if (!run.Sprite.empty()) characters.push_back(U'\uFFFC');  // Unicode's placeholder for an object within a text
        for (std::string_view rest = run.Text; !rest.empty();) {
            const Utf8Character character = FirstCharacter(rest);
            characters.push_back(character.Code);
            rest.remove_prefix(static_cast<std::size_t>(character.Length));
        }
    }
    _characterLevels = ReadingOrder::FindEmbeddingLevels(characters);
}

// Splits a run into segments with the same font face and reading direction, because HarfBuzz accepts only one of each per call.
void TextBlock::ShapeRun(std::string_view text, std::uint16_t run, bool bold) {
    const Fonts& fonts = Fonts::Instance();
    const bool hasLevels = !_characterLevels.empty();
    if (!hasLevels && !fonts.HasFallbackFonts()) return ShapeSegment(text, run, bold, 0);
    const auto nextLevel = [&] { return hasLevels ? _characterLevels[_nextCharacter] : std::uint8_t(0); };
    while (!text.empty()) {
        const std::uint8_t level = nextLevel();
        const std::size_t face = fonts.FaceFor(FirstCharacter(text).Code, bold);
        std::size_t length = 0;
        while (length < text.size() && nextLevel() == level) {
            const Utf8Character character = FirstCharacter(text.substr(length));
            if (fonts.FaceFor(character.Code, bold) != face) break;
            length += static_cast<std::size_t>(character.Length);
            ++_nextCharacter;
        }
        ShapeSegment(text.substr(0, length), run, face, level);
        if (hasLevels) _glyphLevels.resize(_glyphs.size(), level);
        text.remove_prefix(length);
    }
}

void TextBlock::ShapeSegment(std::string_view text, std::uint16_t run, std::size_t faceIndex, std::uint8_t level) {
    Fonts& fonts = Fonts::Instance();
    const FontFace& face = fonts.Face(faceIndex);
    hb_buffer_t* buffer = fonts.ShapingBuffer();
    const int length = static_cast<int>(text.size());
    const bool isRightToLeft = level % 2 != 0;
    hb_buffer_clear_contents(buffer);
    hb_buffer_add_utf8(buffer, text.data(), length, 0, length);
    hb_buffer_set_direction(buffer, isRightToLeft ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
    hb_buffer_guess_segment_properties(buffer);  // script and language
    hb_shape(face.Shaper(), buffer, nullptr, 0);

    unsigned count = 0;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
    const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer, &count);
    const float em = 1 / face.UnitsPerEm();
    const std::size_t first = _glyphs.size();
    _glyphs.resize(first + count);
    for (unsigned i = 0; i < count; ++i) {
        Glyph& glyph = _glyphs[first + i];
        glyph = {.X = static_cast<float>(positions[i].x_offset) * em,
                 .Y = static_cast<float>(positions[i].y_offset) * em,
                 .Advance = static_cast<float>(positions[i].x_advance) * em,
                 .Index = static_cast<std::uint16_t>(infos[i].codepoint),
                 .Run = run,
                 .Face = static_cast<std::uint8_t>(faceIndex)};

        const char character = text[infos[i].cluster];
        const bool isControlCharacter = static_cast<unsigned char>(character) < ' ';
        if (character == '\n') {
            glyph.Type = Kind::LineEnd;
        } else if (character == ' ' || character == '\t') {
            glyph.Type = Kind::Blank;
        } else if (isControlCharacter) {
            glyph.Type = Kind::Blank;
            glyph.Advance = 0;
        } else if (glyph.Index == 0 || !face.IsUsable()) {
            glyph.Index = 0;
            glyph.Advance = std::max(glyph.Advance, 0.5f);
            fonts.ReportMissing(text.substr(infos[i].cluster));
        }
    }
    // HarfBuzz returns right-to-left text in drawing order.
    if (isRightToLeft) std::reverse(_glyphs.begin() + static_cast<std::ptrdiff_t>(first), _glyphs.end());
}

void TextBlock::BreakLines(float maxWidth) {
    _lines.clear();
    const int count = static_cast<int>(_glyphs.size());
    int first = 0;   // first glyph of the line
    int blank = -1;  // first of the blanks before the current word, where the line can end; -1 in the first word
    int word = 0;    // first glyph of the current word, where the next line would begin
    float width = 0, widthAtBlank = 0, widthAtWord = 0;
    for (int i = 0; i < count; ++i) {
        const Glyph& glyph = _glyphs[static_cast<std::size_t>(i)];
        if (glyph.Type == Kind::LineEnd) {
            _lines.push_back({first, i, width});
            first = word = i + 1;
            blank = -1;
            width = 0;
            continue;
        }
        if (glyph.Type == Kind::Blank) {
            const bool isFirstBlank = blank < 0 || word != i;
            if (isFirstBlank) {
                blank = i;
                widthAtBlank = width;
            }
            width += glyph.Advance;
            word = i + 1;
            widthAtWord = width;
            continue;
        }
        const bool isTooWide = maxWidth >= 0 && width + glyph.Advance > maxWidth + tolerance;
        if (isTooWide && blank > first) {
            _lines.push_back({first, blank, widthAtBlank});
            first = word;
            blank = -1;
            width -= widthAtWord;
        }
        width += glyph.Advance;
    }
    _lines.push_back({first, count, width});
    FindDrawingOrder();
}

void TextBlock::FindDrawingOrder() {
    _drawingOrder.clear();
    if (_glyphLevels.empty()) return;
    _drawingOrder.resize(_glyphs.size());
    std::iota(_drawingOrder.begin(), _drawingOrder.end(), 0);
    for (const Line& line : _lines) {
        const auto first = _drawingOrder.begin() + line.First, end = _drawingOrder.begin() + line.End;
        ReadingOrder::ReorderLine({first, end}, _glyphLevels);
    }
}

}  // namespace Engine
