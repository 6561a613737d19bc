#include "engine/ui/Image.h"

#include <algorithm>

#include "engine/core/Math.h"
#include "engine/render/Sprite.h"
#include "engine/render/Texture.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {

// The edges of 3 x 3 slices. The x coordinates divide the columns from left to right, the y coordinates divide the rows from bottom to top.
struct SliceEdges {
    Vec2 Positions[4];

    Rect Slice(int column, int row) const {
        const float x = Positions[column].x, y = Positions[row].y;
        return {x, y, Positions[column + 1].x - x, Positions[row + 1].y - y};
    }
};

// The widths of a sprite's borders, in pixels.
struct SpriteBorders {
    Vec2 Start;  // left and bottom
    Vec2 End;    // right and top

    explicit SpriteBorders(const Vec4& borders) : Start(borders.x, borders.y), End(borders.z, borders.w) {}
};

// Divides the rectangle into 3 x 3 slices. The outer slices are as thick as the borders, or thinner if they do not fit.
SliceEdges EdgesInRectangle(const Rect& rectangle, const SpriteBorders& borders) {
    const Vec2 start = rectangle.Min(), size = rectangle.Size(), end = start + size;
    SliceEdges edges;
    for (int axis = 0; axis < 2; ++axis) {
        const float borderSum = borders.Start[axis] + borders.End[axis];
        const float borderScale = borderSum > size[axis] ? size[axis] / borderSum : 1;
        edges.Positions[0][axis] = start[axis];
        edges.Positions[1][axis] = start[axis] + borders.Start[axis] * borderScale;
        edges.Positions[2][axis] = end[axis] - borders.End[axis] * borderScale;
        edges.Positions[3][axis] = end[axis];
    }
    return edges;
}

// Divides the part of the texture that the sprite shows into 3 x 3 slices. `spriteSize` is in pixels.
SliceEdges EdgesInTexture(const Rect& spriteUv, const SpriteBorders& borders, Vec2 spriteSize) {
    const Vec2 start = spriteUv.Min(), size = spriteUv.Size();
    SliceEdges edges;
    for (int axis = 0; axis < 2; ++axis) {
        edges.Positions[0][axis] = start[axis];
        edges.Positions[1][axis] = start[axis] + size[axis] * borders.Start[axis] / spriteSize[axis];
        edges.Positions[2][axis] = start[axis] + size[axis] * (1 - borders.End[axis] / spriteSize[axis]);
        edges.Positions[3][axis] = start[axis] + size[axis];
    }
    return edges;
}

// Returns the part of the texture that the sprite shows, as fractions of the texture's size.
Rect UvRectOf(const Sprite& sprite) {
    const Rect pixels = sprite.TextureRect();
    const Vec2 textureSize(static_cast<float>(sprite.Texture()->Width()), static_cast<float>(sprite.Texture()->Height()));
    return {pixels.x / textureSize.x, pixels.y / textureSize.y, pixels.width / textureSize.x, pixels.height / textureSize.y};
}

Rect CenteredIn(const Rect& rectangle, Vec2 size) {
    const float x = rectangle.x + (rectangle.width - size.x) / 2;
    const float y = rectangle.y + (rectangle.height - size.y) / 2;
    return {x, y, size.x, size.y};
}

}  // namespace

void Image::Describe(TypeBuilder<Image>& type) {
    type.Base<Graphic>()
        .Field<&Image::_Sprite>("_Sprite")
        .Field<&Image::_Kind>("_Kind")
        .Field<&Image::_FillAmount>("_FillAmount")
        .Field<&Image::_FillMethod>("_FillMethod")
        .Field<&Image::_PreserveAspect>("_PreserveAspect");
}

void Image::SetSprite(Ref<Engine::Sprite> sprite) {
    if (sprite == _Sprite) return;
    _Sprite = sprite;
    _placeholder = {};
    MarkVerticesDirty();
}

void Image::SetKind(ImageKind kind) {
    if (kind == _Kind) return;
    _Kind = kind;
    MarkVerticesDirty();
}

