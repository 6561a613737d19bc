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
    _replacement = {};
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
    const Vec2 fitted = size * std::min(whole.width / size.x, whole.height / size.y);
    return {whole.x + (whole.width - fitted.x) / 2, whole.y + (whole.height - fitted.y) / 2, fitted.x, fitted.y};
}

Ref<Sprite> Image::SpriteToDraw() const {
    if (!_Sprite || _Sprite->Texture()) return _Sprite;
    if (!_replacement) _replacement = Sprite::PlaceholderFor(*this);
    return _replacement;
}

Ref<Texture> Image::MainTexture() const {
    const Ref<Engine::Sprite> sprite = SpriteToDraw();
    return sprite ? sprite->Texture() : Graphic::MainTexture();
}

void Image::OnPopulateMesh(VertexStream& vertices) {
    const Ref<Engine::Sprite> sprite = SpriteToDraw();
    Rect area = DrawingRect(), uv{0, 0, 1, 1};
    if (sprite) {
        const Rect pixels = sprite->TextureRect();
        const Vec2 textureSize(static_cast<float>(sprite->Texture()->Width()), static_cast<float>(sprite->Texture()->Height()));
        uv = {pixels.x / textureSize.x, pixels.y / textureSize.y, pixels.width / textureSize.x, pixels.height / textureSize.y};
        if (_Kind == ImageKind::Sliced) return AddSlices(vertices, *sprite, uv);
    }
    if (_Kind == ImageKind::Filled) {
        if (_FillAmount <= 0) return;
        if (_FillMethod == FillMethod::Horizontal) {
            area.width *= _FillAmount;
            uv.width *= _FillAmount;
        } else {
            area.height *= _FillAmount;
            uv.height *= _FillAmount;
        }
    }
    vertices.AddRectangle(area, uv, Rgba8(Color()));
}

void Image::AddSlices(VertexStream& vertices, const Engine::Sprite& sprite, const Rect& uv) const {
    const Rect area = Rectangle().LocalRect();
    const Vec4 spriteBorders = sprite.Borders();
    const Vec2 spriteSize = sprite.TextureRect().Size();
    float lines[2][4], uvLines[2][4];  // the edges of the slices on each axis, in the rectangle and in the texture
    for (int axis = 0; axis < 2; ++axis) {
        const float startBorder = spriteBorders[axis], endBorder = spriteBorders[axis + 2];
        const float start = axis == 0 ? area.x : area.y, length = axis == 0 ? area.width : area.height;
        const float borders = startBorder + endBorder;
        const float borderScale = borders > length ? length / borders : 1;  // shrinks borders that do not fit
        lines[axis][0] = start;
        lines[axis][1] = start + startBorder * borderScale;
        lines[axis][2] = start + length - endBorder * borderScale;
        lines[axis][3] = start + length;
        const float uvStart = axis == 0 ? uv.x : uv.y, uvLength = axis == 0 ? uv.width : uv.height;
        uvLines[axis][0] = uvStart;
        uvLines[axis][1] = uvStart + uvLength * startBorder / spriteSize[axis];
        uvLines[axis][2] = uvStart + uvLength * (1 - endBorder / spriteSize[axis]);
        uvLines[axis][3] = uvStart + uvLength;
    }
    for (int y = 0; y < 3; ++y)
        for (int x = 0; x < 3; ++x) {
            const Rect piece{lines[0][x], lines[1][y], lines[0][x + 1] - lines[0][x], lines[1][y + 1] - lines[1][y]};
            if (piece.width <= 0 || piece.height <= 0) continue;
            const Rect pieceUv{uvLines[0][x], uvLines[1][y], uvLines[0][x + 1] - uvLines[0][x], uvLines[1][y + 1] - uvLines[1][y]};
            vertices.AddRectangle(piece, pieceUv, Rgba8(Color()));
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
