#include "engine/render/SpriteShape.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include FT_STROKER_H

#include "engine/content/Content.h"
#include "engine/core/Log.h"
#include "engine/core/Math.h"
#include "engine/core/ProcessState.h"
#include "engine/core/TypeBuilder.h"
#include "engine/text/FontFile.h"

namespace Engine {

void SpriteShape::Describe(TypeBuilder<SpriteShape>& type) {
    type.Field<&SpriteShape::Star>("Star")
        .Field<&SpriteShape::Ellipse>("Ellipse")
        .Field<&SpriteShape::Box>("Box")
        .Field<&SpriteShape::Path>("Path")
        .Field<&SpriteShape::Text>("Text")
        .Field<&SpriteShape::At>("At")
        .Field<&SpriteShape::Radius>("Radius")
        .Field<&SpriteShape::Stretch>("Stretch")
        .Field<&SpriteShape::Points>("Points")
        .Field<&SpriteShape::Jag>("Jag")
        .Field<&SpriteShape::Turn>("Turn")
        .Field<&SpriteShape::Round>("Round")
        .Field<&SpriteShape::Open>("Open")
        .Field<&SpriteShape::Size>("Size")
        .Field<&SpriteShape::Slant>("Slant")
        .Field<&SpriteShape::Rise>("Rise")
        .Field<&SpriteShape::Fill>("Fill")
        .Field<&SpriteShape::Ink>("Ink")
        .Field<&SpriteShape::InkColor>("InkColor");
}

namespace {

constexpr char LetteringFont[] = "Fonts/ComicNeue-Bold";

struct Pen {  // FreeType objects that are shared by all drawing
    FT_Library Library = nullptr;
    FT_Stroker Stroker = nullptr;
    FT_Face Face = nullptr;  // null if the font is missing; text is not drawn then
    std::string Font;        // contents of the font file; Face reads them as long as it exists

    Pen() {
        FT_Init_FreeType(&Library);
        FT_Stroker_New(Library, &Stroker);
        if (const Ref<FontFile> file = Content::Load<FontFile>(LetteringFont)) Font = file->Bytes();
        if (FT_New_Memory_Face(Library, reinterpret_cast<const FT_Byte*>(Font.data()), static_cast<FT_Long>(Font.size()), 0, &Face))
            Log::Warning("Sprites are drawn without text: there is no font '" + std::string(LetteringFont) + "'");
    }
    ~Pen() {
        if (Face) FT_Done_Face(Face);
        FT_Stroker_Done(Stroker);
        FT_Done_FreeType(Library);
    }
};
Pen& SharedPen() {
    static constinit ProcessState<Pen> state;
    return *state;
}

class Outline {
public:
    Outline(int points, int contours) { FT_Outline_New(SharedPen().Library, points, contours, &Shape); }
    explicit Outline(const FT_Outline& copied) : Outline(copied.n_points, copied.n_contours) { FT_Outline_Copy(&copied, &Shape); }
    ~Outline() { FT_Outline_Done(SharedPen().Library, &Shape); }
    Outline(const Outline&) = delete;
    Outline& operator=(const Outline&) = delete;