void Image::SetFillAmount(float amount) {
    amount = Math::Clamp01(amount);
    if (amount == _FillAmount) return;
    _FillAmount = amount;
    if (_Kind == ImageKind::Filled) MarkVerticesDirty();
}

void Image::SetFillMethod(Engine::FillMethod method) {
    if (method == _FillMethod) return;
    _FillMethod = method;
    MarkVerticesDirty();
}

void Image::SetPreserveAspect(bool preserve) {
    if (preserve == _PreserveAspect) return;
    _PreserveAspect = preserve;
    MarkVerticesDirty();
}

void Image::SetNativeSize() {
    RectTransform& rectangle = Rectangle();
    if (_Sprite) rectangle.SetSizeDelta(_Sprite->PixelRect().Size());
}

Rect Image::DrawingRect() const {
    const Rect rectangle = Rectangle().LocalRect();
    const bool keepsAspect = _PreserveAspect && _Kind != ImageKind::Sliced && _Sprite;
    if (!keepsAspect) return rectangle;
    const Vec2 spriteSize = _Sprite->PixelRect().Size();
    if (spriteSize.x <= 0 || spriteSize.y <= 0) return rectangle;

    // Center the largest area with the sprite's aspect ratio that fits into the rectangle.
    const float scale = std::min(rectangle.width / spriteSize.x, rectangle.height / spriteSize.y);
    return CenteredIn(rectangle, spriteSize * scale);
}

Ref<Sprite> Image::SpriteToDraw() const {
    if (!_Sprite || _Sprite->Texture()) return _Sprite;
    if (!_placeholder) _placeholder = Sprite::PlaceholderFor(*this);
    return _placeholder;
}

Ref<Texture> Image::MainTexture() const {
    const Ref<Engine::Sprite> sprite = SpriteToDraw();
    return sprite ? sprite->Texture() : Graphic::MainTexture();
}

Rect Image::FilledPart(Rect rectangle) const {
    if (_FillMethod == FillMethod::Horizontal)
        rectangle.width *= _FillAmount;
    else
        rectangle.height *= _FillAmount;
    return rectangle;
}

void Image::OnPopulateMesh(VertexStream& vertices) {
    const Ref<Engine::Sprite> sprite = SpriteToDraw();
    Rect uv = sprite ? UvRectOf(*sprite) : Rect{0, 0, 1, 1};

    if (sprite && _Kind == ImageKind::Sliced) {
        AddSlices(vertices, *sprite, uv);
        return;
    }

    // A filled image shows its left or its lower part.
    Rect area = DrawingRect();
    if (_Kind == ImageKind::Filled) {
        if (_FillAmount <= 0) return;
        area = FilledPart(area);
        uv = FilledPart(uv);
    }
    vertices.AddRectangle(area, uv, Rgba8(Color()));
}

// Divides the sprite at its borders into 3 x 3 slices. Corners keep their size if there is enough space. Edges and center are stretched to
// fill the rectangle.
void Image::AddSlices(VertexStream& vertices, const Engine::Sprite& sprite, const Rect& spriteUv) const {
    const SpriteBorders borders(sprite.Borders());
    const SliceEdges edges = EdgesInRectangle(Rectangle().LocalRect(), borders);
    const SliceEdges uvEdges = EdgesInTexture(spriteUv, borders, sprite.TextureRect().Size());
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) {
            const Rect slice = edges.Slice(column, row);
            if (slice.width <= 0 || slice.height <= 0) continue;
            vertices.AddRectangle(slice, uvEdges.Slice(column, row), Rgba8(Color()));
        }
    }
}

// ---- RawImage

void RawImage::Describe(TypeBuilder<RawImage>& type) { type.Base<Graphic>().Field<&RawImage::_Texture>("_Texture"); }

void RawImage::SetTexture(Ref<Engine::Texture> texture) {
    if (texture == _Texture) return;
    _Texture = texture;
    MarkVerticesDirty();
}

Ref<Texture> RawImage::MainTexture() const { return _Texture ? Ref<Engine::Texture>(_Texture) : Graphic::MainTexture(); }

void RawImage::OnPopulateMesh(VertexStream& vertices) {
    if (_Texture) Graphic::OnPopulateMesh(vertices);
}

}  // namespace Engine
