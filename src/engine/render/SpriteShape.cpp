#include "engine/render/SpriteShape.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include FT_STROKER_H

#include "engine/content/Content.h"
#include "engine/core/Log.h"
#include "engine/core/Math.h"
#include "engine/core/Resettable.h"
#include "engine/core/TypeBuilder.h"
#include "engine/text/FontFile.h"

namespace Engine {

void SpriteShape::Describe(TypeBuilder<SpriteShape>& type) {
    type.Field<&SpriteShape::StarCenter>("Star")
        .Field<&SpriteShape::EllipseCenter>("Ellipse")
        .Field<&SpriteShape::Box>("Box")
        .Field<&SpriteShape::Path>("Path")
        .Field<&SpriteShape::Text>("Text")
        .Field<&SpriteShape::TextPosition>("At")
        .Field<&SpriteShape::Radius>("Radius")
        .Field<&SpriteShape::Stretch>("Stretch")
        .Field<&SpriteShape::TipCount>("Points")
        .Field<&SpriteShape::RadiusVariation>("Jag")
        .Field<&SpriteShape::Rotation>("Turn")
        .Field<&SpriteShape::CornerRadius>("Round")
        .Field<&SpriteShape::IsOpenPath>("Open")
        .Field<&SpriteShape::FontSize>("Size")
        .Field<&SpriteShape::BaselineSlope>("Rise")
        .Field<&SpriteShape::Fill>("Fill")
        .Field<&SpriteShape::StrokeWidth>("Ink")
        .Field<&SpriteShape::StrokeColor>("InkColor");
}

namespace {

constexpr char LetteringFont[] = "Fonts/Bangers";

struct FreeTypeObjects {
    FT_Library Library = nullptr;
    FT_Stroker Stroker = nullptr;
    FT_Face Face = nullptr;  // null if the font is missing; then no text is drawn
    std::string FontBytes;   // contents of the font file, which Face reads as long as it exists

    FreeTypeObjects() {
        FT_Init_FreeType(&Library);
        FT_Stroker_New(Library, &Stroker);
        if (const Ref<FontFile> file = Content::Load<FontFile>(LetteringFont)) FontBytes = file->Bytes();
        const auto* bytes = reinterpret_cast<const FT_Byte*>(FontBytes.data());
        const FT_Error error = FT_New_Memory_Face(Library, bytes, static_cast<FT_Long>(FontBytes.size()), 0, &Face);
        if (error) Log::Warning("Sprites are drawn without text: there is no font '" + std::string(LetteringFont) + "'");
    }
    ~FreeTypeObjects() {
        if (Face) FT_Done_Face(Face);
        FT_Stroker_Done(Stroker);
        FT_Done_FreeType(Library);
    }
};
FreeTypeObjects& SharedFreeType() {
    static constinit Resettable<FreeTypeObjects> objects;
    return *objects;
}

// FreeType measures lengths in 1/64 pixels.
FT_Pos ToFreeTypeLength(float pixels) { return std::lround(pixels * 64); }

// The points of a closed line, or of an open Path. The tag of a point tells whether the point is on the line or is a control point of a
// curve.
struct Contour {
    std::vector<Vec2> Points;
    std::vector<char> Tags;
    void Add(Vec2 point, int tag = FT_CURVE_TAG_ON) {
        Points.push_back(point);
        Tags.push_back(static_cast<char>(tag));
    }
};

// Owns the memory of an FT_Outline.
class OwnedOutline {
public:
    explicit OwnedOutline(const Contour& contour) : OwnedOutline(static_cast<int>(contour.Points.size()), /*contourCount=*/1) {
        for (std::size_t i = 0; i < contour.Points.size(); ++i) {
            Outline.points[i] = {ToFreeTypeLength(contour.Points[i].x), ToFreeTypeLength(contour.Points[i].y)};
            Outline.tags[i] = contour.Tags[i];
        }
        Outline.contours[0] = static_cast<short>(contour.Points.size() - 1);  // index of the last point
    }
    OwnedOutline(int pointCount, int contourCount) { FT_Outline_New(SharedFreeType().Library, pointCount, contourCount, &Outline); }
    explicit OwnedOutline(const FT_Outline& original) : OwnedOutline(original.n_points, original.n_contours) {
        FT_Outline_Copy(&original, &Outline);
    }
    ~OwnedOutline() { FT_Outline_Done(SharedFreeType().Library, &Outline); }
    OwnedOutline(const OwnedOutline&) = delete;
    OwnedOutline& operator=(const OwnedOutline&) = delete;

