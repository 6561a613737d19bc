#include "engine/text/TextBlock.h"
#include <hb.h>
#include <algorithm>
#include "engine/text/Fonts.h"

namespace Engine {

namespace {

constexpr float tolerance = 0.001f;  // em: a text always fits into the width it asked for

}  // namespace

void TextBlock::Shape(std::span<const TextRun> runs, bool bold) {
    _glyphs.clear();
    _isRightToLeft = false;
    for (std::size_t i = 0; i < runs.size(); ++i) {
        const auto run = static_cast<std::uint16_t>(i);
        if (runs[i].Sprite.empty()) {
            ShapeText(runs[i].Text, run, bold || runs[i].Bold);
        } else {
            _glyphs.push_back({.Advance = runs[i].SpriteWidth, .Run = run, .What = Kind::Sprite});
        }
    }
    _naturalWidth = 0;
    float width = 0;
    for (const Glyph& glyph : _glyphs) {
        width = glyph.What == Kind::LineEnd ? 0 : width + glyph.Advance;
        _naturalWidth = std::max(_naturalWidth, width);
    }
}

void TextBlock::ShapeText(std::string_view text, std::uint16_t run, bool bold) {
    Fonts& fonts = Fonts::Shared();
    const FontFace& face = fonts.Face(bold);
    hb_buffer_t* buffer = fonts.Buffer();
    const int length = static_cast<int>(text.size());
    hb_buffer_clear_contents(buffer);
    hb_buffer_add_utf8(buffer, text.data(), length, 0, length);
    hb_buffer_guess_segment_properties(buffer);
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
                 .Number = static_cast<std::uint16_t>(infos[i].codepoint),
                 .Run = run,
                 .Bold = bold};
        const char character = text[infos[i].cluster];
        if (character == '\n') {
            glyph.What = Kind::LineEnd;
        } else if (character == ' ' || character == '\t') {
            glyph.What = Kind::Blank;
        } else if (static_cast<unsigned char>(character) < ' ') {
            glyph.What = Kind::Blank;
            glyph.Advance = 0;
        } else if (glyph.Number == 0 || !face.IsUsable()) {
            glyph.Number = 0;
            glyph.Advance = std::max(glyph.Advance, 0.5f);
            fonts.ReportMissing(text.substr(infos[i].cluster));
        }
    }
    if (HB_DIRECTION_IS_BACKWARD(hb_buffer_get_direction(buffer))) {
        _isRightToLeft = true;
        std::reverse(_glyphs.begin() + static_cast<std::ptrdiff_t>(first), _glyphs.end());
    }
}

void TextBlock::BreakLines(float width) {
    _lines.clear();
    const int count = static_cast<int>(_glyphs.size());
    int first = 0;   // of the line
    int blank = -1;  // where the line can end: at the blanks before the present word
    int word = 0;    // where the next line would begin
    float now = 0, atBlank = 0, atWord = 0;
    for (int i = 0; i < count; ++i) {
        const Glyph& glyph = _glyphs[static_cast<std::size_t>(i)];
        if (glyph.What == Kind::LineEnd) {
            _lines.push_back({first, i, now});
            first = word = i + 1;
            blank = -1;
            now = 0;
            continue;
        }
        if (glyph.What == Kind::Blank) {
            if (blank < 0 || word != i) {
                blank = i;
                atBlank = now;
            }
            now += glyph.Advance;
            word = i + 1;
            atWord = now;
            continue;
        }
        if (width >= 0 && blank > first && now + glyph.Advance > width + tolerance) {
            _lines.push_back({first, blank, atBlank});
            first = word;
            blank = -1;
            now -= atWord;
        }
        now += glyph.Advance;
    }
    _lines.push_back({first, count, now});
}

}  // namespace Engine
