#include "engine/text/Fonts.h"
#include <hb.h>
#include <algorithm>
#include <span>
#include "engine/content/Content.h"
#include "engine/core/Log.h"
#include "engine/core/ProcessState.h"
#include "engine/core/Text.h"
#include "engine/core/Utf8.h"
#include "engine/render/Texture.h"
#include "engine/text/FontFile.h"
#include "engine/ui/CanvasMaterial.h"

namespace Engine {

namespace {

constexpr AtlasGlyph notDrawnYet{.Box = {}, .UVRect = {0, 0, -1, -1}};

Rgba8 Grey(std::uint8_t value) {
    Rgba8 color;
    color.r = color.g = color.b = value;
    color.a = 255;
    return color;
}

constexpr const char* mainFonts[] = {"Fonts/ComicNeue-Regular", "Fonts/ComicNeue-Bold"};

}  // namespace

std::optional<GlyphPacker::Position> GlyphPacker::Allocate(int width, int height) {
    if (_x + width >= GlyphAtlasSize) {
        _x = 1;
        _y += _rowHeight + 1;
        _rowHeight = 0;
    }
    if (_y + height >= GlyphAtlasSize) return {};
    const Position position{_x, _y};
    _x += width + 1;
    _rowHeight = std::max(_rowHeight, height);
    return position;
}

Fonts& Fonts::Instance() {
    static constinit ProcessState<Fonts> fonts;
    return *fonts;
}

Fonts::Fonts() : _buffer(hb_buffer_create()) {
    std::vector<Ref<FontFile>> fallbacks = Content::LoadAll<FontFile>("Fonts");
    for (const char* path : mainFonts) {
        const Ref<FontFile> file = Content::Load<FontFile>(path);
        if (!file) Log::Warning(std::string("[Label] There is no font '") + path + "'");
        _faces.emplace_back(file ? file->Bytes() : "");
        std::erase(fallbacks, file);
    }
    for (const Ref<FontFile>& file : fallbacks) _faces.emplace_back(file->Bytes());
    _glyphs.resize(_faces.size());
}

Fonts::~Fonts() { hb_buffer_destroy(_buffer); }

// Prefers the main font, then a fallback of the same weight, then any fallback.
std::size_t Fonts::FaceFor(char32_t character, bool bold) const {
    const std::size_t mainFace = bold;
    if (_faces[mainFace].HasGlyph(character)) return mainFace;
    std::size_t otherWeight = mainFace;
    for (std::size_t i = std::size(mainFonts); i < _faces.size(); ++i) {
        if (!_faces[i].HasGlyph(character)) continue;
        if (_faces[i].IsBold() == bold) return i;
        if (otherWeight == mainFace) otherWeight = i;
    }
    return otherWeight;
}

void Fonts::ReportMissing(std::string_view text) {
    const Utf8Character character = FirstCharacter(text);
    if (std::ranges::find(_reportedCharacters, character.Code) != _reportedCharacters.end()) return;
    _reportedCharacters.push_back(character.Code);
    const std::string_view shown = character.IsInvalid ? "" : text.substr(0, static_cast<std::size_t>(character.Length));
    Log::Warning(Text::Format("[Label] The font has no character '{0}' (U+{1:X4})", {shown, std::int64_t(character.Code)}));
}

const AtlasGlyph& Fonts::Draw(std::size_t face, unsigned glyph) {
    std::vector<AtlasGlyph>& glyphs = _glyphs[face];
    if (glyph >= glyphs.size()) glyphs.resize(glyph + 1, notDrawnYet);
    AtlasGlyph& place = glyphs[glyph];
    place = {};
    const GlyphDistanceField picture = _faces[face].Draw(glyph);
    if (picture.Width == 0) return place;
    const std::optional<GlyphPacker::Position> position = _packer.Allocate(picture.Width, picture.Height);
    if (!position) {
        Log::Warning("[Label] The glyph page is full");
        if (glyph != 0) place = GetOrDraw(face, 0);  // show the box for missing characters instead
        return place;
    }

    // Copy the picture to the page. Its rows are stored from the top, those of a texture from the bottom.
    GrowAtlas(position->Y + picture.Height);
    const std::span<Rgba8> page = _atlas->PixelData();
    for (int row = 0; row < picture.Height; ++row) {
        const auto* from = picture.Distances.data() + row * picture.Width;
        auto to = page.begin() + (position->Y + picture.Height - 1 - row) * GlyphAtlasSize + position->X;
        for (int column = 0; column < picture.Width; ++column) *to++ = Grey(from[column]);
    }
    _dirtyFrom = std::min(_dirtyFrom, position->Y);
    _dirtyTo = std::max(_dirtyTo, position->Y + picture.Height);

    constexpr float em = GlyphDistanceField::PixelsPerEm;
    const auto width = static_cast<float>(picture.Width), height = static_cast<float>(picture.Height);
    place.Box = {static_cast<float>(picture.Left) / em, (static_cast<float>(picture.Top) - height) / em, width / em, height / em};
    place.UVRect = {static_cast<float>(position->X) / GlyphAtlasSize, static_cast<float>(position->Y) / GlyphAtlasSize,
                    width / GlyphAtlasSize, height / GlyphAtlasSize};
    return place;
}

void Fonts::UploadChanges() {
    if (_dirtyFrom >= _dirtyTo) return;
    _atlas->Apply(_dirtyFrom, _dirtyTo - _dirtyFrom);
    _dirtyFrom = GlyphAtlasSize;
    _dirtyTo = 0;
}

// The page starts with an eighth of its full height: English and German need only 180 rows, Chinese needs 1,600.
void Fonts::GrowAtlas(int height) {
    if (!_atlas) {
        _atlas = PixelTexture::Make(GlyphAtlasSize, GlyphAtlasSize / 8);
        SetGlyphAtlas(_atlas, [] { Instance().UploadChanges(); });
    }
    while (height > _atlas->Height()) {
        const std::vector<Rgba8> drawn(_atlas->PixelData().begin(), _atlas->PixelData().end());
        _atlas->Resize(GlyphAtlasSize, _atlas->Height() * 2, _atlas->Format());
        std::ranges::copy(drawn, _atlas->PixelData().begin());
    }
}

}  // namespace Engine
