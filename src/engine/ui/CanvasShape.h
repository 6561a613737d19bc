#pragma once
#include <vector>
#include "engine/core/MathTypes.h"
#include "engine/core/Ref.h"

namespace Engine {
class Texture;

struct CanvasVertex {  // the vertex format of graphics with their own material
    Vec3 Position, Normal;
    Vec4 Tangent;
    Rgba8 Color;
    Vec4 UV[4];
};

// The triangles of a graphic, in its local space. Get() and Set() throw an IndexRangeError if there is no such vertex.
class VertexStream {
public:
    void Clear();
    int Count() const { return static_cast<int>(_vertices.size()); }
    CanvasVertex Get(int index) const;
    void Set(int index, const CanvasVertex& vertex);
    void Add(const CanvasVertex& vertex);
    void AddTriangle(int a, int b, int c);

    void AddRectangle(const Rect& area, const Rect& uv, Rgba8 color);
    // Sets UV[1] to (x, y, 1, 0): the vertex's position within the bounds of all vertices, from 0 to 1. Keeps a UV[1] that is not zero.
    void AddNormalizedPositions();

    // Calls callback(a, b, c, d) with the vertex indices of each quad. For a single triangle, d equals c.
    template <class Callback> void ForEachQuad(const Callback& callback) const;

private:
    std::vector<CanvasVertex> _vertices;
    std::vector<int> _triangles;
};

// A component that changes the triangles of the graphics on its object. Enabled effects run in the order of the components.
class IMeshEffect {
public:
    virtual ~IMeshEffect() = default;
    virtual void ModifyMesh(VertexStream& vertices) = 0;
};

// The quads of one graphic, in its local space and in drawing order. A block is a rectangle in a plain colour.
// `area` is where a quad is drawn, `uv` the part of the texture that it shows. The x and y of `uv` belong to the lower left corner of the
// area; its width and height may be negative, which mirrors the texture.
// Blocks and glyphs can share a draw call with any other quad, sprites only with sprites of the same texture.
class CanvasShape {
public:
    struct Corner {  // the vertex format of the default UI material
        Vec3 Position;
        Vec2 UV;
        Rgba8 Color;
        Rgba8 Outline;                  // colour of a glyph's outline
        std::uint8_t IsGlyph = 0;       // 0 or 255
        std::uint8_t IsSolidColor = 0;  // 0 or 255
        std::uint8_t OutlineWidth = 0;  // 255 is the largest width, GlyphDistanceRange texels
        std::uint8_t Spare = 0;         // unused; the device reads four bytes
    };
    struct Run {  // the quads from First up to the next run show this texture
        int First;
        Ref<Engine::Texture> Texture;
    };

    void Clear();
    void AddSolidRectangle(const Rect& area, Rgba8 color);
    void AddSprite(const Rect& area, const Rect& uv, Ref<Engine::Texture> texture, Rgba8 color);
    void AddGlyph(const Rect& area, const Rect& uv, Rgba8 face, Rgba8 outline = {}, std::uint8_t outlineWidth = 0);
    void AddStream(const VertexStream& vertices, Ref<Engine::Texture> texture);  // with a null texture, in plain colours

    // For graphics with their own material: AddStream() stores the vertices with all their values in Stream() instead of adding quads.
    void SetKeepsStreams(bool keep) { _keepsStreams = keep; }
    bool KeepsStreams() const { return _keepsStreams; }
    const VertexStream& Stream() const { return _stream; }
    Ref<Engine::Texture> StreamTexture() const { return _streamTexture; }

    int QuadCount() const { return static_cast<int>(_corners.size() / 4); }
    const std::vector<Corner>& Corners() const { return _corners; }  // four per quad: lower left, upper left, upper right, lower right
    const std::vector<Run>& Runs() const { return _runs; }

private:
    void UseTexture(Ref<Engine::Texture> texture);
    Corner* AddQuad(const Rect& area, const Rect& uv, Rgba8 color);

    std::vector<Corner> _corners;
    std::vector<Run> _runs;
    VertexStream _stream;
    Ref<Engine::Texture> _streamTexture;
    bool _keepsStreams = false;
};
static_assert(sizeof(CanvasShape::Corner) == 32);

template <class Callback> void VertexStream::ForEachQuad(const Callback& callback) const {
    const std::size_t count = _triangles.size() / 3 * 3;
    for (std::size_t i = 0; i < count; i += 3) {
        const int a = _triangles[i], b = _triangles[i + 1], c = _triangles[i + 2];
        // A quad is two triangles in a row that share the edge from a to c.
        const bool isQuad = i + 3 < count && _triangles[i + 3] == a && _triangles[i + 4] == c;
        callback(a, b, c, isQuad ? _triangles[i + 5] : c);
        if (isQuad) i += 3;
    }
}

}  // namespace Engine
