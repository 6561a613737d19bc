#include "engine/ui/Image.h"

#include <algorithm>

#include "engine/core/Math.h"
#include "engine/render/Sprite.h"
#include "engine/render/Texture.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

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
    _standIn = {};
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
    const Rect whole = Rectangle().LocalRect();
    if (!_PreserveAspect || _Kind == ImageKind::Sliced || !_Sprite) return whole;
    const Vec2 size = _Sprite->PixelRect().Size();
    if (size.x <= 0 || size.y <= 0) return whole;
    const Vec2 shown = size * std::min(whole.width / size.x, whole.height / size.y);
    return {whole.x + (whole.width - shown.x) / 2, whole.y + (whole.height - shown.y) / 2, shown.x, shown.y};
}

Ref<Sprite> Image::Shown() const {
    if (!_Sprite || _Sprite->Texture()) return _Sprite;
    if (!_standIn) _standIn = Sprite::StandInFor(*this);
    return _standIn;
}

Ref<Texture> Image::MainTexture() const {
    const Ref<Engine::Sprite> sprite = Shown();
    return sprite ? sprite->Texture() : Graphic::MainTexture();
}

void Image::OnPopulateMesh(VertexStream& vertices) {
    const Ref<Engine::Sprite> sprite = Shown();
    Rect place = DrawingRect(), coordinates{0, 0, 1, 1};
    if (sprite) {
        const Rect pixels = sprite->TextureRect();
        const Vec2 texture(static_cast<float>(sprite->Texture()->Width()), static_cast<float>(sprite->Texture()->Height()));
        coordinates = {pixels.x / texture.x, pixels.y / texture.y, pixels.width / texture.x, pixels.height / texture.y};
        if (_Kind == ImageKind::Sliced) return AddSlices(vertices, *sprite, coordinates);
    }
    if (_Kind == ImageKind::Filled) {
        if (_FillAmount <= 0) return;
        const bool isHorizontal = _FillMethod == FillMethod::Horizontal;
        (isHorizontal ? place.width : place.height) *= _FillAmount;
        (isHorizontal ? coordinates.width : coordinates.height) *= _FillAmount;
    }
    vertices.AddRectangle(place, coordinates, Rgba8(Color()));
}

void Image::AddSlices(VertexStream& vertices, const Engine::Sprite& sprite, const Rect& coordinates) const {
    const Rect place = Rectangle().LocalRect();
    const Vec4 borders = sprite.Borders();
    const Vec2 pixels = sprite.TextureRect().Size();
    float at[2][4], from[2][4];  // four lines on each axis: in the rectangle and in the texture
    for (int axis = 0; axis < 2; ++axis) {
        const float low = borders[axis], high = borders[axis + 2];
        const float start = axis == 0 ? place.x : place.y, length = axis == 0 ? place.width : place.height;
        const float shrink = low + high > length ? length / (low + high) : 1;  // a rectangle smaller than its borders
        at[axis][0] = start;
        at[axis][1] = start + low * shrink;
        at[axis][2] = start + length - high * shrink;
        at[axis][3] = start + length;
        const float uStart = axis == 0 ? coordinates.x : coordinates.y, uLength = axis == 0 ? coordinates.width : coordinates.height;
        from[axis][0] = uStart;
        from[axis][1] = uStart + uLength * low / pixels[axis];
        from[axis][2] = uStart + uLength * (1 - high / pixels[axis]);
        from[axis][3] = uStart + uLength;
    }
    for (int y = 0; y < 3; ++y)
        for (int x = 0; x < 3; ++x) {
            const Rect piece{at[0][x], at[1][y], at[0][x + 1] - at[0][x], at[1][y + 1] - at[1][y]};
            if (piece.width <= 0 || piece.height <= 0) continue;
            vertices.AddRectangle(piece, {from[0][x], from[1][y], from[0][x + 1] - from[0][x], from[1][y + 1] - from[1][y]},
                                  Rgba8(Color()));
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