    FT_Outline Outline;
};

// Returns a number from 0 to 1, and changes the seed for the next number.
float NextRandomNumber(std::uint32_t& seed) {
    seed = seed * 1664525u + 1013904223u;
    return static_cast<float>(seed >> 8) / 16777216.f;  // maps 24 bits to 0..1
}

Contour StarContour(const SpriteShape& shape) {
    const int rayCount = std::max(shape.TipCount, 2);
    const int tipTag = shape.CornerRadius > 0 ? FT_CURVE_TAG_CONIC : FT_CURVE_TAG_ON;  // a conic control point makes the tip round
    const float tipVariation = shape.RadiusVariation;
    const float valleyVariation = tipVariation * 0.3f;  // the valleys are less uneven than the tips

    // Tips have even indices, valleys odd ones.
    const auto pointAt = [&](int index, float radius) {
        const float angle = glm::radians(shape.Rotation) + static_cast<float>(index) * glm::pi<float>() / static_cast<float>(rayCount);
        const Vec2 direction(std::cos(angle), std::sin(angle));
        return *shape.StarCenter + direction * radius * shape.Stretch;
    };

    Contour contour;
    std::uint32_t seed = 7;  // start of the random numbers; constant, so that the star always looks the same
    for (int ray = 0; ray < rayCount; ++ray) {
        const float tipRadius = shape.Radius.y * (1 - tipVariation * NextRandomNumber(seed));
        const float valleyRadius = shape.Radius.x * (1 - valleyVariation * NextRandomNumber(seed));
        contour.Add(pointAt(2 * ray, tipRadius), tipTag);
        contour.Add(pointAt(2 * ray + 1, valleyRadius));
    }
    return contour;
}

// Adds a quarter of an ellipse. `start` and `end` are relative to the corner.
void AddRoundCorner(Contour& contour, Vec2 corner, Vec2 start, Vec2 end) {
    constexpr float ControlPoint = 0.4477f;  // distance from the corner to the control points of a quarter circle with radius 1
    contour.Add(corner + start);
    contour.Add(corner + start * ControlPoint, FT_CURVE_TAG_CUBIC);
    contour.Add(corner + end * ControlPoint, FT_CURVE_TAG_CUBIC);
    contour.Add(corner + end);
}

// Returns a box with elliptical corners. If their radius is half the size of the box, the result is an ellipse.
Contour RoundedBoxContour(Vec2 min, Vec2 max, Vec2 radius) {
    radius = glm::min(radius, (max - min) * 0.5f);
    const Vec2 right(radius.x, 0), up(0, radius.y);
    const bool isRound = radius.x > 0;

    // The curve at a corner begins on one side of the box and ends on the next one. Both points are relative to the corner.
    Contour contour;
    const auto addCorner = [&](Vec2 corner, Vec2 start, Vec2 end) {
        if (isRound)
            AddRoundCorner(contour, corner, start, end);
        else
            contour.Add(corner);
    };
    addCorner(min, right, up);              // lower left
    addCorner({min.x, max.y}, -up, right);  // upper left
    addCorner(max, -right, -up);            // upper right
    addCorner({max.x, min.y}, up, -right);  // lower right
    return contour;
}

Contour PathContour(const SpriteShape& shape) {
    const int tag = shape.CornerRadius > 0 ? FT_CURVE_TAG_CONIC : FT_CURVE_TAG_ON;
    Contour contour;
    for (Vec2 point : shape.Path) contour.Add(point, tag);
    if (shape.IsOpenPath && !contour.Tags.empty()) contour.Tags.front() = contour.Tags.back() = FT_CURVE_TAG_ON;
    return contour;
}

void Rotate(Contour& contour, Vec2 center, float degrees) {
    const float cosine = std::cos(glm::radians(degrees)), sine = std::sin(glm::radians(degrees));
    for (Vec2& point : contour.Points) {
        const Vec2 offset = point - center;
        point = center + Vec2(offset.x * cosine - offset.y * sine, offset.x * sine + offset.y * cosine);
    }
}

Contour UnrotatedContour(const SpriteShape& shape) {
    if (shape.EllipseCenter) {  // an ellipse is a box whose corners are as large as possible
        const Vec2 center = *shape.EllipseCenter;
        return RoundedBoxContour(center - shape.Radius, center + shape.Radius, shape.Radius);
    }
    if (shape.Box) return RoundedBoxContour(shape.Box->Min(), shape.Box->Max(), Vec2(shape.CornerRadius));
    return PathContour(shape);
}

Vec2 CenterOf(const SpriteShape& shape) {
    if (shape.EllipseCenter) return *shape.EllipseCenter;
    if (shape.Box) return (shape.Box->Min() + shape.Box->Max()) * 0.5f;

    // The center of a path is the average of its points.
    Vec2 center(0);
    for (Vec2 point : shape.Path) center += point / static_cast<float>(shape.Path.size());
    return center;
}

Contour ContourOf(const SpriteShape& shape) {
    if (shape.StarCenter) return StarContour(shape);  // StarContour() has already rotated the star
    Contour contour = UnrotatedContour(shape);
    if (shape.Rotation != 0) Rotate(contour, CenterOf(shape), shape.Rotation);
    return contour;
}

// Draws outlines on top of each other into a bitmap. The colours of the bitmap are premultiplied until FinishBitmap() is called.
class Canvas {
public:
    Canvas(int width, int height) : _bitmap{width, height, std::vector<Rgba8>(static_cast<std::size_t>(width) * height)} {}

