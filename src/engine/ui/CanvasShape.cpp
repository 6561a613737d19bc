#include "engine/ui/CanvasShape.h"

#include "engine/core/Error.h"
#include "engine/core/Math.h"

namespace Engine {

void VertexStream::Clear() {
    _vertices.clear();
    _triangles.clear();
}

CanvasVertex VertexStream::Get(int index) const {
    if (index < 0 || index >= Count()) throw IndexRangeError("the vertex index is out of range");
    return _vertices[static_cast<std::size_t>(index)];
}

void VertexStream::Set(int index, const CanvasVertex& vertex) {
    if (index < 0 || index >= Count()) throw IndexRangeError("the vertex index is out of range");
    _vertices[static_cast<std::size_t>(index)] = vertex;
}

void VertexStream::Add(const CanvasVertex& vertex) { _vertices.push_back(vertex); }

void VertexStream::AddTriangle(int a, int b, int c) { _triangles.insert(_triangles.end(), {a, b, c}); }

void VertexStream::AddRectangle(const Rect& area, const Rect& uv, Rgba8 color) {
    constexpr Vec2 corners[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};  // lower left, upper left, upper right, lower right
    const int first = Count();
    for (const Vec2& corner : corners) {
        CanvasVertex vertex;
        vertex.Position = {area.x + corner.x * area.width, area.y + corner.y * area.height, 0};
        vertex.Normal = {0, 0, -1};  // towards the viewer
        vertex.Tangent = {1, 0, 0, -1};
        vertex.Color = color;
        vertex.UV[0] = {uv.x + corner.x * uv.width, uv.y + corner.y * uv.height, 0, 0};
        Add(vertex);
    }
    AddTriangle(first, first + 1, first + 2);
    AddTriangle(first, first + 2, first + 3);
}

void VertexStream::AddNormalizedPositions() {
    if (_vertices.empty()) return;

    // Find the bounds of all vertices.
    Vec2 min(_vertices.front().Position), max = min;
    for (const CanvasVertex& vertex : _vertices) {
        min = glm::min(min, Vec2(vertex.Position));
        max = glm::max(max, Vec2(vertex.Position));
    }

    // Store the position within the bounds in each vertex that does not use its second UV yet.
    const Vec2 size = glm::max(max - min, Vec2(1e-5f));  // never zero, to avoid a division by zero
    for (CanvasVertex& vertex : _vertices) {
        const bool hasSecondUv = vertex.UV[1] != Vec4(0);
        if (hasSecondUv) continue;
        const Vec2 normalizedPosition = (Vec2(vertex.Position) - min) / size;
        constexpr float isValid = 1;  // tells the shader that the first two components contain a position
        vertex.UV[1] = Vec4(normalizedPosition, isValid, 0);
    }
}

void CanvasShape::Clear() {
    _corners.clear();
    _textureRanges.clear();
    _vertexStream.Clear();
}

void CanvasShape::SetTextureOfNextQuads(Ref<Engine::Texture> texture) {
    const bool isSameTexture = !_textureRanges.empty() && _textureRanges.back().Texture == texture;
    if (!isSameTexture) _textureRanges.push_back({QuadCount(), texture});
}

std::span<CanvasShape::Corner, 4> CanvasShape::AddQuad(const Rect& area, const Rect& uv, Rgba8 color) {
    const std::size_t firstCorner = _corners.size();
    _corners.resize(firstCorner + 4);
    const std::span<Corner, 4> corners(&_corners[firstCorner], 4);

    const float left = area.x, right = area.x + area.width;
    const float bottom = area.y, top = area.y + area.height;
    corners[0].Position = {left, bottom, 0};
    corners[1].Position = {left, top, 0};
    corners[2].Position = {right, top, 0};
    corners[3].Position = {right, bottom, 0};

    const float uvLeft = uv.x, uvRight = uv.x + uv.width;
    const float uvBottom = uv.y, uvTop = uv.y + uv.height;
    corners[0].UV = {uvLeft, uvBottom};
    corners[1].UV = {uvLeft, uvTop};
    corners[2].UV = {uvRight, uvTop};
    corners[3].UV = {uvRight, uvBottom};

    for (Corner& corner : corners) corner.Color = color;
    return corners;
}

void CanvasShape::AddSolidRectangle(const Rect& area, Rgba8 color) {
    for (Corner& corner : AddQuad(area, {}, color)) corner.IsSolidColor = ShaderTrue;
}

void CanvasShape::AddSprite(const Rect& area, const Rect& uv, Ref<Engine::Texture> texture, Rgba8 color) {
    if (!texture) {
        AddSolidRectangle(area, color);
        return;
    }
    SetTextureOfNextQuads(texture);
    AddQuad(area, uv, color);
}

void CanvasShape::AddGlyph(const Rect& area, const Rect& uv, Rgba8 face, Rgba8 outline, std::uint8_t outlineWidth) {
    for (Corner& corner : AddQuad(area, uv, face)) {
        corner.Outline = outline;
        corner.IsGlyph = ShaderTrue;
        corner.OutlineWidth = outlineWidth;
    }
}

static CanvasShape::Corner MakeCorner(const CanvasVertex& vertex, bool isSolidColor) {
    CanvasShape::Corner corner;
    corner.Position = vertex.Position;
    corner.UV = {vertex.UV[0].x, vertex.UV[0].y};
    corner.Color = vertex.Color;
    corner.IsSolidColor = isSolidColor ? CanvasShape::ShaderTrue : 0;
    return corner;
}

void CanvasShape::AddVertexStream(const VertexStream& vertices, Ref<Engine::Texture> texture) {
    // Keep the vertices unchanged for a graphic with its own material, because its shader may use all of their values.
    if (_hasOwnMaterial) {
        _vertexStream = vertices;
        _streamTexture = texture;
        return;
    }

    // Convert the vertices to quads with a position, a UV and a colour, for the built-in UI materials.
    if (texture) SetTextureOfNextQuads(texture);
    const bool isSolidColor = !texture;
    vertices.ForEachQuad([&](int a, int b, int c, int d) {
        for (const int index : {a, b, c, d}) _corners.push_back(MakeCorner(vertices.Get(index), isSolidColor));
    });
}

}  // namespace Engine
