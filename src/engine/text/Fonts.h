#pragma once
#include <cstdint>
#include <deque>
#include <optional>
#include <string_view>
#include <vector>
#include "engine/core/MathTypes.h"
#include "engine/core/Ref.h"
#include "engine/text/FontFace.h"

struct hb_buffer_t;

namespace Engine {

class PixelTexture;

struct GlyphPlace {
    Rect Box;          // em, from the pen's place on the base line; without size: nothing to draw
    Rect Coordinates;  // on the page
};

// Finds room on a page: rows from the top, each as high as its highest glyph.
class GlyphRows {
public:
    struct Place {
        int X, Y;
    };
    std::optional<Place> Take(int width, int height);  // none: the page is full

private:
    int _x = 1, _y = 1, _rowHeight = 0;
};

// The game's two faces, those of the other fonts in content/Fonts, which lend them letters, and the page with the distance pictures of all
// glyphs that were needed so far.
class Fonts {
public:
    static Fonts& Shared();

    Fonts();
    ~Fonts();
    Fonts(const Fonts&) = delete;
    Fonts& operator=(const Fonts&) = delete;
    const FontFace& Face(std::size_t face) const { return _faces[face]; }  // false and true: the game's own
    std::size_t FaceFor(char32_t character, bool bold) const;              // the game's own, unless only another one has the letter
    bool HasOthers() const { return _faces.size() > 2; }
    const GlyphPlace& Place(std::size_t face, unsigned glyph) {
        const std::vector<GlyphPlace>& places = _places[face];
        return glyph < places.size() && places[glyph].Coordinates.width >= 0 ? places[glyph] : Draw(face, glyph);
    }

    hb_buffer_t* Buffer() const { return _buffer; }  // for shaping, one text at a time
    void ReportMissing(std::string_view text);       // warns once for each character without glyph: the first of the text

private:
    const GlyphPlace& Draw(std::size_t face, unsigned glyph);
    void MakeRoom(int height);
    void Refresh();

    std::deque<FontFace> _faces;
    std::vector<std::vector<GlyphPlace>> _places;
    Held<PixelTexture> _page;  // as high as its glyphs need
    GlyphRows _rows;
    int _changedFrom = GlyphPageSize, _changedTo = 0;  // rows the device does not know yet
    hb_buffer_t* _buffer;
    std::vector<char32_t> _missing;
};

}  // namespace Engine
