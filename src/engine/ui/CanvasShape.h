#pragma once
#include <span>
#include <vector>
#include "engine/core/MathTypes.h"
#include "engine/core/Ref.h"

namespace Engine {
class Texture;

struct CanvasVertex {  // a vertex of a VertexStream, and the vertex format of graphics with their own material
    Vec3 Position, Normal;
    Vec4 Tangent;
    Rgba8 Color;
    Vec4 UV[4];
};

// The triangles of a graphic, in its local space. Get() and Set() throw an IndexRangeError if the index is out of range.
class VertexStream {
public:
    void Clear();
    int Count() const { return static_cast<int>(_vertices.size()); }
    CanvasVertex Get(int index) const;
    void Set(int index, const CanvasVertex& vertex);
    void Add(const CanvasVertex& vertex);
    void AddTriangle(int a, int b, int c);

    void AddRectangle(const Rect& area, const Rect& uv, Rgba8 color);
    // Tells the shader where each vertex lies within the graphic: sets UV[1] to (x, y, 1, 0), where x and y go from 0 to 1 across the
    // bounds of all vertices. A vertex whose UV[1] is already set keeps it.
    void AddNormalizedPositions();

    // Calls callback(a, b, c, d) with the vertex indices of each quad. For a single triangle, d equals c.
    template <class Callback> void ForEachQuad(const Callback& callback) const;

private:
    std::vector<CanvasVertex> _vertices;
    std::vector<int> _triangles;  // three vertex indices for each triangle
};

// Implemented by components that change the vertices of the graphics on their object. Enabled effects run in the order of the components.
// Labels ignore the effects, because ALabel overrides Graphic::FillShape().
class IMeshEffect {
public:
    virtual ~IMeshEffect() = default;
    virtual void ModifyMesh(VertexStream& vertices) = 0;
};

// The shape of one graphic, in its local space: quads in drawing order, or a VertexStream.
//
// In the Add...() functions, `area` is the rectangle in which a quad is drawn, and `uv` is the part of the texture that it shows. The x and
// y of `uv` belong to the lower left corner of the area. A negative width or height of `uv` mirrors the texture.
class CanvasShape {
public:
    static constexpr std::uint8_t ShaderTrue = 255;  // the shader reads the bytes from 0 to 255 as numbers from 0 to 1

    struct Corner {  // the vertex format of the built-in UI materials
        Vec3 Position;
        Vec2 UV;
        Rgba8 Color;
        Rgba8 Outline;                  // colour of a glyph's outline
        std::uint8_t IsGlyph = 0;       // ShaderTrue for glyphs, otherwise 0
        std::uint8_t IsSolidColor = 0;  // ShaderTrue for solid rectangles, otherwise 0
        std::uint8_t OutlineWidth = 0;  // of a glyph; 255 stands for GlyphDistanceRange texels
        std::uint8_t Unused = 0;        // the shader reads the last four members as one vector with four components
    };
    struct TextureRange {  // the texture of all sprites from FirstQuad up to the first quad of the next range
        int FirstQuad;
        Ref<Engine::Texture> Texture;
    };

    void Clear();
    void AddSolidRectangle(const Rect& area, Rgba8 color);
    void AddSprite(const Rect& area, const Rect& uv, Ref<Engine::Texture> texture, Rgba8 color);
    void AddGlyph(const Rect& area, const Rect& uv, Rgba8 face, Rgba8 outline = {}, std::uint8_t outlineWidth = 0);
    void AddVertexStream(const VertexStream& vertices, Ref<Engine::Texture> texture);  // draws plain colours if the texture is null

    // If true, AddVertexStream() stores the vertices in Stream(), for the graphic's own material. Otherwise, it adds quads.
    void SetHasOwnMaterial(bool hasOwnMaterial) { _hasOwnMaterial = hasOwnMaterial; }
    bool HasOwnMaterial() const { return _hasOwnMaterial; }
    const VertexStream& Stream() const { return _vertexStream; }
    Ref<Engine::Texture> StreamTexture() const { return _streamTexture; }

    int QuadCount() const { return static_cast<int>(_corners.size() / 4); }
    const std::vector<Corner>& Corners() const { return _corners; }  // four per quad; for rectangles clockwise from the lower left
    const std::vector<TextureRange>& TextureRanges() const { return _textureRanges; }

private:
    void SetTextureOfNextQuads(Ref<Engine::Texture> texture);
    std::span<Corner, 4> AddQuad(const Rect& area, const Rect& uv, Rgba8 color);

    std::vector<Corner> _corners;
    std::vector<TextureRange> _textureRanges;
    VertexStream _vertexStream;
    Ref<Engine::Texture> _streamTexture;
    bool _hasOwnMaterial = false;
};
static_assert(sizeof(CanvasShape::Corner) == 32);

template <class Callback> void VertexStream::ForEachQuad(const Callback& callback) const {
    const std::size_t indexCount = _triangles.size() / 3 * 3;
    for (std::size_t i = 0; i < indexCount; i += 3) {
        const int a = _triangles[i], b = _triangles[i + 1], c = _triangles[i + 2];
        // Two successive triangles (a, b, c) and (a, c, d) form a quad.
        const bool isQuad = i + 3 < indexCount && _triangles[i + 3] == a && _triangles[i + 4] == c;
        const int d = isQuad ? _triangles[i + 5] : c;
        callback(a, b, c, d);
        if (isQuad) i += 3;
    }
}

}  // namespace Engine