    FT_Outline Shape;
};

FT_Pos Fixed(float pixels) { return std::lround(pixels * 64); }

struct Contour {  // an outline; Tags tells points on it from the control points of its curves
    std::vector<Vec2> Points;
    std::vector<char> Tags;
    void Add(Vec2 point, int tag = FT_CURVE_TAG_ON) {
        Points.push_back(point);
        Tags.push_back(static_cast<char>(tag));
    }
};

Contour StarContour(const SpriteShape& shape) {
    std::uint32_t seed = 7;  // always the same, so that the sprite always looks the same
    auto random = [&seed] {
        seed = seed * 1664525u + 1013904223u;
        return static_cast<float>(seed >> 8) / 16777216.f;
    };
    Contour contour;
    for (int i = 0; i < std::max(shape.Points, 2) * 2; ++i) {
        const bool isValley = i % 2 == 1;
        const float angle =
            glm::radians(shape.Turn) + static_cast<float>(i) * glm::pi<float>() / static_cast<float>(std::max(shape.Points, 2));
        const float radius = isValley ? shape.Radius.x * (1 - shape.Jag * 0.3f * random()) : shape.Radius.y * (1 - shape.Jag * random());
        const Vec2 direction(std::cos(angle), std::sin(angle));
        contour.Add(*shape.Star + direction * radius * shape.Stretch, !isValley && shape.Round > 0 ? FT_CURVE_TAG_CONIC : FT_CURVE_TAG_ON);
    }
    return contour;
}

// A box with elliptical corners. If their radius is half the size of the box, the result is an ellipse.
Contour RoundedContour(Vec2 min, Vec2 max, Vec2 radius) {
    constexpr float ControlPoint = 0.4477f;  // distance from the corner to the control points of a quarter circle with radius 1
    radius = glm::min(radius, (max - min) * 0.5f);
    Contour contour;
    const Vec2 corners[] = {min, {min.x, max.y}, max, {max.x, min.y}};
    const Vec2 inward[] = {{1, 1}, {1, -1}, {-1, -1}, {-1, 1}};
    for (int i = 0; i < 4; ++i) {
        const Vec2 across = Vec2(inward[i].x * radius.x, 0), along = Vec2(0, inward[i].y * radius.y);
        const Vec2 start = i % 2 ? along : across, end = i % 2 ? across : along;  // of the curve, relative to the corner
        contour.Add(corners[i] + start);
        if (radius.x <= 0) continue;
        contour.Add(corners[i] + start * ControlPoint, FT_CURVE_TAG_CUBIC);
        contour.Add(corners[i] + end * ControlPoint, FT_CURVE_TAG_CUBIC);
        contour.Add(corners[i] + end);
    }
    return contour;
}

Contour ContourOf(const SpriteShape& shape) {
    if (shape.Star) return StarContour(shape);
    Contour contour;
    Vec2 center(0);
    if (shape.Ellipse) {
        center = *shape.Ellipse;
        contour = RoundedContour(center - shape.Radius, center + shape.Radius, shape.Radius);
    } else if (shape.Box) {
        center = (shape.Box->Min() + shape.Box->Max()) * 0.5f;
        contour = RoundedContour(shape.Box->Min(), shape.Box->Max(), Vec2(shape.Round));
    } else {
        for (Vec2 point : shape.Path) {
            center += point / static_cast<float>(shape.Path.size());
            contour.Add(point, shape.Round > 0 ? FT_CURVE_TAG_CONIC : FT_CURVE_TAG_ON);
        }
        if (shape.Open && !contour.Tags.empty()) contour.Tags.front() = contour.Tags.back() = FT_CURVE_TAG_ON;
    }
    if (shape.Turn != 0) {
        const float cosine = std::cos(glm::radians(shape.Turn)), sine = std::sin(glm::radians(shape.Turn));
        for (Vec2& point : contour.Points) {
            const Vec2 offset = point - center;
            point = center + Vec2(offset.x * cosine - offset.y * sine, offset.x * sine + offset.y * cosine);
        }
    }
    return contour;
}

class Canvas {  // draws outlines on top of each other, in premultiplied colours
public:
    Canvas(int width, int height) : _picture{width, height, std::vector<Rgba8>(static_cast<std::size_t>(width) * height)} {}

    void Fill(FT_Outline& outline, Color color) {
        if (color.a <= 0) return;
        _color = color;
        FT_Raster_Params params{};
        params.flags = FT_RASTER_FLAG_AA | FT_RASTER_FLAG_DIRECT | FT_RASTER_FLAG_CLIP;
        params.clip_box = {0, 0, _picture.Width, _picture.Height};
        params.user = this;
        params.gray_spans = [](int y, int count, const FT_Span* spans, void* canvas) {
            static_cast<Canvas*>(canvas)->BlendSpans(y, {spans, spans + count});
        };
        FT_Outline_Render(SharedPen().Library, &outline, &params);  // calls gray_spans only for pixels that the outline covers
    }

