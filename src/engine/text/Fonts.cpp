#include "engine/text/Fonts.h"
#include <hb.h>
#include <algorithm>
#include <span>
#include "engine/content/Content.h"
#include "engine/core/Log.h"
#include "engine/core/Resettable.h"
#include "engine/core/Text.h"
#include "engine/core/Utf8.h"
#include "engine/render/Texture.h"
#include "engine/text/FontFile.h"
#include "engine/ui/CanvasMaterial.h"

namespace Engine {

namespace {

// The font of normal texts and the font of bold texts, in the order of MainFaceIndex().
constexpr const char* mainFontPaths[] = {"Fonts/ComicNeue-Bold", "Fonts/Bangers"};

constexpr AtlasGlyph notDrawnYet{.Bounds = {}, .UVRect = {0, 0, -1, -1}};

Rgba8 Grey(std::uint8_t value) {
    Rgba8 color;
    color.r = color.g = color.b = value;
    color.a = 255;
    return color;
}

// Converts the pixels to em for the bounds, and to fractions of GlyphAtlasSize for the UVs.
AtlasGlyph MakeAtlasGlyph(const GlyphDistanceField& field, GlyphPacker::Position position) {
    constexpr float pixelsPerEm = GlyphDistanceField::PixelsPerEm;
    const auto width = static_cast<float>(field.Width), height = static_cast<float>(field.Height);
    AtlasGlyph glyph;
    glyph.Bounds = {static_cast<float>(field.Left) / pixelsPerEm, (static_cast<float>(field.Top) - height) / pixelsPerEm,
                    width / pixelsPerEm, height / pixelsPerEm};
    glyph.UVRect = {static_cast<float>(position.X) / GlyphAtlasSize, static_cast<float>(position.Y) / GlyphAtlasSize,
                    width / GlyphAtlasSize, height / GlyphAtlasSize};
    return glyph;
}

// Logs a warning and returns null if the font is missing.
Ref<FontFile> LoadMainFont(const char* path) {
    const Ref<FontFile> file = Content::Load<FontFile>(path);
    if (!file) Log::Warning(std::string("[Label] There is no font '") + path + "'");
    return file;
}

}  // namespace

std::optional<GlyphPacker::Position> GlyphPacker::Allocate(int width, int height) {
    constexpr int gap = 1;  // between glyphs, so that texture filtering does not blend them

    // Start a new row above the highest glyph of the current one.
    const bool fitsInRow = _x + width < GlyphAtlasSize;
    if (!fitsInRow) {
        _x = gap;
        _y += _rowHeight + gap;
        _rowHeight = 0;
    }
    if (_y + height >= GlyphAtlasSize) return {};  // the atlas is full

    const Position position{_x, _y};
    _x += width + gap;
    _rowHeight = std::max(_rowHeight, height);
    return position;
}

Fonts& Fonts::Instance() {
    static constinit Resettable<Fonts> fonts;
    return *fonts;
}

Fonts::Fonts() : _shapingBuffer(hb_buffer_create()) {
    // The main fonts come first. All other fonts in the folder are fallbacks.
    std::vector<Ref<FontFile>> fallbackFiles = Content::LoadAll<FontFile>("Fonts");
    for (const char* path : mainFontPaths) {
        const Ref<FontFile> mainFile = LoadMainFont(path);
        _fontFaces.emplace_back(mainFile ? mainFile->Bytes() : "");  // a missing font draws boxes
        std::erase(fallbackFiles, mainFile);
    }
    for (const Ref<FontFile>& file : fallbackFiles) _fontFaces.emplace_back(file->Bytes());

    _glyphs.resize(_fontFaces.size());
}

Fonts::~Fonts() { hb_buffer_destroy(_shapingBuffer); }

// Prefers the main font, then a fallback font of the same weight, then any fallback font. Returns the main font if no font has the
// character.
std::size_t Fonts::FaceIndexFor(char32_t character, bool isBold) const {
    const std::size_t mainFaceIndex = MainFaceIndex(isBold);
    if (_fontFaces[mainFaceIndex].HasGlyph(character)) return mainFaceIndex;

    constexpr std::size_t firstFallbackIndex = std::size(mainFontPaths);  // the main fonts come first
    std::optional<std::size_t> otherWeightIndex;                          // the first fallback font of the other weight
    for (std::size_t i = firstFallbackIndex; i < _fontFaces.size(); ++i) {
        if (!_fontFaces[i].HasGlyph(character)) continue;
        if (_fontFaces[i].IsBold() == isBold) return i;
        if (!otherWeightIndex) otherWeightIndex = i;
    }
    return otherWeightIndex.value_or(mainFaceIndex);
}

void Fonts::LogMissingCharacter(std::string_view text) {
    const Utf8Character character = FirstCharacter(text);
    const bool isLogged = std::ranges::find(_loggedCharacters, character.CodePoint) != _loggedCharacters.end();
    if (isLogged) return;
    _loggedCharacters.push_back(character.CodePoint);
    const std::string_view bytes = character.IsInvalid ? "" : text.substr(0, static_cast<std::size_t>(character.Length));
    Log::Warning(Text::Format("[Label] The font has no character '{0}' (U+{1:X4})", {bytes, std::int64_t(character.CodePoint)}));
}

const AtlasGlyph& Fonts::DrawAndStore(std::size_t faceIndex, unsigned glyphIndex) {
    std::vector<AtlasGlyph>& glyphs = _glyphs[faceIndex];
    if (glyphIndex >= glyphs.size()) glyphs.resize(glyphIndex + 1, notDrawnYet);
    glyphs[glyphIndex] = DrawToAtlas(faceIndex, glyphIndex);
    return glyphs[glyphIndex];
}

// Returns an empty AtlasGlyph if there is nothing to draw. If the atlas is full, returns the box for missing characters instead.
AtlasGlyph Fonts::DrawToAtlas(std::size_t faceIndex, unsigned glyphIndex) {
    const GlyphDistanceField field = _fontFaces[faceIndex].RenderGlyph(glyphIndex);
    if (field.Width == 0) return {};

    const std::optional<GlyphPacker::Position> position = _packer.Allocate(field.Width, field.Height);
    if (!position) {
        Log::Warning("[Label] The glyph atlas is full");
        constexpr unsigned missingGlyphIndex = 0;
        if (glyphIndex == missingGlyphIndex) return {};  // not even the box fits
        return GetOrDraw(faceIndex, missingGlyphIndex);
    }

    CopyToAtlas(field, *position);
    return MakeAtlasGlyph(field, *position);
}

void Fonts::CopyToAtlas(const GlyphDistanceField& field, GlyphPacker::Position position) {
    EnsureAtlasHeight(position.Y + field.Height);
    const std::span<Rgba8> atlasPixels = _atlas->PixelData();
    for (int row = 0; row < field.Height; ++row) {
        const std::uint8_t* source = field.Distances.data() + row * field.Width;

        // The field begins with its top row, but a texture begins with its bottom row.
        const int atlasRow = position.Y + field.Height - 1 - row;
        const int firstPixel = atlasRow * GlyphAtlasSize + position.X;
        std::transform(source, source + field.Width, atlasPixels.begin() + firstPixel, Grey);
    }
    MarkRowsChanged(position.Y, position.Y + field.Height);
}

void Fonts::MarkRowsChanged(int first, int end) {
    _firstChangedRow = std::min(_firstChangedRow, first);
    _changedRowsEnd = std::max(_changedRowsEnd, end);
}

void Fonts::UploadChanges() {
    if (_firstChangedRow >= _changedRowsEnd) return;
    _atlas->Apply(_firstChangedRow, _changedRowsEnd - _firstChangedRow);
    _firstChangedRow = GlyphAtlasSize;
    _changedRowsEnd = 0;
}

// The atlas begins with 256 rows and doubles its height when necessary, to save memory.
void Fonts::EnsureAtlasHeight(int minHeight) {
    if (!_atlas) {
        _atlas = PixelTexture::Make(GlyphAtlasSize, GlyphAtlasSize / 8);
        SetGlyphAtlas(_atlas, [] { Instance().UploadChanges(); });
    }

    int height = _atlas->Height();
    while (height < minHeight) height *= 2;
    if (height == _atlas->Height()) return;

    // Resize() clears the texture, so the pixels have to be copied.
    const std::vector<Rgba8> oldPixels(_atlas->PixelData().begin(), _atlas->PixelData().end());
    _atlas->Resize(GlyphAtlasSize, height, _atlas->Format());
    std::ranges::copy(oldPixels, _atlas->PixelData().begin());
}

}  // namespace Engine
