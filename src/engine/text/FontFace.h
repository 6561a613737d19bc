#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "engine/ui/CanvasMaterial.h"

struct FT_FaceRec_;
struct FT_LibraryRec_;
struct hb_font_t;

namespace Engine {

// A glyph as a signed distance field, which can be drawn in any font size and with an outline.
struct GlyphDistanceField {
    static constexpr int PixelsPerEm = 48;
    static constexpr int Spread = GlyphDistanceRange;  // distances from the edge are limited to this number of pixels

    int Left = 0, Top = 0;                // position of the upper left corner relative to the pen, in pixels; y points up
    int Width = 0, Height = 0;            // in pixels; 0 if there is nothing to draw
    std::vector<std::uint8_t> Distances;  // rows of pixels from top to bottom; 128 is the edge of the glyph, larger values are inside
};

// One face of a font. If the font cannot be read or has no outlines, RenderGlyph() returns an empty box for each glyph.
class FontFace {
public:
    explicit FontFace(std::string bytes);
    ~FontFace();
    FontFace(const FontFace&) = delete;
    FontFace& operator=(const FontFace&) = delete;

    bool IsUsable() const { return _face != nullptr; }
    bool IsBold() const;
    hb_font_t* Shaper() const { return _shaper; }  // the HarfBuzz font for text shaping; all results are in font units
    float UnitsPerEm() const { return _unitsPerEm; }
    float Ascender() const { return _ascender; }    // height above the baseline in em
    float Descender() const { return _descender; }  // depth below the baseline in em, a positive number
    bool HasGlyph(char32_t character) const;
    GlyphDistanceField RenderGlyph(unsigned glyphIndex) const;  // glyph 0 is the box for missing characters

private:
    std::string _bytes;  // FreeType and HarfBuzz keep pointers to this memory
    FT_LibraryRec_* _library = nullptr;
    FT_FaceRec_* _face = nullptr;
    hb_font_t* _shaper = nullptr;
    float _unitsPerEm = 1000, _ascender = 0.9f, _descender = 0.25f;
};

}  // namespace Engine