    void Stroke(FT_Outline& outline, float ink, Color color, bool open) {
        if (ink <= 0) return;
        FT_Stroker stroker = SharedPen().Stroker;
        FT_Stroker_Set(stroker, Fixed(ink), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
        if (FT_Stroker_ParseOutline(stroker, &outline, open)) return;
        FT_UInt points = 0, contours = 0;
        FT_Stroker_GetCounts(stroker, &points, &contours);
        Outline line(static_cast<int>(points), static_cast<int>(contours));
        line.Shape.n_points = line.Shape.n_contours = 0;  // the stroker appends
        FT_Stroker_Export(stroker, &line.Shape);
        Fill(line.Shape, color);
    }

    Bitmap TakePicture() {  // converts the colours back from premultiplied ones, as textures expect
        for (Rgba8& pixel : _picture.Pixels) {
            if (pixel.a == 0 || pixel.a == 255) continue;
            auto unmultiplied = [a = pixel.a](std::uint8_t c) { return static_cast<std::uint8_t>(std::min((c * 255 + a / 2) / a, 255)); };
            pixel.r = unmultiplied(pixel.r);
            pixel.g = unmultiplied(pixel.g);
            pixel.b = unmultiplied(pixel.b);
        }
        return std::move(_picture);
    }

private:
    void BlendSpans(int y, std::span<const FT_Span> spans) {
        Rgba8* row = _picture.Pixels.data() + static_cast<std::size_t>(y) * _picture.Width;
        for (const FT_Span& span : spans) {
            const float alpha = _color.a * static_cast<float>(span.coverage) / 255;
            const Rgba8 source(Color(_color.r * alpha, _color.g * alpha, _color.b * alpha, alpha));
            if (source.a == 255) {
                std::fill_n(row + span.x, span.len, source);
                continue;
            }
            auto blend = [rest = 255 - source.a](std::uint8_t& below, std::uint8_t above) {
                below = static_cast<std::uint8_t>(above + (below * rest + 127) / 255);
            };
            for (int x = span.x; x < span.x + span.len; ++x) {
                blend(row[x].r, source.r);
                blend(row[x].g, source.g);
                blend(row[x].b, source.b);
                blend(row[x].a, source.a);
            }
        }
    }

    Bitmap _picture;
    Color _color;
};

void DrawOutline(Canvas& canvas, const SpriteShape& shape) {
    const Contour contour = ContourOf(shape);
    const int count = static_cast<int>(contour.Points.size());
    if (count < 2) return;
    Outline outline(count, 1);
    for (int i = 0; i < count; ++i) {
        outline.Shape.points[i] = {Fixed(contour.Points[i].x), Fixed(contour.Points[i].y)};
        outline.Shape.tags[i] = contour.Tags[i];
    }
    outline.Shape.contours[0] = static_cast<short>(count - 1);
    canvas.Stroke(outline.Shape, shape.Ink, shape.InkColor, shape.Open);
    if (!shape.Open) canvas.Fill(outline.Shape, shape.Fill);
}

// Calls draw(outline) for each letter of the text. The shape's position, size, slant and rise are already applied to the outline.
template <class Draw> void ForEachLetter(const SpriteShape& shape, Draw draw) {
    constexpr float Spacing = 1.14f, Height = 1.125f, Boldness = 0.04f;
    FT_Face face = SharedPen().Face;
    if (!face) return;
    FT_Set_Pixel_Sizes(face, 0, static_cast<FT_UInt>(std::max(shape.Size, 1.f)));
    auto loadGlyph = [face](char letter) {  // returns the distance to the next letter
        FT_Load_Char(face, static_cast<unsigned char>(letter), FT_LOAD_NO_BITMAP | FT_LOAD_NO_HINTING);
        return static_cast<float>(face->glyph->advance.x) / 64 * Spacing;
    };
    float width = 0;
    for (char letter : shape.Text) width += loadGlyph(letter);
    float x = -width / 2;
    for (char letter : shape.Text) {
        const float advance = loadGlyph(letter);
        Outline outline(face->glyph->outline);
        const FT_Matrix matrix{0x10000, std::lround(shape.Slant * 0x10000), std::lround(shape.Rise * 0x10000),
                               std::lround(Height * 0x10000)};
        FT_Outline_Transform(&outline.Shape, &matrix);
        FT_Outline_Embolden(&outline.Shape, Fixed(shape.Size * Boldness));
        FT_Outline_Translate(&outline.Shape, Fixed(shape.At.x + x), Fixed(shape.At.y + x * shape.Rise));
        draw(outline.Shape);
        x += advance;
    }
}

}  // namespace

Bitmap DrawShapes(int width, int height, std::span<const SpriteShape> shapes) {
    Canvas canvas(width, height);
    for (const SpriteShape& shape : shapes) {
        if (shape.Text.empty()) {
            DrawOutline(canvas, shape);
            continue;
        }
        ForEachLetter(shape, [&](FT_Outline& letter) {  // all ink first, so that no letter is covered by the ink of the next
            canvas.Stroke(letter, shape.Ink, shape.InkColor, false);
            if (shape.Ink > 0) canvas.Fill(letter, shape.InkColor);
        });
        ForEachLetter(shape, [&](FT_Outline& letter) { canvas.Fill(letter, shape.Fill); });
    }
    return canvas.TakePicture();
}

}  // namespace Engine
