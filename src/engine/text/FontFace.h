#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "engine/ui/CanvasMaterial.h"

struct FT_FaceRec_;
struct FT_LibraryRec_;
struct hb_font_t;

namespace Engine {

// A glyph as a signed distance field, so that one picture serves all font sizes and outline widths.
struct GlyphDistanceField {
    static constexpr int PixelsPerEm = 48;
    static constexpr int Spread = GlyphDistanceRange;  // distances are stored up to this many pixels from the edge

    int Left = 0, Top = 0;                // upper left corner relative to the pen, y points up
    int Width = 0, Height = 0;            // 0 if there is nothing to draw, as for a space
    std::vector<std::uint8_t> Distances;  // row by row from the top; 128 is the edge, larger values are inside
};

// One face of a font. If the font cannot be read, every character is drawn as an empty box, so that texts remain visible.
class FontFace {
public:
    explicit FontFace(std::string bytes);
    ~FontFace();
    FontFace(const FontFace&) = delete;
    FontFace& operator=(const FontFace&) = delete;

    bool IsUsable() const { return _face != nullptr; }
    bool IsBold() const;
    hb_font_t* Shaper() const { return _shaper; }  // for HarfBuzz; all its measures are in font units
    float UnitsPerEm() const { return _unitsPerEm; }
    float Ascender() const { return _ascender; }  // ascender and descender are in em and both positive
    float Descender() const { return _descender; }
    bool HasGlyph(char32_t character) const;
    GlyphDistanceField Draw(unsigned glyph) const;  // glyph 0 is the box for missing characters

private:
    std::string _bytes;  // FreeType and HarfBuzz keep pointers to this memory
    FT_LibraryRec_* _library = nullptr;
    FT_FaceRec_* _face = nullptr;
    hb_font_t* _shaper = nullptr;
    float _unitsPerEm = 1000, _ascender = 0.9f, _descender = 0.25f;
};

}  // namespace Engine
