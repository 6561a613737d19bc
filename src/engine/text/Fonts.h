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

// Where a glyph is drawn and where its picture is on the glyph page.
struct AtlasGlyph {
    Rect Box;     // in em, relative to the pen on the baseline; empty if there is nothing to draw
    Rect UVRect;  // texture coordinates
};

// Allocates space on the glyph page in rows, each as high as its highest glyph.
class GlyphPacker {
public:
    struct Position {
        int X, Y;
    };
    std::optional<Position> Allocate(int width, int height);  // returns nullopt if the page is full

private:
    int _x = 1, _y = 1, _rowHeight = 0;
};

// All fonts of the game, and the glyph page: a texture with every glyph that was needed so far. Face 0 is the regular and face 1 the bold
// main font. The other fonts in content/Fonts follow as fallbacks for characters that the main font lacks.
class Fonts {
public:
    static Fonts& Instance();

    Fonts();
    ~Fonts();
    Fonts(const Fonts&) = delete;
    Fonts& operator=(const Fonts&) = delete;
    const FontFace& Face(std::size_t face) const { return _faces[face]; }
    std::size_t FaceFor(char32_t character, bool bold) const;  // a fallback if the main font lacks the character
    bool HasFallbackFonts() const { return _faces.size() > 2; }
    const AtlasGlyph& GetOrDraw(std::size_t face, unsigned glyph) {
        const std::vector<AtlasGlyph>& glyphs = _glyphs[face];
        return glyph < glyphs.size() && glyphs[glyph].UVRect.width >= 0 ? glyphs[glyph] : Draw(face, glyph);
    }

    hb_buffer_t* ShapingBuffer() const { return _buffer; }  // reused for every text
    void ReportMissing(std::string_view text);              // logs the first character of the text as missing, once per character

private:
    const AtlasGlyph& Draw(std::size_t face, unsigned glyph);
    void GrowAtlas(int height);
    void UploadChanges();

    std::deque<FontFace> _faces;
    std::vector<std::vector<AtlasGlyph>> _glyphs;
    Held<PixelTexture> _atlas;  // grows in height when it is full
    GlyphPacker _packer;
    int _dirtyFrom = GlyphAtlasSize, _dirtyTo = 0;  // rows that are not uploaded to the GPU yet
    hb_buffer_t* _buffer;
    std::vector<char32_t> _reportedCharacters;
};

}  // namespace Engine
