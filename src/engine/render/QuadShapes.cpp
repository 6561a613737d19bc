#include "engine/render/QuadShapes.h"

#include "engine/core/Math.h"
#include "engine/render/Sprite.h"
#include "engine/render/Texture.h"

namespace Engine {
namespace {

// In an orthographic projection, w is the same for all points, so the factors by which x, y and z contribute to w are 0.
bool IsOrthographic(const ViewPoint& view) {
    const Mat4& matrix = view.ViewProjection;
    return matrix[0][3] == 0 && matrix[1][3] == 0 && matrix[2][3] == 0;
}

}  // namespace

Vec3 ViewDirectionTo(const ViewPoint& view, Vec3 point) { return IsOrthographic(view) ? view.Forward : Math::Normalize(point - view.Eye); }

Vec3 MovedTowardsCamera(const ViewPoint& view, Vec3 point, float distance) {
    if (distance == 0) return point;
    if (IsOrthographic(view)) return point - view.Forward * distance;
    const float depth = glm::dot(point - view.Eye, view.Forward);
    if (depth <= distance) return point;  // otherwise the point would end up behind the camera
    return view.Eye + (point - view.Eye) * (1 - distance / depth);
}

Rect UVRectOf(const Sprite& sprite) {
    const Ref<Texture> texture = sprite.Texture();
    if (!texture) return {0, 0, 1, 1};
    const Vec2 textureSize(texture->Width(), texture->Height());
    const Rect pixels = sprite.TextureRect();
    return {pixels.x / textureSize.x, pixels.y / textureSize.y, pixels.width / textureSize.x, pixels.height / textureSize.y};
}

void FillQuad(QuadVertex* quad, const Vec3 (&corners)[4], const Rect& uvRect, Rgba8 color) {
    const Vec2 min = uvRect.Min(), max = uvRect.Max();
    quad[0] = {corners[0], color, min};
    quad[1] = {corners[1], color, {min.x, max.y}};
    quad[2] = {corners[2], color, max};
    quad[3] = {corners[3], color, {max.x, min.y}};
}

}  // namespace Engine
