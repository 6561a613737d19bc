#include "engine/render/QuadShapes.h"

#include "engine/core/Math.h"
#include "engine/render/Sprite.h"
#include "engine/render/Texture.h"

namespace Engine {
namespace {

bool IsOrthographic(const ViewPoint& view) {  // w does not depend on the point then
    const Mat4& m = view.ViewProjection;
    return m[0][3] == 0 && m[1][3] == 0 && m[2][3] == 0;
}

}  // namespace

Vec3 ViewDirectionTo(const ViewPoint& view, Vec3 point) { return IsOrthographic(view) ? view.Forward : Math::Normalize(point - view.Eye); }

Vec3 MovedTowardsCamera(const ViewPoint& view, Vec3 point, float units) {
    if (units == 0) return point;
    if (IsOrthographic(view)) return point - view.Forward * units;
    const float depth = glm::dot(point - view.Eye, view.Forward);
    return depth > units ? view.Eye + (point - view.Eye) * (1 - units / depth) : point;
}

Rect UVRectOf(const Sprite& sprite) {
    const Ref<Texture> texture = sprite.Texture();
    if (!texture) return {0, 0, 1, 1};
    const Vec2 size(texture->Width(), texture->Height());
    const Rect pixels = sprite.TextureRect();
    return {pixels.x / size.x, pixels.y / size.y, pixels.width / size.x, pixels.height / size.y};
}

void FillQuad(QuadVertex* quad, const Vec3 (&corners)[4], const Rect& coordinates, Rgba8 color) {
    const Vec2 min = coordinates.Min(), max = coordinates.Max();
    quad[0] = {corners[0], color, min};
    quad[1] = {corners[1], color, {min.x, max.y}};
    quad[2] = {corners[2], color, max};
    quad[3] = {corners[3], color, {max.x, min.y}};
}

}  // namespace Engine
