#include "engine/render/Sprite.h"

#include "engine/core/Log.h"
#include "engine/core/Math.h"
#include "engine/core/Resettable.h"
#include "engine/core/TypeBuilder.h"
#include "engine/render/AtlasPacker.h"
#include "engine/render/GraphicsDevice.h"
#include "engine/render/Texture.h"

namespace Engine {

void Sprite::Describe(TypeBuilder<Sprite>& type) {
    type.Field<&Sprite::_Size>("_Size")
        .Field<&Sprite::_Pivot>("_Pivot")
        .Field<&Sprite::_PixelsPerUnit>("_PixelsPerUnit")
        .Field<&Sprite::_UsesAtlas>("_Packed")
        .Field<&Sprite::_Borders>("_Borders")
        .Field<&Sprite::_Shapes>("_Shapes")
        .AfterFieldsLoaded<&Sprite::DrawOnLoad>();
}

StrongRef<Sprite> Sprite::Make(Ref<Engine::Texture> texture, Rect pixels, Vec2 pivot, float pixelsPerUnit) {
    StrongRef<Sprite> sprite = MakeResource<Sprite>();
    sprite->_usesExistingTexture = true;
    sprite->_texture = texture;
    sprite->_textureRect = pixels;
    sprite->_Size = pixels.Size();
    sprite->_Pivot = pivot;
    sprite->_PixelsPerUnit = pixelsPerUnit;
    return sprite;
}

// A pink background with rounded corners and a dark border.
static SpriteShape PlaceholderBackground() {
    SpriteShape background;
    background.Box = Rect{4, 4, 56, 56};
    background.CornerRadius = 10;
    background.Fill = Color(1, 0.2f, 0.6f);
    background.StrokeWidth = 3;
    return background;
}

static std::vector<SpriteShape> PlaceholderShapes() {
    // Two lines that form a cross.
    SpriteShape line;
    line.IsOpenPath = true;
    line.StrokeWidth = 4;
    line.Path = {{18, 18}, {46, 46}};
    SpriteShape otherLine = line;
    otherLine.Path = {{18, 46}, {46, 18}};

    return {PlaceholderBackground(), line, otherLine};
}

Ref<Sprite> Sprite::PlaceholderFor(const Object& owner) {
    Log::Warning("'" + owner.Name() + "' has no sprite", &owner);
    static constinit Resettable<StrongRef<Sprite>> placeholder;
    if (!*placeholder) {
        *placeholder = MakeResource<Sprite>();
        (*placeholder)->_Shapes = PlaceholderShapes();
    }
    return *placeholder;
}

// If a graphics device is open, draws the texture while the sprite is loaded, so that the first use of the sprite is not slow.
void Sprite::DrawOnLoad() {
    if (GraphicsDevice::IsOpen()) EnsureTextureExists();
}

static StrongRef<PixelTexture> MakeTexture(const Bitmap& bitmap) {
    constexpr int MipmapCount = 4;
    const StrongRef<PixelTexture> texture = PixelTexture::Make(bitmap.Width, bitmap.Height);
    std::copy(bitmap.Pixels.begin(), bitmap.Pixels.end(), texture->PixelData().begin());
    texture->SetMipmapCount(MipmapCount);
    texture->Apply();
    return texture;
}

void Sprite::EnsureTextureExists() const {
    if (_usesExistingTexture || _texture) return;
    const Vec2 size = glm::max(glm::floor(_Size), Vec2(1));
    const Bitmap bitmap = DrawShapes(static_cast<int>(size.x), static_cast<int>(size.y), _Shapes);

    if (_UsesAtlas) {
        const AtlasPacker::Area area = AtlasPacker::Instance().Add(bitmap);
        _texture = area.Page;
        _textureRect = area.PixelRect;
    } else {
        _texture = MakeTexture(bitmap);
        _textureRect = Rect{0, 0, size.x, size.y};
    }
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
