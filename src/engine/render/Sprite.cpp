#include "engine/render/Sprite.h"

#include "engine/core/Log.h"
#include "engine/core/Math.h"
#include "engine/core/ProcessState.h"
#include "engine/core/TypeBuilder.h"
#include "engine/render/AtlasPacker.h"
#include "engine/render/GraphicsDevice.h"
#include "engine/render/Texture.h"

namespace Engine {

void Sprite::Describe(TypeBuilder<Sprite>& type) {
    type.Field<&Sprite::_Size>("_Size")
        .Field<&Sprite::_Pivot>("_Pivot")
        .Field<&Sprite::_PixelsPerUnit>("_PixelsPerUnit")
        .Field<&Sprite::_Packed>("_Packed")
        .Field<&Sprite::_Borders>("_Borders")
        .Field<&Sprite::_Shapes>("_Shapes")
        .AfterFill<&Sprite::DrawOnLoad>();
}

Held<Sprite> Sprite::Make(Ref<Engine::Texture> texture, Rect pixels, Vec2 pivot, float pixelsPerUnit) {
    Held<Sprite> sprite = MakeResource<Sprite>();
    sprite->_usesExistingTexture = true;
    sprite->_texture = texture;
    sprite->_textureRect = pixels;
    sprite->_Size = pixels.Size();
    sprite->_Pivot = pivot;
    sprite->_PixelsPerUnit = pixelsPerUnit;
    return sprite;
}

Ref<Sprite> Sprite::PlaceholderFor(const Object& owner) {
    Log::Warning("'" + owner.Name() + "' has no sprite", &owner);
    static constinit ProcessState<Held<Sprite>> state;
    if (!*state) {
        *state = MakeResource<Sprite>();
        SpriteShape board;
        board.Box = Rect{4, 4, 56, 56};
        board.Round = 10;
        board.Fill = Color(1, 0.2f, 0.6f);
        board.Ink = 3;
        SpriteShape cross;
        cross.Open = true;
        cross.Ink = 4;
        cross.Path = {{18, 18}, {46, 46}};
        (*state)->_Shapes = {board, cross};
        cross.Path = {{18, 46}, {46, 18}};
        (*state)->_Shapes.push_back(cross);
    }
    return *state;
}

void Sprite::DrawOnLoad() {  // so that it causes no delay during play
    if (GraphicsDevice::IsOpen()) EnsureTextureExists();
}

void Sprite::EnsureTextureExists() const {
    if (_usesExistingTexture || _texture) return;
    const Vec2 size = glm::max(glm::floor(_Size), Vec2(1));
    const Bitmap picture = DrawShapes(static_cast<int>(size.x), static_cast<int>(size.y), _Shapes);
    if (_Packed) {
        const AtlasPacker::Area area = AtlasPacker::Instance().Add(picture);
        _texture = area.Page;
        _textureRect = area.Pixels;
        return;
    }
    const Held<PixelTexture> texture = PixelTexture::Make(picture.Width, picture.Height);
    std::copy(picture.Pixels.begin(), picture.Pixels.end(), texture->PixelData().begin());
    texture->SetMipmapCount(4);
    texture->Apply();
    _texture = texture;
    _textureRect = Rect{0, 0, size.x, size.y};
}

Ref<Texture> Sprite::Texture() const {
    EnsureTextureExists();
    return _texture;
}

Rect Sprite::PixelRect() const { return _usesExistingTexture ? _textureRect : Rect{0, 0, _Size.x, _Size.y}; }

Rect Sprite::TextureRect() const {
    EnsureTextureExists();
    return _textureRect;
}

Bounds Sprite::LocalBounds() const {
    const Vec2 size = _Size / std::max(_PixelsPerUnit, 0.001f), min = -size * _Pivot;
    return {Vec3(min, 0), Vec3(min + size, 0)};
}

}  // namespace Engine
