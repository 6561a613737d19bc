#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "engine/ui/CanvasMaterial.h"

struct FT_FaceRec_;
struct FT_LibraryRec_;
struct hb_font_t;

namespace Engine {

// Signed distances to a glyph's edge: one picture serves every size of text and its outline.
struct GlyphPicture {
    static constexpr int PixelsPerEm = 48;
    static constexpr int Spread = GlyphReach;  // pixels on either side of the edge

    int Left = 0, Top = 0;                // upper left corner from the pen's place, y up
    int Width = 0, Height = 0;            // 0: nothing to see
    std::vector<std::uint8_t> Distances;  // rows from the top; 128 the edge, more inside
};

// One face of a font. Without usable bytes every character is a box, so that texts stay visible.
class FontFace {
public:
    explicit FontFace(std::string bytes);
    ~FontFace();
    FontFace(const FontFace&) = delete;
    FontFace& operator=(const FontFace&) = delete;

    bool IsUsable() const { return _face != nullptr; }
    bool IsBold() const;
    hb_font_t* Shaper() const { return _shaper; }  // positions in font units
    float UnitsPerEm() const { return _unitsPerEm; }
    float Ascender() const { return _ascender; }  // this and the next in em, above and below the base line
    float Descender() const { return _descender; }
    bool HasGlyph(char32_t character) const;
    GlyphPicture Draw(unsigned glyph) const;  // glyph 0 is the empty box

private:
    std::string _bytes;  // the libraries read from here
    FT_LibraryRec_* _library = nullptr;
    FT_FaceRec_* _face = nullptr;
    hb_font_t* _shaper = nullptr;
    float _unitsPerEm = 1000, _ascender = 0.9f, _descender = 0.25f;
};

}  // namespace Engine
