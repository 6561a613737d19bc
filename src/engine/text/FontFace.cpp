#include "engine/text/FontFace.h"
#include <ft2build.h>
#include <algorithm>
#include <cmath>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include <hb.h>

namespace Engine {

namespace {

constexpr int distanceSpread = GlyphDistanceField::Spread;  // in pixels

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
    static constexpr int segmentsPerCubic = 6;
    static constexpr int segmentsPerQuadratic = 3;  // fonts use two or more of these curves where one cubic curve would do

    static Point ToPoint(const FT_Vector* vector) {
        constexpr float unitsPerPixel = 64;
        return {static_cast<float>(vector->x) / unitsPerPixel, static_cast<float>(vector->y) / unitsPerPixel};
    }
    void AddLineTo(Point end) {
        _lines.push_back({_pen, end});
        _pen = end;
    }

    // FreeType calls the following functions for each part of the outline. `user` is the Outline object. Returning 0 means success.
    static int MoveTo(const FT_Vector* end, void* user) {
        static_cast<Outline*>(user)->_pen = ToPoint(end);
        return 0;
    }
    static int LineTo(const FT_Vector* end, void* user) {
        static_cast<Outline*>(user)->AddLineTo(ToPoint(end));
        return 0;
    }
    static int QuadraticTo(const FT_Vector* control, const FT_Vector* end, void* user) {
        auto& outline = *static_cast<Outline*>(user);
        const Point p0 = outline._pen, p1 = ToPoint(control), p2 = ToPoint(end);
        for (int i = 1; i <= segmentsPerQuadratic; ++i) {
            const float t = static_cast<float>(i) / segmentsPerQuadratic, s = 1 - t;
            const float w0 = s * s, w1 = 2 * s * t, w2 = t * t;  // weights of the three points
            outline.AddLineTo({w0 * p0.X + w1 * p1.X + w2 * p2.X, w0 * p0.Y + w1 * p1.Y + w2 * p2.Y});
        }
        return 0;
    }
    static int CubicTo(const FT_Vector* control1, const FT_Vector* control2, const FT_Vector* end, void* user) {
        auto& outline = *static_cast<Outline*>(user);
        const Point p0 = outline._pen, p1 = ToPoint(control1), p2 = ToPoint(control2), p3 = ToPoint(end);
        for (int i = 1; i <= segmentsPerCubic; ++i) {
            const float t = static_cast<float>(i) / segmentsPerCubic, s = 1 - t;
            const float w0 = s * s * s, w1 = 3 * s * s * t, w2 = 3 * s * t * t, w3 = t * t * t;  // weights of the four points
            outline.AddLineTo({w0 * p0.X + w1 * p1.X + w2 * p2.X + w3 * p3.X, w0 * p0.Y + w1 * p1.Y + w2 * p2.Y + w3 * p3.Y});
        }
        return 0;
    }

