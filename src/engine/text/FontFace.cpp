#include "engine/text/FontFace.h"
#include <ft2build.h>
#include <algorithm>
#include <cmath>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include <hb.h>

namespace Engine {

namespace {

constexpr int spread = GlyphDistanceField::Spread;

struct Point {
    float X, Y;
};
struct Line {
    Point From, To;
};

// A glyph's outline in pixels, with its curves divided into straight lines.
class Outline {
public:
    explicit Outline(FT_Outline& outline) {
        const FT_Outline_Funcs functions{&MoveTo, &LineTo, &QuadraticTo, &CubicTo, 0, 0};
        FT_Outline_Decompose(&outline, &functions, this);
    }
    const std::vector<Line>& Lines() const { return _lines; }

private:
    static constexpr int segmentsPerCurve = 6;

    static Point ToPoint(const FT_Vector* vector) { return {static_cast<float>(vector->x) / 64, static_cast<float>(vector->y) / 64}; }
    void Add(Point to) {
        _lines.push_back({_pen, to});
        _pen = to;
    }

    static int MoveTo(const FT_Vector* to, void* user) {
        static_cast<Outline*>(user)->_pen = ToPoint(to);
        return 0;
    }
    static int LineTo(const FT_Vector* to, void* user) {
        static_cast<Outline*>(user)->Add(ToPoint(to));
        return 0;
    }
    static int QuadraticTo(const FT_Vector* control, const FT_Vector* to, void* user) {
        auto& self = *static_cast<Outline*>(user);
        const Point a = self._pen, b = ToPoint(control), c = ToPoint(to);
        for (int i = 1; i <= segmentsPerCurve; ++i) {
            const float t = static_cast<float>(i) / segmentsPerCurve, s = 1 - t;
            self.Add({s * s * a.X + 2 * s * t * b.X + t * t * c.X, s * s * a.Y + 2 * s * t * b.Y + t * t * c.Y});
        }
        return 0;
    }
    static int CubicTo(const FT_Vector* control1, const FT_Vector* control2, const FT_Vector* to, void* user) {
        auto& self = *static_cast<Outline*>(user);
        const Point a = self._pen, b = ToPoint(control1), c = ToPoint(control2), d = ToPoint(to);
        for (int i = 1; i <= segmentsPerCurve; ++i) {
            const float t = static_cast<float>(i) / segmentsPerCurve, s = 1 - t;
            const float wa = s * s * s, wb = 3 * s * s * t, wc = 3 * s * t * t, wd = t * t * t;
            self.Add({wa * a.X + wb * b.X + wc * c.X + wd * d.X, wa * a.Y + wb * b.Y + wc * c.Y + wd * d.Y});
        }
        return 0;
    }