    void Fill(FT_Outline& outline, Color color) {
        if (color.a <= 0) return;
        _color = color;
        FT_Raster_Params params{};
        params.flags = FT_RASTER_FLAG_AA | FT_RASTER_FLAG_DIRECT | FT_RASTER_FLAG_CLIP;
        params.clip_box = {0, 0, _bitmap.Width, _bitmap.Height};
        params.user = this;
        params.gray_spans = [](int y, int count, const FT_Span* spans, void* canvas) {
            static_cast<Canvas*>(canvas)->BlendSpans(y, {spans, spans + count});
        };
        FT_Outline_Render(SharedFreeType().Library, &outline, &params);  // calls gray_spans for the pixels that the outline covers
    }

    void Stroke(FT_Outline& outline, float radius, Color color, bool isOpen = false) {
        if (radius <= 0) return;
        FT_Stroker stroker = SharedFreeType().Stroker;
        FT_Stroker_Set(stroker, ToFreeTypeLength(radius), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
        const FT_Error error = FT_Stroker_ParseOutline(stroker, &outline, isOpen);
        if (error) return;

        FT_UInt pointCount = 0, contourCount = 0;
        FT_Stroker_GetCounts(stroker, &pointCount, &contourCount);
        OwnedOutline line(static_cast<int>(pointCount), static_cast<int>(contourCount));
        line.Outline.n_points = line.Outline.n_contours = 0;  // FT_Stroker_Export() appends points, so clear the outline first
        FT_Stroker_Export(stroker, &line.Outline);
        Fill(line.Outline, color);
    }

    // Converts the premultiplied colours to normal ones, as a PixelTexture needs them. The canvas cannot be used afterwards.
    Bitmap FinishBitmap() {
        for (Rgba8& pixel : _bitmap.Pixels) {
            if (pixel.a == 0 || pixel.a == 255) continue;
            const auto unpremultiply = [alpha = pixel.a](std::uint8_t channel) {
                return static_cast<std::uint8_t>(std::min((channel * 255 + alpha / 2) / alpha, 255));
            };
            pixel.r = unpremultiply(pixel.r);
            pixel.g = unpremultiply(pixel.g);
            pixel.b = unpremultiply(pixel.b);
        }
        return std::move(_bitmap);
    }

private:
    static void BlendPixel(Rgba8& pixel, Rgba8 source) {
        const auto blend = [transparency = 255 - source.a](std::uint8_t& existing, std::uint8_t added) {
            existing = static_cast<std::uint8_t>(added + (existing * transparency + 127) / 255);
        };
        blend(pixel.r, source.r);
        blend(pixel.g, source.g);
        blend(pixel.b, source.b);
        blend(pixel.a, source.a);
    }

    void BlendSpans(int y, std::span<const FT_Span> spans) {
        Rgba8* row = _bitmap.Pixels.data() + static_cast<std::size_t>(y) * _bitmap.Width;
        for (const FT_Span& span : spans) {
            const float alpha = _color.a * static_cast<float>(span.coverage) / 255;
            const Rgba8 source(Color(_color.r * alpha, _color.g * alpha, _color.b * alpha, alpha));
            if (source.a == 255) {
                std::fill_n(row + span.x, span.len, source);
                continue;
            }
            for (int x = span.x; x < span.x + span.len; ++x) BlendPixel(row[x], source);
        }
    }

    Bitmap _bitmap;
    Color _color;  // the colour with which Fill() is drawing; BlendSpans() reads it
};

void DrawContour(Canvas& canvas, const SpriteShape& shape) {
    const Contour contour = ContourOf(shape);
    if (contour.Points.size() < 2) return;
    OwnedOutline line(contour);

    // Draw the ink line first. If the path is closed, the fill then covers the inner half of the line.
    canvas.Stroke(line.Outline, shape.StrokeWidth, shape.StrokeColor, shape.IsOpenPath);
    if (!shape.IsOpenPath) canvas.Fill(line.Outline, shape.Fill);
}

// Loads the outline of a letter to face->glyph. Returns the distance to the next letter in pixels.
float LoadLetter(FT_Face face, char letter) {
    constexpr float Spacing = 0.06f;  // additional space in em, for the ink between the letters
    FT_Load_Char(face, static_cast<unsigned char>(letter), FT_LOAD_NO_BITMAP | FT_LOAD_NO_HINTING);
    return static_cast<float>(face->glyph->advance.x) / 64 + Spacing * face->size->metrics.x_ppem;
}

// Calls draw(outline) for each letter of a text. The outline already has the position, size and baseline slope of the shape.
template <class Draw> void ForEachLetter(const SpriteShape& shape, Draw draw) {
    FT_Face face = SharedFreeType().Face;
    if (!face) return;
    FT_Set_Pixel_Sizes(face, 0, static_cast<FT_UInt>(std::max(shape.FontSize, 1.f)));
    float textWidth = 0;
    for (char letter : shape.Text) textWidth += LoadLetter(face, letter);

    constexpr FT_Fixed One = 0x10000;
    const FT_Matrix matrix{One, 0, std::lround(shape.BaselineSlope * One), One};
    float x = -textWidth / 2;
    for (char letter : shape.Text) {
        const float advance = LoadLetter(face, letter);
        OwnedOutline letterOutline(face->glyph->outline);
        FT_Outline& outline = letterOutline.Outline;
        FT_Outline_Transform(&outline, &matrix);
        FT_Outline_Translate(&outline, ToFreeTypeLength(shape.TextPosition.x + x),
                             ToFreeTypeLength(shape.TextPosition.y + x * shape.BaselineSlope));
        draw(outline);
        x += advance;
    }
}

void DrawText(Canvas& canvas, const SpriteShape& shape) {
    // Draw the ink of all letters first, so that the ink does not cover neighbouring letters.
    ForEachLetter(shape, [&](FT_Outline& letter) {
        canvas.Stroke(letter, shape.StrokeWidth, shape.StrokeColor);
        if (shape.StrokeWidth > 0) canvas.Fill(letter, shape.StrokeColor);
    });
    ForEachLetter(shape, [&](FT_Outline& letter) { canvas.Fill(letter, shape.Fill); });
}

}  // namespace

Bitmap DrawShapes(int width, int height, std::span<const SpriteShape> shapes) {
    Canvas canvas(width, height);
    for (const SpriteShape& shape : shapes) {
        if (shape.Text.empty()) {
            DrawContour(canvas, shape);
        } else {
            DrawText(canvas, shape);
        }
    }
    return canvas.FinishBitmap();
}

}  // namespace Engine
