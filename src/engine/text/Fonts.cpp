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

constexpr GlyphPlace undrawn{.Box = {}, .Coordinates = {0, 0, -1, -1}};

Rgba8 Grey(std::uint8_t value) {
    Rgba8 color;
    color.r = color.g = color.b = value;
    color.a = 255;
    return color;
}

constexpr const char* ownFaces[] = {"Fonts/ComicNeue-Regular", "Fonts/ComicNeue-Bold"};

}  // namespace

std::optional<GlyphRows::Place> GlyphRows::Take(int width, int height) {
    if (_x + width >= GlyphPageSize) {
        _x = 1;
        _y += _rowHeight + 1;
        _rowHeight = 0;
    }
    if (_y + height >= GlyphPageSize) return {};
    _rowHeight = std::max(_rowHeight, height);
    return Place{std::exchange(_x, _x + width + 1), _y};
}

Fonts& Fonts::Shared() {
    static constinit ProcessState<Fonts> fonts;
    return *fonts;
}

Fonts::Fonts() : _buffer(hb_buffer_create()) {
    std::vector<Ref<FontFile>> others = Content::LoadAll<FontFile>("Fonts");
    for (const char* path : ownFaces) {
        const Ref<FontFile> file = Content::Load<FontFile>(path);
        if (!file) Log::Warning(std::string("[Label] There is no font '") + path + "'");
        _faces.emplace_back(file ? file->Bytes() : "");
        std::erase(others, file);
    }
    for (const Ref<FontFile>& file : others) _faces.emplace_back(file->Bytes());
    _places.resize(_faces.size());
}

Fonts::~Fonts() { hb_buffer_destroy(_buffer); }

std::size_t Fonts::FaceFor(char32_t character, bool bold) const {
    if (_faces[bold].HasGlyph(character)) return bold;
    std::size_t found = bold;
    for (std::size_t i = std::size(ownFaces); i < _faces.size(); ++i) {
        if (!_faces[i].HasGlyph(character)) continue;
        if (_faces[i].IsBold() == bold) return i;
        if (found == std::size_t(bold)) found = i;
    }
    return found;
}

void Fonts::ReportMissing(std::string_view text) {
    const Utf8Character character = FirstCharacter(text);
    if (std::ranges::find(_missing, character.Code) != _missing.end()) return;
    _missing.push_back(character.Code);
    const std::string_view shown = character.IsBroken ? "" : text.substr(0, static_cast<std::size_t>(character.Length));
    Log::Warning(Text::Format("[Label] The font has no character '{0}' (U+{1:X4})", {shown, std::int64_t(character.Code)}));
}

const GlyphPlace& Fonts::Draw(std::size_t face, unsigned glyph) {
    std::vector<GlyphPlace>& places = _places[face];
    if (glyph >= places.size()) places.resize(glyph + 1, undrawn);
    GlyphPlace& place = places[glyph];
    place = {};
    const GlyphPicture picture = _faces[face].Draw(glyph);
    if (picture.Width == 0) return place;
    const std::optional<GlyphRows::Place> room = _rows.Take(picture.Width, picture.Height);
    if (!room) {
        Log::Warning("[Label] The glyph page is full");
        return glyph == 0 ? place : place = Place(face, 0);
    }
    MakeRoom(room->Y + picture.Height);
    const std::span<Rgba8> page = _page->Memory();
    for (int row = 0; row < picture.Height; ++row) {
        const auto* from = picture.Distances.data() + row * picture.Width;
        auto to = page.begin() + (room->Y + picture.Height - 1 - row) * GlyphPageSize + room->X;
        for (int column = 0; column < picture.Width; ++column) *to++ = Grey(from[column]);
    }
    _changedFrom = std::min(_changedFrom, room->Y);
    _changedTo = std::max(_changedTo, room->Y + picture.Height);
    constexpr float em = GlyphPicture::PixelsPerEm;
    const auto width = static_cast<float>(picture.Width), height = static_cast<float>(picture.Height);
    place.Box = {static_cast<float>(picture.Left) / em, (static_cast<float>(picture.Top) - height) / em, width / em, height / em};
    place.Coordinates = {static_cast<float>(room->X) / GlyphPageSize, static_cast<float>(room->Y) / GlyphPageSize, width / GlyphPageSize,
                         height / GlyphPageSize};
    return place;
}

void Fonts::Refresh() {
    if (_changedFrom >= _changedTo) return;
    _page->Apply(_changedFrom, _changedTo - _changedFrom);
    _changedFrom = GlyphPageSize;
    _changedTo = 0;
}

// English and German need 180 rows, Chinese 1,600.
void Fonts::MakeRoom(int height) {
    if (!_page) {
        _page = PixelTexture::Make(GlyphPageSize, GlyphPageSize / 8);
        SetGlyphPage(_page, [] { Shared().Refresh(); });
    }
    while (height > _page->Height()) {
        const std::vector<Rgba8> drawn(_page->Memory().begin(), _page->Memory().end());
        _page->Resize(GlyphPageSize, _page->Height() * 2, _page->Format());
        std::ranges::copy(drawn, _page->Memory().begin());
    }
}

}  // namespace Engine
