#include "engine/render/SpriteRenderer.h"

#include "engine/core/Math.h"
#include "engine/core/TypeBuilder.h"
#include "engine/render/Light.h"
#include "engine/render/QuadShapes.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Transform.h"

namespace Engine {

void SpriteRenderer::Describe(TypeBuilder<SpriteRenderer>& type) {
    type.Base<Renderer>()
        .Field<&SpriteRenderer::_Sprite>("_Sprite")
        .Field<&SpriteRenderer::_Color>("_Color")
        .Field<&SpriteRenderer::_recedes>("_Recedes")
        .Field<&SpriteRenderer::_DepthOffset>("_Pull")
        .Field<&SpriteRenderer::_FacesCamera>("_FacesCamera");
}

void SpriteRenderer::SetSprite(Ref<Engine::Sprite> sprite) {
    _isHidden = !sprite;
    _Sprite = sprite;
}

Bounds SpriteRenderer::LocalBounds() const { return _Sprite ? _Sprite->LocalBounds() : Bounds{}; }

Bounds SpriteRenderer::WorldBounds() const { return TransformedBounds(LocalBounds(), GetTransform().LocalToWorld()); }

static Color TintedByFocusFog(Color color) {
    const Color fog = CurrentRenderSettings().FocusFog;
    const Color tint = Math::Lerp(Color(1, 1, 1), Color(fog.r, fog.g, fog.b), fog.a);
    return {color.r * tint.r, color.g * tint.g, color.b * tint.b, color.a};
}

// Rotates a point around a center by the camera's rotation. This makes a sprite in the xy plane of the world parallel to the screen.
static Vec3 TurnedWithCamera(const ViewPoint& view, Vec3 point, Vec3 center) {
    const Vec3 offset = point - center;
    return center + view.Right * offset.x + view.Up * offset.y + view.Forward * offset.z;
}

void SpriteRenderer::AddToDrawList(const Camera&, DrawList& list) {
    if (_isHidden || _Color.a <= 0) return;
    if (!_Sprite) _Sprite = Sprite::PlaceholderFor(*this);

    const Ref<Engine::Material> material = Material();
    const Bounds bounds = _Sprite->LocalBounds();
    const Mat4& toWorld = GetTransform().LocalToWorld();
    const ViewPoint& view = list.View();
    const Vec2 min(bounds.min), max(bounds.max);
    const Vec3 center(toWorld * Vec4(bounds.Center(), 1));
    Vec3 corners[4] = {{min, 0}, {min.x, max.y, 0}, {max, 0}, {max.x, min.y, 0}};

    // Without a material, the corners are transformed to the world here, so that many sprites can share a draw call. The shader of a
    // material may need positions in the object's space, so it transforms the corners itself.
    if (!material) {
        for (Vec3& corner : corners) {
            corner = Vec3(toWorld * Vec4(corner, 1));
            if (_FacesCamera) corner = TurnedWithCamera(view, corner, center);
            corner = MovedTowardsCamera(view, corner, _DepthOffset);
        }
    }

    const QuadDraw draw{.Material = material,
                        .PropertyOverrides = &PropertyOverrides(),
                        .MainTexture = _Sprite->Texture(),
                        .SortingOrder = SortingOrder(),
                        .Depth = view.Depth(center),
                        .LocalToWorld = material ? &toWorld : nullptr,
                        .LocalBounds = bounds};
    QuadVertex* quad = list.AddQuads(draw, 1).data();
    FillQuad(quad, corners, UVRectOf(*_Sprite), _recedes ? TintedByFocusFog(_Color) : _Color);
}

}  // namespace Engine