    std::vector<Line> _lines;
    Point _pen{};
};

// Returns true if the glyph covers at least half of the pixel. Pixels outside the bitmap are not covered.
bool IsInsideGlyph(const FT_Bitmap& bitmap, int x, int y) {
    constexpr int halfCoverage = 128;
    const bool isInBitmap = x >= 0 && y >= 0 && x < static_cast<int>(bitmap.width) && y < static_cast<int>(bitmap.rows);
    return isInBitmap && bitmap.buffer[y * bitmap.pitch + x] >= halfCoverage;
}

float SquaredDistance(Point point, const Line& line) {
    const float dx = line.To.X - line.From.X, dy = line.To.Y - line.From.Y;  // from the start of the line to its end
    const float x = point.X - line.From.X, y = point.Y - line.From.Y;
    // Position of the nearest point on the line: 0 at its start, 1 at its end.
    const float lineFraction = std::clamp((x * dx + y * dy) / (dx * dx + dy * dy), 0.f, 1.f);
    const float distanceX = x - lineFraction * dx, distanceY = y - lineFraction * dy;
    return distanceX * distanceX + distanceY * distanceY;
}

struct PixelRange {
    int FirstColumn, LastColumn, FirstRow, LastRow;
};

// Returns the bounding box of the line, extended by distanceSpread on all sides. The distance of all other pixels from the line is greater
// than distanceSpread.
PixelRange PixelsNear(const Line& line, const GlyphDistanceField& field) {
    const int minX = static_cast<int>(std::floor(std::min(line.From.X, line.To.X))) - distanceSpread;
    const int maxX = static_cast<int>(std::ceil(std::max(line.From.X, line.To.X))) + distanceSpread;
    const int minY = static_cast<int>(std::floor(std::min(line.From.Y, line.To.Y))) - distanceSpread;
    const int maxY = static_cast<int>(std::ceil(std::max(line.From.Y, line.To.Y))) + distanceSpread;
    return {.FirstColumn = std::max(0, minX - field.Left),
            .LastColumn = std::min(field.Width - 1, maxX - field.Left),
            .FirstRow = std::max(0, field.Top - maxY),
            .LastRow = std::min(field.Height - 1, field.Top - minY)};
}

// Returns the center of a pixel of the field, relative to the pen.
Point PixelCenter(const GlyphDistanceField& field, int row, int column) {
    return {static_cast<float>(field.Left + column) + 0.5f, static_cast<float>(field.Top - row) - 0.5f};
}

// SquaredDistance() divides by the squared length of a line, which must not be zero.
bool IsTooShort(const Line& line) {
    const float lengthX = line.To.X - line.From.X, lengthY = line.To.Y - line.From.Y;
    constexpr float minSquaredLength = 1e-8f;
    return lengthX * lengthX + lengthY * lengthY < minSquaredLength;
}

// Updates the squared distances of the pixels that are closer to this line than to all previous lines.
void LowerDistancesNearLine(const Line& line, const GlyphDistanceField& field, std::vector<float>& squaredDistances) {
    if (IsTooShort(line)) return;

    const PixelRange range = PixelsNear(line, field);
    for (int row = range.FirstRow; row <= range.LastRow; ++row) {
        for (int column = range.FirstColumn; column <= range.LastColumn; ++column) {
            float& squaredDistance = squaredDistances[static_cast<std::size_t>(row * field.Width + column)];
            squaredDistance = std::min(squaredDistance, SquaredDistance(PixelCenter(field, row, column), line));
        }
    }
}

std::uint8_t EncodeDistance(float distance) {  // `distance` is in pixels, and positive inside the glyph
    return static_cast<std::uint8_t>(std::clamp(128 + distance * 127 / distanceSpread, 0.f, 255.f));
}

// Returns a distance field that has a position and a size, but no distances yet. The field extends beyond the glyph by distanceSpread on
// all sides.
GlyphDistanceField MakeFieldAround(int glyphLeft, int glyphTop, int glyphWidth, int glyphHeight) {
    GlyphDistanceField field;
    field.Left = glyphLeft - distanceSpread;
    field.Top = glyphTop + distanceSpread;
    field.Width = glyphWidth + 2 * distanceSpread;
    field.Height = glyphHeight + 2 * distanceSpread;
    return field;
}

// Returns the distance of a point from the border of the box that DrawMissingGlyph() draws, negative inside the box.
float SignedDistanceToBox(Point point) {
    constexpr float halfBoxWidth = 9, halfBoxHeight = 15, centerX = 12, centerY = 16;

    // Distance from the nearest edge on each axis, negative between the two edges.
    const float distanceX = std::abs(point.X - centerX) - halfBoxWidth;
    const float distanceY = std::abs(point.Y - centerY) - halfBoxHeight;

    // distanceOutside is 0 for points inside the box, and distanceInside is 0 for points outside.
    const float distanceOutside = std::hypot(std::max(distanceX, 0.f), std::max(distanceY, 0.f));
    const float distanceInside = std::min(std::max(distanceX, distanceY), 0.f);
    return distanceOutside + distanceInside;
}

// Draws the empty box that replaces the glyphs of an unreadable font.
GlyphDistanceField DrawMissingGlyph() {
    constexpr int left = 0, top = 32, width = 24, height = 32;  // of the glyph, in pixels
    constexpr float halfStroke = 1.5f;
    GlyphDistanceField field = MakeFieldAround(left, top, width, height);
    for (int row = 0; row < field.Height; ++row) {
        for (int column = 0; column < field.Width; ++column) {
            // Only the border of the box is drawn.
            const float distanceToBorder = std::abs(SignedDistanceToBox(PixelCenter(field, row, column)));
            const float distanceInsideStroke = halfStroke - distanceToBorder;  // negative outside
            field.Distances.push_back(EncodeDistance(distanceInsideStroke));
        }
    }
    return field;
}

// Returns the squared distance of each pixel from the outline, limited to the square of distanceSpread.
std::vector<float> FindSquaredDistances(const Outline& outline, const GlyphDistanceField& field) {
    const auto pixelCount = static_cast<std::size_t>(field.Width * field.Height);
    std::vector<float> squaredDistances(pixelCount, static_cast<float>(distanceSpread * distanceSpread));
    for (const Line& line : outline.Lines()) LowerDistancesNearLine(line, field, squaredDistances);
    return squaredDistances;
}

// Returns null if the font cannot be read or has no outlines.
FT_Face OpenFace(FT_Library library, const std::string& bytes) {
    const auto* data = reinterpret_cast<const FT_Byte*>(bytes.data());
    FT_Face face = nullptr;
    const FT_Error openError = FT_New_Memory_Face(library, data, static_cast<FT_Long>(bytes.size()), 0, &face);
    if (openError != 0) return nullptr;

    const bool hasOutlines = FT_IS_SCALABLE(face);  // bitmap fonts have none, but RenderGlyph() needs them
    if (!hasOutlines || FT_Set_Pixel_Sizes(face, 0, GlyphDistanceField::PixelsPerEm) != 0) {
        FT_Done_Face(face);
        return nullptr;
    }
    return face;
}

hb_font_t* MakeShaper(const std::string& bytes) {
    // The shaper keeps references to the HarfBuzz face and its data, so both can be released here.
    hb_blob_t* blob = hb_blob_create(bytes.data(), static_cast<unsigned>(bytes.size()), HB_MEMORY_MODE_READONLY, nullptr, nullptr);
    hb_face_t* face = hb_face_create(blob, 0);
    hb_font_t* shaper = hb_font_create(face);
    hb_face_destroy(face);
    hb_blob_destroy(blob);
    return shaper;
}

}  // namespace

