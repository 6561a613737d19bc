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

// A glyph in the glyph atlas, which is the texture that contains the glyphs of all fonts.
struct AtlasGlyph {
    Rect Bounds;  // where the glyph is drawn, in em and relative to the pen on the baseline; empty if there is nothing to draw
    Rect UVRect;  // where the glyph is in the atlas, as fractions of GlyphAtlasSize
};

// Allocates space in the glyph atlas, in rows that are as high as their highest glyph.
class GlyphPacker {
public:
    struct Position {
        int X, Y;
    };
    std::optional<Position> Allocate(int width, int height);  // returns nullopt if there is not enough space

private:
    int _x = 1, _y = 1;  // where the free space of the current row begins
    int _rowHeight = 0;
};

// All fonts of the game, and the glyph atlas. The first two faces are the regular and the bold main font. All other fonts in content/Fonts
// are fallbacks for characters that the main font lacks.
class Fonts {
public:
    static Fonts& Instance();

    Fonts();
    ~Fonts();
    Fonts(const Fonts&) = delete;
    Fonts& operator=(const Fonts&) = delete;
    static std::size_t MainFaceIndex(bool isBold) { return isBold ? 1 : 0; }
    std::size_t FaceIndexFor(char32_t character, bool isBold) const;  // prefers the main font
    const FontFace& Face(std::size_t faceIndex) const { return _fontFaces[faceIndex]; }
    bool HasFallbackFonts() const { return _fontFaces.size() > 2; }

    // Returns a glyph from the atlas, after drawing it there if necessary.
    const AtlasGlyph& GetOrDraw(std::size_t faceIndex, unsigned glyphIndex) {
        const std::vector<AtlasGlyph>& glyphs = _glyphs[faceIndex];
        const bool isDrawn = glyphIndex < glyphs.size() && glyphs[glyphIndex].UVRect.width >= 0;
        return isDrawn ? glyphs[glyphIndex] : DrawAndStore(faceIndex, glyphIndex);
    }

    hb_buffer_t* ShapingBuffer() const { return _shapingBuffer; }  // for HarfBuzz; reused for every text to avoid allocations
    void LogMissingCharacter(std::string_view text);               // logs the first character of `text`, but each character only once

private:
    const AtlasGlyph& DrawAndStore(std::size_t faceIndex, unsigned glyphIndex);
    AtlasGlyph DrawToAtlas(std::size_t faceIndex, unsigned glyphIndex);
    void CopyToAtlas(const GlyphDistanceField& field, GlyphPacker::Position position);
    void MarkRowsChanged(int first, int end);  // UploadChanges() will upload these rows to the GPU
    void EnsureAtlasHeight(int minHeight);
    void UploadChanges();

    std::deque<FontFace> _fontFaces;
    std::vector<std::vector<AtlasGlyph>> _glyphs;  // by face index and glyph index
    StrongRef<PixelTexture> _atlas;                // grows in height when necessary, up to GlyphAtlasSize
    GlyphPacker _packer;
    int _firstChangedRow = GlyphAtlasSize, _changedRowsEnd = 0;  // rows of the atlas that are not uploaded to the GPU yet
    hb_buffer_t* _shapingBuffer;
    std::vector<char32_t> _loggedCharacters;
};

}  // namespace Engine