    std::vector<Line> _lines;
    Point _pen{};
};

// Updates the smallest squared distance to the outline for all pixels near the line.
void UpdateDistances(const Line& line, const GlyphDistanceField& picture, std::vector<float>& squaredDistances) {
    const float dx = line.To.X - line.From.X, dy = line.To.Y - line.From.Y;
    const float squaredLength = dx * dx + dy * dy;
    if (squaredLength < 1e-8f) return;
    const auto lowest = [](float a, float b) { return static_cast<int>(std::floor(std::min(a, b))) - spread; };
    const auto highest = [](float a, float b) { return static_cast<int>(std::ceil(std::max(a, b))) + spread; };
    const int firstX = std::max(0, lowest(line.From.X, line.To.X) - picture.Left);
    const int lastX = std::min(picture.Width - 1, highest(line.From.X, line.To.X) - picture.Left);
    const int firstY = std::max(0, picture.Top - highest(line.From.Y, line.To.Y));
    const int lastY = std::min(picture.Height - 1, picture.Top - lowest(line.From.Y, line.To.Y));
    for (int row = firstY; row <= lastY; ++row) {
        const float y = static_cast<float>(picture.Top - row) - 0.5f - line.From.Y;
        for (int column = firstX; column <= lastX; ++column) {
            const float x = static_cast<float>(picture.Left + column) + 0.5f - line.From.X;
            const float projection = std::clamp((x * dx + y * dy) / squaredLength, 0.f, 1.f);
            const float distanceX = x - projection * dx, distanceY = y - projection * dy;
            float& squaredDistance = squaredDistances[static_cast<std::size_t>(row * picture.Width + column)];
            squaredDistance = std::min(squaredDistance, distanceX * distanceX + distanceY * distanceY);
        }
    }
}

std::uint8_t EncodeDistance(float distance) {  // in pixels, positive inside the glyph
    return static_cast<std::uint8_t>(std::clamp(128 + distance * 127 / spread, 0.f, 255.f));
}

// The picture of every character if the font could not be read: an empty box, half an em wide.
GlyphDistanceField DrawBox() {
    constexpr float halfWidth = 9, halfHeight = 15, halfStroke = 1.5f, centerX = 12, centerY = 16;
    GlyphDistanceField picture{.Left = -spread, .Top = 32 + spread, .Width = 24 + 2 * spread, .Height = 32 + 2 * spread, .Distances = {}};
    for (int row = 0; row < picture.Height; ++row) {
        for (int column = 0; column < picture.Width; ++column) {
            const float x = std::abs(static_cast<float>(picture.Left + column) + 0.5f - centerX) - halfWidth;
            const float y = std::abs(static_cast<float>(picture.Top - row) - 0.5f - centerY) - halfHeight;
            const float distanceToRectangle = std::hypot(std::max(x, 0.f), std::max(y, 0.f)) + std::min(std::max(x, y), 0.f);
            picture.Distances.push_back(EncodeDistance(halfStroke - std::abs(distanceToRectangle)));
        }
    }
    return picture;
}

}  // namespace

FontFace::FontFace(std::string bytes) : _bytes(std::move(bytes)) {
    FT_Init_FreeType(&_library);
    const auto* data = reinterpret_cast<const FT_Byte*>(_bytes.data());
    if (FT_New_Memory_Face(_library, data, static_cast<FT_Long>(_bytes.size()), 0, &_face) != 0) _face = nullptr;
    if (_face && (!FT_IS_SCALABLE(_face) || FT_Set_Pixel_Sizes(_face, 0, GlyphDistanceField::PixelsPerEm) != 0)) {
        FT_Done_Face(_face);
        _face = nullptr;
    }
    if (!_face) {
        _shaper = hb_font_create(hb_face_get_empty());
        return;
    }
    hb_blob_t* blob = hb_blob_create(_bytes.data(), static_cast<unsigned>(_bytes.size()), HB_MEMORY_MODE_READONLY, nullptr, nullptr);
    hb_face_t* face = hb_face_create(blob, 0);
    _shaper = hb_font_create(face);
    hb_face_destroy(face);
    hb_blob_destroy(blob);
    _unitsPerEm = static_cast<float>(_face->units_per_EM);
    _ascender = static_cast<float>(_face->ascender) / _unitsPerEm;
    _descender = static_cast<float>(-_face->descender) / _unitsPerEm;
}

FontFace::~FontFace() {
    hb_font_destroy(_shaper);
    if (_face) FT_Done_Face(_face);
    FT_Done_FreeType(_library);
}

bool FontFace::IsBold() const { return _face && (_face->style_flags & FT_STYLE_FLAG_BOLD) != 0; }
bool FontFace::HasGlyph(char32_t character) const { return _face && FT_Get_Char_Index(_face, character) != 0; }

// Computes the distance field from the outline, because FreeType's own distance fields take a hundred times as long.
GlyphDistanceField FontFace::Draw(unsigned glyph) const {
    if (!_face) return DrawBox();
    GlyphDistanceField picture;
    if (FT_Load_Glyph(_face, glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0) return picture;
    FT_GlyphSlot slot = _face->glyph;
    const Outline outline(slot->outline);
    if (FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL) != 0 || slot->bitmap.width == 0) return picture;

    const FT_Bitmap& bitmap = slot->bitmap;
    const int width = static_cast<int>(bitmap.width), height = static_cast<int>(bitmap.rows);
    picture.Left = slot->bitmap_left - spread;
    picture.Top = slot->bitmap_top + spread;
    picture.Width = width + 2 * spread;
    picture.Height = height + 2 * spread;
    const auto count = static_cast<std::size_t>(picture.Width * picture.Height);
    std::vector<float> squaredDistances(count, static_cast<float>(spread * spread));
    for (const Line& line : outline.Lines()) UpdateDistances(line, picture, squaredDistances);

    // The lines only tell how far away the edge is; the rendered bitmap tells on which side of it a pixel lies.
    picture.Distances.resize(count);
    for (std::size_t i = 0; i < count; ++i) {
        const int x = static_cast<int>(i) % picture.Width - spread, y = static_cast<int>(i) / picture.Width - spread;
        const bool isInside = x >= 0 && y >= 0 && x < width && y < height && bitmap.buffer[y * bitmap.pitch + x] >= 128;
        const float distance = std::sqrt(squaredDistances[i]);
        picture.Distances[i] = EncodeDistance(isInside ? distance : -distance);
    }
    return picture;
}

}  // namespace Engine
