#include "engine/ui/CanvasShape.h"

#include "engine/core/Error.h"
#include "engine/core/Math.h"

namespace Engine {

void VertexStream::Clear() {
    _vertices.clear();
    _triangles.clear();
}

CanvasVertex VertexStream::Get(int index) const {
    if (index < 0 || index >= Count()) throw IndexRangeError("the vertex stream has no such vertex");
    return _vertices[static_cast<std::size_t>(index)];
}

void VertexStream::Set(int index, const CanvasVertex& vertex) {
    if (index < 0 || index >= Count()) throw IndexRangeError("the vertex stream has no such vertex");
    _vertices[static_cast<std::size_t>(index)] = vertex;
}

void VertexStream::Add(const CanvasVertex& vertex) { _vertices.push_back(vertex); }

void VertexStream::AddTriangle(int a, int b, int c) { _triangles.insert(_triangles.end(), {a, b, c}); }

void VertexStream::AddRectangle(const Rect& area, const Rect& uv, Rgba8 color) {
    const int first = Count();
    for (int corner = 0; corner < 4; ++corner) {  // lower left, upper left, upper right, lower right
        const float x = corner < 2 ? 0.f : 1.f, y = corner == 0 || corner == 3 ? 0.f : 1.f;
        CanvasVertex vertex;
        vertex.Position = {area.x + x * area.width, area.y + y * area.height, 0};
        vertex.Normal = {0, 0, -1};
        vertex.Tangent = {1, 0, 0, -1};
        vertex.Color = color;
        vertex.UV[0] = {uv.x + x * uv.width, uv.y + y * uv.height, 0, 0};
        Add(vertex);
    }
    AddTriangle(first, first + 1, first + 2);
    AddTriangle(first, first + 2, first + 3);
}

void VertexStream::AddNormalizedPositions() {
    if (_vertices.empty()) return;
    Vec2 min(_vertices.front().Position), max = min;
    for (const CanvasVertex& vertex : _vertices) {
        min = glm::min(min, Vec2(vertex.Position));
        max = glm::max(max, Vec2(vertex.Position));
    }
    const Vec2 size = glm::max(max - min, Vec2(1e-5f));
    for (CanvasVertex& vertex : _vertices)
        if (vertex.UV[1] == Vec4(0)) vertex.UV[1] = Vec4((Vec2(vertex.Position) - min) / size, 1, 0);
}

void CanvasShape::Clear() {
    _corners.clear();
    _runs.clear();
    _stream.Clear();
}

void CanvasShape::UseTexture(Ref<Engine::Texture> texture) {
    if (_runs.empty() || _runs.back().Texture != texture) _runs.push_back({QuadCount(), texture});
}

CanvasShape::Corner* CanvasShape::AddQuad(const Rect& area, const Rect& uv, Rgba8 color) {
    const std::size_t first = _corners.size();
    _corners.resize(first + 4);
    Corner* corner = &_corners[first];
    const float x[] = {area.x, area.x, area.x + area.width, area.x + area.width};
    const float y[] = {area.y, area.y + area.height, area.y + area.height, area.y};
    const float u[] = {uv.x, uv.x, uv.x + uv.width, uv.x + uv.width};
    const float v[] = {uv.y, uv.y + uv.height, uv.y + uv.height, uv.y};
    for (int i = 0; i < 4; ++i) {
        corner[i].Position = {x[i], y[i], 0};
        corner[i].UV = {u[i], v[i]};
        corner[i].Color = color;
    }
    return corner;
}

void CanvasShape::AddSolidRectangle(const Rect& area, Rgba8 color) {
    Corner* corner = AddQuad(area, {}, color);
    for (int i = 0; i < 4; ++i) corner[i].IsSolidColor = 255;
}

void CanvasShape::AddSprite(const Rect& area, const Rect& uv, Ref<Engine::Texture> texture, Rgba8 color) {
    if (!texture) return AddSolidRectangle(area, color);
    UseTexture(texture);
    AddQuad(area, uv, color);
}

void CanvasShape::AddGlyph(const Rect& area, const Rect& uv, Rgba8 face, Rgba8 outline, std::uint8_t outlineWidth) {
    Corner* corner = AddQuad(area, uv, face);
    for (int i = 0; i < 4; ++i) {
        corner[i].Outline = outline;
        corner[i].IsGlyph = 255;
        corner[i].OutlineWidth = outlineWidth;
    }
}

void CanvasShape::AddStream(const VertexStream& vertices, Ref<Engine::Texture> texture) {
    if (_keepsStreams) {
        _stream = vertices;
        _streamTexture = texture;
        return;
    }
    if (texture) UseTexture(texture);
    const auto add = [&](int index) {
        const CanvasVertex vertex = vertices.Get(index);
        Corner corner;
        corner.Position = vertex.Position;
        corner.UV = {vertex.UV[0].x, vertex.UV[0].y};
        corner.Color = vertex.Color;
        corner.IsSolidColor = texture ? 0 : 255;
        _corners.push_back(corner);
    };
    vertices.ForEachQuad([&](int a, int b, int c, int d) { add(a), add(b), add(c), add(d); });
}

}  // namespace Engine