FontFace::FontFace(std::string bytes) : _bytes(std::move(bytes)) {
    FT_Init_FreeType(&_library);
    _face = OpenFace(_library, _bytes);
    if (!_face) {
        // The file is not a usable font. The shaper stays empty, and RenderGlyph() draws a box for each glyph.
        _shaper = hb_font_create(hb_face_get_empty());
        return;
    }

    _shaper = MakeShaper(_bytes);

    // Convert the sizes to em.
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

// Stores the distances from the outline in the field: positive for pixels inside the glyph, negative for pixels outside. The bitmap shows
// which pixels are inside.
static void SetSignedDistances(GlyphDistanceField& field, const std::vector<float>& squaredDistances, const FT_Bitmap& bitmap) {
    field.Distances.resize(squaredDistances.size());
    for (std::size_t i = 0; i < squaredDistances.size(); ++i) {
        const int x = static_cast<int>(i) % field.Width - distanceSpread, y = static_cast<int>(i) / field.Width - distanceSpread;
        const float distance = std::sqrt(squaredDistances[i]);
        field.Distances[i] = EncodeDistance(IsInsideGlyph(bitmap, x, y) ? distance : -distance);
    }
}

GlyphDistanceField FontFace::RenderGlyph(unsigned glyphIndex) const {
    if (!_face) return DrawMissingGlyph();

    const FT_Error loadError = FT_Load_Glyph(_face, glyphIndex, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP);
    if (loadError != 0) return {};
    FT_GlyphSlot slot = _face->glyph;
    const Outline outline(slot->outline);  // copied before FT_Render_Glyph() changes the slot

    const FT_Error renderError = FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL);
    if (renderError != 0) return {};
    const FT_Bitmap& bitmap = slot->bitmap;
    if (bitmap.width == 0) return {};  // for example, a space

    GlyphDistanceField field =
        MakeFieldAround(slot->bitmap_left, slot->bitmap_top, static_cast<int>(bitmap.width), static_cast<int>(bitmap.rows));
    const std::vector<float> squaredDistances = FindSquaredDistances(outline, field);
    SetSignedDistances(field, squaredDistances, bitmap);
    return field;
}

}  // namespace Engine
